import { expect, test } from 'vitest';
import { JobExecutorStartOutcome } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import { ExecutorWindowStart } from './executorWindowStart.ts';

/** A window whose log tells what happened, and whose waits end when the test says so. */
function newWindow() {
  const log: string[] = [];
  let endWait: (() => void) | null = null;
  let requireUpdate = () => {};
  const windowStart = new ExecutorWindowStart({
    stopRequests: {
      onStopRequest: () => () => {},
      reportStopped: async (requestId) => void log.push(`stopped ${requestId}`),
    },
    executorRequests: { listen: () => log.push('listening') },
    receiversPlacement: { reportReceiversPlaced: () => Promise.reject(new Error('lost')) },
    delayTimer: {
      runAfter: (_milliseconds, run) => {
        log.push('waiting');
        endWait = run;
        return () => {};
      },
    },
    updateRequirement: {
      onUpdateRequired: (listener) => {
        requireUpdate = listener;
        return () => {};
      },
    },
    startLogs: {
      logExecutorNotAssembled: () => log.push('not assembled'),
      logAssemblyFailure: () => log.push('assembly failed'),
      logExecutorStarted: (outcome) => log.push(outcome),
      logStopFailure: () => log.push('stop failed'),
      logReceiversPlacementNotReported: () => {},
    },
  });
  const executor = {
    start: async () => JobExecutorStartOutcome.STARTED,
    stopAfterSendingReceivedWithdrawals: () => Promise.reject(new Error('broken')),
  };
  return {
    assembled: { executor },
    makeAvailable: () => void log.push('available'),
    log,
    windowStart,
    endWait: () => endWait?.(),
    requireUpdate: () => requireUpdate(),
  };
}

test('tries until the executor stands, and stops it when asked', async () => {
  const { assembled, endWait, log, makeAvailable, windowStart } = newWindow();
  const builds = [async () => null, () => Promise.reject(new Error('odd')), async () => assembled];
  const started = windowStart.start(async () => builds.shift()?.() ?? null, makeAvailable);
  await expect.poll(() => log).toEqual(['listening', 'not assembled', 'waiting']);
  endWait();
  await expect.poll(() => log.slice(3)).toEqual(['assembly failed', 'waiting']);
  endWait();
  await started;
  expect(log.slice(5)).toEqual(['available', 'STARTED']);
  await windowStart.receiveStopRequest(7);
  expect(log.slice(7)).toEqual(['stop failed', 'stopped 7']);
});

test('whoever needs an executor during an attempt goes on once there is one, or none for now', async () => {
  const { assembled, endWait, log, makeAvailable, windowStart } = newWindow();
  const builds = [async () => null, async () => assembled];
  const hear = () => windowStart.untilAttemptEnds().then(() => log.push('heard'));
  const started = windowStart.start(async () => builds.shift()?.() ?? null, makeAvailable);
  await hear();
  expect(log).toEqual(['listening', 'not assembled', 'waiting', 'heard']);
  endWait();
  await Promise.resolve();
  await Promise.all([started, hear()]);
  expect(log.slice(4)).toEqual(['available', 'heard', 'STARTED']);
});

test('a login that is stored during an attempt brings the next one at once', async () => {
  const { assembled, log, makeAvailable, windowStart } = newWindow();
  const builds = [
    async () => {
      windowStart.tryAtOnce();
      return null;
    },
    async () => assembled,
  ];
  await windowStart.start(async () => builds.shift()?.() ?? null, makeAvailable);
  expect(log).toEqual(['listening', 'not assembled', 'available', 'STARTED']);
});

test.each(['stop', 'update'])('%s: the wait ends, and no further attempt runs', async (cause) => {
  const { log, makeAvailable, requireUpdate, windowStart } = newWindow();
  const started = windowStart.start(async () => null, makeAvailable);
  await expect.poll(() => log).toContain('waiting');
  if (cause === 'stop') await windowStart.receiveStopRequest(1);
  else requireUpdate();
  await started;
  expect(log.filter((line) => line === 'not assembled')).toHaveLength(1);
});

test('an executor that is built after the stop request never starts, and no screen can start it', async () => {
  const { assembled, log, makeAvailable, windowStart } = newWindow();
  const building = Promise.withResolvers<typeof assembled>();
  const started = windowStart.start(() => building.promise, makeAvailable);
  await windowStart.receiveStopRequest(1);
  building.resolve(assembled);
  await started;
  expect(log).toEqual(['listening', 'stopped 1']);
});
