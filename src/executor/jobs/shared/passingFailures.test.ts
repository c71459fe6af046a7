import { expect, test } from 'vitest';
import { isResting, restEndAfterFailure } from './passingFailures.ts';

test.each([
  ['half a minute later', 0.5, true],
  ['after a minute', 1, false],
  ['when the clock has been set back by hours', -9 * 60, false],
])('what has failed once rests: %s', (_name, minutes, isStillResting) => {
  const restsUntil = restEndAfterFailure(0, new Date(0));
  expect(isResting(restsUntil, new Date(minutes * 60_000))).toBe(isStillResting);
});
