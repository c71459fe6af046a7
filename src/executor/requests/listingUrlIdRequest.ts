import * as z from 'zod/mini';
import { nonEmptyText, positiveWholeNumber, readAs } from '#shared/relayedValues.ts';

export enum ListingUrlIdNotReadReason {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  NOT_IN_SELLING_LIST = 'NOT_IN_SELLING_LIST',
  SELLING_LIST_NOT_READ_TO_END = 'SELLING_LIST_NOT_READ_TO_END',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export const listingUrlIdRequestValuesOf = readAs(
  z.object({
    platformAccountId: positiveWholeNumber,
    platformCode: nonEmptyText,
    externalItemId: nonEmptyText,
  }),
);

export const listingUrlIdAnswerOf = readAs(
  z.union([
    z.object({ isRead: z.literal(true), urlId: z.nullable(nonEmptyText) }),
    z.object({
      isRead: z.literal(false),
      notReadReason: z.enum(ListingUrlIdNotReadReason),
      errorNumber: nonEmptyText,
    }),
  ]),
);
