import * as z from 'zod/mini';
import { eachOf, listOf, type RecordOf, record, time } from '#shared/serverClient/serverRecords.ts';
import { AiGenerationState } from '../product/listingStateEnums.ts';
import { needsSetting } from '../product/needsSettingReasons.ts';
import {
  attention,
  crossListingDisplay,
  listingTaskDisplay,
  PLATFORM_LISTING_STATE,
  productImage,
  reactionTotal,
} from '../product/productDetail.ts';
import { ProductListTab } from './productListConditions.ts';

// A missing field is one that the server left out: not known. Prices are in yen.

const LIST_PRICE = { price: z.int(), isVaryingByVariation: z.boolean() };

const platformStateInRow = record({
  ...PLATFORM_LISTING_STATE,
  listingTaskDisplays: z.optional(listOf(listingTaskDisplay)),
  /** The seller still sells there. */
  isPlatformSelected: z.optional(z.boolean()),
  reservationScheduledAt: z.nullish(time),
  crossListingDisplay: z.nullish(crossListingDisplay),
});

const productRow = record({
  productId: z.int(),
  name: z.string(),
  isPinned: z.boolean(),
  aiGenerationState: z.enum(AiGenerationState),
  coverImage: productImage,
  listPrice: record(LIST_PRICE),
  skuColumn: record({ firstSkuCode: z.nullable(z.string()), otherVariationCount: z.int() }),
  /** Marketplaces with a price of their own. */
  separatePlatformPriceCount: z.int(),
  totalStock: z.int(),
  tabs: listOf(z.enum(ProductListTab)),
  isListingMissed: z.boolean(),
  reactionTotal: z.nullable(reactionTotal),
  platformListingStates: listOf(platformStateInRow),
  platformPrices: z.optional(listOf(record({ ...LIST_PRICE, platformCode: z.string() }))),
  attentions: z.optional(listOf(attention)),
  needsSettings: z.optional(listOf(needsSetting)),
});

/** One page of the product list. */
export const productListPageContent = record({
  products: listOf(productRow),
  /** The products of all pages. */
  totalCount: z.int(),
  /** The marketplace whose prices the price column shows; null for the products' own prices. */
  priceColumnPlatformCode: z.nullable(z.string()),
  /** What waits on the seller's accounts, and not on one product. */
  sellerAttentions: z.optional(listOf(attention)),
});

export const productListCounts = record({
  tabCounts: eachOf(ProductListTab, z.int()),
  /** All of the seller's tags. */
  tags: listOf(record({ tagId: z.int(), name: z.string() })),
});

export type ProductListPageContent = RecordOf<typeof productListPageContent>;
export type ProductRow = RecordOf<typeof productRow>;
export type PlatformStateInRow = RecordOf<typeof platformStateInRow>;
export type ProductListCounts = RecordOf<typeof productListCounts>;
