import * as z from 'zod/mini';
import { nonEmptyText, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

export enum PlatformBrandsNotReadReason {
  PLATFORM_NOT_LOGGED_IN = 'PLATFORM_NOT_LOGGED_IN',
  BRAND_LIST_READING_ABSENT = 'BRAND_LIST_READING_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export const platformBrandsRequestValuesOf = readAs(z.object({ platformCode: nonEmptyText }));

export const platformBrandsAnswerOf = readAs(
  z.union([
    z.object({
      isRead: z.literal(true),
      platformBrands: listOf(
        z.object({
          externalBrandId: nonEmptyText,
          brandName: nonEmptyText,
          brandNameKana: z.nullable(z.string()),
          brandNameEnglish: z.nullable(z.string()),
        }),
      ),
    }),
    z.object({
      isRead: z.literal(false),
      notReadReason: z.enum(PlatformBrandsNotReadReason),
      errorNumber: nonEmptyText,
    }),
  ]),
);
