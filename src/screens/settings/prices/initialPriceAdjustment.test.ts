import { expect, test } from 'vitest';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import {
  InitialPriceDirection,
  InitialPriceWay,
  initialPriceAdjustmentFormOf,
  initialPriceExampleTextOf,
  isInitialPriceAdjustmentChanged,
  readInitialPriceAdjustmentForm,
} from './initialPriceAdjustment.ts';
import { adjustmentTextOf } from './priceSection.ts';

const { PERCENT, YEN, SAME_AS_BASE } = InitialPriceWay;
const { LOWER, RAISE } = InitialPriceDirection;

test.each([
  [PERCENT, RAISE, ' ０．５ ', '0.5'],
  [PERCENT, RAISE, '100', '100'],
  [PERCENT, LOWER, '99.99', '-99.99'],
  [PERCENT, LOWER, '100', null],
  [PERCENT, RAISE, '0.005', null],
  [PERCENT, RAISE, '0.00', null],
  [YEN, LOWER, '0500', '-0500'],
  [YEN, RAISE, '1.5', null],
  [YEN, RAISE, '12345678', null],
  [YEN, RAISE, '+10', null],
  [YEN, RAISE, '1,000円', null],
  [PERCENT, RAISE, '10%', null],
  [YEN, RAISE, '', null],
])('%s, %s "%s" reads %s', (way, direction, amountText, adjustmentValue) => {
  const reading = readInitialPriceAdjustmentForm({ way, direction, amountText });
  expect(reading).toMatchObject(
    adjustmentValue === null
      ? { isReadable: false, notice: { errorNumber: 'E-SCREEN-660' } }
      : { isReadable: true, adjustment: { kind: way, adjustmentValue } },
  );
});

const percentOf = (adjustmentValue: string) => ({
  kind: PriceAdjustmentKind.PERCENT,
  adjustmentValue,
});
const yenOf = (adjustmentValue: string) => ({ kind: PriceAdjustmentKind.YEN, adjustmentValue });

test.each([
  [null, { way: SAME_AS_BASE, direction: RAISE, amountText: '' }, '3,980', '基準価格と同じ'],
  [percentOf('-12.50'), { way: PERCENT, direction: LOWER, amountText: '12.5' }, '3,480', '−12.5%'],
  [percentOf('10.00'), { way: PERCENT, direction: RAISE, amountText: '10' }, '4,380', '+10%'],
  [yenOf('-5000'), { way: YEN, direction: LOWER, amountText: '5000' }, '-1,020', '−5000 円'],
  [yenOf('+0'), { way: YEN, direction: RAISE, amountText: '0' }, '3,980', '0 円'],
])('what is stored as %o', (adjustment, form, examplePrice, text) => {
  expect(initialPriceAdjustmentFormOf(adjustment)).toStrictEqual(form);
  expect(initialPriceExampleTextOf({ isReadable: true, adjustment }, 10)).toBe(
    `基準価格 3,980 円 → ${examplePrice} 円`,
  );
  expect(adjustmentTextOf(adjustment)).toBe(text);
});

test.each([
  [percentOf('10.00'), percentOf('10'), false],
  [percentOf('10'), yenOf('10'), true],
  [percentOf('10'), percentOf('-10'), true],
  [null, yenOf('10'), true],
  [null, null, false],
])('from %o to %o is a change: %s', (previous, next, isChanged) => {
  expect(isInitialPriceAdjustmentChanged(previous, next)).toBe(isChanged);
});
