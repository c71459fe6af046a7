import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { AnnouncementBannerPorts } from '../announcements/useAnnouncements.ts';
import type { FrameBandsPorts } from '../bands/useFrameBands.ts';
import type { FirstUseGuidancePorts } from '../firstUse/firstUseGuidancePorts.ts';
import type { NotificationCountPorts } from '../notices/frameCountReading.ts';
import type { PlatformChangeBandPorts } from '../notices/PlatformChangeBand.tsx';
import type { PlatformMessagesCountPorts } from '../notices/usePlatformMessagesCount.ts';
import type { UnaddedAccountNoticePorts } from '../platformAccounts/UnaddedAccountNoticeWindow.tsx';
import type { PlatformAccountMarksPorts } from '../platformAccounts/usePlatformAccountMarks.ts';
import { createAnnouncementBannerPorts } from './announcementBannerPorts.ts';
import {
  createFirstUseGuidancePorts,
  createFrameBandsPorts,
  createNotificationCountPorts,
  createPlatformAccountMarksPorts,
  createPlatformChangeBandPorts,
  createPlatformMessagesCountPorts,
  createUnaddedAccountNoticePorts,
} from './framePorts.ts';

/** What the frame shows around the screens. A part without ports is left out. */
export type ScreenFramePorts = {
  readonly frameBands: FrameBandsPorts | null;
  readonly announcementBanner: AnnouncementBannerPorts | null;
  readonly platformChangeBand: PlatformChangeBandPorts | null;
  readonly firstUseGuidance: FirstUseGuidancePorts | null;
  readonly notificationCount: NotificationCountPorts | null;
  readonly platformMessagesCount: PlatformMessagesCountPorts | null;
  readonly platformAccountMarks: PlatformAccountMarksPorts | null;
  readonly unaddedAccountNotice: UnaddedAccountNoticePorts | null;
};

export function createScreenFramePorts(host: ScreenHost): ScreenFramePorts {
  return {
    frameBands: createFrameBandsPorts(host),
    announcementBanner: createAnnouncementBannerPorts(host),
    platformChangeBand: createPlatformChangeBandPorts(host),
    firstUseGuidance: createFirstUseGuidancePorts(host),
    notificationCount: createNotificationCountPorts(host),
    platformMessagesCount: createPlatformMessagesCountPorts(host),
    platformAccountMarks: createPlatformAccountMarksPorts(host),
    unaddedAccountNotice: createUnaddedAccountNoticePorts(host),
  };
}
