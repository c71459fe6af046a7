import { expect, test } from 'vitest';
import {
  BandOperationTone,
  isOtherOperationsButtonShown,
  operationButtonWidthOf,
  operationGroupsOf,
  shownOperationCountOf,
} from './operationBandPolicy.ts';

// 82, 110 and 96 px wide, 304 px in a row.
const LABELS = ['取り下げ', '価格を変える', '予約で出品'];
const BAND = {
  operationLabels: LABELS,
  operationAreaWidth: 320,
  isPhoneWidth: false,
  otherOperationsLabel: 'ほか操作',
  hasOtherOperationsEnding: false,
};

test.each([
  ['abc', 50],
  ['価格を', 68],
  ['𠮷~', 48],
])('the button %s is about %i px wide', (label, width) => {
  expect(operationButtonWidthOf(label)).toBe(width);
});

test.each([
  ['all fit', {}, 3],
  ['exactly fit', { operationAreaWidth: 304 }, 3],
  ['one px short', { operationAreaWidth: 303 }, 1],
  [
    'room for two beside the other-operations button',
    { operationAreaWidth: 303, otherOperationsLabel: '他' },
    2,
  ],
  ['not even one fits', { operationAreaWidth: 20 }, 1],
  ['not measured yet', { operationAreaWidth: null }, 3],
  ['an ending takes room', { hasOtherOperationsEnding: true }, 2],
  ['an ending on a wide band', { hasOtherOperationsEnding: true, operationAreaWidth: 900 }, 3],
  ['a phone', { isPhoneWidth: true, operationLabels: [...LABELS, ...LABELS] }, 3],
  ['a phone with few', { isPhoneWidth: true, operationLabels: LABELS.slice(1) }, 2],
  ['nothing but an ending', { hasOtherOperationsEnding: true, operationLabels: [] }, 0],
])('%s', (_, change, count) => {
  expect(shownOperationCountOf({ ...BAND, ...change })).toBe(count);
});

test('what does not fit is sorted by danger, and an ending always keeps its button', () => {
  const operationOf = (label: string, tone?: BandOperationTone) => ({ label, tone });
  const deletion = operationOf('削除', BandOperationTone.DANGER);
  const emptying = operationOf('空にする', BandOperationTone.DANGER);
  const copy = operationOf('コピー');
  const price = operationOf('価格', BandOperationTone.PLAIN);
  expect(operationGroupsOf([deletion, copy, emptying, price], 1)).toEqual({
    shownOperations: [deletion],
    plainOtherOperations: [copy, price],
    dangerOtherOperations: [emptying],
  });
  expect(isOtherOperationsButtonShown(3, 3, false)).toBe(false);
  expect(isOtherOperationsButtonShown(3, 2, false)).toBe(true);
  expect(isOtherOperationsButtonShown(3, 3, true)).toBe(true);
});
