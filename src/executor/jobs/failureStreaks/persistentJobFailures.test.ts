import { expect, test } from 'vitest';
import { ServerReportResponseKind } from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import {
  SalesListPageOutcomeKind,
  SalesListReadFailureKind,
} from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  jobAttemptFailed,
  jobAttemptOfListingReportResponse,
  jobAttemptOfSalesListPageReading,
  jobAttemptSucceeded,
  receivedPersistentJobFailureOf,
} from './jobFailureStreaks.ts';
import { PersistentJobFailures } from './persistentJobFailures.ts';

function openFailures() {
  const told: unknown[] = [];
  const logged: unknown[] = [];
  const world = { now: new Date(0) };
  const failures = new PersistentJobFailures({
    clock: { now: () => world.now },
    screenSending: { sendPersistentJobFailureToScreen: (failure) => told.push(failure) },
  });
  const goTo = (time: string) => {
    world.now = new Date(`2026-04-01T${time}Z`);
  };
  return {
    failures,
    logged,
    fail(times: readonly string[], jobName = 'INBOX', errorNumber = 'E-JOB-180') {
      for (const time of times) {
        goTo(time);
        failures.countJobAttempt(jobAttemptFailed(jobName, '3', errorNumber));
      }
    },
    shownAt(time: string, loggedInAccountIds = ['3']) {
      goTo(time);
      failures.reportPersistentJobFailure(loggedInAccountIds, {
        reportUnexpectedJobFailure: (failure) => logged.push(failure),
      });
      return told.at(-1);
    },
  };
}

const shown = { errorNumber: 'E-JOB-180' };

test.each([
  { failedAt: ['10:00', '10:04', '10:09'], reportedAt: '10:09', notice: null },
  { failedAt: ['10:00', '10:04', '10:09', '10:10'], reportedAt: '10:10', notice: shown },
  { failedAt: ['10:00', '10:12'], reportedAt: '10:12', notice: null },
  { failedAt: ['10:00', '10:05', '10:12'], reportedAt: '12:11', notice: shown },
  { failedAt: ['10:00', '10:05', '10:12'], reportedAt: '12:12', notice: null },
  { failedAt: ['10:00', '10:05', '12:05', '12:15'], reportedAt: '12:15', notice: null },
])('failures at $failedAt show $notice at $reportedAt', ({ failedAt, notice, reportedAt }) => {
  const { fail, shownAt } = openFailures();
  fail(failedAt);
  expect(shownAt(reportedAt)).toEqual(notice);
});

test('a notice is logged once, for the job that began to fail first, and ends with its success', () => {
  const { fail, failures, logged, shownAt } = openFailures();
  fail(['10:00', '10:05', '10:12']);
  fail(['10:13', '10:14', '10:23'], 'SALES', 'E-JOB-181');
  expect(shownAt('10:24')).toEqual(shown);
  expect(shownAt('10:25')).toEqual(shown);
  expect(logged).toMatchObject([
    { errorNumber: 'E-JOB-183', messageValues: { jobName: 'INBOX', platformAccountId: '3' } },
  ]);
  failures.countJobAttempt(jobAttemptSucceeded('INBOX', '3'));
  expect(shownAt('10:26')).toEqual({ errorNumber: 'E-JOB-181' });
  expect(shownAt('10:27', [])).toBeNull();
  expect(shownAt('10:28')).toBeNull();
});

test('a maintenance forgets the failures before it and counts none', () => {
  const { fail, failures, shownAt } = openFailures();
  fail(['10:00', '10:05', '10:12']);
  failures.receiveMaintenanceAnnouncement('true');
  expect(shownAt('10:12')).toEqual(shown);
  failures.receiveMaintenanceAnnouncement(true);
  fail(['10:13', '10:20', '10:30']);
  failures.receiveMaintenanceAnnouncement(false);
  expect(shownAt('10:30')).toBeNull();
});

test('a sales list has failed until its last page is read, but for a login that has run out', () => {
  const salesList = {
    platformAccountId: '3',
    salesListSpec: { platformCode: 'MERCARI', listKind: SalesListKind.ACTIVE },
  };
  const attemptAfter = (failureKind: SalesListReadFailureKind) => {
    const kind = SalesListPageOutcomeKind.NOT_READ_FROM_PLATFORM;
    return jobAttemptOfSalesListPageReading(salesList, { kind, failureKind }, true);
  };
  expect(attemptAfter(SalesListReadFailureKind.AUTHENTICATION)).toBeNull();
  expect(attemptAfter(SalesListReadFailureKind.NETWORK)).toEqual(
    jobAttemptFailed('SALES_LIST_READ:ACTIVE', '3', 'E-JOB-181'),
  );
  const read = { kind: SalesListPageOutcomeKind.SKIPPED_BY_SERVER } as const;
  expect(jobAttemptOfSalesListPageReading(salesList, read, false)).toBeNull();
  expect(jobAttemptOfSalesListPageReading(salesList, read, true)?.isSucceeded).toBe(true);
});

test.each([
  { httpStatus: 200, isSkippedByServer: false, isSucceeded: true },
  { httpStatus: 409, isSkippedByServer: true, isSucceeded: true },
  { httpStatus: 404, isSkippedByServer: false, isSucceeded: undefined },
  { httpStatus: 503, isSkippedByServer: false, isSucceeded: false },
])('a listing report answered $httpStatus', ({ isSucceeded, ...answer }) => {
  const response = { kind: ServerReportResponseKind.ANSWERED, ...answer } as const;
  expect(jobAttemptOfListingReportResponse(response)?.isSucceeded).toBe(isSucceeded);
});

test.each([
  { value: null, isReceived: true },
  { value: { errorNumber: 'E-JOB-180' }, isReceived: true },
  { value: { errorNumber: 'E-job-180' }, isReceived: false },
  { value: {}, isReceived: false },
  { value: 'E-JOB-180', isReceived: false },
])('$value over a channel', ({ isReceived, value }) => {
  expect(receivedPersistentJobFailureOf(value).isReceived).toBe(isReceived);
});
