import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import {
  exactly,
  isAnyNumber,
  isAnyText,
  isNonEmptyText,
  listOf,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';
import { AssemblyErrorNumber } from './assemblyErrorNumber.ts';

export enum ListingVariationsNotReadReason {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  VARIATIONS_READING_ABSENT = 'VARIATIONS_READING_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

/** A failed marketplace call has the number of its own answer instead. */
export const VARIATIONS_NOT_READ_ERRORS = {
  ACCOUNT_NOT_CONFIRMED: AssemblyErrorNumber.ACCOUNT_NOT_CONFIRMED_FOR_VARIATIONS,
  VARIATIONS_READING_ABSENT: AssemblyErrorNumber.VARIATIONS_READING_ABSENT_FOR_PLATFORM,
} as const satisfies Partial<Record<ListingVariationsNotReadReason, ErrorNumberEntry>>;

const readVariationsOf = rebuilt({
  isRead: exactly(true),
  variations: listOf(
    recordOf({
      externalVariationId: isNonEmptyText,
      variationName: nullOr(isAnyText),
      quantity: isAnyNumber,
    }),
  ),
});

const notReadVariationsOf = rebuilt({
  isRead: exactly(false),
  notReadReason: oneOf(ListingVariationsNotReadReason),
  errorNumber: isNonEmptyText,
  platformMessage: nullOr(isAnyText),
});

export function listingVariationsAnswerOf(value: unknown) {
  return readVariationsOf(value) ?? notReadVariationsOf(value);
}
