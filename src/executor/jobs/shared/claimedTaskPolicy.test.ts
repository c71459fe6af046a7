import { expect, test } from 'vitest';
import { type ClaimedTask, decideClaimedTaskAction } from './claimedTaskPolicy.ts';
import { TaskKind } from './taskSendingJobs.ts';

const claimedAt = new Date('2026-04-01T00:00:00Z');
const task: ClaimedTask = {
  taskKind: TaskKind.LISTING_TASK,
  taskId: '57',
  platformAccountId: '3',
  claimId: 'claim',
  leaseDurationSeconds: 60,
  leaseRequestSentAt: claimedAt,
  hasCalledPlatform: false,
  isLeaseRenewalRefused: false,
};

test.each([
  { elapsed: 29_999, account: 'in', uncalled: 'KEEP', called: 'KEEP' },
  { elapsed: 29_999, account: 'out', uncalled: 'GIVE_BACK_AS_LOGGED_OUT', called: 'KEEP' },
  { elapsed: 30_000, account: 'in', uncalled: 'RENEW_LEASE', called: 'RENEW_LEASE' },
  { elapsed: -1, account: 'in', uncalled: 'RENEW_LEASE', called: 'RENEW_LEASE' },
  {
    elapsed: 60_000,
    account: 'out',
    uncalled: 'DISCARD_WITHOUT_CALLING',
    called: 'STOP_CALLING_AND_REPORT',
  },
])('$elapsed ms after the claim, logged $account', ({ account, called, elapsed, uncalled }) => {
  const now = new Date(claimedAt.getTime() + elapsed);
  const accountIds = account === 'in' ? ['3'] : [];
  expect(decideClaimedTaskAction(now, task, accountIds)).toBe(uncalled);
  expect(decideClaimedTaskAction(now, { ...task, hasCalledPlatform: true }, accountIds)).toBe(
    called,
  );
});
