import { expect, test } from 'vitest';
import { decideExecutorIntervalShortening, shortenedMilliseconds } from './intervalShortening.ts';

test.each([
  ['development', '4', 3750],
  ['test', '60', 1000],
  ['production', '4', 15_000],
  ['development', null, 15_000],
  ['development', '0', 15_000],
  ['development', '61', 15_000],
  ['development', '2.5', 15_000],
])('in %s the stored %j makes 15 s last %i ms', (environmentName, storedText, milliseconds) => {
  const shortening = decideExecutorIntervalShortening(environmentName, storedText);
  expect(shortenedMilliseconds(15_000, shortening)).toBe(milliseconds);
});
