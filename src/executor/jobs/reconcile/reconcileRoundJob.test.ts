import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { AwaitingUrlIdsReadingKind } from '#executor/jobs/itemIdMatching/itemIdMatchingPolicy.ts';
import {
  type ReconcileAssignment,
  ReconcileListKind,
  ReconcileServerAnswerKind,
} from '../shared/reconcileRecords.ts';
import { ReconcileJobsRequests } from './reconcileJobsRequests.ts';
import { ReconcileRoundJob } from './reconcileRoundJob.ts';

function newReconcileRoundJob(
  adapterByAccountId: Readonly<Record<string, Partial<PlatformAdapter>>>,
) {
  const reconcileJobsRequest = new ReconcileJobsRequests();
  const failures: string[] = [];
  const job = new ReconcileRoundJob({
    reconcileJobsRequest,
    accounts: {
      platformCodeOf: (accountId) => accountId,
      listLoggedInAccountIds: () => [],
      listLoginBeingCheckedAccountIds: () => [],
    },
    appMetricsSending: { countAppMetric: () => {} },
    newWork: { receiveNewWork: () => {} },
    clock: { now: () => new Date(0) },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(String(failure)) },
    listingAwaitingItemIdServer: {
      readAwaitingUrlIds: async () => ({ kind: AwaitingUrlIdsReadingKind.NOT_DELIVERED }),
      reportListingIdentifiers: () => Promise.reject(new Error('nothing awaits an id')),
    },
    loginEvidence: { reportLoginEvidence: () => {} },
    platformAdapters: new Map(
      Object.entries(adapterByAccountId).map(([accountId, adapter]) => [
        accountId,
        adapter as PlatformAdapter,
      ]),
    ),
    reconcileServer: {
      readPagesToReconcile: async () => ({ kind: ReconcileServerAnswerKind.REFUSED }),
      sendReconcileObservations: async () => ReconcileServerAnswerKind.REFUSED,
      finishReconcileRead: async () => ReconcileServerAnswerKind.REFUSED,
    },
    firstCreationRequestTimes: { readSentTitles: async () => [] },
    uncertainListingSettlement: { isSettledByResending: () => false },
  });
  return { failures, job, reconcileJobsRequest };
}

const sellingListOnly: Partial<PlatformAdapter> = {
  listingIdentifierPageReading: null,
  reconcileReading: {
    listPageReadings: {
      SELLING: { readReconcileListPage: () => Promise.reject(new Error('nobody is logged in')) },
      DRAFTS: null,
    },
    closedListCleanup: null,
    watchedTradeReading: null,
    lookUpPage: () => Promise.reject(new Error('nobody is logged in')),
  },
};
const assignmentOf = (platformAccountId: string): ReconcileAssignment => ({
  platformAccountId,
  reconcileListKind: ReconcileListKind.SELLING,
  readStartedAt: 'now',
});
/** The jobs get to their requests. */
const untilAsked = () => new Promise(setImmediate);

test('accounts that ask together get their own lists each, and go on slice by slice', async () => {
  const { job, reconcileJobsRequest } = newReconcileRoundJob({
    1: sellingListOnly,
    2: sellingListOnly,
  });
  const runs = ['1', '2'].map((platformAccountId) => job.runReconcileJobOf({ platformAccountId }));
  await untilAsked();
  expect(reconcileJobsRequest.takeRequestedLists()).toHaveLength(2);
  const late = job.runReconcileJobOf({ platformAccountId: '2' });
  await untilAsked();
  reconcileJobsRequest.settleSentRequests([assignmentOf('1')]);
  expect(await Promise.all(runs)).toEqual([
    { kind: 'RETURN_TO_QUEUE', queuedJobEnding: 'CONTINUE' },
    { kind: 'FINISH_JOB', queuedJobEnding: 'FINISHED', intervalJobRunOutcome: 'SUCCEEDED' },
  ]);
  expect(await job.runReconcileJobOf({ platformAccountId: '1' })).toMatchObject({
    intervalJobRunOutcome: 'SUCCEEDED',
  });

  expect(reconcileJobsRequest.hasPendingRequests()).toBe(true);
  reconcileJobsRequest.settleAllAsNotDelivered();
  expect(await late).toMatchObject({ intervalJobRunOutcome: 'FAILED' });
});

test('a marketplace that cannot be reconciled asks for nothing', async () => {
  const { failures, job } = newReconcileRoundJob({
    1: { reconcileReading: null, listingIdentifierPageReading: null },
  });
  expect(await job.runReconcileJobOf({ platformAccountId: '1' })).toMatchObject({
    intervalJobRunOutcome: 'FAILED',
  });
  expect(failures).toEqual([expect.stringContaining('E-RECONCILE-951')]);
});
