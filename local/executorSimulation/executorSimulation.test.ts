import { expect, test } from 'vitest';
import { startReferenceExecutor } from './referenceExecutor.ts';
import { findBrokenRun } from './simulation.ts';
import { startJobExecutor } from './startJobExecutor.ts';

test('the executor lists nothing twice and leaves nothing sold for sale', async () => {
  expect(await findBrokenRun(startJobExecutor, { from: 1, count: 100 })).toBeNull();
});

const LISTED_TWICE_OR_GIVEN_UP = /two listings|RELEASED, but it is listed/;

test.each([
  [{ isSilencePerhapsDone: false }, LISTED_TWICE_OR_GIVEN_UP],
  [{ listDelayMilliseconds: 0 }, LISTED_TWICE_OR_GIVEN_UP],
  [{ isSoldLookedFor: false }, LISTED_TWICE_OR_GIVEN_UP],
  [{ isOtherPcRemembered: false }, LISTED_TWICE_OR_GIVEN_UP],
  [{ isLeaseAskedBeforeCreating: false }, /two listings/],
  [{ isSaleBringingConfirmationForward: false }, /not withdrawn/],
  [{ isPaced: false }, /twice at once/],
])('finds the harm of %j', async (changedRule, harm) => {
  const seeds = { from: 1, count: 5000 };
  const run = await findBrokenRun(startReferenceExecutor(changedRule), seeds);
  expect(run?.broken).toMatch(harm);
});
