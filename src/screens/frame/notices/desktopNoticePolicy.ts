import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import type { DesktopNotice } from '#shared/windowBridge/bridgeRecords.ts';

export enum DesktopNoticeDestinationKind {
  PRODUCT = 'PRODUCT',
  NOTIFICATIONS = 'NOTIFICATIONS',
}

export type DesktopNoticeDestination =
  | { readonly kind: DesktopNoticeDestinationKind.PRODUCT; readonly productId: number }
  | { readonly kind: DesktopNoticeDestinationKind.NOTIFICATIONS };

/** Reads what came over a channel. */
export function desktopNoticeDestinationOf(value: unknown): DesktopNoticeDestination | null {
  const { kind, productId }: Readonly<Record<string, unknown>> = Object(value);
  switch (kind) {
    case DesktopNoticeDestinationKind.NOTIFICATIONS:
      return { kind };
    case DesktopNoticeDestinationKind.PRODUCT:
      return typeof productId === 'number' && Number.isSafeInteger(productId) && productId > 0
        ? { kind, productId }
        : null;
    default:
      return null;
  }
}

export const MAX_DESKTOP_NOTICES_PER_READING = 3;
export const MAX_KNOWN_NOTIFICATION_IDS = 500;

type DesktopNoticeMemory = {
  readonly hasReadOnce: boolean;
  /** The largest, and so the newest, first. */
  readonly knownNotificationIds: readonly number[];
};

type NoticedNotification = Pick<
  ScreenNotification,
  'notificationId' | 'notificationKind' | 'isInformational' | 'title' | 'bodyTexts' | 'createdAt'
> & {
  readonly product: Pick<
    NonNullable<ScreenNotification['product']>,
    'productId' | 'productName'
  > | null;
};

export const NO_DESKTOP_NOTICE_MEMORY: DesktopNoticeMemory = {
  hasReadOnce: false,
  knownNotificationIds: [],
};

/** Of what is new, tells the sales and what the seller has to act on. The first reading only learns. */
export function decideDesktopNotices(
  { hasReadOnce, knownNotificationIds }: DesktopNoticeMemory,
  notifications: readonly NoticedNotification[],
): { readonly notices: readonly DesktopNotice[]; readonly memory: DesktopNoticeMemory } {
  const knownIds = new Set(knownNotificationIds);
  const newNotifications = notifications.filter(({ notificationId }) => {
    const isNew = !knownIds.has(notificationId);
    knownIds.add(notificationId);
    return isNew;
  });
  const candidates = newNotifications
    .filter(
      ({ isInformational, notificationKind }) =>
        notificationKind === NotificationKind.SOLD || !isInformational,
    )
    .sort(
      (one, other) =>
        other.createdAt.getTime() - one.createdAt.getTime() ||
        other.notificationId - one.notificationId,
    );
  return {
    notices: hasReadOnce ? noticesOf(candidates) : [],
    memory: {
      hasReadOnce: true,
      knownNotificationIds: [...knownIds]
        .sort((one, other) => other - one)
        .slice(0, MAX_KNOWN_NOTIFICATION_IDS),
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
