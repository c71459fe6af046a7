import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { SelvioAttentionAnswerServer } from '#screens/server/attentions/attentionAnswerServer.ts';
import { SelvioBundleRequestAnswerServer } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import { SelvioDoubleSaleAnswerServer } from '#screens/server/attentions/doubleSaleAnswerServer.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import { SelvioImportScreenServer } from '#screens/server/imports/importScreenServer.ts';
import { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';
import { SelvioListingScreenServer } from '#screens/server/product/listingScreenServer.ts';
import { SelvioProductDetailScreenServer } from '#screens/server/product/productDetailScreenServer.ts';
import { ExecutorBundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import { executorListingUrlIdReadingPortOf } from '#screens/session/executorRequests/executorListingUrlIdReadingPort.ts';
import { ExecutorSnapshotRefreshScreenPort } from '#screens/session/executorRequests/executorScreenPorts.ts';
import {
  DISCONNECTION_CAUSE_BY_BASE_URL_REASON,
  isScreenServerDisconnection,
} from '#screens/session/screenHost/connectScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import type { NotificationScreenPorts } from './notificationScreenPorts.ts';

const CONTRACT_MISMATCH_LINE = '[notificationScreen] サーバの答えが宣言の形でなかった';

/** Works without an id of this PC, though then the questions are answered elsewhere. */
export function createNotificationScreenPorts(
  host: ScreenHost,
): NotificationScreenPorts | ListingScreenDisconnection {
  const creation = host.createServerClient();
  if (!creation.isCreated) {
    const { errorNumber, reason } = creation;
    return { cause: DISCONNECTION_CAUSE_BY_BASE_URL_REASON[reason], errorNumber };
  }
  const portParts = {
    serverClient: creation.serverClient,
    contractMismatches: {
      logContractMismatch: (failure: unknown) => console.error(CONTRACT_MISMATCH_LINE, failure),
    },
  };
  return {
    serverPort: new SelvioNotificationScreenServer(portParts),
    doubleSaleAnswerServerPort: new SelvioDoubleSaleAnswerServer(portParts),
    rereadTriggers: host.screenRereadTriggers,
    thisDeviceId: host.thisDevice?.deviceId ?? null,
    clock: SYSTEM_CLOCK,
    ...answerPortsOf(host),
  };
}

/** Empty where the screen needs a device and has none. */
function answerPortsOf(
  host: ScreenHost,
): Pick<NotificationScreenPorts, 'answerPorts' | 'unsellableBundleAnswerPorts'> {
  const connection = connectServerPorts(host, CONTRACT_MISMATCH_LINE);
  if (isScreenServerDisconnection(connection)) return {};
  const productReadingPort = new SelvioListingScreenServer(connection);
  const { executorRequestSending: requestSending } = host;
  return {
    answerPorts: {
      productReadingPort,
      attentionAnswerPorts: {
        attentionAnswerServerPort: new SelvioAttentionAnswerServer(connection),
        importScreenPorts: {
          serverPort: new SelvioImportScreenServer(connection),
          snapshotRefreshPort:
            requestSending && new ExecutorSnapshotRefreshScreenPort({ requestSending }),
        },
        ...(requestSending && {
          listingUrlIdReadingPort: executorListingUrlIdReadingPortOf(requestSending),
        }),
      },
      bundleRequestAnswerPorts: {
        bundleRequestAnswerServerPort: new SelvioBundleRequestAnswerServer(connection),
        ...(requestSending && {
          bundleListingReadingPort: new ExecutorBundleListingReadingPort({ requestSending }),
        }),
      },
    },
    unsellableBundleAnswerPorts: {
      productReadingPort,
      productOperationPort: new SelvioProductDetailScreenServer(connection),
    },
  };
}
