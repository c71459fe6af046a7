import * as z from 'zod/mini';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

// Prices are in yen.

const pairedProduct = record(
  {
    productId: z.int(),
    name: z.string(),
    basePrice: z.int(),
    /** Grants access by itself: never log it. */
    coverImage: record({ signedUrl: z.string() }),
    totalStock: z.int(),
    platformCodesOnSale: listOf(z.string()),
  },
  { platformCodesOnSale: 'platform_ids_on_sale' },
);

/** An item of the absorbed product that will belong to the kept one. */
const listingPageToMove = record(
  {
    listingPageId: z.int(),
    platformCode: z.string(),
    titleAfterMerge: z.nullable(z.string()),
    priceAfterMerge: z.int(),
    /** With the variations that they are linked to now. */
    listedVariations: listOf(record({ listedVariationId: z.int(), variationId: z.int() })),
  },
  { platformCode: 'platform_id' },
);

const mergeDirection = record({
  keptProductId: z.int(),
  /** Goes to the trash. */
  absorbedProductId: z.int(),
  /** Each a `MergeBlocker`, or a reason that this version does not know. Without any it can be merged. */
  mergeBlockers: listOf(z.string()),
  listingPagesToMove: listOf(listingPageToMove),
  /** Reservations of the absorbed product that end with it. */
  listingTaskCountToDelete: z.int(),
});

/** Two products of the seller that may be one and the same item. */
const duplicateProductPair = record({
  products: z.tuple([pairedProduct, pairedProduct]),
  /** Such as `MANAGEMENT_NUMBER`, `COLOR`, `QUANTITY` or `PRODUCT_CODE`; the server may know more. */
  differingAttributes: listOf(z.string()),
  /** The first one keeps the first product, the second one the second. */
  mergeDirections: z.tuple([mergeDirection, mergeDirection]),
});

export const duplicateProductPairs = record(
  {
    pairs: listOf(duplicateProductPair),
    /** Null after the last page. */
    nextAfterProductId: z.nullable(z.int()),
  },
  { pairs: 'duplicate_product_pairs' },
);

export type DuplicateProductPair = RecordOf<typeof duplicateProductPair>;
export type PairedProduct = RecordOf<typeof pairedProduct>;
export type MergeDirection = RecordOf<typeof mergeDirection>;
export type ListingPageToMove = RecordOf<typeof listingPageToMove>;

/** Why the server does not merge two products. */
export enum MergeBlocker {
  BUNDLE_PRODUCT = 'BUNDLE_PRODUCT',
  /** A product, or an item to move, has several variations. */
  VARIATION_CHOICE_REQUIRED = 'VARIATION_CHOICE_REQUIRED',
  LISTING_IN_PROGRESS = 'LISTING_IN_PROGRESS',
  BOTH_ON_SALE_ON_SAME_ACCOUNT = 'BOTH_ON_SALE_ON_SAME_ACCOUNT',
  SEVERAL_LISTING_PAGES_TO_MOVE = 'SEVERAL_LISTING_PAGES_TO_MOVE',
  ACCOUNT_CANNOT_SELL = 'ACCOUNT_CANNOT_SELL',
  /** The stock of the sales was not given back. */
  LISTING_PAGE_HAS_SALES = 'LISTING_PAGE_HAS_SALES',
  PAGE_SYNC_IN_PROGRESS = 'PAGE_SYNC_IN_PROGRESS',
  /** The marketplace has not got the latest photos yet. */
  IMAGES_UNLIKE_SENT = 'IMAGES_UNLIKE_SENT',
  STOCKS_DIFFER = 'STOCKS_DIFFER',
  CONDITIONS_DIFFER = 'CONDITIONS_DIFFER',
  /** The prices differ, and the seller uses none of their own for marketplaces. */
  PRICES_DIFFER_WITHOUT_PLATFORM_PRICE = 'PRICES_DIFFER_WITHOUT_PLATFORM_PRICE',
}

/** The same whichever of the two products comes first. */
export function duplicateProductPairIdentityOf({
  products: [first, second],
}: DuplicateProductPair): string {
  const ids = [first.productId, second.productId];
  return `${Math.min(...ids)}-${Math.max(...ids)}`;
}

export function shownDuplicateProductPairsOf(
  pairs: readonly DuplicateProductPair[],
  hiddenIdentities: ReadonlySet<string>,
): readonly DuplicateProductPair[] {
  return pairs.filter((pair) => !hiddenIdentities.has(duplicateProductPairIdentityOf(pair)));
}
