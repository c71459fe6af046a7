import { expect, test } from 'vitest';
import { isWholeNumber, parseExactDecimal, roundToUnit, wholePartOf } from './exactDecimal.ts';
import { adjustPrice, PriceAdjustmentKind } from './priceAdjustment.ts';

test.each<[string, bigint, number]>([
  ['1.50', 150n, 2],
  ['.5', 5n, 1],
  ['+5.', 5n, 0],
  ['-0', 0n, 0],
  ['1.5e1', 15n, 0],
  ['12E-3', 12n, 3],
  ['1e050', 10n ** 50n, 0],
])('reads %s without losing a digit', (text, coefficient, scale) => {
  expect(parseExactDecimal(text)).toEqual({ coefficient, scale });
});

test.each(['', '.', '-', 'e5', '-.e1', ' 1', '1 ', '1,000', '１', '1e51', '1e-51', '0x10', '1\n'])(
  '%j is no decimal',
  (text) => {
    expect(parseExactDecimal(text)).toBeNull();
  },
);

test('the whole part loses its fraction towards zero, while rounding puts a half up', () => {
  const decimal = { coefficient: -19n, scale: 1 };
  expect([isWholeNumber(decimal), wholePartOf(decimal)]).toEqual([false, -1n]);
  expect([roundToUnit(-5n, 2n, 1), roundToUnit(-26n, 10n, 1)]).toEqual([-2, -3]);
});

const { PERCENT, YEN } = PriceAdjustmentKind;

test.each<[number, PriceAdjustmentKind, string, number, number]>([
  [999, PERCENT, '5', 10, 1050],
  [1000, PERCENT, '-33.33', 1, 667],
  [125, PERCENT, '10', 1, 138],
  [125, PERCENT, '-10', 1, 113],
  [3980, PERCENT, '-5', 100, 3800],
  [1250, PERCENT, '0', 100, 1300],
  [25, PERCENT, '-110', 1, -2],
  [1005, YEN, '0', 10, 1005],
  [1000, YEN, '-300', 100, 700],
])('%i yen, %s %s, in steps of %i: %i', (price, kind, text, unit, adjusted) => {
  const adjustmentValue = parseExactDecimal(text);
  expect(adjustmentValue && adjustPrice(price, { kind, adjustmentValue }, unit)).toBe(adjusted);
});
