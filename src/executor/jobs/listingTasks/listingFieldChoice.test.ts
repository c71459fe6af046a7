import { expect, test } from 'vitest';
import {
  categoryAttributeValueToSend,
  isSameListingFieldValue,
  listingFieldValueToSend,
} from './listingFieldChoice.ts';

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

test.each([
  [{}, undefined, 'none'],
  [{ brand: null }, 'none', 'none'],
  [{ brand: { kind: 'NONE' } }, 'none', 'none'],
  [{ brand: 5 }, '5', '5'],
])('%j sends %j, and %j in a new category', (listingFields, sent, sentInNewCategory) => {
  const noneValue = 'none';
  const valueToSend = listingFieldValueToSend(listingFields, 'brand', {
    noneValue,
    readChosenValue: String,
  });
  expect(valueToSend).toBe(sent);
  expect(categoryAttributeValueToSend({ valueToSend, noneValue, isCategoryChanged: true })).toBe(
    sentInNewCategory,
  );
});
