import type { BundleRequestQuestion } from '#screens/catalogue/attentions/bundleRequestQuestion.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type {
  StockReturnAnswered,
  StockReturnChoice,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { BundleListing } from '#screens/session/executorRequests/bundleListingReading.ts';
import type { SelvioNotificationScreenServer } from '../notifications/notificationScreenServer.ts';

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

export type BundleListingConfirmation = {
  readonly externalItemId: string;
  readonly bundleListing: BundleListing;
  readonly componentVariationIds: readonly number[];
};

export type FailureRetryServerPort = Pick<SelvioNotificationScreenServer, 'retryOneFailure'>;
