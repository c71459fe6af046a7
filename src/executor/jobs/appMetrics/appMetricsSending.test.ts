import { expect, test } from 'vitest';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { AppMetricKind, type CountedAppMetric } from './appMetric.ts';
import {
  appMetricOfJobPopulationReading,
  appMetricOfUnexpectedJobFailure,
  mainWindowFailureMetricOf,
} from './appMetricBuilders.ts';
import {
  APP_METRICS_OUTBOX_STORAGE_NAME,
  type AppMetricsAggregate,
  AppMetricsSendingOutcome,
  closeAppMetricsAggregate,
  EMPTY_APP_METRICS_OUTBOX,
} from './appMetricsOutbox.ts';
import { AppMetricsSending } from './appMetricsSending.ts';
import { appSessionStartOf } from './appSessionShape.ts';
import { AppSessionTracking } from './appSessionTracking.ts';

const { DROPPED, FAILED, SENT } = AppMetricsSendingOutcome;
const reading = appMetricOfJobPopulationReading('LISTING_TASKS', null);

/** One PC. Each start is a new window that finds what the last one stored. */
function openPc() {
  let now = Date.parse('2026-03-01T00:00:00Z');
  let capacity = Number.POSITIVE_INFINITY;
  let outcome = SENT;
  let sessionCount = 0;
  const localStorage = newMemoryStorage();
  const deviceStorage = new LocalStorageDeviceStorage({
    getItem: (name) => localStorage.getItem(name),
    removeItem: (name) => localStorage.removeItem(name),
    setItem: (name, text) => {
      if (text.length > capacity) throw new Error('full');
      localStorage.setItem(name, text);
    },
  });
  const sent: AppMetricsAggregate[] = [];
  const failures: unknown[] = [];
  const clock = { now: () => new Date(now) };
  const jobFailures = { reportUnexpectedJobFailure: (failure: unknown) => failures.push(failure) };
  return {
    deviceStorage,
    failures,
    sent,
    pass: (seconds: number) => {
      now += seconds * 1000;
    },
    fillStorage: (isFull: boolean) => {
      capacity = isFull ? 0 : Number.POSITIVE_INFINITY;
    },
    answer: (given: AppMetricsSendingOutcome) => {
      outcome = given;
    },
    start: () => {
      sessionCount += 1;
      const start = appSessionStartOf({
        sessionId: `session-${sessionCount}`,
        deviceId: 'not an id',
        operatingSystem: 'win32',
        operatingSystemVersion: '10.0',
        startedAt: clock.now(),
      });
      const appSessionTracking = new AppSessionTracking(start, {
        clock,
        deviceStorage,
        jobFailures,
        selvioForeground: { isSelvioInForeground: () => false },
        appEventIds: { issueAppEventId: () => 'event' },
      });
      const appMetricsServer = {
        sendAppMetricsAggregate: async (aggregate: AppMetricsAggregate) => {
          sent.push(aggregate);
          return outcome;
        },
      };
      const ports = { appMetricsServer, clock, deviceStorage, jobFailures };
      return {
        tracking: appSessionTracking,
        sending: new AppMetricsSending({ ...ports, appSessionTracking }),
        sendingOfMainWindow: new AppMetricsSending(ports),
      };
    },
  };
}

const countsOf = ({ countedMetrics }: AppMetricsAggregate) =>
  countedMetrics.map(({ metricKind, occurrenceCount }) => `${metricKind} ${occurrenceCount}`);

test('what the server did not take is sent again, oldest first, and once', async () => {
  const pc = openPc();
  const { sendingOfMainWindow: sending } = pc.start();
  expect(await sending.sendCountedAppMetrics()).toBe('SUCCEEDED');
  expect(pc.sent).toEqual([]);

  pc.answer(FAILED);
  sending.countAppMetric(reading);
  sending.countAppMetric(reading);
  pc.pass(900);
  expect(await sending.sendCountedAppMetrics()).toBe('FAILED');
  sending.countAppMetric(reading);
  pc.pass(900);
  pc.answer(DROPPED);
  const round = sending.sendCountedAppMetrics();
  expect(await Promise.all([round, sending.sendCountedAppMetrics()])).toEqual([
    'SUCCEEDED',
    'SUCCEEDED',
  ]);
  expect(pc.sent.map(countsOf)).toEqual([
    ['JOB_POPULATION_READING 2'],
    ['JOB_POPULATION_READING 2'],
    ['JOB_POPULATION_READING 1'],
  ]);
  pc.answer(SENT);
  await sending.sendCountedAppMetrics();
  expect(pc.sent.slice(3).map(countsOf)).toEqual([['AGGREGATES_DROPPED_BY_SERVER 2']]);
});

