import { expect, test } from 'vitest';
import { LostAnswers, SettledBy } from './lostAnswers.ts';

test.each([
  [[], 'yes', SettledBy.SOMEBODY_ELSE],
  [['yes'], 'yes', SettledBy.THIS_ANSWER],
  [['no'], 'yes', SettledBy.EARLIER_ANSWER],
  // Either of the lost answers may have been taken.
  [['no', 'yes'], 'yes', SettledBy.EARLIER_ANSWER],
])('after the lost answers %j, a refused "%s" in a settled matter', (lost, request, settledBy) => {
  const lostAnswers = new LostAnswers();
  const end = { isDone: false, isEndOpen: true, isSettled: false };
  for (const one of lost) expect(lostAnswers.settledBy(one, end)).toBe(SettledBy.NOBODY);
  const refused = { isDone: false, isEndOpen: false, isSettled: true };
  expect(lostAnswers.settledBy(request, refused)).toBe(settledBy);
});
