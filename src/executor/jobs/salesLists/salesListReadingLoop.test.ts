import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { SalesListPageReading } from '../adapterPorts/adapterPortHelpers.ts';
import type { SalesListOfAccount } from '../intervalJobs/salesListReadingPlan.ts';
import { SalesListReadFailureKind } from '../marketplaceLists/salesListPageDecision.ts';
import {
  SalesListKind,
  type SoldListing,
  TradeState,
} from '../marketplaceLists/salesListRecords.ts';
import { ChangesUnderWay } from '../queue/changesUnderWay.ts';
import { directPlatformWriteJobOf } from '../queue/directPlatformCallPolicy.ts';
import { JobKind, QueuedJobEnding } from '../queue/jobKinds.ts';
import { taskSendingJobOf } from '../shared/taskSendingJobs.ts';
import { SalesListReadingLoop } from './salesListReadingLoop.ts';

const activeList: SalesListOfAccount = {
  platformAccountId: '3',
  salesListSpec: { platformCode: 'MERCARI', listKind: SalesListKind.ACTIVE },
  readingIntervalSeconds: 120,
};
const protectingJob = taskSendingJobOf('3', JobKind.PAGE_SYNC_TASKS_PROTECT);

/** Of a shop's page, which sells many times. */
const soldListing = (idInSalesList: string): SoldListing => ({
  idInSalesList,
  updateMarker: null,
  externalSaleIds: [],
  externalItemId: 'page',
  externalVariantId: null,
  quantity: 1,
  soldPrice: null,
  tradeState: TradeState.IN_PROGRESS,
  urlId: null,
  listedAt: null,
});
const pageOf = (saleId: string, nextPagePosition: string | null): SalesListPageReading => ({
  isRead: true,
  pageContent: { soldListings: [soldListing(saleId)], emptyMessageShown: false },
  nextPagePosition,
});

/** The marketplace and the runners answer when the test says so. */
function openLoop({ salesLists = [activeList] } = {}) {
  const told: unknown[] = [];
  const pages: { position: string | null; answer: (reading: SalesListPageReading) => void }[] = [];
  const jobs: {
    identity: string;
    end: (ending: QueuedJobEnding) => void;
    fail: (failure: Error) => void;
  }[] = [];
  const world = {
    now: new Date('2026-04-01T00:00:00Z'),
    loggedIn: ['3'],
    isServerAway: false,
    isSendingHeld: false,
    plan: () => {},
  };
  const loop = new SalesListReadingLoop({
    clock: { now: () => world.now },
    newWork: { receiveNewWork: () => told.push('confirm') },
    jobFailures: { reportUnexpectedJobFailure: (failure) => told.push(String(failure)) },
    persistentJobFailures: { countJobAttempt: () => {} },
    platformSendingHolds: { isSendingHeld: () => world.isSendingHeld },
    planningTimer: {
      repeatEvery: (_milliseconds, action) => {
        world.plan = action;
        return () => {};
      },
    },
    accountSalesLists: {
      listSalesListReadingIntervalsOfAccounts: () => salesLists,
      listLoggedInAccountIds: () => new Set(world.loggedIn),
    },
    salesListReader: {
      readSalesListPage: (_salesList, position) =>
        new Promise((answer) => pages.push({ position, answer })),
    },
    salesListReadingServer: {
      acceptSalesListPage: async ({ readStartedAt }) =>
        world.isServerAway
          ? { isDelivered: false }
          : {
              isDelivered: true,
              isSkipped: false,
              acceptance: {
                shouldStopReading: false,
                stopReason: null,
                readStartedAt: readStartedAt ?? 'reading 1',
              },
            },
      finishSalesListRead: async (_salesList, end) => void told.push(end),
      reportFailedSalesListRead: async (_salesList, failedRead) => void told.push(failedRead),
    },
    taskSending: {
      sendTasks: ({ jobIdentity }) =>
        new Promise((end, fail) => jobs.push({ identity: jobIdentity, end, fail })),
    },
    changesUnderWay: new ChangesUnderWay(),
  });
  const answerPage = async (reading: SalesListPageReading) => {
    pages.at(-1)?.answer(reading);
    await pendingSteps();
  };
  return { answerPage, jobs, loop, pages, told, world };
}

test('a withdrawal goes between two pages, and a reading ends once', async () => {
  const { answerPage, jobs, loop, pages, told, world } = openLoop();
  loop.start();
  loop.addQueuedJobs([protectingJob]);
  expect(() => loop.addQueuedJobs([protectingJob])).toThrow('E-JOB-101');
  await answerPage(pageOf('sale 1', '2'));
  expect(told).toEqual(['confirm']);
  expect(pages).toHaveLength(1);

  jobs[0]?.end(QueuedJobEnding.FINISHED);
  await pendingSteps();
  await answerPage(pageOf('sale 1', null));
  const finishedAt = world.now;
  expect(told.slice(1)).toEqual([{ readStartedAt: 'reading 1', finishedAt, stopReason: null }]);

  world.now = new Date(finishedAt.getTime() + 119_999);
  world.plan();
  expect(pages.map(({ position }) => position)).toEqual([null, '2']);
  world.now = new Date(finishedAt.getTime() + 120_000);
  world.plan();
  expect(pages).toHaveLength(3);
});

