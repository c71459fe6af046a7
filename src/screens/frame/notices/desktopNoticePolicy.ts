import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import type { DesktopNotice } from '#shared/windowBridge/bridgeRecords.ts';

export enum DesktopNoticeDestinationKind {
  PRODUCT = 'PRODUCT',
  NOTIFICATIONS = 'NOTIFICATIONS',
  /** Only opens the window, whatever it shows. */
  WINDOW = 'WINDOW',
}

export type DesktopNoticeDestination =
  | { readonly kind: DesktopNoticeDestinationKind.PRODUCT; readonly productId: number }
  | {
      readonly kind:
        | DesktopNoticeDestinationKind.NOTIFICATIONS
        | DesktopNoticeDestinationKind.WINDOW;
    };

/** Reads what came over a channel. */
export function desktopNoticeDestinationOf(value: unknown): DesktopNoticeDestination | null {
  const { kind, productId }: Readonly<Record<string, unknown>> = Object(value);
  switch (kind) {
    case DesktopNoticeDestinationKind.NOTIFICATIONS:
    case DesktopNoticeDestinationKind.WINDOW:
      return { kind };
    case DesktopNoticeDestinationKind.PRODUCT:
      return typeof productId === 'number' && Number.isSafeInteger(productId) && productId > 0
        ? { kind, productId }
        : null;
    default:
      return null;
  }
}

/** Nothing that sells is withdrawn until the next login, and the window may be closed for days. */
export const LOGIN_ENDED_DESKTOP_NOTICE: DesktopNotice = {
  title: 'Selvio のログインが切れました',
  body: '売れた商品の取り下げが止まっています。Selvio を開いて、再ログインしてください。',
  destination: { kind: DesktopNoticeDestinationKind.WINDOW },
};

export const MAX_DESKTOP_NOTICES_PER_READING = 3;

type NoticedNotification = Pick<
  ScreenNotification,
  'notificationId' | 'notificationKind' | 'isInformational' | 'title' | 'bodyTexts' | 'createdAt'
> & {
  readonly product: Pick<
    NonNullable<ScreenNotification['product']>,
    'productId' | 'productName'
  > | null;
};

export type DesktopNoticeMemory = {
  /** Ids of informational notifications grow. Older ones come up again as newer ones are read. */
  readonly newestToldId: number;
  /** Ids of waiting notifications. They don't grow: such a notification may have the id of what it is about. */
  readonly waitingIds: ReadonlySet<number>;
};

/** Tells new sales, and what the seller has to act on. Without a memory it only begins one. */
export function decideDesktopNotices(
  memory: DesktopNoticeMemory | null,
  notifications: readonly NoticedNotification[],
): { readonly notices: readonly DesktopNotice[]; readonly memory: DesktopNoticeMemory } {
  const { newestToldId, waitingIds } = memory ?? { newestToldId: 0, waitingIds: new Set() };
  const idsOf = (isInformational: boolean) =>
    notifications
      .filter((one) => one.isInformational === isInformational)
      .map(({ notificationId }) => notificationId);
  // A notification that moved to the next page during the reading is listed twice.
  const news = [...new Map(notifications.map((one) => [one.notificationId, one])).values()]
    .filter(({ isInformational, notificationId, notificationKind }) =>
      isInformational
        ? notificationId > newestToldId && notificationKind === NotificationKind.SOLD
        : !waitingIds.has(notificationId),
    )
    .sort(
      (one, other) =>
        other.createdAt.getTime() - one.createdAt.getTime() ||
        other.notificationId - one.notificationId,
    );
  return {
    notices: memory ? noticesOf(news) : [],
    memory: {
      newestToldId: Math.max(newestToldId, ...idsOf(true)),
      waitingIds: new Set(idsOf(false)),
    },
  };
}

function noticesOf(candidates: readonly NoticedNotification[]): readonly DesktopNotice[] {
  if (candidates.length <= MAX_DESKTOP_NOTICES_PER_READING) return candidates.map(noticeOf);
  const ownNoticeCount = MAX_DESKTOP_NOTICES_PER_READING - 1;
  return [
    ...candidates.slice(0, ownNoticeCount).map(noticeOf),
    {
      title: `ほかに ${candidates.length - ownNoticeCount} 件の通知があります`,
      body: 'Selvio の通知の画面でご確認ください。',
      destination: NOTIFICATIONS_DESTINATION,
    },
  ];
}

function noticeOf({ bodyTexts, product, title }: NoticedNotification): DesktopNotice {
  return {
    title,
    body: [...(product ? [product.productName] : []), ...bodyTexts].join('\n'),
    destination: product
      ? { kind: DesktopNoticeDestinationKind.PRODUCT, productId: product.productId }
      : NOTIFICATIONS_DESTINATION,
  };
}

const NOTIFICATIONS_DESTINATION: DesktopNoticeDestination = {
  kind: DesktopNoticeDestinationKind.NOTIFICATIONS,
};
