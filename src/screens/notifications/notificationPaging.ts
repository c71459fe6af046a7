import type { ScreenNotification } from '#screens/catalogue/notifications/notificationKinds.ts';

/** How many notifications are read at a time. */
export const NOTIFICATION_PAGE_SIZE = 50;

export const MARKED_READ_IDS_PER_REQUEST = 100;

export type NotificationPage = {
  readonly notifications: readonly ScreenNotification[];
  /** On all pages. */
  readonly totalCount: number;
};

export type NotificationPageNavigation = {
  /** Counted from 1; 0 on an empty page. */
  readonly firstPosition: number;
  readonly lastPosition: number;
  readonly previousOffset: number | null;
  readonly nextOffset: number | null;
};

/** What waits for the seller first, each part from the newest on. */
export function arrangeNotifications(
  notifications: readonly ScreenNotification[],
): readonly ScreenNotification[] {
  return notifications.toSorted(
    (one, other) =>
      Number(one.isInformational) - Number(other.isInformational) ||
      other.createdAt.getTime() - one.createdAt.getTime() ||
      other.notificationId - one.notificationId,
  );
}

/** In batches for one request each. What waits for the seller stays unread until it is settled. */
export function planReadMarking(
  notifications: readonly ScreenNotification[],
  markedIds: ReadonlySet<number>,
): readonly (readonly number[])[] {
  const ids = notifications
    .filter(
      ({ isInformational, notificationId }) => isInformational && !markedIds.has(notificationId),
    )
    .map(({ notificationId }) => notificationId);
  return Array.from({ length: Math.ceil(ids.length / MARKED_READ_IDS_PER_REQUEST) }, (_, batch) =>
    ids.slice(batch * MARKED_READ_IDS_PER_REQUEST, (batch + 1) * MARKED_READ_IDS_PER_REQUEST),
  );
}

/**
 * What was news when the page opened stays on it while the seller reads, though marked read by now, and
 * the server lists it no more.
 */
export function withNotificationsBeingRead(
  listed: NotificationPage,
  shown: NotificationPage | null,
): NotificationPage {
  const listedIds = new Set(listed.notifications.map(({ notificationId }) => notificationId));
  const beingRead = (shown?.notifications ?? []).filter(
    ({ isInformational, notificationId }) => isInformational && !listedIds.has(notificationId),
  );
  return {
    notifications: arrangeNotifications([...listed.notifications, ...beingRead]).slice(
      0,
      NOTIFICATION_PAGE_SIZE,
    ),
    totalCount: listed.totalCount + beingRead.length,
  };
}

export function notificationPageNavigationOf(
  offset: number,
  { notifications, totalCount }: NotificationPage,
): NotificationPageNavigation {
  const lastPosition = offset + notifications.length;
  const waitingCount = notifications.filter(({ isInformational }) => !isInformational).length;
  return {
    firstPosition: notifications.length === 0 ? 0 : offset + 1,
    lastPosition,
    previousOffset: offset === 0 ? null : Math.max(0, offset - NOTIFICATION_PAGE_SIZE),
    // Informational notifications leave the list once they are marked read.
    nextOffset: lastPosition < totalCount ? offset + waitingCount : null,
  };
}
