import { receivedPersistentJobFailureOf } from '#executor/jobs/failureStreaks/jobFailureStreaks.ts';
import {
  type PlatformLoginReportForScreen,
  receivedPlatformLoginReportForScreenOf,
} from '#executor/jobs/login/loginReportsForScreen.ts';
import type { WindowRole } from '#shared/windowBridge/bridgeMembers.ts';
import {
  type ScreenRereadTriggerKind,
  screenRereadTriggerKindOf,
} from '#shared/windowBridge/screenRereadTrigger.ts';

export enum ReportDropReason {
  SENDER_NOT_EXECUTOR_WINDOW = 'SENDER_NOT_EXECUTOR_WINDOW',
  SENDER_NOT_MAIN_WINDOW = 'SENDER_NOT_MAIN_WINDOW',
  UNKNOWN_TRIGGER_KIND = 'UNKNOWN_TRIGGER_KIND',
  MALFORMED_LOGIN_REPORT = 'MALFORMED_LOGIN_REPORT',
  MALFORMED_VALUE = 'MALFORMED_VALUE',
  MALFORMED_PROGRESS = 'MALFORMED_PROGRESS',
  MAIN_WINDOW_NOT_OPEN = 'MAIN_WINDOW_NOT_OPEN',
  EXECUTOR_WINDOW_NOT_OPEN = 'EXECUTOR_WINDOW_NOT_OPEN',
}

/** What is taken is the checked value, never the one that came. */
export type ReportDecision<Value> =
  | { readonly isTaken: true; readonly value: Value }
  | { readonly isTaken: false; readonly dropReason: ReportDropReason };

export type ExecutorReport = {
  readonly value: unknown;
  readonly isFromExecutorWindow: boolean;
  readonly isMainWindowOpen: boolean;
};

export function decideScreenRereadTriggerRelaying(
  report: ExecutorReport,
): ReportDecision<ScreenRereadTriggerKind> {
  if (!report.isFromExecutorWindow) return dropped(ReportDropReason.SENDER_NOT_EXECUTOR_WINDOW);
  const triggerKind = screenRereadTriggerKindOf(report.value);
  if (!triggerKind) return dropped(ReportDropReason.UNKNOWN_TRIGGER_KIND);
  return toMainWindow(report, triggerKind);
}

export function decideLoginReportForScreenRelaying(
  report: ExecutorReport,
): ReportDecision<PlatformLoginReportForScreen> {
  if (!report.isFromExecutorWindow) return dropped(ReportDropReason.SENDER_NOT_EXECUTOR_WINDOW);
  const loginReport = receivedPlatformLoginReportForScreenOf(report.value);
  if (!loginReport) return dropped(ReportDropReason.MALFORMED_LOGIN_REPORT);
  return toMainWindow(report, loginReport);
}

export function decidePersistentJobFailureRelaying(
  report: ExecutorReport,
): ReportDecision<{ readonly errorNumber: string } | null> {
  if (!report.isFromExecutorWindow) return dropped(ReportDropReason.SENDER_NOT_EXECUTOR_WINDOW);
  const received = receivedPersistentJobFailureOf(report.value);
  if (!received.isReceived) return dropped(ReportDropReason.MALFORMED_VALUE);
  return toMainWindow(report, received.persistentJobFailure);
}

export function decideMaintenanceAnnouncementRelaying(report: {
  readonly value: unknown;
  readonly isFromMainWindow: boolean;
  readonly isExecutorWindowOpen: boolean;
}): ReportDecision<boolean> {
  if (!report.isFromMainWindow) return dropped(ReportDropReason.SENDER_NOT_MAIN_WINDOW);
  if (typeof report.value !== 'boolean') return dropped(ReportDropReason.MALFORMED_VALUE);
  if (!report.isExecutorWindowOpen) return dropped(ReportDropReason.EXECUTOR_WINDOW_NOT_OPEN);
  return { isTaken: true, value: report.value };
}

/** Whether a window's work is in progress is taken from that window only. */
export function decideProgressReceiving(report: {
  readonly value: unknown;
  readonly reportingWindow: WindowRole;
  readonly isFromReportingWindow: boolean;
}): ReportDecision<boolean> {
  if (!report.isFromReportingWindow) {
    return dropped(
      report.reportingWindow === 'executor'
        ? ReportDropReason.SENDER_NOT_EXECUTOR_WINDOW
        : ReportDropReason.SENDER_NOT_MAIN_WINDOW,
    );
  }
  return typeof report.value === 'boolean'
    ? { isTaken: true, value: report.value }
    : dropped(ReportDropReason.MALFORMED_PROGRESS);
}

function toMainWindow<Value>(report: ExecutorReport, value: Value): ReportDecision<Value> {
  return report.isMainWindowOpen
    ? { isTaken: true, value }
    : dropped(ReportDropReason.MAIN_WINDOW_NOT_OPEN);
}

function dropped(dropReason: ReportDropReason): {
  readonly isTaken: false;
  readonly dropReason: ReportDropReason;
} {
  return { isTaken: false, dropReason };
}
