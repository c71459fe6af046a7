import { expect, test } from 'vitest';
import {
  decideLoginReportForScreenRelaying,
  decideMaintenanceAnnouncementRelaying,
  decidePersistentJobFailureRelaying,
  decideProgressReceiving,
  decideScreenRereadTriggerRelaying,
  type ExecutorReport,
  type ReportDecision,
} from './reportRelayPolicy.ts';

const outcomeOf = (decision: ReportDecision<unknown>) =>
  decision.isTaken ? decision.value : decision.dropReason;

test.each<[string, (report: ExecutorReport) => ReportDecision<unknown>, unknown, unknown, string]>([
  [
    'reread trigger',
    decideScreenRereadTriggerRelaying,
    'PRODUCT_LIST',
    'PRODUCT_LIST',
    'UNKNOWN_TRIGGER_KIND',
  ],
  [
    'login report',
    decideLoginReportForScreenRelaying,
    { platformCode: 'RAKUMA', loginStatus: 'LOGGED_IN', token: 'secret' },
    { platformCode: 'RAKUMA', loginStatus: 'LOGGED_IN' },
    'MALFORMED_LOGIN_REPORT',
  ],
  [
    'persistent job failure',
    decidePersistentJobFailureRelaying,
    { errorNumber: 'E-JOB-180', jobName: 'secret' },
    { errorNumber: 'E-JOB-180' },
    'MALFORMED_VALUE',
  ],
])('a %s', (_what, decide, value, checkedValue, malformedReason) => {
  const report = { value, isFromExecutorWindow: true, isMainWindowOpen: true };
  expect(outcomeOf(decide(report))).toEqual(checkedValue);
  expect(outcomeOf(decide({ ...report, isMainWindowOpen: false }))).toBe('MAIN_WINDOW_NOT_OPEN');
  // The first reason counts.
  const malformed = { ...report, value: 5, isMainWindowOpen: false };
  expect(outcomeOf(decide(malformed))).toBe(malformedReason);
  expect(outcomeOf(decide({ ...malformed, isFromExecutorWindow: false }))).toBe(
    'SENDER_NOT_EXECUTOR_WINDOW',
  );
});

test('no persistent job failure is a report as well', () => {
  const report = { value: null, isFromExecutorWindow: true, isMainWindowOpen: true };
  expect(decidePersistentJobFailureRelaying(report)).toEqual({ isTaken: true, value: null });
});

test('a maintenance announcement', () => {
  const report = { value: true, isFromMainWindow: true, isExecutorWindowOpen: true };
  const decide = decideMaintenanceAnnouncementRelaying;
  expect(outcomeOf(decide(report))).toBe(true);
  expect(outcomeOf(decide({ ...report, isExecutorWindowOpen: false }))).toBe(
    'EXECUTOR_WINDOW_NOT_OPEN',
  );
  expect(outcomeOf(decide({ ...report, value: 'true' }))).toBe('MALFORMED_VALUE');
  expect(outcomeOf(decide({ ...report, isFromMainWindow: false }))).toBe('SENDER_NOT_MAIN_WINDOW');
});

test('work in progress', () => {
  const report = { value: true, reportingWindow: 'main', isFromReportingWindow: true } as const;
  expect(outcomeOf(decideProgressReceiving(report))).toBe(true);
  expect(outcomeOf(decideProgressReceiving({ ...report, value: 1 }))).toBe('MALFORMED_PROGRESS');
  expect(outcomeOf(decideProgressReceiving({ ...report, isFromReportingWindow: false }))).toBe(
    'SENDER_NOT_MAIN_WINDOW',
  );
});
