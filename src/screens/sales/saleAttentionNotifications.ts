import {
  NotificationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';

/** Notifications about sales that wait for the seller. */
export type SaleAttentionNotifications = {
  readonly notifications: readonly ScreenNotification[];
  /** There may be more than were read. */
  readonly isCutShort: boolean;
};

type ReadingPort = Pick<SelvioNotificationScreenServer, 'readNotifications'>;

const PAGE_SIZE = 100;
const PAGE_LIMIT = 5;

/** Goes through the pages as far as the seller has to act: those come before what is only told. */
export async function readSaleAttentionNotifications({
  readNotifications,
}: ReadingPort): Promise<ServerAnswer<SaleAttentionNotifications>> {
  // By id: a notification that arrives meanwhile moves the others to the next page.
  const found = new Map<number, ScreenNotification>();
  const doneWith = (isCutShort: boolean) => ({
    kind: ServerAnswerKind.DONE as const,
    doneBody: { notifications: [...found.values()], isCutShort },
  });
  let offset = 0;
  for (let page = 0; page < PAGE_LIMIT; page += 1) {
    const answer = await readNotifications({ offset, limit: PAGE_SIZE });
    if (answer.kind !== ServerAnswerKind.DONE) return answer;
    const { notifications, totalCount } = answer.doneBody;
    for (const notification of notifications.filter(isSaleAttention)) {
      found.set(notification.notificationId, notification);
    }
    offset += notifications.length;
    const isLastPage =
      notifications.length === 0 ||
      notifications.some(({ isInformational }) => isInformational) ||
      offset >= totalCount;
    if (isLastPage) return doneWith(false);
  }
  return doneWith(true);
}

/** Leaves out sales that Selvio can't settle: the screen reads them themselves, not their notifications. */
function isSaleAttention({ isInformational, notificationKind }: ScreenNotification): boolean {
  return (
    !isInformational &&
    (notificationKind === NotificationKind.DOUBLE_SALE ||
      notificationKind === NotificationKind.SALE_CANCELLED)
  );
}
