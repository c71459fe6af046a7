import { createNotificationScreenPorts } from '#screens/attentions/createNotificationScreenPorts.ts';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { connectServerPorts } from '#screens/server/connectServerPorts.ts';
import { SelvioSalesScreenServer } from '#screens/server/sales/salesScreenServer.ts';
import { ExecutorBundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import { ExecutorMessageThreadTargetKindsPort } from '#screens/session/executorRequests/executorMessageThreadTargetKindsPort.ts';
import { isScreenServerDisconnection } from '#screens/session/screenHost/connectScreenServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { readingEachListingOnce } from './saleIntake/useSoldListingReading.ts';
import type { SalesScreenPorts } from './salesScreenPorts.ts';

export function createSalesScreenPorts(
  host: ScreenHost,
): SalesScreenPorts | ListingScreenDisconnection {
  const connection = connectServerPorts(host, '[salesScreen] サーバの答えが宣言の形でなかった');
  if (isScreenServerDisconnection(connection)) return connection;
  const { executorRequestSending: requestSending } = host;
  const notificationPorts = createNotificationScreenPorts(host);
  return {
    serverPort: new SelvioSalesScreenServer(connection),
    rereadTriggers: host.screenRereadTriggers,
    ...(requestSending && {
      bundleListingReadingPort: readingEachListingOnce(
        new ExecutorBundleListingReadingPort({ requestSending }),
      ),
      messageThreadTargetKindsPort: new ExecutorMessageThreadTargetKindsPort({ requestSending }),
    }),
    ...(!isScreenServerDisconnection(notificationPorts) && { notificationPorts }),
  };
}
