import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import {
  SelvioAttentionAnswerServer,
  SelvioWarningConsentServer,
} from '#screens/server/attentions/attentionAnswerServer.ts';
import { SelvioBundleRequestAnswerServer } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import { SelvioBulkOperationDetailScreenServer } from '#screens/server/bulkOperations/bulkOperationDetailScreenServer.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import { SelvioImportScreenServer } from '#screens/server/imports/importScreenServer.ts';
import { SelvioCategoryAttributeFieldsServer } from '#screens/server/listingFields/categoryAttributeServers.ts';
import {
  SelvioListingFieldCandidatesServer,
  SelvioListingFieldChoicesServer,
} from '#screens/server/listingFields/listingFieldChoicesServer.ts';
import { SelvioListingFieldOptionsServer } from '#screens/server/listingFields/listingFieldOptionsServer.ts';
import { SelvioListingFieldReflectionServer } from '#screens/server/listingFields/listingFieldReflectionServer.ts';
import { SelvioListingPageRelinkingServer } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import { SelvioListingPageSplittingServer } from '#screens/server/listingPages/listingPageSplittingServer.ts';
import { SelvioListingTaskScheduleServer } from '#screens/server/listingPages/listingTaskScheduleServer.ts';
import { SelvioMismatchResolutionServer } from '#screens/server/listingPages/mismatchResolutionServer.ts';
import { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';
import {
  SelvioAiGenerationServer,
  SelvioAiTitleShorteningServer,
} from '#screens/server/product/aiServers.ts';
import { SelvioContentTemplateServer } from '#screens/server/product/contentTemplateServer.ts';
import { SelvioListingScreenServer } from '#screens/server/product/listingScreenServer.ts';
import { SelvioProductCopyServer } from '#screens/server/product/productCopyServer.ts';
import { SelvioProductDetailScreenServer } from '#screens/server/product/productDetailScreenServer.ts';
import { SelvioProductListServer } from '#screens/server/productList/productListServer.ts';
import type { ScreenServerPortParts } from '#screens/server/screenServerPort.ts';
import { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import { ExecutorBundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import { executorListingUrlIdReadingPortOf } from '#screens/session/executorRequests/executorListingUrlIdReadingPort.ts';
import { ExecutorPlatformBrandListPort } from '#screens/session/executorRequests/executorPlatformBrandListPort.ts';
import {
  ExecutorListingVariationsScreenPort,
  ExecutorSnapshotRefreshScreenPort,
} from '#screens/session/executorRequests/executorScreenPorts.ts';
import type { ExecutorRequestSending } from '#screens/session/executorRequests/sendExecutorRequest.ts';
import { isScreenServerDisconnection } from '#screens/session/screenHost/connectScreenServer.ts';
import { withOperatingDeviceSwitchFollowUp } from '#screens/session/screenHost/operatingDeviceSwitchFollowUp.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { createPhotoPostingMemory } from '../photoPosting/photoPostingMemory.ts';
import { photoPostingSessionOf } from '../photoPosting/photoPostingSessions.ts';
import { ExecutorCategoryInferenceBringingForwardPort } from './executorCategoryInferenceBringingForwardPort.ts';
import { ExecutorMarketResearchPort } from './executorMarketResearchPort.ts';
import type { ListingScreenPorts } from './listingScreenPorts.ts';
import { ServerProductCommentReplyPort } from './productCommentReplyServerPort.ts';
import { ExecutorProductCommentsPort } from './productCommentsExecutorPort.ts';
import { createProductImageFileSaving } from './productImageFileSaving.ts';
import { rememberingCategoryAttributeFieldsPort } from './rememberingCategoryAttributeFieldsPort.ts';
import { createCanvasResearchPhotoShrinking } from './researchPhotoShrinking.ts';

const REPLY_REREADING_MILLISECONDS = 3000;
const COMMENT_DELETION_REREADING_MILLISECONDS = 2000;

export function isListingScreenDisconnection(
  result: ListingScreenPorts | ListingScreenDisconnection,
): result is ListingScreenDisconnection {
  return isScreenServerDisconnection(result);
}

/** Anew for each screen that opens. What several screens share hangs on the host. */
export function createListingScreenPorts(
  host: ScreenHost,
): ListingScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(host, '[listingScreen] サーバの答えが宣言の形でなかった');
  if (isScreenServerDisconnection(connection)) return connection;
  const { executorRequestSending } = host;
  const productListServer = new SelvioProductListServer(connection);
  const importServer = new SelvioImportScreenServer(connection);
  return {
    serverPort: withOperatingDeviceSwitchFollowUp(
      new SelvioListingScreenServer(connection),
      executorRequestSending,
    ),
    productDetailServerPort: new SelvioProductDetailScreenServer(connection),
    sellerSettingsPort: new SelvioSettingsScreenServer(connection),
    mismatchResolutionServerPort: new SelvioMismatchResolutionServer(connection),
    attentionAnswerServerPort: new SelvioAttentionAnswerServer(connection),
    failureRetryServerPort: new SelvioNotificationScreenServer(connection),
    listingTaskScheduleServerPort: new SelvioListingTaskScheduleServer(connection),
    warningConsentServerPort: new SelvioWarningConsentServer(connection),
    listingPageRelinkingServerPort: new SelvioListingPageRelinkingServer(connection),
    listingPageSplittingServerPort: new SelvioListingPageSplittingServer(connection),
    productListReadingPort: productListServer,
    matchingProductIdsPort: productListServer,
    bundleRequestAnswerServerPort: new SelvioBundleRequestAnswerServer(connection),
    productCommentReplyPort: new ServerProductCommentReplyPort({
      commentSending: productListServer,
      bulkOperationItems: new SelvioBulkOperationDetailScreenServer(connection),
      replyRereading: waitOf(REPLY_REREADING_MILLISECONDS),
    }),
    ...(executorRequestSending && executorPortsOf(executorRequestSending)),
    loggedInAccountPort: host.loginReportedAccountQuestions,
    rereadTriggers: host.screenRereadTriggers,
    thisDevice: connection.thisDevice,
    publicPageOpener: host.publicPageOpener,
    ...(host.platformLoginWindowOpener && {
      platformLoginWindowOpener: host.platformLoginWindowOpener,
    }),
    contentTemplateServerPort: new SelvioContentTemplateServer(connection),
    aiGenerationServerPort: new SelvioAiGenerationServer(connection),
    aiTitleShorteningServerPort: new SelvioAiTitleShorteningServer(connection),
    productImageFileSaving: createProductImageFileSaving(),
    ...fieldListPortsOf(host, connection),
    listingFieldChoicesPort: new SelvioListingFieldChoicesServer(connection),
    listingFieldCandidatesPort: new SelvioListingFieldCandidatesServer(connection),
    listingFieldReflectionPort: new SelvioListingFieldReflectionServer(connection),
    productCopyServerPort: new SelvioProductCopyServer(connection),
    importScreenPorts: {
      serverPort: importServer,
      snapshotRefreshPort:
        executorRequestSending &&
        new ExecutorSnapshotRefreshScreenPort({ requestSending: executorRequestSending }),
    },
    idLinkingPorts: {
      serverPort: importServer,
      listingVariationsPort: executorRequestSending
        ? new ExecutorListingVariationsScreenPort({ requestSending: executorRequestSending })
        : null,
      thisDeviceId: connection.thisDevice?.deviceId ?? null,
    },
    photoPostingMemory: createPhotoPostingMemory(),
    photoPostingSession: photoPostingSessionOf(host),
  };
}

type FieldListPorts = Pick<
  ListingScreenPorts,
  'listingFieldOptionsPort' | 'categoryAttributeFieldsPort'
>;

const fieldListPortsByHost = new WeakMap<ScreenHost, FieldListPorts>();

/** One for everything that a host shows: their lists are long, and the same for the next product. */
function fieldListPortsOf(host: ScreenHost, parts: ScreenServerPortParts): FieldListPorts {
  const ports = fieldListPortsByHost.get(host) ?? {
    listingFieldOptionsPort: new SelvioListingFieldOptionsServer(parts),
    categoryAttributeFieldsPort: rememberingCategoryAttributeFieldsPort(
      new SelvioCategoryAttributeFieldsServer(parts),
    ),
  };
  fieldListPortsByHost.set(host, ports);
  return ports;
}

function executorPortsOf(requestSending: ExecutorRequestSending) {
  return {
    bundleListingReadingPort: new ExecutorBundleListingReadingPort({ requestSending }),
    listingUrlIdReadingPort: executorListingUrlIdReadingPortOf(requestSending),
    platformBrandListPort: new ExecutorPlatformBrandListPort({ requestSending }),
    categoryInferenceBringingForwardPort: new ExecutorCategoryInferenceBringingForwardPort({
      requestSending,
    }),
    marketResearchPort: new ExecutorMarketResearchPort({
      requestSending,
      photoShrinking: createCanvasResearchPhotoShrinking(),
    }),
    productCommentsPort: new ExecutorProductCommentsPort({
      requestSending,
      deletionStateRereading: waitOf(COMMENT_DELETION_REREADING_MILLISECONDS),
    }),
  };
}

function waitOf(milliseconds: number) {
  return {
    waitBeforeRereading: () => new Promise<void>((resolve) => setTimeout(resolve, milliseconds)),
  };
}
