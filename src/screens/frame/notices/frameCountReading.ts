import { useEffect, useMemo } from 'react';
import { useLocation } from 'react-router';
import {
  type ReadingAnswer,
  RecordReading,
  readingAnswerOf,
} from '#screens/catalogue/saving/recordReading.ts';
import {
  countRereadingScreenPathOf,
  type FrameCounts,
  NO_FRAME_COUNTS,
} from '#screens/navigation/frameCounts.ts';
import {
  useRereadOnScreenReturn,
  useScreenRereadTrigger,
} from '#screens/navigation/rereads/screenRereads.ts';
import {
  NO_SCREEN_REREAD_TRIGGERS,
  type ScreenRereadTriggers,
} from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { SelvioNotificationScreenServer } from '#screens/server/notifications/notificationScreenServer.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { NOTICE_REREADING_MILLISECONDS, useFrameReading } from './frameReading.ts';
import { readNewNotifications } from './newNotificationsReading.ts';

/** For the counts, and for the desktop notices. */
export type NotificationCountPorts = {
  readonly serverPort: Pick<SelvioNotificationScreenServer, 'readNotifications'>;
  readonly rereadTriggers: ScreenRereadTriggers;
};

/** Counts the notifications and the sales; the unread messages come from elsewhere. */
export function useFrameCountReading(countPorts: NotificationCountPorts | null): {
  readonly frameCounts: FrameCounts;
  readonly readFrameCounts: () => void;
} {
  const reading = useMemo(
    () => countPorts && new RecordReading(() => readCounts(countPorts)),
    [countPorts],
  );
  const { record, reread } = useFrameReading(reading);
  const screenPath = countRereadingScreenPathOf(useLocation().pathname);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the seller may have settled something on the screen before
  useEffect(() => void reread(), [reread, screenPath]);
  useRepeatedReread(reread, NOTICE_REREADING_MILLISECONDS);
  useScreenRereadTrigger(
    countPorts?.rereadTriggers ?? NO_SCREEN_REREAD_TRIGGERS,
    ScreenRereadTriggerKind.NOTIFICATIONS,
    reread,
  );
  // In a browser there is no executor to trigger a reread.
  useRereadOnScreenReturn(reread);
  return { frameCounts: record ?? NO_FRAME_COUNTS, readFrameCounts: reread };
}

async function readCounts({
  serverPort,
}: NotificationCountPorts): Promise<ReadingAnswer<FrameCounts>> {
  const answer = readingAnswerOf(await readNewNotifications(serverPort, null));
  if (!answer.isRead) return answer;
  const { notifications, saleAttentionCount, totalCount } = answer.record;
  // Informational notifications ask for nothing: 300 new listings would hide one that failed.
  const waitingCount = notifications.filter(({ isInformational }) => !isInformational).length;
  return {
    isRead: true,
    record: {
      ...NO_FRAME_COUNTS,
      unresolvedNotificationCount: waitingCount,
      hasNews: totalCount > waitingCount,
      saleAttentionCount,
    },
  };
}
