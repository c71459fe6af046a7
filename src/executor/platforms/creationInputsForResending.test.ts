import { expect, test } from 'vitest';
import { CreationInputsForResending } from './creationInputsForResending.ts';

const LISTING = { listingTaskId: '7', title: 'シャツ', previouslySentTitle: null, claimedAt: null };

test('the input of the same content is given again while its window lasts', () => {
  const inputs = new CreationInputsForResending<string>(120_000);
  const at = (milliseconds: number): Date => new Date(1_000_000 + milliseconds);
  inputs.remember(LISTING, 'first', at(0));
  inputs.remember(LISTING, 'second', at(0));

  const edited = { ...LISTING, title: '帽子' };
  const claimedAgain = { ...LISTING, previouslySentTitle: 'シャツ', claimedAt: at(5) };
  expect(inputs.inputForResending(claimedAgain, at(120_000))).toBe('second');
  expect(inputs.inputForResending(LISTING, at(120_001))).toBeNull();
  expect(inputs.inputForResending(LISTING, at(-1))).toBeNull();
  expect(inputs.inputForResending(edited, at(0))).toBeNull();

  inputs.forget('7');
  expect(inputs.inputForResending(LISTING, at(0))).toBeNull();
});
