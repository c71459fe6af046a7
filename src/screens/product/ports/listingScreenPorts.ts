import type { AttentionAnswerPorts } from '#screens/attentions/useAttentionAnswerSending.ts';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import type { ListingFieldOptionsPort } from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type {
  AttentionAnswerServerPort,
  WarningConsentServerPort,
} from '#screens/server/attentions/attentionAnswerServer.ts';
import type { BundleRequestAnswerServerPort } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import type { CategoryAttributeFieldsPort } from '#screens/server/listingFields/categoryAttributeServers.ts';
import type { ListingFieldChoicesPort } from '#screens/server/listingFields/listingFieldChoicesServer.ts';
import type { ListingFieldReflectionPort } from '#screens/server/listingFields/listingFieldReflectionServer.ts';
import type { ListingPageRelinkingServerPort } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import type { ListingPageSplittingServerPort } from '#screens/server/listingPages/listingPageSplittingServer.ts';
import type { ListingTaskScheduleServerPort } from '#screens/server/listingPages/listingTaskScheduleServer.ts';
import type { MismatchResolutionServerPort } from '#screens/server/listingPages/mismatchResolutionServer.ts';
import type { FailureRetryServerPort } from '#screens/server/notifications/notificationScreenServer.ts';
import type {
  AiGenerationServerPort,
  AiTitleShorteningServerPort,
} from '#screens/server/product/aiServers.ts';
import type { ContentTemplateServerPort } from '#screens/server/product/contentTemplateServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { ProductCopyServerPort } from '#screens/server/product/productCopyServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type {
  MatchingProductIdsPort,
  ProductListReadingPort,
} from '#screens/server/productList/productListServer.ts';
import type { SellerSettingsServerPort } from '#screens/server/settings/settingsScreenServer.ts';
import type { BundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import type { ListingUrlIdReadingPort } from '#screens/session/executorRequests/executorListingUrlIdReadingPort.ts';
import type { ExecutorPlatformBrandListPort } from '#screens/session/executorRequests/executorPlatformBrandListPort.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { PhotoPostingMemory } from '../photoPosting/neverFailingPostingMemory.ts';
import type { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import type { ExecutorCategoryInferenceBringingForwardPort } from './executorCategoryInferenceBringingForwardPort.ts';
import type { ExecutorMarketResearchPort } from './executorMarketResearchPort.ts';
import type {
  ProductCommentDeletionOutcome,
  ProductCommentReplyOutcome,
  ProductCommentReplyRequest,
  ProductCommentsReading,
} from './productCommentOutcomes.ts';
import type { ProductImageFileSaving } from './productImageFileSaving.ts';

/**
 * Every road out of the product screen and the photo upload screen. Without a member,
 * the screen does without what needs it.
 */
export type ListingScreenPorts = ServerPorts &
  Partial<ExecutorPorts> & {
    readonly loggedInAccountPort?: ScreenHost['loginReportedAccountQuestions'];
    readonly rereadTriggers?: ScreenHost['screenRereadTriggers'];
    readonly publicPageOpener?: ScreenHost['publicPageOpener'];
    readonly platformLoginWindowOpener?: ScreenHost['platformLoginWindowOpener'];
    /** Null where the screen works without a device. */
    readonly thisDevice?: ScreenHost['thisDevice'];
    readonly productImageFileSaving?: ProductImageFileSaving;
    readonly importScreenPorts?: AttentionAnswerPorts['importScreenPorts'];
    readonly idLinkingPorts?: IdLinkingPorts;
    readonly photoPostingMemory?: PhotoPostingMemory;
    readonly photoPostingSession?: PhotoPostingSession;
    /** Without one, the system's. */
    readonly clock?: { readonly now: () => Date };
  };

export function nowOf({ clock }: Pick<ListingScreenPorts, 'clock'>): Date {
  return clock?.now() ?? new Date();
}

type ServerPorts = {
  readonly serverPort: ListingScreenServerPort;
  readonly productDetailServerPort?: ProductDetailServerPort;
  readonly productCopyServerPort?: ProductCopyServerPort;
  readonly sellerSettingsPort?: SellerSettingsServerPort;
  readonly contentTemplateServerPort?: ContentTemplateServerPort;
  readonly aiGenerationServerPort?: AiGenerationServerPort;
  readonly aiTitleShorteningServerPort?: AiTitleShorteningServerPort;
  readonly attentionAnswerServerPort?: AttentionAnswerServerPort;
  readonly bundleRequestAnswerServerPort?: BundleRequestAnswerServerPort;
  readonly warningConsentServerPort?: WarningConsentServerPort;
  readonly failureRetryServerPort?: FailureRetryServerPort;
  readonly mismatchResolutionServerPort?: MismatchResolutionServerPort;
  readonly listingTaskScheduleServerPort?: ListingTaskScheduleServerPort;
  readonly listingPageRelinkingServerPort?: ListingPageRelinkingServerPort;
  readonly listingPageSplittingServerPort?: ListingPageSplittingServerPort;
  readonly productListReadingPort?: ProductListReadingPort;
  readonly matchingProductIdsPort?: MatchingProductIdsPort;
  readonly productCommentReplyPort?: {
    readonly sendReply: (
      request: ProductCommentReplyRequest,
    ) => Promise<ProductCommentReplyOutcome>;
  };
  readonly listingFieldOptionsPort?: ListingFieldOptionsPort;
  readonly listingFieldChoicesPort?: ListingFieldChoicesPort;
  readonly listingFieldCandidatesPort?: CandidatesPort;
  readonly listingFieldReflectionPort?: ListingFieldReflectionPort;
  readonly categoryAttributeFieldsPort?: CategoryAttributeFieldsPort;
};

/** They are there where the screens can ask the executor: in the application, not on a web page. */
type ExecutorPorts = {
  readonly bundleListingReadingPort: BundleListingReadingPort;
  readonly listingUrlIdReadingPort: ListingUrlIdReadingPort;
  readonly platformBrandListPort: Operations<ExecutorPlatformBrandListPort>;
  readonly categoryInferenceBringingForwardPort: Operations<ExecutorCategoryInferenceBringingForwardPort>;
  readonly marketResearchPort: Operations<ExecutorMarketResearchPort>;
  readonly productCommentsPort: {
    readonly readPublicComments: (page: CommentedPage) => Promise<ProductCommentsReading>;
    readonly deletePublicComment: (
      page: CommentedPage,
      externalCommentId: string,
      deletionId: string,
    ) => Promise<ProductCommentDeletionOutcome>;
  };
};

type CommentedPage = { readonly platformAccountId: number; readonly externalItemId: string };

/** Leaves out private members, so that a plain record of functions fits as well. */
type Operations<Port> = Pick<Port, keyof Port>;
