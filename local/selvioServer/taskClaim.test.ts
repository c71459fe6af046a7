import { expect, test } from 'vitest';
import { type ClaimableTask, claimTask, endClaim, isLeased, renewLease } from './taskClaim.ts';

const at = (seconds: number) => new Date(Date.UTC(2026, 1, 1) + seconds * 1000);

test('a lease holds for two minutes from the claim or its last renewal', () => {
  const task: ClaimableTask = { claim: null };
  claimTask(task, 'first', 'PC 1', at(0));
  renewLease(task, 'first', at(100));
  expect(isLeased(task, at(219))).toBe(true);
  expect(isLeased(task, at(220))).toBe(false);
  expect(() => renewLease(task, 'first', at(220))).toThrow('SKIPPED');
});

test('a late report counts, once, until somebody else has claimed the task', () => {
  const task: ClaimableTask = { claim: null };
  claimTask(task, 'first', 'PC 1', at(0));
  endClaim(task, 'first');
  expect(isLeased(task, at(1))).toBe(false);
  expect(() => endClaim(task, 'first')).toThrow('SKIPPED');

  claimTask(task, 'second', 'PC 1', at(200));
  claimTask(task, 'third', 'PC 2', at(400));
  expect(() => endClaim(task, 'second')).toThrow('SKIPPED');
  expect(isLeased(task, at(401))).toBe(true);
});
