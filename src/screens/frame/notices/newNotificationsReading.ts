import type { ScreenNotification } from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { NOTIFICATION_PAGE_SIZE } from '#screens/notifications/notificationPaging.ts';

type AgedNotification = Pick<ScreenNotification, 'notificationId' | 'isInformational'>;

type NotificationsRead<Notification> = {
  readonly notifications: readonly Notification[];
  readonly totalCount: number;
};

/**
 * Reads all notifications that wait for the seller, which come first and may fill many pages, and then the
 * informational ones as far as they are new. The server lists both from the newest on.
 */
export async function readNewNotifications<
  Notification extends AgedNotification,
  Read extends NotificationsRead<Notification>,
>(
  {
    readNotifications,
  }: {
    readonly readNotifications: (page: {
      readonly offset: number;
      readonly limit: number;
    }) => Promise<ServerAnswer<Read & NotificationsRead<Notification>>>;
  },
  newestToldId: number | null,
): Promise<ServerAnswer<Read & NotificationsRead<Notification>>> {
  const found: Notification[] = [];
  for (;;) {
    const answer = await readNotifications({
      offset: found.length,
      limit: NOTIFICATION_PAGE_SIZE,
    });
    if (answer.kind !== ServerAnswerKind.DONE) return answer;
    const { notifications, totalCount } = answer.doneBody;
    found.push(...notifications);
    const isNewsOver = notifications.some(
      ({ isInformational, notificationId }) =>
        isInformational && (newestToldId === null || notificationId <= newestToldId),
    );
    if (isNewsOver || notifications.length === 0 || found.length >= totalCount) {
      return {
        kind: ServerAnswerKind.DONE,
        doneBody: { ...answer.doneBody, notifications: found },
      };
    }
  }
}
