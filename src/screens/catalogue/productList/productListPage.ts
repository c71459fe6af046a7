import type { AiGenerationState, ProductState } from '../product/listingStateEnums.ts';
import type {
  Attention,
  ListingSwitch,
  PlatformListingState,
  ProductDetail,
} from '../product/productDetail.ts';
import type { ProductListTab } from './productListConditions.ts';

// A missing field is one that the server left out: not known. Prices are in yen.

/** One page of the product list. */
export type ProductListPageContent = {
  readonly products: readonly ProductRow[];
  /** Of all pages. */
  readonly totalCount: number;
  /** The marketplace whose prices the price column shows; null for the products' own prices. */
  readonly priceColumnPlatformCode: string | null;
  /** What waits on the seller's accounts, and not on one product. */
  readonly sellerAttentions?: readonly Attention[];
};

export type ProductRow = {
  readonly productId: number;
  readonly name: string;
  readonly basePrice: number;
  readonly state: ProductState;
  readonly isPinned: boolean;
  readonly aiGenerationState: AiGenerationState;
  readonly createdAt: Date;
  readonly updatedAt: Date;
  readonly coverImage: ProductDetail['images'][number];
  readonly listPrice: ListPrice;
  readonly skuColumn: {
    readonly firstSkuCode: string | null;
    readonly otherVariationCount: number;
  };
  /** Marketplaces with a price of their own. */
  readonly separatePlatformPriceCount: number;
  readonly totalStock: number;
  /** On which the product stands. */
  readonly tabs: readonly ProductListTab[];
  readonly listingState: ProductDetail['listingState'];
  readonly hasOnSaleListing: boolean;
  readonly isListingMissed: boolean;
  readonly hasReservation: boolean;
  readonly reactionTotal: ProductDetail['reactionTotal'];
  readonly platformListingStates: readonly PlatformStateInRow[];
  readonly platformPrices?: readonly (ListPrice & { readonly platformCode: string })[];
  readonly attentions?: ProductDetail['attentions'];
  readonly needsSettings?: ProductDetail['needsSettings'];
};

type ListPrice = { readonly price: number; readonly isVaryingByVariation: boolean };

export type PlatformStateInRow = PlatformListingState & {
  readonly listingTaskDisplays?: readonly NonNullable<ListingSwitch['listingTaskDisplay']>[];
  /** The seller still sells there. */
  readonly isPlatformSelected?: boolean;
  readonly reservationScheduledAt?: Date | null;
  readonly crossListingDisplay?: ListingSwitch['crossListingDisplay'];
};

export type ProductListCounts = {
  readonly tabCounts: Readonly<Record<ProductListTab, number>>;
  /** All of the seller's. */
  readonly tags: readonly { readonly tagId: number; readonly name: string }[];
};
