import type {
  DoubleSaleAnswerServerPort,
  NotificationScreenPorts,
  NotificationServerPort,
} from '#screens/attentions/notificationScreenPorts.ts';
import {
  type CompetingSales,
  CompetingTradeState,
} from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import { NO_SCREEN_REREAD_TRIGGERS } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import type { NotificationPage } from './notificationPaging.ts';

// For samples and tests.

export const SAMPLE_NOW = new Date('2026-03-10T03:00:00Z');

export const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

export const doneOf = <DoneBody>(doneBody: DoneBody) =>
  ({ kind: ServerAnswerKind.DONE, doneBody }) as const;

export const refusalOf = (refusalReason: string) =>
  ({ kind: ServerAnswerKind.REFUSED, refusalReason, errorNumber: 'E-NOTICE-1' }) as const;

/** As many minutes old as its id says. */
export function sampleNotificationOf(
  notificationId: number,
  changes: Partial<ScreenNotification> = {},
): ScreenNotification {
  return {
    notificationId,
    notificationKind: NotificationKind.LISTED,
    isInformational: true,
    title: '出品しました',
    bodyTexts: [],
    createdAt: new Date(SAMPLE_NOW.getTime() - notificationId * 60_000),
    product: { productId: 7, productName: 'デニムジャケット', coverImageUrl: null },
    platform: { platformCode: 'MERCARI', platformName: 'メルカリ' },
    platformAccountId: 1,
    answerSubject: null,
    saleId: null,
    soldNotice: null,
    unsellableBundle: null,
    bulkFailureRetries: [],
    ...changes,
  };
}

/** The server lists the same notifications every time, unless a test says otherwise. */
export function sampleNotificationPorts(
  notifications: readonly ScreenNotification[],
  {
    server = {},
    ...others
  }: Partial<NotificationScreenPorts> & {
    readonly server?: Partial<NotificationServerPort>;
  } = {},
): NotificationScreenPorts {
  return {
    serverPort: createScriptedScreenPort<NotificationServerPort>({
      readNotifications: async () => notificationsAnswerOf(notifications),
      markNotificationsRead: async () => doneOf(null),
      readSeenNotifications: async () => doneOf({ notifications: [] }),
      ...server,
    }),
    doubleSaleAnswerServerPort: createScriptedScreenPort<DoubleSaleAnswerServerPort>({
      readCompetingSales: async () => doneOf(SAMPLE_COMPETING_SALES),
    }),
    rereadTriggers: NO_SCREEN_REREAD_TRIGGERS,
    thisDeviceId: 'pc',
    clock: { now: () => SAMPLE_NOW },
    ...others,
  };
}

export function notificationsAnswerOf(
  notifications: readonly ScreenNotification[],
  totalCount = notifications.length,
): ServerAnswer<NotificationPage & { readonly saleAttentionCount: number }> {
  return doneOf({ notifications, totalCount, saleAttentionCount: 0 });
}

export const SAMPLE_COMPETING_SALES: CompetingSales = {
  isUnresolved: true,
  unresolvedShortage: 1,
  productId: 7,
  productName: 'デニムジャケット',
  variationName: 'M',
  competingSales: [
    {
      saleId: 1,
      platformCode: 'MERCARI',
      platformName: 'メルカリ',
      soldAt: new Date('2026-03-10T02:50:00Z'),
      quantity: 1,
      shortage: 0,
      tradeState: CompetingTradeState.IN_PROGRESS,
    },
    {
      saleId: 2,
      platformCode: 'RAKUMA',
      platformName: 'ラクマ',
      soldAt: new Date('2026-03-10T02:55:00Z'),
      quantity: 1,
      shortage: 1,
      tradeState: CompetingTradeState.IN_PROGRESS,
    },
  ],
};
