import * as z from 'zod/mini';
import {
  count,
  nonEmptyText,
  positiveWholeNumber,
  readAs,
  readableTimeText,
} from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

export enum MarketResearchNotReadReason {
  PLATFORM_NOT_LOGGED_IN = 'PLATFORM_NOT_LOGGED_IN',
  LOGIN_BEING_CHECKED = 'LOGIN_BEING_CHECKED',
  MARKET_RESEARCH_ABSENT = 'MARKET_RESEARCH_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export const marketResearchRequestValuesOf = readAs(
  z.object({
    platformCode: nonEmptyText,
    photo: z.object({
      photoBase64: nonEmptyText,
      contentType: z.string().check(z.startsWith('image/')),
    }),
    productCondition: z.nullable(z.string()),
  }),
);

export const marketResearchAnswerOf = readAs(
  z.union([
    z.object({
      isRead: z.literal(true),
      soldListings: listOf(
        z.object({
          externalItemId: nonEmptyText,
          title: z.string(),
          price: count,
          soldAt: z.nullable(readableTimeText),
          thumbnailUrl: z.nullable(z.string()),
          pageUrl: nonEmptyText,
        }),
      ),
    }),
    z.object({
      isRead: z.literal(false),
      notReadReason: z.enum(MarketResearchNotReadReason),
      errorNumber: nonEmptyText,
      platformMessage: z.nullable(z.string()),
    }),
  ]),
);

export const marketResearchPlatformsOf = readAs(
  listOf(z.object({ platformCode: nonEmptyText, maxPhotoLongEdge: positiveWholeNumber })),
);
