import {
  exactly,
  isNonEmptyText,
  isPositiveWholeNumber,
  nullOr,
  oneOf,
  rebuilt,
} from '#shared/relayedValues.ts';

export enum ListingUrlIdNotReadReason {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  NOT_IN_SELLING_LIST = 'NOT_IN_SELLING_LIST',
  SELLING_LIST_NOT_READ_TO_END = 'SELLING_LIST_NOT_READ_TO_END',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export const listingUrlIdRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  platformCode: isNonEmptyText,
  externalItemId: isNonEmptyText,
});

const readUrlIdOf = rebuilt({ isRead: exactly(true), urlId: nullOr(isNonEmptyText) });

const notReadUrlIdOf = rebuilt({
  isRead: exactly(false),
  notReadReason: oneOf(ListingUrlIdNotReadReason),
  errorNumber: isNonEmptyText,
});

export function listingUrlIdAnswerOf(value: unknown) {
  return readUrlIdOf(value) ?? notReadUrlIdOf(value);
}
