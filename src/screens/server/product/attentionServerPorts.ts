import type { FailureRetryOperationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { StockReturnChoice } from '#screens/catalogue/product/stockReturnQuestion.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { BundleListing } from '#screens/session/executorRequests/bundleListingReading.ts';

type Answer<DoneBody> = Promise<ServerAnswer<DoneBody>>;

/** What the seller answers to what waits on a product. */
export type AttentionAnswerServerPort = {
  readonly answerListingTaskWarning: (
    listingTaskId: number,
    answer: {
      readonly choice: WarningAnswerChoice;
      /** Later listings that meet this warning go ahead. */
      readonly consentedWarningKindCode: string | null;
    },
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly answerPageContentWarning: (
    listingPageId: number,
    answer: { readonly choice: WarningAnswerChoice; readonly contentHash: string },
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly resolveUncertainListing: (
    listingTaskId: number,
    resolution: {
      readonly resolutionChoice: UncertainListingResolutionChoice;
      readonly isRelistConfirmed: boolean;
      readonly listingToLink: {
        readonly externalItemId: string;
        readonly urlId: string | null;
        readonly listedVariations: readonly {
          readonly listingSwitchId: number;
          readonly externalVariantId: string | null;
        }[];
      } | null;
    },
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly answerStockReturn: (
    saleCancellationId: number,
    answer: StockReturnAnswer,
  ) => Answer<StockReturnAnswered>;
};

export type StockReturnAnswer = {
  /** Null when the seller was only asked whether to list again. */
  readonly stockReturnChoice: StockReturnChoice | null;
  readonly returnDestinationVariationId: number | null;
  readonly listingSwitchIdsToList: readonly number[];
  readonly componentReturnDestinations: readonly {
    readonly componentVariationId: number;
    readonly returnDestinationVariationId: number | null;
  }[];
};

export type StockReturnAnswered = {
  readonly returnedQuantity: number;
  readonly relistedListingSwitchIds: readonly number[];
  readonly resumedListingSwitchIds: readonly number[];
  readonly excludedListingSwitches: readonly {
    readonly listingSwitchId: number;
    readonly exclusionReason: string;
    readonly unmetExistenceConditions: readonly string[];
  }[];
};

export type WarningConsentServerPort = {
  readonly withdrawWarningConsent: (listingSettingId: number) => Answer<null>;
};

/** Listings of the seller's accounts that Selvio doesn't know as listings of a product. */
export type LinkCandidatesServerPort = {
  readonly readLinkCandidates: (
    productId: number,
    searchText: string,
    screenOperation: ScreenOperationReference,
  ) => Answer<{ readonly linkCandidates: readonly LinkCandidate[] }>;
};

export type LinkCandidate = {
  readonly platformAccountId: number;
  readonly externalItemId: string;
  readonly title: string;
};

/** A buyer asks for several listings together. */
export type BundleRequestAnswerServerPort = {
  readonly readBundleRequestQuestion: (bundleRequestId: number) => Answer<BundleRequestQuestion>;
  readonly acceptBundleRequest: (bundleRequestId: number) => Answer<null>;
  readonly declineBundleRequest: (
    bundleRequestId: number,
    screenOperation: ScreenOperationReference,
  ) => Answer<null>;
  readonly confirmBundleListing: (
    bundleRequestId: number,
    confirmation: BundleListingConfirmation,
  ) => Answer<null>;
};

export type BundleRequestQuestion = {
  readonly bundleRequestId: number;
  readonly platformAccountId: number;
  /** In yen. */
  readonly suggestedPrice: number;
  /** The server's word; null while the request is open. */
  readonly requestOutcome: string | null;
  /** How far the acceptance is on its way to the marketplace. The server's word. */
  readonly acceptTaskState: string | null;
  readonly requestedListings: readonly {
    readonly externalItemId: string;
    /** Null when the listing isn't imported, like the three below. */
    readonly productId: number | null;
    readonly productName: string | null;
    readonly variationId: number | null;
    readonly variationName: string | null;
  }[];
  /** Any of them may be the listing under which the bundle is sold. */
  readonly candidateListings: readonly {
    readonly externalItemId: string;
    readonly price: number;
  }[];
};

export type BundleListingConfirmation = {
  readonly externalItemId: string;
  readonly bundleListing: BundleListing;
  readonly componentVariationIds: readonly number[];
};

export type FailureRetryServerPort = {
  readonly readRetryableFailures: (
    platformAccountId: number,
    operationKind: FailureRetryOperationKind,
    paging: { readonly offset: number; readonly limit: number },
  ) => Answer<{
    readonly operationKind: FailureRetryOperationKind;
    readonly retryableFailureCount: number;
    readonly retryableFailures: readonly {
      readonly retryTargetId: number;
      readonly errorNumber: string | null;
      readonly failedAt: Date;
      readonly productId: number | null;
      readonly productName: string | null;
    }[];
  }>;
  readonly retryOneFailure: (
    operationKind: FailureRetryOperationKind,
    retryTargetId: number,
  ) => Answer<FailuresRetried>;
  readonly retryAccountFailures: (
    platformAccountId: number,
    operationKind: FailureRetryOperationKind,
    /** Without them, all failures of the kind. */
    errorNumbers?: readonly string[] | null,
  ) => Answer<FailuresRetried>;
};

type FailuresRetried = { readonly retriedCount: number };
