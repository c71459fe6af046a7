import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NO_INTERVAL_SHORTENING } from '#executor/jobs/intervalJobs/intervalShortening.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { createEmptyJobQueue } from '#executor/jobs/queue/jobQueue.ts';
import { ReconcileListKind } from '../shared/reconcileRecords.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import type { ConfirmationAnswer, ServerRead } from './confirmationPolicy.ts';
import { ConfirmationPoll, type ConfirmationServer } from './confirmationPoll.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const ANSWER: ConfirmationAnswer = {
  unreadNotificationCount: 1,
  notificationVersion: 'n1',
  productListVersion: 'p1',
  // The server's clock is years behind.
  nextConfirmationAllowedAt: new Date('2001-01-01T00:03:00Z'),
  confirmationReceivedAt: new Date('2001-01-01T00:00:00Z'),
  claimableTaskCounts: [
    { platformAccountId: '3', taskKind: TaskKind.PAGE_SYNC_TASK, claimableCount: 1 },
    { platformAccountId: '4', taskKind: TaskKind.LISTING_TASK, claimableCount: 1 },
  ],
  platformAccounts: [],
  reconcileJobs: [],
};

function startPoll({ areScreensThere = true } = {}) {
  const confirm = vi.fn<ConfirmationServer['confirm']>(async () => ({
    isDelivered: true,
    answer: ANSWER,
  }));
  const queuedJobs: QueuedJob[] = [];
  const screens = { areThere: areScreensThere };
  const serverReads: ServerRead[] = [];
  const state = { isRunning: true, generation: 1 };
  const poll = new ConfirmationPoll(
    {
      clock: { now: () => new Date(), serverNow: () => new Date(), receiveServerNow: () => {} },
      delayTimer: {
        runAfter: (milliseconds, run) => {
          const timer = setTimeout(run, milliseconds);
          return () => clearTimeout(timer);
        },
      },
      jobFailures: {
        reportUnexpectedJobFailure: (failure) => {
          throw failure;
        },
      },
      confirmationServer: { confirm },
      serverReads: {
        startServerRead: (serverRead) => {
          serverReads.push(serverRead);
          return screens.areThere;
        },
      },
      accounts: { loggedInAccountIds: () => new Set(['3']), replace: () => {} },
      jobQueue: {
        current: () => createEmptyJobQueue(),
        addJobs: (jobs) => queuedJobs.push(...jobs),
      },
      intervalJobs: {
        reassignAccountsOfQueuedJobs: () => {},
        bringCategoryInferenceForward: () => {},
        planIntervalJobs: () => {},
      },
      executorState: {
        isRunning: () => state.isRunning,
        isRefusingNewWork: () => !state.isRunning,
        operatingDeviceGeneration: () => state.generation,
      },
    },
    NO_INTERVAL_SHORTENING,
  );
  return { confirm, poll, queuedJobs, screens, serverReads, state };
}

test('the next confirmation comes when the server wants it, whatever its clock says', async () => {
  const { confirm, poll, queuedJobs } = startPoll();
  await poll.confirm();
  expect(queuedJobs.map(({ jobKind }) => jobKind)).toEqual([
    JobKind.PAGE_SYNC_TASKS_PROTECT,
    JobKind.PAGE_SYNC_TASKS_SELL,
  ]);
  await vi.advanceTimersByTimeAsync(179_999);
  expect(confirm).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(confirm).toHaveBeenCalledTimes(2);
});

test('many requests in a short time are served by one confirmation', async () => {
  const { confirm, poll } = startPoll();
  await poll.confirm();
  poll.requestConfirmationNow();
  await vi.advanceTimersByTimeAsync(1000);
  poll.requestConfirmationNow();
  await vi.advanceTimersByTimeAsync(3999);
  expect(confirm).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(confirm).toHaveBeenCalledTimes(2);
});

test('a request during a confirmation is not lost', async () => {
  const { confirm, poll } = startPoll();
  const answer = Promise.withResolvers<Awaited<ReturnType<ConfirmationServer['confirm']>>>();
  confirm.mockReturnValueOnce(answer.promise);
  const confirmation = poll.confirm();
  poll.requestConfirmationNow();
  answer.resolve({ isDelivered: false });
  await confirmation;
  await vi.advanceTimersByTimeAsync(5000);
  expect(confirm).toHaveBeenCalledTimes(2);
});

test('what was brought forward in vain is asked again at the next check', async () => {
  const { confirm, poll } = startPoll();
  await poll.confirm();
  await vi.advanceTimersByTimeAsync(5000);
  confirm.mockResolvedValueOnce({ isDelivered: false });
  poll.requestConfirmationNow();
  await vi.advanceTimersByTimeAsync(0);
  poll.confirmIfDue();
  expect(confirm).toHaveBeenCalledTimes(3);
  await vi.advanceTimersByTimeAsync(0);
  poll.confirmIfDue();
  expect(confirm).toHaveBeenCalledTimes(3);
});

test('a screen that was not there is told again with the next answer', async () => {
  const { poll, screens, serverReads } = startPoll({ areScreensThere: false });
  await poll.confirm();
  screens.areThere = true;
  await poll.confirm();
  await poll.confirm();
  expect(serverReads).toEqual([
    'NOTIFICATION_POLL',
    'PRODUCT_LIST_READ',
    'NOTIFICATION_POLL',
    'PRODUCT_LIST_READ',
  ]);
});

test('a reconcile round gets its answer, and none once the executor stops', async () => {
  const { confirm, poll, state } = startPoll();
  const lists = [{ platformAccountId: '3', reconcileListKind: ReconcileListKind.SELLING }];
  expect(await poll.requestReconcileJobs(lists)).toEqual([]);
  expect(confirm).toHaveBeenCalledWith({ requestedReconcileLists: lists });

  confirm.mockReturnValueOnce(new Promise(() => {}));
  const waiting = poll.requestReconcileJobs(lists);
  state.isRunning = false;
  poll.stop();
  expect(await waiting).toBeNull();
  expect(await poll.requestReconcileJobs(lists)).toBeNull();
});
