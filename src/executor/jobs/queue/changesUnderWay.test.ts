import { expect, test } from 'vitest';
import { taskSendingJobOf } from '../shared/taskSendingJobs.ts';
import { ChangesUnderWay } from './changesUnderWay.ts';
import { JobKind } from './jobKinds.ts';

test('Selvio ends after a token that is being refreshed, and refreshes no other one', async () => {
  const changes = new ChangesUnderWay();
  const events: string[] = [];
  const answer = Promise.withResolvers<{ readonly isSucceeded: boolean }>();
  const refreshing = changes.refreshToken('MERCARI_SHOPS', () => answer.promise);
  const ending = changes.finish().then(() => events.push('ended'));
  expect(await changes.refreshToken('RAKUMA', () => answer.promise)).toEqual({
    isSucceeded: false,
  });
  expect(events).toEqual([]);
  answer.resolve({ isSucceeded: true });
  expect(await refreshing).toEqual({ isSucceeded: true });
  await ending;
});

test('Selvio ends only after what changes beside a withdrawal', async () => {
  const changes = new ChangesUnderWay();
  const withdrawal = taskSendingJobOf('3', JobKind.PAGE_SYNC_TASKS_PROTECT);
  changes.receiveJobStart(withdrawal);
  changes.beginChange('3');
  let hasEnded = false;
  const ending = changes.finish().then(() => {
    hasEnded = true;
  });
  changes.receiveJobEnd(withdrawal);
  await Promise.resolve();
  expect(hasEnded).toBe(false);
  changes.receiveJobEnd(taskSendingJobOf('3', JobKind.LISTING_TASKS));
  await ending;
});
