import {
  exactly,
  isAnyText,
  isCount,
  isNonEmptyText,
  isPositiveWholeNumber,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';

export enum BundleListingObservedState {
  OPEN = 'OPEN',
  PAUSED = 'PAUSED',
  SOLD = 'SOLD',
}

export enum BundleListingNotReadReason {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  PAGE_LOOKUP_ABSENT = 'PAGE_LOOKUP_ABSENT',
  DETAILS_NOT_IN_LOOKUP = 'DETAILS_NOT_IN_LOOKUP',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export const bundleListingDetailsRequestValuesOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  externalItemId: isNonEmptyText,
});

const readDetailsOf = rebuilt({
  isRead: exactly(true),
  bundleListing: recordOf({
    observedState: oneOf(BundleListingObservedState),
    title: isNonEmptyText,
    description: nullOr(isAnyText),
    /** Yen. */
    price: nullOr(isCount),
    condition: nullOr(isAnyText),
    shipping: recordOf({
      payer: nullOr(isAnyText),
      duration: nullOr(isAnyText),
      originPrefecture: nullOr(isAnyText),
    }),
  }),
});

const notReadDetailsOf = rebuilt({
  isRead: exactly(false),
  notReadReason: oneOf(BundleListingNotReadReason),
  errorNumber: isNonEmptyText,
  platformMessage: nullOr(isAnyText),
});

export function bundleListingDetailsAnswerOf(value: unknown) {
  return readDetailsOf(value) ?? notReadDetailsOf(value);
}
