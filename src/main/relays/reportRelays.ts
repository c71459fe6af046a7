import {
  BRIDGE_MEMBERS,
  type HearingMember,
  type TellingMember,
} from '#shared/windowBridge/bridgeMembers.ts';
import { hostLog } from '../hostLog.ts';
import { isWindowOpen, receiveWindowReport, sendHostNotice } from '../windowChannels.ts';
import {
  decideLoginReportForScreenRelaying,
  decideMaintenanceAnnouncementRelaying,
  decidePersistentJobFailureRelaying,
  decideScreenRereadTriggerRelaying,
  type ExecutorReport,
  type ReportDecision,
  ReportDropReason,
} from './reportRelayPolicy.ts';

/** The reports that one window sends to the other without waiting for an answer. */
export function registerReportRelays(): void {
  relayToMainWindow(
    BRIDGE_MEMBERS.executorWindow.sendScreenRereadTrigger,
    BRIDGE_MEMBERS.screenRereadTriggers.onScreenRereadTrigger,
    decideScreenRereadTriggerRelaying,
    '受け取らない画面への読み直しのきっかけ',
  );
  relayToMainWindow(
    BRIDGE_MEMBERS.executorWindow.sendLoginReportForScreen,
    BRIDGE_MEMBERS.loginReportsForScreen.onLoginReportForScreen,
    decideLoginReportForScreenRelaying,
    '受け取らない画面へのログインの知らせ',
  );
  relayToMainWindow(
    BRIDGE_MEMBERS.executorWindow.sendPersistentJobFailure,
    BRIDGE_MEMBERS.persistentJobFailures.onPersistentJobFailure,
    decidePersistentJobFailureRelaying,
    '受け取らない続いて直らない失敗の値',
  );
  receiveWindowReport(
    BRIDGE_MEMBERS.maintenanceAnnouncementSending.sendMaintenanceAnnounced,
    (value, isFromMainWindow) => {
      const decision = decideMaintenanceAnnouncementRelaying({
        value,
        isFromMainWindow,
        isExecutorWindowOpen: isWindowOpen('executor'),
      });
      if (decision.isTaken) {
        sendHostNotice(
          'executor',
          BRIDGE_MEMBERS.executorWindow.onMaintenanceAnnounced,
          decision.value,
        );
      } else warnOfDropped('受け取らないメンテナンスの告知の値', decision);
    },
  );
}

function relayToMainWindow(
  report: TellingMember,
  notice: HearingMember<[unknown]>,
  decide: (report: ExecutorReport) => ReportDecision<unknown>,
  droppedWhat: string,
): void {
  receiveWindowReport(report, (value, isFromExecutorWindow) => {
    const isMainWindowOpen = isWindowOpen('main');
    const decision = decide({ value, isFromExecutorWindow, isMainWindowOpen });
    if (decision.isTaken) sendHostNotice('main', notice, decision.value);
    else warnOfDropped(droppedWhat, decision);
  });
}

function warnOfDropped(
  what: string,
  { dropReason }: Extract<ReportDecision<unknown>, { isTaken: false }>,
): void {
  // The executor reports every few seconds, and a closed main window is nothing out of order.
  if (dropReason === ReportDropReason.MAIN_WINDOW_NOT_OPEN) return;
  hostLog.warn(`[executor-window] ${what} (${dropReason})`);
}
