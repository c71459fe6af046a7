/** Two products of the seller that may be one and the same item. */
export type DuplicateProductPair = {
  readonly products: readonly [PairedProduct, PairedProduct];
  /** Such as `MANAGEMENT_NUMBER`, `COLOR`, `QUANTITY` or `PRODUCT_CODE`; the server may know more. */
  readonly differingAttributes: readonly string[];
  /** The first one keeps the first product, the second one the second. */
  readonly mergeDirections: readonly [MergeDirection, MergeDirection];
};

/** Prices are in yen. */
export type PairedProduct = {
  readonly productId: number;
  readonly name: string;
  readonly basePrice: number;
  /** Grants access by itself: never log it. */
  readonly coverImageUrl: string;
  readonly totalStock: number;
  readonly activeVariationCount: number;
  readonly platformCodesOnSale: readonly string[];
};

export type MergeDirection = {
  readonly keptProductId: number;
  /** Goes to the trash. */
  readonly absorbedProductId: number;
  /** Each a `MergeBlocker`, or a reason that this version does not know. Without any it can be merged. */
  readonly mergeBlockers: readonly string[];
  readonly listingPagesToMove: readonly ListingPageToMove[];
  /** Reservations of the absorbed product that end with it. */
  readonly listingTaskCountToDelete: number;
};

/** An item of the absorbed product that will belong to the kept one. */
export type ListingPageToMove = {
  readonly listingPageId: number;
  readonly platformCode: string;
  readonly priceNow: number;
  readonly titleAfterMerge: string | null;
  readonly priceAfterMerge: number;
  readonly listedVariations: readonly {
    readonly listedVariationId: number;
    /** The one that it is linked to now. */
    readonly variationId: number;
  }[];
};

/** Why the server does not merge two products. */
export enum MergeBlocker {
  BUNDLE_PRODUCT = 'BUNDLE_PRODUCT',
  /** A product, or an item to move, has several variations. */
  VARIATION_CHOICE_REQUIRED = 'VARIATION_CHOICE_REQUIRED',
  LISTING_IN_PROGRESS = 'LISTING_IN_PROGRESS',
  BOTH_ON_SALE_ON_SAME_ACCOUNT = 'BOTH_ON_SALE_ON_SAME_ACCOUNT',
  SEVERAL_LISTING_PAGES_TO_MOVE = 'SEVERAL_LISTING_PAGES_TO_MOVE',
  ACCOUNT_CANNOT_SELL = 'ACCOUNT_CANNOT_SELL',
  /** Their stock was not given back. */
  LISTING_PAGE_HAS_SALES = 'LISTING_PAGE_HAS_SALES',
  PAGE_SYNC_IN_PROGRESS = 'PAGE_SYNC_IN_PROGRESS',
  /** The marketplace has not got the latest photos yet. */
  IMAGES_UNLIKE_SENT = 'IMAGES_UNLIKE_SENT',
  STOCKS_DIFFER = 'STOCKS_DIFFER',
  CONDITIONS_DIFFER = 'CONDITIONS_DIFFER',
  /** And the seller uses no prices of their own for marketplaces. */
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
