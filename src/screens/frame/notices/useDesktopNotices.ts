import { useEffect, useMemo, useRef } from 'react';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import type { AskBeforeLeaving } from '#screens/navigation/leaving/unsavedWork.tsx';
import { useScreenRereadTrigger } from '#screens/navigation/rereads/screenRereads.ts';
import { NO_SCREEN_REREAD_TRIGGERS } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { NOTIFICATION_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import {
  type DesktopNoticeDestination,
  DesktopNoticeDestinationKind,
  type DesktopNoticeMemory,
  decideDesktopNotices,
  desktopNoticeDestinationOf,
} from './desktopNoticePolicy.ts';
import type { NotificationCountPorts } from './frameCountReading.ts';
import { NOTICE_REREADING_MILLISECONDS, useFrameReading } from './frameReading.ts';
import { readNewNotifications } from './newNotificationsReading.ts';

type DesktopNoticesInput = {
  readonly countPorts: NotificationCountPorts | null;
  readonly desktopNoticePort: ScreenHost['desktopNotices'];
  readonly askLeaving?: AskBeforeLeaving;
};

/** Tells the seller of new notifications also while the window is hidden. */
export function useDesktopNotices({
  countPorts,
  desktopNoticePort,
  askLeaving,
}: DesktopNoticesInput): void {
  const notifiedPorts = desktopNoticePort ? countPorts : null;
  const memory = useRef<DesktopNoticeMemory | null>(null);
  const reading = useMemo(
    () =>
      notifiedPorts &&
      newServerReading(() =>
        readNewNotifications(notifiedPorts.serverPort, memory.current?.newestToldId ?? null),
      ),
    [notifiedPorts],
  );
  const { record, reread } = useFrameReading(reading);
  useEffect(() => void reread(), [reread]);
  useRepeatedReread(reread, NOTICE_REREADING_MILLISECONDS);
  useScreenRereadTrigger(
    notifiedPorts?.rereadTriggers ?? NO_SCREEN_REREAD_TRIGGERS,
    ScreenRereadTriggerKind.NOTIFICATIONS,
    reread,
  );
  useEffect(() => {
    if (!record) return;
    const decision = decideDesktopNotices(memory.current, record.notifications);
    memory.current = decision.memory;
    for (const notice of decision.notices) desktopNoticePort?.showDesktopNotice(notice);
  }, [record, desktopNoticePort]);

  const openScreen = useLatestValue(useConfirmedScreenOpening(askLeaving));
  useEffect(
    () =>
      desktopNoticePort?.onDesktopNoticeOpened((opened) => {
        const destination = desktopNoticeDestinationOf(opened);
        const screenPath = destination && screenPathOf(destination);
        if (screenPath) void openScreen.current(screenPath);
      }),
    [desktopNoticePort, openScreen],
  );
}

/** Null when the window need only be open. */
function screenPathOf(destination: DesktopNoticeDestination): string | null {
  switch (destination.kind) {
    case DesktopNoticeDestinationKind.PRODUCT:
      return productScreenPathOf(destination.productId);
    case DesktopNoticeDestinationKind.NOTIFICATIONS:
      return NOTIFICATION_SCREEN_PATH_IN_FRAME;
    case DesktopNoticeDestinationKind.WINDOW:
      return null;
  }
}
