import * as z from 'zod/mini';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { listedVariation } from '#screens/catalogue/product/productDetail.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { anyObject, listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import type { LinkTargetProduct } from '../imports/linkVariationPlan.ts';

type Answer<DoneBody, RefusalDetails = unknown> = Promise<ServerAnswer<DoneBody, RefusalDetails>>;

export type ListingTaskScheduleServerPort = {
  readonly cancelListingTask: (listingTaskId: number) => Answer<null>;
  readonly rescheduleListingTask: (listingTaskId: number, scheduledAt: Date) => Answer<null>;
};

/** Settles what the marketplace shows otherwise than Selvio. */
export type MismatchResolutionServerPort = {
  readonly resolvePriceMismatch: (
    listingPageId: number,
    resolution: PriceMismatchResolution,
    screenOperation: ScreenOperationReference,
  ) => Answer<null, PriceMismatchRefusalDetails>;
  readonly resolveListingFieldMismatch: (
    listingPageId: number,
    resolution: ListingFieldMismatchResolution,
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
};

export type PriceMismatchResolution = {
  readonly choice: PriceMismatchResolutionChoice;
  /** As the mismatch showed them. */
  readonly observedPrices: readonly {
    readonly variationId: number;
    readonly observedPrice: number;
  }[];
  /** `PLATFORM_PRICE` or `ORIGIN_PRICE`; null unless the marketplace's price is copied. */
  readonly copyDestination: string | null;
  readonly isWarnedContentSendingConfirmed: boolean;
  readonly isOriginPriceChangeConfirmed: boolean;
};

export const priceMismatchRefusalDetails = record({
  /** What the marketplace warned about, kept as sent. */
  warnedContentIssue: z.nullable(anyObject),
  /** Listed pages whose price would change with the base price. */
  originPriceChangingPageCount: z.int(),
});
export type PriceMismatchRefusalDetails = RecordOf<typeof priceMismatchRefusalDetails>;

export type ListingFieldMismatchResolution = {
  readonly choice: ListingFieldMismatchResolutionChoice;
  readonly observedFieldValues: Readonly<Record<string, unknown>>;
};

/** Moves a listing page to another product. */
export type ListingPageRelinkingServerPort = {
  readonly readOtherProductListings: (
    productId: number,
    searchText: string,
    screenOperation: ScreenOperationReference,
  ) => Answer<readonly OtherProductListing[]>;
  readonly searchLinkTargetCandidates: (
    searchText: string,
  ) => Answer<readonly { readonly productId: number; readonly productName: string }[]>;
  readonly readLinkTargetProduct: (productId: number) => Answer<LinkTargetProduct>;
  readonly relinkListingPage: (
    listingPageId: number,
    relinking: ListingPageRelinking,
  ) => Answer<{ readonly isSourceProductTrashed: boolean }, RelinkingRefusalDetails>;
};

export const otherProductListing = record({
  listingPageId: z.int(),
  platformCode: z.string(),
  title: z.string(),
  price: z.int(),
  linkedProductId: z.int(),
  linkedProductName: z.string(),
  listedVariations: listOf(listedVariation),
});
export type OtherProductListing = RecordOf<typeof otherProductListing>;

export type ListingPageRelinking = {
  readonly linkTargetProductId: number;
  /** One for each variation that the page lists. */
  readonly linkTargets: readonly {
    readonly listedVariationId: number;
    /** What it was linked to when the screen read it. */
    readonly seenVariationId: number;
    readonly variationId: number | null;
  }[];
  readonly zeroStockChoices: readonly {
    readonly variationId: number;
    /** `CONTINUE_WITH_STOCK` or `END_WITH_ZERO_STOCK`. */
    readonly choice: string;
    readonly enteredStock: number | null;
  }[];
  readonly isPageEndingConfirmed: boolean;
  readonly shouldTurnOffSourceListingSwitches: boolean;
  readonly isDuplicateProductMerge?: boolean;
  readonly shouldTrashEmptiedSourceProduct?: boolean;
  /** Null on a screen without a device. */
  readonly deviceId: string | null;
};

export const relinkingRefusalDetails = record({
  currentLinkTargets: listOf(record({ listedVariationId: z.int(), variationId: z.int() })),
  zeroStockVariationIds: listOf(z.int()),
  /** The server's words. */
  mergeBlockers: listOf(z.string()),
});
export type RelinkingRefusalDetails = RecordOf<typeof relinkingRefusalDetails>;

/** Moves a listing page to a new product of its own. */
export type ListingPageSplittingServerPort = {
  readonly splitListingPage: (
    listingPageId: number,
    splitting: ListingPageSplitting,
  ) => Answer<{ readonly splitProductId: number }, SplittingRefusalDetails>;
};

export type ListingPageSplitting = {
  /** The product of the page when the screen read it. */
  readonly seenProductId: number;
  readonly creatingRequestId: string;
  readonly newProductStocks: readonly {
    readonly listedVariationId: number;
    readonly stock: number;
  }[];
  readonly sourceProductStocks: readonly {
    readonly variationId: number;
    readonly seenStock: number;
    readonly stock: number;
  }[];
  readonly isSourceStockPageEndingConfirmed: boolean;
};

export const splittingRefusalDetails = record({
  /** The product that has the page now. */
  currentProductId: z._default(z.nullable(z.int()), null),
  sourceStockRefusalReason: z._default(z.nullable(z.string()), null),
  sourceStockErrorNumber: z._default(z.nullable(z.string()), null),
});
export type SplittingRefusalDetails = RecordOf<typeof splittingRefusalDetails>;
