import { Notification } from 'electron';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { hostLog } from '../hostLog.ts';
import { receiveWindowReport } from '../windowChannels.ts';
import type { MainWindow } from '../windows/mainWindow.ts';
import { decideDesktopNoticeShowing, MAX_HELD_OS_NOTICES } from './desktopNoticeShowingPolicy.ts';

/**
 * Shows the main window's notices as those of the system. A click leads to where they point. Gives a
 * function that takes them away, so that the next seller doesn't read them.
 */
export function registerDesktopNotices(mainWindow: Pick<MainWindow, 'openWith'>): () => void {
  const heldNotices: Notification[] = [];
  receiveWindowReport(
    BRIDGE_MEMBERS.desktopNotices.showDesktopNotice,
    (value, isFromMainWindow) => {
      const decision = decideDesktopNoticeShowing(value, isFromMainWindow);
      if (!decision.isShown) {
        hostLog.warn(`[desktop-notice] 知らせを出さない（${decision.dropReason}）`);
        return;
      }
      const { title, body, destination } = decision;
      const notice = new Notification({ title, body });
      notice.on('click', () =>
        mainWindow.openWith(BRIDGE_MEMBERS.desktopNotices.onDesktopNoticeOpened, destination),
      );
      notice.show();
      heldNotices.push(notice);
      if (heldNotices.length > MAX_HELD_OS_NOTICES) heldNotices.shift();
    },
  );
  return () => {
    for (const notice of heldNotices.splice(0)) notice.close();
  };
}
