import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { NO_INTERVAL_SHORTENING } from '../intervalJobs/intervalShortening.ts';
import { JobKind, type QueuedJob } from '../queue/jobKinds.ts';
import { createEmptyJobQueue } from '../queue/jobQueue.ts';
import { IntervalJobPlanning, type IntervalJobPlanningPorts } from './intervalJobPlanning.ts';

const RUNS_WITHOUT_ACCOUNT = {
  sendCountedAppMetrics: () => new Promise<never>(() => {}),
  runLoginCheckAndReport: async () => {},
  resendQueuedReports: async () => {},
};

test('a job that the queue refuses keeps no other from its run', async () => {
  let now = new Date('2026-04-01T00:00:00Z');
  let isRefusing = false;
  let resendCount = 0;
  const failures: unknown[] = [];
  const planning = planningWith({
    clock: { now: () => now },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
    jobQueue: {
      current: createEmptyJobQueue,
      addJobs: () => {
        if (isRefusing) throw new Error('there already');
      },
    },
    runsWithoutAccount: {
      ...RUNS_WITHOUT_ACCOUNT,
      resendQueuedReports: async () => {
        resendCount += 1;
      },
    },
  });
  for (const hour of ['00', '01', '02']) {
    now = new Date(`2026-04-01T${hour}:00:00Z`);
    isRefusing = hour === '02';
    planning.planReportingFailure();
    await pendingSteps();
  }
  expect(failures).toHaveLength(1);
  // The resending of reports was due with the refused job, and planned after it: it has to go on.
  const countAtRefusal = resendCount;
  now = new Date('2026-04-01T03:00:00Z');
  planning.planReportingFailure();
  expect(resendCount).toBe(countAtRefusal + 1);
});

test.each([
  ['is logged in', ['4'], []],
  ['was logged in, and has a job in progress', [], ['4']],
])('a login check waits for the jobs of the account that %s', (_which, loggedIn, atWork) => {
  const added: QueuedJob[] = [];
  const jobsInProgress = atWork.map((platformAccountId) => ({
    platformAccountId,
    jobKind: JobKind.LISTING_TASKS,
    jobIdentity: `listing ${platformAccountId}`,
  }));
  const planning = planningWith({
    accounts: {
      all: ['3', '4'].map(rakumaAccountOf),
      loggedInAccountIds: () => new Set(loggedIn),
    },
    jobQueue: {
      current: () => ({ waitingJobs: [], jobsInProgress }),
      addJobs: (jobs) => added.push(...jobs),
    },
  });
  planning.planIntervalJobs();
  const check = added.find(({ jobKind }) => jobKind === JobKind.LOGIN_CHECK);
  expect(check?.platformAccountId).toBe('4');
});

const rakumaAccountOf = (platformAccountId: string) => ({
  platformAccountId,
  platformCode: 'RAKUMA',
  externalAccountId: platformAccountId,
});

function planningWith(ports: Partial<IntervalJobPlanningPorts>): IntervalJobPlanning {
  return new IntervalJobPlanning(
    {
      clock: { now: () => new Date('2026-04-01T00:00:00Z') },
      jobFailures: {
        reportUnexpectedJobFailure: (failure) => {
          throw failure;
        },
      },
      platformAdapters: new Map(),
      accounts: { all: [rakumaAccountOf('3')], loggedInAccountIds: () => new Set() },
      jobQueue: { current: createEmptyJobQueue, addJobs: () => {} },
      appSessionActivity: { countJobRun: () => {} },
      settlementImports: { settleRunsOfJobsLeftQueue: () => {} },
      runsWithoutAccount: RUNS_WITHOUT_ACCOUNT,
      isRefusingNewWork: () => false,
      ...ports,
    },
    {
      selectedPlatformCodes: [],
      inboxListDeclarations: [],
      categoryInferenceLoginDeclarations: [],
      intervalShortening: NO_INTERVAL_SHORTENING,
    },
  );
}
