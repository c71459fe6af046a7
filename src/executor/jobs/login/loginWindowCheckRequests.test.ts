import { expect, test } from 'vitest';
import { LoginWindowCheckVerdict } from '../shared/loginStatePolicy.ts';
import { LoginWindowCheckRequests } from './loginWindowCheckRequests.ts';

test('a verdict goes to all who wait for it, and to nobody else', async () => {
  const limits = new Set<() => void>();
  const requests = new LoginWindowCheckRequests({
    runAfter: (_milliseconds, run) => {
      limits.add(run);
      return () => limits.delete(run);
    },
  });
  const waiting = [requests.waitForVerdict('RAKUMA'), requests.waitForVerdict('RAKUMA')];
  const other = requests.waitForVerdict('MERCARI');
  requests.settle('RAKUMA', LoginWindowCheckVerdict.CONFIRMED);
  expect(await Promise.all(waiting)).toEqual(['CONFIRMED', 'CONFIRMED']);
  expect([requests.hasWaitersFor('RAKUMA'), requests.hasWaitersFor('MERCARI')]).toEqual([
    false,
    true,
  ]);
  expect(limits.size).toBe(1);
  for (const endWaiting of limits) endWaiting();
  expect(await other).toBe('UNDETERMINED');
  expect(requests.hasWaitersFor('MERCARI')).toBe(false);
});
