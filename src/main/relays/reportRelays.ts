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
  receiveWindowReport('screen-reread-trigger:send', (value, isAllowed) => {
    const decision = decideScreenRereadTriggerRelaying(executorReportOf(value, isAllowed));
    if (decision.isTaken) sendHostNotice('main', 'screen-reread-trigger:relay', decision.value);
    else warnOfDropped('受け取らない画面への読み直しのきっかけ', decision);
  });

  receiveWindowReport('login-report:send', (value, isAllowed) => {
    const decision = decideLoginReportForScreenRelaying(executorReportOf(value, isAllowed));
    if (decision.isTaken) sendHostNotice('main', 'login-report:relay', decision.value);
    else warnOfDropped('受け取らない画面へのログインの知らせ', decision);
  });

  receiveWindowReport('persistent-job-failure:send', (value, isAllowed) => {
    const decision = decidePersistentJobFailureRelaying(executorReportOf(value, isAllowed));
    if (decision.isTaken) sendHostNotice('main', 'persistent-job-failure:relay', decision.value);
    else warnOfDropped('受け取らない続いて直らない失敗の値', decision);
  });

  receiveWindowReport('maintenance-announcement:send', (value, isFromMainWindow) => {
    const decision = decideMaintenanceAnnouncementRelaying({
      value,
      isFromMainWindow,
      isExecutorWindowOpen: isWindowOpen('executor'),
    });
    if (decision.isTaken) {
      sendHostNotice('executor', 'maintenance-announcement:relay', decision.value);
    } else warnOfDropped('受け取らないメンテナンスの告知の値', decision);
  });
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
