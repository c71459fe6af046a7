import { z } from 'zod';
import { taskClaimRecord } from '../taskClaim.ts';
import { shippingFields } from './shipping.ts';

export const platformCode = z.enum([
  'MERCARI',
  'MERCARI_SHOPS',
  'RAKUMA',
  'YAHOO_AUCTION',
  'YAHOO_FURIMA',
]);

export type PlatformCode = z.infer<typeof platformCode>;

export const listingFieldValues = z.record(z.string(), z.json());

const platformFailure = z.object({
  errorNumber: z.string(),
  platformMessage: z.string().nullable(),
});

export const textItem = z.enum(['TITLE', 'DESCRIPTION', 'IMAGES', 'CONDITION', 'SHIPPING']);

/** What a page shows, as far as later changes are compared with it. Texts and photos are in the hash. */
const shownContentRecord = z.object({
  contentHash: z.string(),
  /** A page that takes only prices keeps its texts: one hash for each. Null where nobody knows. */
  textHashes: z.record(textItem, z.string()).nullable().default(null),
  listingFields: listingFieldValues,
  variations: z.array(
    z.object({
      variationId: z.int(),
      price: z.int().nullable(),
      /** Null where nobody knows, and where a page sells one piece only. */
      quantity: z.int().nullable(),
    }),
  ),
});

const pricesGivenOut = z.array(z.object({ variationId: z.int(), price: z.int() })).default([]);

