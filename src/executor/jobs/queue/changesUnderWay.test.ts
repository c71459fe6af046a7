import { expect, test } from 'vitest';
import { ChangesUnderWay } from './changesUnderWay.ts';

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
