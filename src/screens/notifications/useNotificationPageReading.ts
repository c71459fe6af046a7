import { useEffect, useRef, useState } from 'react';
import type {
  NotificationScreenPorts,
  NotificationServerPort,
} from '#screens/attentions/notificationScreenPorts.ts';
import type { ScreenNotification } from '#screens/catalogue/notifications/notificationKinds.ts';
import { newPagedReading } from '#screens/catalogue/saving/pagedReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useFrameCountReread } from '#screens/navigation/rereads/frameCountReread.ts';
import {
  usePacedListingStatesReread,
  useRereadOnScreenReturn,
  useScreenRereadTrigger,
} from '#screens/navigation/rereads/screenRereads.ts';
import { PRODUCT_LIST_TRIGGERED_REREAD_INTERVAL_MILLISECONDS } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import {
  NOTIFICATION_PAGE_SIZE,
  type NotificationPage,
  planReadMarking,
  withNotificationsBeingRead,
} from './notificationPaging.ts';

const { NOTIFICATIONS } = ScreenRereadTriggerKind;

/** As often as the frame counts them: beside its count, "対応が必要なことはありません" would be untrue. */
const REREADING_MILLISECONDS = 60_000;

/** Reads the notifications, and marks as read what the seller has seen. */
export function useNotificationPageReading({
  clock,
  rereadTriggers,
  serverPort,
}: Pick<NotificationScreenPorts, 'clock' | 'rereadTriggers' | 'serverPort'>) {
  const [{ reading, stepTo }] = useState(() =>
    newPagedReading<NotificationPage>({
      clock,
      pageSize: NOTIFICATION_PAGE_SIZE,
      totalCountOf: ({ totalCount }) => totalCount,
      read: async (offset, shown) => {
        const [answer, latestShown] = await Promise.all([
          serverPort.readNotifications({ offset, limit: NOTIFICATION_PAGE_SIZE }),
          latestOfNews(shown, serverPort),
        ]);
        if (answer.kind === ServerAnswerKind.DONE) {
          return { ...answer, doneBody: withNotificationsBeingRead(answer.doneBody, latestShown) };
        }
        rereadTriggers.reportRereadNotFinished(NOTIFICATIONS);
        return answer;
      },
    }),
  );
  const { record: page, notice: readingNotice } = useRecordReading(reading);
  useScreenRereadTrigger(rereadTriggers, NOTIFICATIONS, reading.reread);
  // A sale's notification tells where else the product is on sale, and no other one comes when that ends.
  usePacedListingStatesReread(
    rereadTriggers,
    PRODUCT_LIST_TRIGGERED_REREAD_INTERVAL_MILLISECONDS,
    reading.reread,
  );
  // In a browser there is no executor to trigger a reread.
  useRepeatedReread(reading.reread, REREADING_MILLISECONDS);
  useRereadOnScreenReturn(reading.reread);
  const markingNotice = useReadMarking(page?.content.notifications, serverPort);
  return { page, readingNotice, markingNotice, reread: reading.reread, stepTo };
}

/** Reads the news on show again. Marked as read, it is now listed among what was seen. */
async function latestOfNews(
  shown: NotificationPage | null,
  { readSeenNotifications }: Pick<NotificationServerPort, 'readSeenNotifications'>,
): Promise<NotificationPage | null> {
  if (!shown?.notifications.some(({ isInformational }) => isInformational)) return shown;
  const answer = await readSeenNotifications();
  if (answer.kind !== ServerAnswerKind.DONE) return shown;
  const seenById = new Map(answer.doneBody.notifications.map((one) => [one.notificationId, one]));
  return {
    ...shown,
    notifications: shown.notifications.map((one) =>
      one.isInformational ? (seenById.get(one.notificationId) ?? one) : one,
    ),
  };
}

/** Gives why the last marking failed, if it did. */
function useReadMarking(
  notifications: readonly ScreenNotification[] | undefined,
  { markNotificationsRead }: Pick<NotificationServerPort, 'markNotificationsRead'>,
): CustomerNotice | null {
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const markedIds = useRef(new Set<number>());
  const rereadFrameCounts = useFrameCountReread();
  useEffect(() => {
    const mark = async (ids: readonly number[]) => {
      for (const id of ids) markedIds.current.add(id);
      const answer = await markNotificationsRead(ids);
      if (answer.kind === ServerAnswerKind.DONE) {
        setNotice(null);
        rereadFrameCounts();
        return;
      }
      for (const id of ids) markedIds.current.delete(id);
      setNotice(noticeOfFailedAnswer(answer));
    };
    const markWhatIsSeen = () => {
      // What arrives while the window is hidden is news until the seller comes back.
      if (document.visibilityState === 'hidden') return;
      for (const ids of planReadMarking(notifications ?? [], markedIds.current)) void mark(ids);
    };
    markWhatIsSeen();
    document.addEventListener('visibilitychange', markWhatIsSeen);
    return () => document.removeEventListener('visibilitychange', markWhatIsSeen);
  }, [notifications, markNotificationsRead, rereadFrameCounts]);
  return notice;
}
