import { useEffect, useMemo, useRef } from 'react';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import type { AskBeforeLeaving } from '#screens/navigation/leaving/unsavedWork.tsx';
import { useScreenRereadTrigger } from '#screens/navigation/rereads/screenRereads.ts';
import { NO_SCREEN_REREAD_TRIGGERS } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { NOTIFICATION_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { NOTIFICATION_PAGE_SIZE } from '#screens/notifications/notificationPaging.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import {
  type DesktopNoticeDestination,
  DesktopNoticeDestinationKind,
  decideDesktopNotices,
  desktopNoticeDestinationOf,
  NO_DESKTOP_NOTICE_MEMORY,
} from './desktopNoticePolicy.ts';
import type { NotificationCountPorts } from './frameCountReading.ts';
import { useFrameReading } from './frameReading.ts';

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
  const reading = useMemo(
    () =>
      notifiedPorts &&
      newServerReading(() =>
        notifiedPorts.serverPort.readNotifications({ offset: 0, limit: NOTIFICATION_PAGE_SIZE }),
      ),
    [notifiedPorts],
  );
  const { record, reread } = useFrameReading(reading);
  useEffect(() => void reread(), [reread]);
  useScreenRereadTrigger(
    notifiedPorts?.rereadTriggers ?? NO_SCREEN_REREAD_TRIGGERS,
    ScreenRereadTriggerKind.NOTIFICATIONS,
    reread,
  );
  const memory = useRef(NO_DESKTOP_NOTICE_MEMORY);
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
        if (destination) void openScreen.current(screenPathOf(destination));
      }),
    [desktopNoticePort, openScreen],
  );
}

function screenPathOf(destination: DesktopNoticeDestination): string {
  switch (destination.kind) {
    case DesktopNoticeDestinationKind.PRODUCT:
      return productScreenPathOf(destination.productId);
    case DesktopNoticeDestinationKind.NOTIFICATIONS:
      return NOTIFICATION_SCREEN_PATH_IN_FRAME;
  }
}