test('each new sale asks for its withdrawals', async () => {
  const { answerPage, loop, told } = openLoop();
  loop.start();
  await answerPage(pageOf('sale 2', '2'));
  await answerPage(pageOf('sale 2', '3'));
  await answerPage(pageOf('sale 1', '4'));
  expect(told).toEqual(['confirm', 'confirm']);
});

test('sales that the server has not taken end no reading: it would never read them again', async () => {
  const { answerPage, loop, told, world } = openLoop();
  loop.start();
  await answerPage(pageOf('sale 2', '2'));
  world.isServerAway = true;
  await answerPage(pageOf('sale 1', null));
  expect(told).toEqual(['confirm', { readStartedAt: 'reading 1', failureKind: 'UNKNOWN' }]);
});

test('a reading begins anew after a logout between two pages', async () => {
  const { answerPage, loop, pages, world } = openLoop();
  loop.start();
  world.loggedIn = [];
  await answerPage(pageOf('sale 1', '2'));
  expect(loop.readJobQueue().waitingJobs).toEqual([]);
  world.loggedIn = ['3'];
  world.plan();
  expect(pages.map(({ position }) => position)).toEqual([null, null]);
});

test('a reading begins anew after one that failed on its second page', async () => {
  const { answerPage, loop, pages, world } = openLoop();
  loop.start();
  await answerPage(pageOf('sale 1', '2'));
  await answerPage({ isRead: false, failureKind: SalesListReadFailureKind.NETWORK });
  world.now = new Date(world.now.getTime() + 120_000);
  world.plan();
  expect(pages.map(({ position }) => position)).toEqual([null, '2', null]);
});

test('a list that the marketplace refuses is read as soon as it lets itself be asked again', async () => {
  const { answerPage, loop, pages, world } = openLoop();
  loop.start();
  world.isSendingHeld = true;
  await answerPage({ isRead: false, failureKind: SalesListReadFailureKind.NETWORK });
  world.plan();
  expect(pages).toHaveLength(1);
  world.isSendingHeld = false;
  world.plan();
  expect(pages).toHaveLength(2);
});

test('an error in a job leaves its account free for the next one', async () => {
  const { jobs, loop, told } = openLoop({ salesLists: [] });
  loop.start();
  loop.addQueuedJobs([protectingJob]);
  jobs[0]?.fail(new Error('odd answer'));
  await pendingSteps();
  expect(told).toEqual(['Error: odd answer']);
  loop.addQueuedJobs([protectingJob]);
  expect(jobs).toHaveLength(2);
});

test('a stop waits for withdrawals in progress, and starts no other job', async () => {
  const { jobs, loop, pages, told } = openLoop();
  loop.addQueuedJobs([protectingJob]);
  loop.start();
  const stopped = loop.stopAfterSendingReceivedWithdrawals().then(() => told.push('stopped'));
  await pendingSteps();
  expect(told).toEqual([]);
  jobs[0]?.end(QueuedJobEnding.CONTINUE);
  await stopped;
  expect(jobs).toHaveLength(1);
  expect(pages).toEqual([]);
});

test('a stop waits for no answer to a reading', async () => {
  const { jobs, loop, pages } = openLoop();
  loop.start();
  loop.addQueuedJobs([protectingJob]);
  await loop.stopAfterSendingReceivedWithdrawals();
  expect(pages).toHaveLength(1);
  expect(jobs).toEqual([]);
});

test('a reply that waited while another PC was the main one goes out no more', async () => {
  const { answerPage, jobs, loop } = openLoop();
  loop.start();
  const listingJob = taskSendingJobOf('3', JobKind.LISTING_TASKS);
  loop.addQueuedJobs([listingJob]);
  loop.addQueuedJobs([directPlatformWriteJobOf('3', 'reply 1'), protectingJob]);
  loop.stop();
  jobs[0]?.end(QueuedJobEnding.FINISHED);
  await answerPage(pageOf('sale 1', null));
  loop.start();
  expect(jobs.map(({ identity }) => identity)).toEqual([
    listingJob.jobIdentity,
    protectingJob.jobIdentity,
  ]);
  expect(loop.readJobQueue().waitingJobs).toEqual([]);
});

test('withdrawals start although the sales lists can not be planned', () => {
  const { jobs, loop, told } = openLoop({ salesLists: [activeList, activeList] });
  loop.addQueuedJobs([protectingJob]);
  loop.start();
  expect(told).toEqual([expect.stringContaining('E-JOB-002')]);
  expect(jobs.map(({ identity }) => identity)).toEqual(['PAGE_SYNC_TASKS_PROTECT:3']);
});