test('what cannot be stored stays counted, with its period', async () => {
  const pc = openPc();
  const { sending, tracking } = pc.start();
  await sending.beginAppSession();
  sending.countAppMetric(reading);
  pc.pass(60);
  pc.fillStorage(true);
  await sending.sendCountedAppMetrics();
  expect(pc.sent).toEqual([]);
  pc.fillStorage(false);
  tracking.countJobRun('RECONCILE');
  pc.pass(60);
  sending.countAppMetric(reading);
  await sending.sendCountedAppMetrics();
  expect(pc.sent).toMatchObject([
    {
      aggregatedFrom: '2026-03-01T00:00:00.000Z',
      aggregatedUntil: '2026-03-01T00:02:00.000Z',
      countedMetrics: [{ occurrenceCount: 2 }],
      appSession: {
        start: { sessionId: 'session-1', deviceId: null },
        heartbeat: {
          sequenceNumber: 1,
          windowSeconds: 120,
          jobRuns: [{ jobKind: 'RECONCILE', runCount: 1 }],
        },
      },
    },
  ]);
});

test('a start tells how the run before it ended', async () => {
  const pc = openPc();
  const crashing = pc.start();
  await crashing.sending.beginAppSession();
  pc.pass(15);
  crashing.tracking.observeAppActivity([]);

  const quitting = pc.start();
  await quitting.sending.beginAppSession();
  pc.pass(100);
  await quitting.sending.keepCountedAppMetrics();

  const last = pc.start();
  await last.sending.beginAppSession();
  await last.sending.sendCountedAppMetrics();
  expect(
    pc.sent.map(({ appSession }) => [appSession?.start.sessionId, appSession?.ending]),
  ).toEqual([
    ['session-1', { endedAt: '2026-03-01T00:00:15.000Z', endKind: 'CRASH' }],
    ['session-2', { endedAt: '2026-03-01T00:01:55.000Z', endKind: 'QUIT' }],
  ]);
});

test('stored parts that nobody can read are left out and counted', async () => {
  const pc = openPc();
  const aggregate = {
    aggregatedFrom: '2026-03-01T00:00:00.000Z',
    aggregatedUntil: '2026-03-01T00:00:01.000Z',
    countedMetrics: [{ ...reading, occurrenceCount: 1 }],
  };
  await pc.deviceStorage.writeStoredValue(APP_METRICS_OUTBOX_STORAGE_NAME, {
    aggregates: [
      aggregate,
      { ...aggregate, aggregatedUntil: '2026-02-01T00:00:00.000Z' },
      { ...aggregate, appSession: null },
    ],
    droppedAggregateCount: 0,
  });
  await pc.start().sending.sendCountedAppMetrics();
  expect(pc.sent.map(countsOf)).toEqual([
    ['JOB_POPULATION_READING 1'],
    ['STORED_OUTBOX_PART_NOT_IN_SHAPE 2'],
  ]);
});

test.each([
  [200, 0, 200, []],
  [250, 0, 199, ['METRICS_LEFT_OUT_BEFORE_SENDING 51']],
  [250, 3, 198, ['METRICS_LEFT_OUT_BEFORE_SENDING 52', 'AGGREGATES_DROPPED_BY_SERVER 3']],
])('of %i metrics after %i dropped aggregates, %i fit', (count, dropped, kept, told) => {
  const metrics = Array.from(
    { length: count },
    (_, index): CountedAppMetric => ({
      ...reading,
      outcomeKind: `KIND_${index}`,
      occurrenceCount: 1,
    }),
  );
  const period = { aggregatedFrom: new Date(1), aggregatedUntil: new Date(0) };
  const outbox = { ...EMPTY_APP_METRICS_OUTBOX, droppedAggregateCount: dropped };
  const [aggregate] = closeAppMetricsAggregate(outbox, metrics, period).aggregates;
  expect(aggregate && countsOf(aggregate).slice(kept)).toEqual(told);
  expect(aggregate?.aggregatedFrom).toBe(aggregate?.aggregatedUntil);
});

test('a failure is counted by a name that the server takes', () => {
  class PersistentJobFailureNoticeStartedAnewError extends Error {
    override readonly name = 'PersistentJobFailureNoticeStartedAnewError';
  }
  const metric = appMetricOfUnexpectedJobFailure(new PersistentJobFailureNoticeStartedAnewError());
  expect(metric.outcomeKind).toBe('PersistentJobFailureNoticeStarte');
  expect(appMetricOfUnexpectedJobFailure('text').outcomeKind).toBe('string');
});

test.each([
  ['YAHOO', '123-abc.def', ['none', '(E-SCREEN-731)'], 'YAHOO_FURIMA', 'abc_def', 'E-SCREEN-731'],
  ['rakuma', '---', ['XE-SCREEN-731'], null, null, null],
])(
  'a failure of the main window: %s %s',
  (reportedPlatformCode, operationName, failureTexts, ...told) => {
    const [platformCode, outcomeKind, errorNumber] = told;
    expect(
      mainWindowFailureMetricOf({ reportedPlatformCode, operationName, failureTexts }),
    ).toEqual({
      metricKind: AppMetricKind.MAIN_WINDOW_FAILURE,
      platformCode,
      outcomeKind,
      errorNumber,
    });
  },
);
