import * as z from 'zod/mini';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { nonEmptyText, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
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

export const listingVariationsAnswerOf = readAs(
  z.union([
    z.object({
      isRead: z.literal(true),
      variations: listOf(
        z.object({
          externalVariationId: nonEmptyText,
          variationName: z.nullable(z.string()),
          quantity: z.number(),
        }),
      ),
    }),
    z.object({
      isRead: z.literal(false),
      notReadReason: z.enum(ListingVariationsNotReadReason),
      errorNumber: nonEmptyText,
      platformMessage: z.nullable(z.string()),
    }),
  ]),
);
