import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingPage } from '#screens/catalogue/product/productDetail.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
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

export type PriceMismatchRefusalDetails = {
  /** What the marketplace warned about, kept as sent. */
  readonly warnedContentIssue: Readonly<Record<string, unknown>> | null;
  /** Listed pages whose price would change with the base price. */
  readonly originPriceChangingPageCount: number;
};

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

export type OtherProductListing = {
  readonly listingPageId: number;
  readonly platformCode: string;
  readonly platformAccountId: number;
  readonly externalItemId: string;
  readonly title: string;
  readonly price: number;
  readonly linkedProductId: number;
  readonly linkedProductName: string;
  readonly listedVariations: NonNullable<ListingPage['listedVariations']>;
};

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

export type RelinkingRefusalDetails = {
  readonly currentLinkTargets: readonly {
    readonly listedVariationId: number;
    readonly variationId: number;
  }[];
  readonly zeroStockVariationIds: readonly number[];
  /** The server's words. */
  readonly mergeBlockers: readonly string[];
};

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

export type SplittingRefusalDetails = {
  /** The product that has the page now. */
  readonly currentProductId: number | null;
  readonly sourceStockRefusalReason: string | null;
  readonly sourceStockErrorNumber: string | null;
};
