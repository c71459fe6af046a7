import { expect, test } from 'vitest';
import { ProductListSortField } from '#screens/catalogue/productList/productListConditions.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { READING_PACE_ON_OPENING, readingStartAfterTargetChange } from './readingPace.ts';
import { sortReplacingRefusedSort } from './refusedStockSort.ts';

test('the first page and a single move are read at once, quick moves where they end', () => {
  let pace = READING_PACE_ON_OPENING;
  const starts = [0, 50, 150, 250, 550, 849].map((now) => {
    const { readingStart, paceAfter } = readingStartAfterTargetChange(pace, now);
    pace = paceAfter;
    return readingStart === 'READ_NOW';
  });
  expect(starts).toEqual([true, true, false, false, true, false]);
});

test.each([
  [ProductListSortField.TOTAL_STOCK, ['sort_field'], true],
  [ProductListSortField.TOTAL_STOCK, ['offset'], false],
  [ProductListSortField.NAME, ['sort_field'], false],
])('sorted by %s, with %j malformed, the sort is replaced: %s', (sortField, names, isReplaced) => {
  const sort = sortReplacingRefusedSort(
    { kind: ServerAnswerKind.MALFORMED, errorNumber: 'E-API-001', malformedParameters: names },
    { sortField, isDescending: false },
  );
  expect(sort !== null).toBe(isReplaced);
});
