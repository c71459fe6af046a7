import * as z from 'zod/mini';
import { count, nonEmptyText, positiveWholeNumber, readAs } from '#shared/relayedValues.ts';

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

export const bundleListingDetailsRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    externalItemId: nonEmptyText,
  }),
);

export const bundleListingDetailsAnswerOf = readAs(
  z.union([
    z.object({
      isRead: z.literal(true),
      bundleListing: z.object({
        observedState: z.enum(BundleListingObservedState),
        /** In the page's address, where that is not the item's own id. */
        urlId: z.optional(nonEmptyText),
        title: nonEmptyText,
        description: z.nullable(z.string()),
        /** Yen. */
        price: z.nullable(count),
        condition: z.nullable(z.string()),
        shipping: z.object({
          payer: z.nullable(z.string()),
          duration: z.nullable(z.string()),
          originPrefecture: z.nullable(z.string()),
        }),
      }),
    }),
    z.object({
      isRead: z.literal(false),
      notReadReason: z.enum(BundleListingNotReadReason),
      errorNumber: nonEmptyText,
      platformMessage: z.nullable(z.string()),
    }),
  ]),
);
