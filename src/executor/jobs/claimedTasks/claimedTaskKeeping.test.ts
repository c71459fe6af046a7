import { expect, test } from 'vitest';
import type { ClaimedTask } from '../shared/claimedTaskPolicy.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import {
  keepClaimedTask,
  type LeaseRenewalAnswer,
  renewClaimedTask,
} from './claimedTaskKeeping.ts';

const claimedAt = new Date('2026-04-01T00:00:00Z');
const now = new Date(claimedAt.getTime() + 45_000);
const claimedTask: ClaimedTask = {
  taskKind: TaskKind.LISTING_TASK,
  taskId: '57',
  platformAccountId: '3',
  claimId: 'claim',
  leaseDurationSeconds: 120,
  leaseRequestSentAt: claimedAt,
  hasCalledPlatform: false,
  isLeaseRenewalRefused: false,
};
const portsAnswering = (answer: LeaseRenewalAnswer) => ({
  clock: { now: () => now },
  accounts: { listLoggedInAccountIds: () => ['3'] },
  taskServer: { renewLease: async () => answer },
});

test.each<{ answer: LeaseRenewalAnswer; uncalled: string; called: string; isRenewed: boolean }>([
  {
    answer: {
      isDelivered: true,
      isRenewed: true,
      leaseDurationSeconds: 90,
      leaseRequestSentAt: now,
    },
    uncalled: 'KEEP',
    called: 'KEEP',
    isRenewed: true,
  },
  {
    answer: { isDelivered: true, isRenewed: false },
    uncalled: 'DISCARD_WITHOUT_CALLING',
    called: 'STOP_CALLING_AND_REPORT',
    isRenewed: false,
  },
  { answer: { isDelivered: false }, uncalled: 'KEEP', called: 'KEEP', isRenewed: false },
])('a lease of 45 s, renewal answered $answer', async ({ answer, called, isRenewed, uncalled }) => {
  const ports = portsAnswering(answer);
  const kept = await keepClaimedTask(ports, claimedTask);
  expect(kept.action).toBe(uncalled);
  expect(kept.claimedTask.leaseDurationSeconds).toBe(isRenewed ? 90 : 120);
  expect((await keepClaimedTask(ports, { ...claimedTask, hasCalledPlatform: true })).action).toBe(
    called,
  );
  expect((await renewClaimedTask(ports, claimedTask)).isRenewed).toBe(isRenewed);

  const claimedBeforeClockWasSet = { ...claimedTask, leaseRequestSentAt: new Date(0) };
  expect((await keepClaimedTask(ports, claimedBeforeClockWasSet)).action).toBe(
    isRenewed ? 'KEEP' : 'DISCARD_WITHOUT_CALLING',
  );
  const calledBefore = { ...claimedBeforeClockWasSet, hasCalledPlatform: true };
  expect((await keepClaimedTask(ports, calledBefore)).action).toBe('STOP_CALLING_AND_REPORT');
});

test.each([
  ['right', 3],
  ['set back by four hours', -1],
])(
  'after three hours of sleep a called task has lost its lease by a clock that is %s',
  async (_, hours) => {
    const ports = {
      ...portsAnswering({ isDelivered: false }),
      clock: { now: () => new Date(claimedAt.getTime() + hours * 3_600_000) },
    };
    const { action } = await keepClaimedTask(ports, { ...claimedTask, hasCalledPlatform: true });
    expect(action).toBe('STOP_CALLING_AND_REPORT');
  },
);
