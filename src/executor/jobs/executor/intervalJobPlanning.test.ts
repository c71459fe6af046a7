import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { NO_INTERVAL_SHORTENING } from '../intervalJobs/intervalShortening.ts';
import { createEmptyJobQueue } from '../queue/jobQueue.ts';
import { IntervalJobPlanning } from './intervalJobPlanning.ts';

test('a job that the queue refuses keeps no other from its run', async () => {
  let now = new Date('2026-04-01T00:00:00Z');
  let isRefusing = false;
  let resendCount = 0;
  const failures: unknown[] = [];
  const planning = new IntervalJobPlanning(
    {
      clock: { now: () => now },
      jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
      platformAdapters: new Map(),
      accounts: {
        all: [{ platformAccountId: '3', platformCode: 'RAKUMA', externalAccountId: null }],
        loggedInAccountIds: () => new Set(),
      },
      jobQueue: {
        current: createEmptyJobQueue,
        addJobs: () => {
          if (isRefusing) throw new Error('there already');
        },
      },
      appSessionActivity: { countJobRun: () => {} },
      settlementImports: { settleRunsOfJobsLeftQueue: () => {} },
      runsWithoutAccount: {
        sendCountedAppMetrics: () => new Promise(() => {}),
        runLoginCheckAndReport: async () => {},
        resendQueuedReports: async () => {
          resendCount += 1;
        },
      },
      isRefusingNewWork: () => false,
    },
    {
      selectedPlatformCodes: [],
      inboxListDeclarations: [],
      categoryInferenceLoginDeclarations: [],
      intervalShortening: NO_INTERVAL_SHORTENING,
    },
  );
  for (const hour of ['00', '01', '02']) {
    now = new Date(`2026-04-01T${hour}:00:00Z`);
    isRefusing = hour === '02';
    planning.planReportingFailure();
    await pendingSteps();
  }
  expect(failures).toHaveLength(1);
  // Due at the same moment, and planned after the refused one.
  const countAtRefusal = resendCount;
  now = new Date('2026-04-01T03:00:00Z');
  planning.planReportingFailure();
  expect(resendCount).toBe(countAtRefusal + 1);
});
