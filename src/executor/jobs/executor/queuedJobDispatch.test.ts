import { expect, test, vi } from 'vitest';
import {
  InboxReadOutcomeKind,
  inboxReadOutcomeOf,
} from '#executor/jobs/inboxReading/inboxListReadingPolicy.ts';
import type { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import type { PageSyncTaskSending } from '#executor/jobs/pageSync/pageSyncTaskSending.ts';
import { JobKind, QueuedJobEnding } from '#executor/jobs/queue/jobKinds.ts';
import { addQueuedJobs, createEmptyJobQueue } from '#executor/jobs/queue/jobQueue.ts';
import {
  ClaimedTaskEnding,
  claimLimitedRunEndingOf,
  TaskSendingRunEnding,
} from '../shared/claimedTaskPolicy.ts';
import { taskSendingJobOf } from '../shared/taskSendingJobs.ts';
import type { JobRunners } from './jobRunners.ts';
import { QueuedJobDispatch, type QueuedJobDispatchPorts } from './queuedJobDispatch.ts';

test.each([
  JobKind.SALE_INTAKES,
  JobKind.IMPORT_DETAILS,
  JobKind.COMMENT_TASKS,
  JobKind.BUNDLE_ACCEPT,
  JobKind.PURCHASE_GREETING,
])('%s claims nothing while the marketplace takes no requests', async (jobKind) => {
  let isHeld = true;
  let runCount = 0;
  const run = async () => {
    runCount += 1;
    return TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION;
  };
  const runners = {
    saleIntakeConfirmationRun: { confirmSaleIntakesOf: run },
    importDetailsFetchRun: { fetchImportDetailsOf: run },
    commentTaskSending: { sendCommentTaskOf: run },
    bundleAcceptSending: { sendBundleAcceptOf: run },
    purchaseGreetingSending: { sendPurchaseGreetingOf: run },
  };
  const ports: Partial<QueuedJobDispatchPorts> = {
    accounts: { platformCodeOf: () => 'MERCARI' },
    platformSendingHolds: { isSendingHeld: () => isHeld },
    runners: runners as unknown as JobRunners, // classes with private parts
    readJobQueue: () => createEmptyJobQueue(),
    isExecutorRunning: () => true,
  };
  const dispatch = new QueuedJobDispatch(ports as QueuedJobDispatchPorts); // the rest is not asked
  const job = taskSendingJobOf('3', jobKind);
  expect(await dispatch.sendQueuedJob(job)).toBe(QueuedJobEnding.FINISHED);
  expect(runCount).toBe(0);
  isHeld = false;
  await dispatch.sendQueuedJob(job);
  expect(runCount).toBe(1);
});

test('more withdrawals are asked for after one other job, though several wait', async () => {
  const { INBOX_POLL, LISTING_TASKS, SALE_INTAKES, SALES_LIST_READ } = JobKind;
  const later = [SALE_INTAKES, SALES_LIST_READ, LISTING_TASKS, INBOX_POLL].map((kind) =>
    taskSendingJobOf('3', kind),
  );
  const requestConfirmationNow = vi.fn();
  const run = async () => TaskSendingRunEnding.ALL_CLAIMED_TASKS_DONE;
  const ports: Partial<QueuedJobDispatchPorts> = {
    accounts: { platformCodeOf: () => 'MERCARI' },
    confirmationBringingForward: { requestConfirmationNow },
    delayTimer: {
      runAfter: (_milliseconds, step) => {
        step();
        return () => {};
      },
    },
    runners: { pageSyncTaskSending: { sendPageSyncTasksOf: run } } as unknown as JobRunners, // classes with private parts
    readJobQueue: () => addQueuedJobs(createEmptyJobQueue(), later),
    isExecutorRunning: () => true,
  };
  const dispatch = new QueuedJobDispatch(ports as QueuedJobDispatchPorts); // the rest is not asked
  for (const jobKind of [JobKind.PAGE_SYNC_TASKS_SELL, JobKind.PAGE_SYNC_TASKS_PROTECT]) {
    expect(requestConfirmationNow).not.toHaveBeenCalled();
    const ending = await dispatch.sendQueuedJob(taskSendingJobOf('3', jobKind));
    expect(ending).toBe(QueuedJobEnding.FINISHED);
  }
  expect(requestConfirmationNow).toHaveBeenCalledOnce();
});

test.each([
  { change: 'receiveNewWork', mayWithdraw: true, ending: 'CONTINUE' },
  { change: 'receiveNewPrices', mayWithdraw: false, ending: 'FINISHED' },
] as const)('what $change tells while a job runs is asked for again after it', async (told) => {
  const requestConfirmationNow = vi.fn();
  const run: PageSyncTaskSending['sendPageSyncTasksOf'] = async ({ isWithdrawalExpected }) => {
    expect(isWithdrawalExpected()).toBe(false);
    dispatch[told.change]();
    expect(isWithdrawalExpected()).toBe(told.mayWithdraw);
    return TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION;
  };
  const ports: Partial<QueuedJobDispatchPorts> = {
    accounts: { platformCodeOf: () => 'MERCARI' },
    confirmationBringingForward: { requestConfirmationNow },
    runners: { pageSyncTaskSending: { sendPageSyncTasksOf: run } } as unknown as JobRunners, // classes with private parts
    readJobQueue: () => createEmptyJobQueue(),
    isExecutorRunning: () => true,
  };
  const dispatch = new QueuedJobDispatch(ports as QueuedJobDispatchPorts); // the rest is not asked
  const job = taskSendingJobOf('3', JobKind.PAGE_SYNC_TASKS_PROTECT);
  expect(await dispatch.sendQueuedJob(job)).toBe(told.ending);
  expect(requestConfirmationNow).toHaveBeenCalledTimes(2);
});

test('a listing that has ended brings the question what is to be listed in its place', async () => {
  const requestConfirmationNow = vi.fn();
  const ports: Partial<QueuedJobDispatchPorts> = {
    accounts: { platformCodeOf: () => 'MERCARI' },
    confirmationBringingForward: { requestConfirmationNow },
    runners: {
      pageSyncTaskSending: {
        sendPageSyncTasksOf: async () => claimLimitedRunEndingOf([ClaimedTaskEnding.DONE], 10),
      },
    } as unknown as JobRunners, // classes with private parts
    readJobQueue: () => createEmptyJobQueue(),
    isExecutorRunning: () => true,
  };
  const dispatch = new QueuedJobDispatch(ports as QueuedJobDispatchPorts); // the rest is not asked
  await dispatch.sendQueuedJob(taskSendingJobOf('3', JobKind.PAGE_SYNC_TASKS_PROTECT));
  expect(requestConfirmationNow).toHaveBeenCalledOnce();
});

test.each([
  { read: inboxReadOutcomeOf(InboxReadOutcomeKind.NOTHING_NEW), outcome: 'SUCCEEDED', told: [] },
  {
    read: { kind: InboxReadOutcomeKind.LIST_PAGE_NOT_READ, errorNumber: 'E-PLATFORM-025' } as const,
    outcome: 'FAILED',
    told: [
      {
        errorNumber: 'E-INBOX-005',
        message: expect.stringMatching(/3.*LIST_PAGE_NOT_READ.*E-PLATFORM-025/),
      },
    ],
  },
])('an inbox read as $read.kind counts as $outcome', async ({ read, outcome, told }) => {
  const failures: unknown[] = [];
  const outcomes: IntervalJobRunOutcome[] = [];
  const ports = {
    accounts: { platformCodeOf: () => 'MERCARI' },
    jobFailures: { reportUnexpectedJobFailure: (failure: unknown) => failures.push(failure) },
    intervalJobs: {
      runIntervalJob: async (_job: unknown, run: () => Promise<IntervalJobRunOutcome>) => {
        outcomes.push(await run());
      },
    },
    runners: { inboxBundleRequestReading: { readInboxOf: async () => read } },
  };
  const dispatch = new QueuedJobDispatch(ports as unknown as QueuedJobDispatchPorts); // the rest is not asked
  await dispatch.sendQueuedJob(taskSendingJobOf('3', JobKind.INBOX_POLL));
  expect(outcomes).toEqual([outcome]);
  expect(failures).toMatchObject(told);
});
