import type { ExecutorMessageThreadTargetKindsPort } from '#screens/messages/executorPort/executorMessageThreadTargetKindsPort.ts';
import type { ScreenRereadTriggers } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { NotificationScreenPorts } from '#screens/notifications/notificationScreenPorts.ts';
import type { ListingScreenPorts } from '#screens/product/ports/listingScreenPorts.ts';
import type { SelvioSalesScreenServer } from '#screens/server/sales/salesScreenServer.ts';

export type SalesScreenPorts = {
  readonly serverPort: SalesServerPort;
  readonly rereadTriggers: ScreenRereadTriggers;
  /** The next two are there where the screens can ask the executor. */
  readonly bundleListingReadingPort?: Required<ListingScreenPorts>['bundleListingReadingPort'];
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
