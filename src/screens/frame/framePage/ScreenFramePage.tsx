import { useMemo } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import type { FrameCounts } from '#screens/navigation/frameCounts.ts';
import { FrameCountRereadContext } from '#screens/navigation/rereads/frameCountReread.ts';
import {
  useFrameCountsSharing,
  usePlatformAccountMarksSharing,
} from '#screens/navigation/screenTopBarSharing.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { FRAMED_SCREENS } from '../framedScreens/framedScreens.tsx';
import { useFramedScreensShownHere } from '../framedScreens/useFramedScreensShownHere.ts';
import { createScreenFramePorts, type ScreenFramePorts } from '../framePorts/screenFramePorts.ts';
import type { FramedScreen } from '../navigation/framedScreen.ts';
import { useFrameCountReading } from '../notices/frameCountReading.ts';
import { useDesktopNotices } from '../notices/useDesktopNotices.ts';
import { usePlatformMessagesCount } from '../notices/usePlatformMessagesCount.ts';
import { moreSheetLineClassOf, PhoneScreenTabs } from '../phoneAndBack/PhoneScreenTabs.tsx';
import { useIsOnScreenKeyboardAssumed } from '../phoneAndBack/useIsOnScreenKeyboardAssumed.ts';
import { usePlatformAccountMarks } from '../platformAccounts/usePlatformAccountMarks.ts';
import { FrameMainColumn } from './FrameMainColumn.tsx';
import { FrameSideBar, FrameSubLinks } from './FrameSideBar.tsx';

type ScreenFramePageInputs = {
  readonly framedScreens?: readonly FramedScreen[];
  /** Replace the ports that the frame builds itself. */
  readonly ports?: Partial<ScreenFramePorts>;
};

/** What stands around every screen after the login, and the opened screen in it. */
export function ScreenFramePage({
  framedScreens = FRAMED_SCREENS,
  ports: givenPorts,
}: ScreenFramePageInputs) {
  const host = useScreenHost();
  const ports = useMemo(
    () => ({ ...createScreenFramePorts(host), ...givenPorts }),
    [host, givenPorts],
  );
  const isNarrowFrameWidth = useIsNarrowFrameWidth();
  const isKeyboardAssumed = useIsOnScreenKeyboardAssumed();
  const shownScreens = useFramedScreensShownHere(framedScreens);
  const { frameCounts, readFrameCounts } = useFrameCounts(ports);
  useFrameCountsSharing(frameCounts);
  // A narrow frame has no room for the accounts' marks.
  usePlatformAccountMarksSharing(
    usePlatformAccountMarks(isNarrowFrameWidth ? null : ports.platformAccountMarks),
  );
  useDesktopNotices({
    countPorts: ports.notificationCount,
    desktopNoticePort: host.desktopNotices,
  });
  return (
    <FrameCountRereadContext value={readFrameCounts}>
      <div className={cn('flex min-h-80 flex-1', isNarrowFrameWidth && 'flex-col')}>
        {!isNarrowFrameWidth && (
          <FrameSideBar framedScreens={shownScreens} frameCounts={frameCounts} />
        )}
        <FrameMainColumn
          ports={ports}
          framedScreens={shownScreens}
          frameCounts={frameCounts}
          isWorkLineHidden={isKeyboardAssumed}
        />
        {isNarrowFrameWidth && !isKeyboardAssumed && (
          <PhoneScreenTabs
            framedScreens={shownScreens}
            frameCounts={frameCounts}
            renderSubLines={(onLinkFollowed) => (
              <FrameSubLinks lineClassOf={moreSheetLineClassOf} onLinkFollowed={onLinkFollowed} />
            )}
          />
        )}
      </div>
    </FrameCountRereadContext>
  );
}

function useFrameCounts({ notificationCount, platformMessagesCount }: ScreenFramePorts) {
  const { frameCounts: readCounts, readFrameCounts } = useFrameCountReading(notificationCount);
  const unreadPlatformMessageCount = usePlatformMessagesCount(platformMessagesCount);
  const frameCounts = useMemo<FrameCounts>(
    () => ({ ...readCounts, unreadPlatformMessageCount }),
    [readCounts, unreadPlatformMessageCount],
  );
  return { frameCounts, readFrameCounts };
}
