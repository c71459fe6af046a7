import type { ScreenRereadTriggers } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { SelvioDoubleSaleAnswerServer } from '#screens/server/attentions/doubleSaleAnswerServer.ts';
import type { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { BundleAnswerPorts } from './BundleRequestQuestionView.tsx';
import type { AttentionAnswerPorts } from './useAttentionAnswerSending.ts';
import type { ProductReadingPort } from './useProductReading.ts';

export type NotificationScreenPorts = {
  readonly serverPort: NotificationServerPort;
  readonly doubleSaleAnswerServerPort: DoubleSaleAnswerServerPort;
  readonly rereadTriggers: ScreenRereadTriggers;
  readonly thisDeviceId: string | null;
  readonly clock: { readonly now: () => Date };
  /** Without the next two, questions are answered on the product's screen. */
  readonly answerPorts?: NotificationAnswerPorts;
  readonly unsellableBundleAnswerPorts?: UnsellableBundleAnswerPorts;
};

export type NotificationServerPort = Pick<
  SelvioNotificationScreenServer,
  | 'readNotifications'
  | 'readSeenNotifications'
  | 'markNotificationsRead'
  | 'answerResumeQuestion'
  | 'acknowledgeDoubleSale'
  | 'retryAccountFailures'
  | 'readRetryableFailures'
  | 'retryOneFailure'
>;

export type DoubleSaleAnswerServerPort = Pick<
  SelvioDoubleSaleAnswerServer,
  'readCompetingSales' | 'registerCancelledTradeChoice'
>;

/** For the windows that ask what the product's screen asks too. */
export type NotificationAnswerPorts = {
  readonly productReadingPort: ProductReadingPort;
  readonly attentionAnswerPorts: AttentionAnswerPorts;
  readonly bundleRequestAnswerPorts: BundleAnswerPorts;
};

export type UnsellableBundleAnswerPorts = {
  readonly productReadingPort: ProductReadingPort;
  readonly productOperationPort: Pick<
    ProductDetailServerPort,
    'turnOffListingSwitch' | 'restoreProduct'
  >;
};
