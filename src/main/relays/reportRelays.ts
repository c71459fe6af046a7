import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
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
  receiveWindowReport(BRIDGE_MEMBERS.executorWindow.sendScreenRereadTrigger, (value, isAllowed) => {
    const decision = decideScreenRereadTriggerRelaying(executorReportOf(value, isAllowed));
    if (decision.isTaken)
      sendHostNotice(
        'main',
        BRIDGE_MEMBERS.screenRereadTriggers.onScreenRereadTrigger,
        decision.value,
      );
    else warnOfDropped('受け取らない画面への読み直しのきっかけ', decision);
  });

  receiveWindowReport(
    BRIDGE_MEMBERS.executorWindow.sendLoginReportForScreen,
    (value, isAllowed) => {
      const decision = decideLoginReportForScreenRelaying(executorReportOf(value, isAllowed));
      if (decision.isTaken)
        sendHostNotice(
          'main',
          BRIDGE_MEMBERS.loginReportsForScreen.onLoginReportForScreen,
          decision.value,
        );
      else warnOfDropped('受け取らない画面へのログインの知らせ', decision);
    },
  );

  receiveWindowReport(
    BRIDGE_MEMBERS.executorWindow.sendPersistentJobFailure,
    (value, isAllowed) => {
      const decision = decidePersistentJobFailureRelaying(executorReportOf(value, isAllowed));
      if (decision.isTaken)
        sendHostNotice(
          'main',
          BRIDGE_MEMBERS.persistentJobFailures.onPersistentJobFailure,
          decision.value,
        );
      else warnOfDropped('受け取らない続いて直らない失敗の値', decision);
    },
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

function executorReportOf(value: unknown, isFromExecutorWindow: boolean): ExecutorReport {
  return { value, isFromExecutorWindow, isMainWindowOpen: isWindowOpen('main') };
}

function warnOfDropped(
  what: string,
  { dropReason }: Extract<ReportDecision<unknown>, { isTaken: false }>,
): void {
  // The executor reports every few seconds, and a closed main window is nothing out of order.
  if (dropReason === ReportDropReason.MAIN_WINDOW_NOT_OPEN) return;
  hostLog.warn(`[executor-window] ${what} (${dropReason})`);
}
