import type { NotificationScreenPorts } from '#screens/attentions/notificationScreenPorts.ts';
import type { ScreenRereadTriggers } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { SelvioSalesScreenServer } from '#screens/server/sales/salesScreenServer.ts';
import type { BundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import type { ExecutorMessageThreadTargetKindsPort } from '#screens/session/executorRequests/executorMessageThreadTargetKindsPort.ts';

export type SalesScreenPorts = {
  readonly serverPort: SalesServerPort;
  readonly rereadTriggers: ScreenRereadTriggers;
  /** The next two are there where the screens can ask the executor. */
  readonly bundleListingReadingPort?: BundleListingReadingPort;
  readonly messageThreadTargetKindsPort?: Pick<
    ExecutorMessageThreadTargetKindsPort,
    'readMessageThreadTargetKinds'
  >;
  /** With them the screen also shows the notifications about sales. */
  readonly notificationPorts?: NotificationScreenPorts;
};

export type SalesServerPort = Pick<
  SelvioSalesScreenServer,
  | 'readSaleIntakesAwaitingAnswer'
  | 'searchLinkTargetCandidates'
  | 'readLinkTargetProduct'
  | 'linkSaleIntakeToProduct'
  | 'linkSaleIntakeAsBundle'
  | 'ignoreSaleIntake'
  | 'treatSaleIntakeAsSold'
  | 'readSales'
  | 'registerSaleReturn'
>;
