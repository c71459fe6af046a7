import { expect, test } from 'vitest';
import {
  enterNumberText,
  numberFieldOf,
  readWholeNumberText,
  WholeNumberReadingKind,
} from './numberFieldPolicy.ts';
import { decidePriceCommit, priceRangeProblemsInSellerOrder } from './priceFieldPolicy.ts';
import {
  decideStockChange,
  StockFieldEditKind,
  StockSaveTiming,
  StockStep,
  stepStock,
  stockSaveTimingOf,
  stockStepAvailability,
} from './stockFieldPolicy.ts';

test.each([
  ['0', 0],
  ['007', 7],
  ['　１，２３４ ', 1234],
  ['1,234,567', 1_234_567],
  ['2147483647', 2_147_483_647],
  ['2147483648', WholeNumberReadingKind.ABOVE_LIMIT],
  ['9'.repeat(30), WholeNumberReadingKind.ABOVE_LIMIT],
])('「%s」 reads as %s', (text, value) => {
  const reading = readWholeNumberText(text);
  expect('wholeNumber' in reading ? reading.wholeNumber : reading.kind).toBe(value);
});

test.each([
  '',
  '　',
  '-1',
  '+1',
  '1.0',
  '1e3',
  '1 000',
  '12,34',
  '1,2345',
  '1234,567',
  ',123',
  '123,',
  '¥1',
  '٣',
  '1,234\n5',
])('「%s」 is no whole number', (text) => {
  expect(readWholeNumberText(text).kind).toBe(WholeNumberReadingKind.NOT_WHOLE_NUMBER);
});

test.each([
  ['￥１，０００', { kind: 'COMMIT', price: 1000 }],
  [' ¥ 0', { kind: 'COMMIT', price: 0 }],
  ['¥1,500', { kind: 'UNCHANGED' }],
  ['', refusalOf('E-SCREEN-261', '')],
  ['¥¥100', refusalOf('E-SCREEN-261', '¥¥100')],
  ['100円', refusalOf('E-SCREEN-261', '100円')],
  ['¥12,34', refusalOf('E-SCREEN-261', '¥12,34')],
  ['¥2147483648', refusalOf('E-SCREEN-262', '¥2147483648')],
])('the price 「%s」 typed over 1500', (enteredText, decision) => {
  const priceField = enterNumberText(numberFieldOf(1500), enteredText);
  expect(decidePriceCommit({ priceField, isLeavingWindow: false })).toMatchObject(decision);
  expect(decidePriceCommit({ priceField, isLeavingWindow: true })).toEqual({
    kind: 'AWAIT_RETURN_TO_WINDOW',
  });
});

test("prices outside a marketplace's range stand in the seller's order", () => {
  const platforms = [
    { platformCode: 'MERCARI', platformName: 'メルカリ', displayOrder: 2 },
    { platformCode: 'RAKUMA', platformName: 'ラクマ', displayOrder: 1 },
  ];
  const outside = (listingSwitchId: number, platformCode: string, shortageYen: number) => ({
    listingSwitchId,
    platformCode,
    finalPrice: 100,
    shortageYen,
    excessYen: 0,
  });
  const problems = priceRangeProblemsInSellerOrder(
    [
      outside(1, 'GONE', 0),
      outside(2, 'MERCARI', 200),
      outside(3, 'RAKUMA', 50),
      outside(4, 'MERCARI', 1),
    ],
    platforms,
  );
  expect(
    problems.map((one) => [one.listingSwitchId, one.platformName, one.side, one.differenceYen]),
  ).toEqual([
    [3, 'ラクマ', 'BELOW_MINIMUM', 50],
    [2, 'メルカリ', 'BELOW_MINIMUM', 200],
    [4, 'メルカリ', 'BELOW_MINIMUM', 1],
    [1, 'フリマ', 'ABOVE_MAXIMUM', 0],
  ]);
});

test.each([
  [3, '0', { kind: 'CHANGE_STOCK', stockBefore: 3, stockAfter: 0 }],
  [0, '3', { kind: 'RESTORE_FROM_ZERO', stockAfter: 3 }],
  [1000, '１，０００', { kind: 'UNCHANGED' }],
  [3, '', refusalOf('E-SCREEN-263', '')],
  [3, '¥5', refusalOf('E-SCREEN-263', '¥5')],
  [3, '2147483648', refusalOf('E-SCREEN-264', '2147483648')],
])('a stock of %i typed over with 「%s」', (stock, enteredText, decision) => {
  const stockField = enterNumberText(numberFieldOf(stock), enteredText);
  expect(decideStockChange({ stockField, isLeavingWindow: false })).toMatchObject(decision);
  expect(decideStockChange({ stockField, isLeavingWindow: true })).toEqual({
    kind: 'AWAIT_RETURN_TO_WINDOW',
  });
});

test.each([
  [0, '', StockStep.DECREASE, '在庫は 0 より少なくできません。', '0'],
  [0, '', StockStep.INCREASE, undefined, '1'],
  [5, 'five', StockStep.INCREASE, undefined, '6'],
  [5, '1,000', StockStep.DECREASE, undefined, '999'],
  [5, '2147483647', StockStep.INCREASE, '在庫はこれ以上増やせません。', '2147483647'],
])('a stock of %i showing 「%s」, %s', (stock, enteredText, step, blockedReason, steppedText) => {
  const field = enterNumberText(numberFieldOf(stock), enteredText);
  expect(stockStepAvailability(field, step)).toEqual(
    blockedReason ? { isAllowed: false, blockedReason } : { isAllowed: true },
  );
  expect(stepStock(field, step).enteredText).toBe(steppedText);
});

test('only Enter and a step up from nothing are saved without a pause', () => {
  const timingOf = (stock: number, text: string, editKind: StockFieldEditKind) =>
    stockSaveTimingOf(enterNumberText(numberFieldOf(stock), text), editKind);
  expect(timingOf(0, '1', StockFieldEditKind.STEP)).toBe(StockSaveTiming.NOW);
  expect(timingOf(1, '0', StockFieldEditKind.STEP)).toBe(StockSaveTiming.AFTER_PAUSE);
  expect(timingOf(0, '1', StockFieldEditKind.TYPING)).toBe(StockSaveTiming.AFTER_PAUSE);
  expect(timingOf(5, '6', StockFieldEditKind.COMMIT)).toBe(StockSaveTiming.NOW);
});

function refusalOf(number: string, enteredText: string) {
  return { kind: 'REFUSED_INPUT', errorDescription: { number }, messageValues: { enteredText } };
}
