import { z } from 'zod';
import { taskClaimRecord } from '../taskClaim.ts';

export const platformCode = z.enum([
  'MERCARI',
  'MERCARI_SHOPS',
  'RAKUMA',
  'YAHOO_AUCTION',
  'YAHOO_FURIMA',
]);

export type PlatformCode = z.infer<typeof platformCode>;

const platformFailure = z.object({
  errorNumber: z.string(),
  platformMessage: z.string().nullable(),
});

/** Waits for the executor from its time on. "In flight" is one whose claim still has its lease. */
const listingTaskRecord = z.object({
  listingTaskId: z.int(),
  origin: z.enum(['MANUAL', 'RELIST_AFTER_SALE', 'AUTO_RELIST']).default('MANUAL'),
  scheduledAt: z.iso.datetime(),
  state: z.enum(['WAITING', 'UNCERTAIN', 'WARNING_HELD', 'FAILED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
  failure: platformFailure.nullable().default(null),
});

/** Whether a variation is to be sold on the marketplace. */
const listingSwitchRecord = z.object({
  listingSwitchId: z.int(),
  variationId: z.int(),
  isOn: z.boolean().default(false),
  /** Null where the variation's price holds. */
  platformPrice: z.int().nullable().default(null),
  task: listingTaskRecord.nullable().default(null),
});

/** A page on the marketplace. */
const listingPageRecord = z.object({
  listingPageId: z.int(),
  externalItemId: z.string(),
  state: z.enum(['OPEN', 'PAUSED', 'ENDED']).default('OPEN'),
  stopCause: z
    .enum([
      'NONE',
      'SOLD',
      'EXPIRED',
      'EXTERNAL',
      'TRADE_CANCELLED',
      'BUNDLE_ACCEPTED',
      'WITHDRAWN',
      'STOCK_OUT',
      'VARIATION_DELETED',
      'DUPLICATE',
      'RELIST',
      'AWAITING_STOCK',
      'EXCLUDED_BY_ALLOCATION',
      'CROSS_LISTED',
    ])
    .default('NONE'),
  variationIds: z.array(z.int()).min(1),
  reactions: z
    .object({ likeCount: z.int(), viewCount: z.int(), commentCount: z.int() })
    .nullable()
    .default(null),
  /** Of the page sync: a page that does not show what it should is a task by itself. */
  claim: taskClaimRecord.nullable().default(null),
});

/** A product on one marketplace. */
export const listingSettingRecord = z.object({
  listingSettingId: z.int(),
  platformCode,
  platformAccountId: z.int(),
  listingFields: z.record(z.string(), z.json()).default({}),
  switches: z.array(listingSwitchRecord).default([]),
  /** The latest one is the last. */
  pages: z.array(listingPageRecord).default([]),
});

export type ListingSetting = z.infer<typeof listingSettingRecord>;
export type ListingSwitch = z.infer<typeof listingSwitchRecord>;
export type ListingTask = z.infer<typeof listingTaskRecord>;
export type ListingPage = z.infer<typeof listingPageRecord>;