/** Waits for the executor from its time on. "In flight" is one whose claim still has its lease. */
const listingTaskRecord = z.object({
  listingTaskId: z.int(),
  /** All of them come onto one page. */
  listingSwitchIds: z.array(z.int()).min(1),
  origin: z.enum(['MANUAL', 'RELIST_AFTER_SALE', 'AUTO_RELIST']).default('MANUAL'),
  /** The time for which the listing was ordered. Retries leave it as it is. */
  scheduledAt: z.iso.datetime(),
  /** For a time that the seller has chosen, so that nobody sits there when it comes. */
  isPlanned: z.boolean().default(false),
  /** After a try that failed for the moment. */
  retriedFrom: z.iso.datetime().nullable().default(null),
  state: z.enum(['WAITING', 'UNCERTAIN', 'WARNING_HELD', 'FAILED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
  /** What the claim has given out, as far as no earlier claim may have listed something else. */
  claimedContent: shownContentRecord.nullable().default(null),
  /** Of all claims: each may have listed the product under its own. */
  claimedTitles: z.array(z.string()).default([]),
  pricesGivenOut,
  failure: platformFailure.nullable().default(null),
  /** As the marketplace has given it. */
  warningContent: z.json().default(null),
  isWarningAccepted: z.boolean().default(false),
});

/** Whether a variation is to be sold on the marketplace. */
const listingSwitchRecord = z.object({
  listingSwitchId: z.int(),
  variationId: z.int(),
  isOn: z.boolean().default(false),
  /**
   * The seller has turned the switch off by itself, and not with the whole marketplace. Or the seller has not
   * ticked it for new stock: such a switch stays on, and is offered again with the next stock.
   */
  isLeftOut: z.boolean().default(false),
  /** Null where the variation's price holds. */
  platformPrice: z.int().nullable().default(null),
});

const listedVariationRecord = z.object({
  listedVariationId: z.int(),
  variationId: z.int(),
  externalVariantId: z.string().nullable().default(null),
  isRemoved: z.boolean().default(false),
  /** Of the stock at its import: what earlier orders may take. Whatever else they sold was gone by then. */
  piecesForEarlierOrders: z.int().min(0).optional(),
});

const stopCause = z.enum([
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
]);

/** PROTECT keeps a sold piece from being sold again, and goes first. */
const pageSyncSide = z.enum(['PROTECT', 'SELL']);

const pageEndingRecord = z.object({
  cause: stopCause,
  /** Otherwise the marketplace keeps the page, and it can be resumed. */
  isForGood: z.boolean(),
});

/** The marketplace has refused a page's new content, or asks whether it is meant. */
const contentIssueRecord = z.object({
  state: z.enum(['AWAITING_REPLY', 'REJECTED_BY_PLATFORM', 'WITHHELD', 'ACCEPTED']),
  errorNumber: z.string(),
  platformErrorCode: z.string().nullable(),
  platformMessage: z.string().nullable(),
  /** Of the content that it is about. */
  contentHash: z.string(),
});

/** What the marketplace was seen to show though Selvio had not sent it. */
const observedValues = {
  prices: z
    .array(z.object({ variationId: z.int(), price: z.int(), changedAt: z.iso.datetime() }))
    .default([]),
  fields: z
    .object({ changedAt: z.iso.datetime(), values: listingFieldValues })
    .nullable()
    .default(null),
};

/** A page on the marketplace. Begins with `openPage`. */
const listingPageRecord = z.object({
  listingPageId: z.int(),
  externalItemId: z.string(),
  /** Where the public address has another id. */
  urlId: z.string().nullable().default(null),
  state: z.enum(['OPEN', 'PAUSED', 'ENDED']).default('OPEN'),
  stopCause: stopCause.default('NONE'),
  /** Why it is to end although it could go on selling. */
  endingCause: z.enum(['DUPLICATE', 'RELIST', 'WITHDRAWN']).nullable().default(null),
  openedAt: z.iso.datetime().nullable().default(null),
  /** Of an imported page that sells several pieces: its quantity lacked what was sold before. */
  quantityReadAt: z.iso.datetime().nullable().default(null),
  endedAt: z.iso.datetime().nullable().default(null),
  /**
   * The order was cancelled before anybody counted it. The page may still say that it is sold: until it is on
   * sale again, only the lists tell of a next buyer.
   */
  isOrderCancelled: z.boolean().default(false),
  listedVariations: z.array(listedVariationRecord).min(1),
  /** Null for what the marketplace doesn't tell. */
  reactions: z
    .object({
      likeCount: z.int().nullable(),
      viewCount: z.int().nullable(),
      commentCount: z.int().nullable(),
    })
    .nullable()
    .default(null),

  /** Null where nobody knows: then all is sent once more. */
  lastSent: shownContentRecord.nullable().default(null),
  /** Of the page sync: a page that does not show what it should is a task by itself. */
  claim: taskClaimRecord.nullable().default(null),
  /** Until when the marketplace has heard of all changes. */
  toldAt: z.iso.datetime().nullable().default(null),
  /** When the marketplace last had all of its content, or took it. */
  contentTakenAt: z.iso.datetime().nullable().default(null),
  claimedContent: shownContentRecord.nullable().default(null),
  /**
   * Of a page that came to a product made of something else: whether it still has the content that it came with.
   * Where a wrong link had given it that, it is outdated.
   */
  contentAfterMove: z.enum(['KEPT', 'OUTDATED', 'REPLACED']).nullable().default(null),
  /** The product that it left for this one. Null once it is back. */
  leftProductId: z.int().nullable().default(null),
  /** What a linked listing said when it came to its product. It leaves with it. */
  linkedTexts: z
    .object({ title: z.string(), description: z.string().nullable() })
    .nullable()
    .default(null),
  /** What a linked listing cost when it came, where its product costs something else. */
  linkedPrices: z.array(z.object({ variationId: z.int(), price: z.int() })).default([]),
  /** Since content was last reported as sent. The page may show any of them. */
  pricesGivenOut,
  /** Since the last report of a finished sync. The page may offer any of them. */
  quantitiesGivenOut: z.array(z.object({ variationId: z.int(), quantity: z.int() })).default([]),
  claimedSide: pageSyncSide.default('SELL'),
  /** How the claimed sync ends the page, if it does. */
  claimedEnding: pageEndingRecord.nullable().default(null),
  /** After a try that failed: only the same side waits for its time. */
  retry: z
    .object({
      side: pageSyncSide,
      from: z.iso.datetime(),
      failure: platformFailure.nullable(),
      /** The marketplace keeps the page, which is to be stopped at least. */
      isEndingRefused: z.boolean().default(false),
    })
    .nullable()
    .default(null),
  contentIssue: contentIssueRecord.nullable().default(null),
  /** An auction that nobody can buy at once: it has no price of the seller's, and takes none. */
  isForBidsAlone: z.boolean().default(false),
  /** Begun by the seller there: buyers may have bid, also where one can buy at once. */
  isBegunByHand: z.boolean().default(false),

  observedAt: z.iso.datetime().nullable().default(null),
  /** Since then the seller may have deleted it, or listed its thing anew. */
  lastOnSaleAt: z.iso.datetime().nullable().default(null),
  observed: z.object(observedValues).prefault({}),
  crossListingCheck: z.enum(['CROSS_LISTED', 'NOT_CROSS_LISTED', 'UNKNOWN']).default('UNKNOWN'),
});

/** A product on one marketplace. */
export const listingSettingRecord = z.object({
  listingSettingId: z.int(),
  platformCode,
  platformAccountId: z.int(),
  listingFields: listingFieldValues.default({}),

  /** Null where the product's own holds. */
  titleOverride: z.string().nullable().default(null),
  descriptionOverride: z.string().nullable().default(null),
  shipping: shippingFields.prefault({}),
  /** None chosen: all photos of the product. */
  selectedProductImageIds: z.array(z.int()).default([]),
  autoRelist: z.enum(['ENABLED', 'DISABLED', 'INHERIT']).default('INHERIT'),
  /** Warnings of this kind need no more questions. */
  warningConsent: z
    .object({ warningKindCode: z.string(), consentedAt: z.iso.datetime() })
    .nullable()
    .default(null),
  categoryInference: z
    .object({
      inputHash: z.string(),
      categoryIds: z.array(z.string()),
      brandId: z.string().nullable(),
    })
    .nullable()
    .default(null),

  switches: z.array(listingSwitchRecord).default([]),
  /** One for each page to be. */
  tasks: z.array(listingTaskRecord).default([]),
  /** Of those that were called off before anything was listed. */
  givenUpTaskIds: z.array(z.int()).default([]),
  /** Of those that had nothing to list any more: all pieces were gone. */
  soldOutTaskIds: z.array(z.int()).default([]),
  /** The latest one is the last. */
  pages: z.array(listingPageRecord).default([]),
});

export type ListingSetting = z.infer<typeof listingSettingRecord>;
export type ListingSwitch = z.infer<typeof listingSwitchRecord>;
export type ListingTask = z.infer<typeof listingTaskRecord>;
export type ListingPage = z.infer<typeof listingPageRecord>;
export type ShownContent = z.infer<typeof shownContentRecord>;

/** Those that the page still offers. */
export function variationIdsOn({ listedVariations }: ListingPage): readonly number[] {
  return listedVariations.filter((one) => !one.isRemoved).map(({ variationId }) => variationId);
}

/** Null on a page that sells several. */
export function onlyVariationIdOn({ listedVariations }: ListingPage): number | null {
  const [first, ...others] = listedVariations;
  return first && others.length === 0 ? first.variationId : null;
}

export type PageEnding = z.infer<typeof pageEndingRecord>;
export type PageSyncSide = z.infer<typeof pageSyncSide>;
