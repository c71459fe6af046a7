import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import {
  createListingScreenPorts,
  isListingScreenDisconnection,
} from '#screens/product/ports/createListingScreenPorts.ts';
import { SelvioDoubleSaleAnswerServer } from '#screens/server/attentions/doubleSaleAnswerServer.ts';
import { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';
import { DISCONNECTION_CAUSE_BY_BASE_URL_REASON } from '#screens/session/screenHost/connectScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { NotificationScreenPorts } from './notificationScreenPorts.ts';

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
      logContractMismatch: (failure: unknown) =>
        console.error('[notificationScreen] サーバの答えが宣言の形でなかった', failure),
    },
  };
  return {
    serverPort: new SelvioNotificationScreenServer(portParts),
    doubleSaleAnswerServerPort: new SelvioDoubleSaleAnswerServer(portParts),
    rereadTriggers: host.screenRereadTriggers,
    thisDeviceId: host.thisDevice?.deviceId ?? null,
    clock: { now: () => new Date() },
    ...answerPortsOf(host),
  };
}

function answerPortsOf(
  host: ScreenHost,
): Pick<NotificationScreenPorts, 'answerPorts' | 'unsellableBundleAnswerPorts'> {
  const ports = createListingScreenPorts(host);
  if (isListingScreenDisconnection(ports)) return {};
  const {
    attentionAnswerServerPort,
    bundleListingReadingPort,
    bundleRequestAnswerServerPort,
    importScreenPorts,
    listingUrlIdReadingPort,
    productDetailServerPort: productOperationPort,
    serverPort: productReadingPort,
  } = ports;
  return {
    ...(attentionAnswerServerPort &&
      bundleRequestAnswerServerPort && {
        answerPorts: {
          productReadingPort,
          attentionAnswerPorts: {
            attentionAnswerServerPort,
            importScreenPorts,
            listingUrlIdReadingPort,
          },
          bundleRequestAnswerPorts: { bundleRequestAnswerServerPort, bundleListingReadingPort },
        },
      }),
    ...(productOperationPort && {
      unsellableBundleAnswerPorts: { productReadingPort, productOperationPort },
    }),
  };
}
