import { expect, test } from 'vitest';
import { isSameListingFieldValue } from './listingFieldChoice.ts';

test.each([
  [[1, 2], [2, 1], true],
  [['a'], 'a', true],
  ['5', 5, false],
  [null, { kind: 'NONE' }, true],
  [null, '', false],
  [
    [
      { id: 1, options: ['x'] },
      { id: 2, options: [] },
    ],
    [{ id: 1, options: ['x'] }],
    true,
  ],
  [{ size: 'M', options: ['x'] }, { size: 'M', options: ['x', []] }, true],
  [{ size: 'M' }, { size: 'L' }, false],
])('%j and %j are the same: %s', (one, other, isSame) => {
  expect(isSameListingFieldValue(one, other)).toBe(isSame);
});
