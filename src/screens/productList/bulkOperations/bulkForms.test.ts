import { expect, test } from 'vitest';
import {
  MemoChangeMethod,
  ShippingMethodChoice,
  StockChangeMethod,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  BasePriceChangeKind,
  PlatformPriceChangeKind,
} from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import { SAMPLE_SETTINGS } from '../sampleProductList.ts';
import { INITIAL_SCHEDULE_FORM, readBulkListingSchedule } from './bulkListingSchedulePolicy.ts';
import type { FormReading } from './bulkOperationOrder.ts';
import {
  firstPricesTextOf,
  INITIAL_PRICE_FORM,
  type PriceForm,
  priceExampleTextOf,
  readPriceForm,
} from './bulkPriceFormPolicy.ts';
import {
  bulkShippingSettingFieldOf,
  INITIAL_SHIPPING_SETTINGS_FORM,
  readShippingSettingsForm,
} from './bulkShippingFormPolicy.ts';
import { readShippingMethodForm } from './bulkSinglePlatformFormPolicy.ts';
import { mayEndListings, readStockForm } from './bulkStockFormPolicy.ts';
import { INITIAL_TAGS_AND_MEMO_FORM, readTagsAndMemoForm } from './bulkTagsAndMemoFormPolicy.ts';

/** The value, or the number of the error. Null while the form waits for a choice. */
function whatIsRead(reading: FormReading<unknown>): unknown {
  return reading.isReadable ? reading.value : (reading.notice?.errorNumber ?? null);
}

const { PERCENT, YEN } = PriceAdjustmentKind;

test.each([
  [PERCENT, '−10', '-10'],
  [PERCENT, ' －５．５ ', '-5.5'],
  [PERCENT, '+3', '3'],
  [PERCENT, 'ー3', '-3'],
  [PERCENT, '12.345', 'E-SCREEN-780'],
  [PERCENT, '12,345', 'E-SCREEN-780'],
  [PERCENT, '5.', 'E-SCREEN-780'],
  [PERCENT, '10%', 'E-SCREEN-780'],
  [YEN, '-0', '-0'],
  [YEN, '1.5', 'E-SCREEN-780'],
  [YEN, '1,000', 'E-SCREEN-780'],
  [YEN, '12345678', 'E-SCREEN-780'],
])('a price change of %s "%s" is read as %s', (kind, valueText, expected) => {
  const baseAdjustment = { kind, valueText };
  const reading = readPriceForm({
    ...INITIAL_PRICE_FORM,
    baseKind: BasePriceChangeKind.ADJUST,
    baseAdjustment,
  });
  expect(
    reading.isReadable
      ? reading.value.basePriceChange.adjustment?.adjustmentValue
      : whatIsRead(reading),
  ).toBe(expected);
});

const setTo = (amountText: string): PriceForm => ({
  ...INITIAL_PRICE_FORM,
  baseKind: BasePriceChangeKind.SET_TO,
  amountText,
});
const loweredByAFifth: PriceForm = {
  ...INITIAL_PRICE_FORM,
  baseKind: BasePriceChangeKind.ADJUST,
  baseAdjustment: { kind: PERCENT, valueText: '-20' },
};
const onMercari = (kind: PlatformPriceChangeKind): PriceForm => ({
  ...INITIAL_PRICE_FORM,
  platformChanges: { MERCARI: { kind, adjustment: { kind: PERCENT, valueText: '' } } },
});
const unchanged = { kind: BasePriceChangeKind.UNCHANGED, amount: null, adjustment: null };
const tags = INITIAL_TAGS_AND_MEMO_FORM;
const schedule = INITIAL_SCHEDULE_FORM;
const now = new Date('2026-03-05T01:00:00Z');
const later = '2026-03-05T10:01';
const spread = {
  productsPerScheduledTimeText: '１，０００',
  schedulingIntervalMinutesText: '30',
};
const method = { platformCode: 'MERCARI', choice: ShippingMethodChoice.SPECIFIED_METHOD };

test.each<readonly [string, FormReading<unknown>, unknown]>([
  ['a price of nothing', readPriceForm(setTo('0')), 'E-SCREEN-779'],
  ['a price with its unit', readPriceForm(setTo('4800円')), 'E-SCREEN-779'],
  ['no change at all', readPriceForm(INITIAL_PRICE_FORM), 'E-SCREEN-775'],
  [
    'a marketplace that keeps its difference',
    readPriceForm(onMercari(PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE)),
    'E-SCREEN-775',
  ],
  [
    'a marketplace alone',
    readPriceForm(onMercari(PlatformPriceChangeKind.CLEAR)),
    {
      basePriceChange: unchanged,
      platformPriceChanges: { MERCARI: { kind: 'CLEAR', adjustment: null } },
    },
  ],
  [
    'a marketplace without its value',
    readPriceForm({
      ...onMercari(PlatformPriceChangeKind.ADJUST_FROM_CURRENT),
      ...{ baseKind: BasePriceChangeKind.SET_TO, amountText: '900' },
    }),
    'E-SCREEN-780',
  ],
  [
    'a stock of nothing',
    readStockForm({ method: StockChangeMethod.SET_TO, quantityText: '０' }),
    { method: 'SET_TO', quantity: 0 },
  ],
  [
    'no more of it',
    readStockForm({ method: StockChangeMethod.INCREASE_BY, quantityText: '0' }),
    'E-SCREEN-772',
  ],
  [
    'a stock without a number',
    readStockForm({ method: StockChangeMethod.SET_TO, quantityText: '' }),
    'E-SCREEN-771',
  ],
  [
    'tags with every separator, and a memo with its spaces',
    readTagsAndMemoForm({ ...tags, tagNamesToAddText: 'a, b、c，d\na', memoText: ' 箱 ' }),
    {
      tagNamesToAdd: ['a', 'b', 'c', 'd'],
      tagNamesToRemove: [],
      memoChange: { method: MemoChangeMethod.APPEND, text: ' 箱 ' },
    },
  ],
  [
    'a tag to add and to remove',
    readTagsAndMemoForm({ ...tags, tagNamesToAddText: 'a', tagNamesToRemove: ['a'] }),
    'E-SCREEN-774',
  ],
  [
    'a tag that is too long',
    readTagsAndMemoForm({ ...tags, tagNamesToAddText: '🧥'.repeat(513) }),
    'E-SCREEN-773',
  ],
  ['a blank memo', readTagsAndMemoForm({ ...tags, memoText: ' ' }), 'E-SCREEN-775'],
  [
    'one shipping setting',
    readShippingSettingsForm({ ...INITIAL_SHIPPING_SETTINGS_FORM, shippingPayer: 'INHERIT' }),
    { shippingPayer: 'INHERIT' },
  ],
  ['no schedule', readBulkListingSchedule(schedule, now), null],
  [
    'a spread schedule, in Japan time',
    readBulkListingSchedule({ ...spread, firstScheduledAtText: later }, now),
    {
      firstScheduledAt: new Date('2026-03-05T01:01:00Z'),
      spreading: { productsPerScheduledTime: 1000, schedulingIntervalMinutes: 30 },
    },
  ],
  [
    'half a spreading, before an unreadable time',
    readBulkListingSchedule(
      { ...spread, schedulingIntervalMinutesText: '', firstScheduledAtText: 'x' },
      now,
    ),
    'E-SCREEN-351',
  ],
  [
    'a spreading from nowhere',
    readBulkListingSchedule({ ...schedule, ...spread }, now),
    'E-SCREEN-352',
  ],
  [
    'too many at a time',
    readBulkListingSchedule({ ...schedule, ...spread, productsPerScheduledTimeText: '10001' }, now),
    'E-SCREEN-355',
  ],
  [
    'the present minute',
    readBulkListingSchedule({ ...schedule, firstScheduledAtText: '2026-03-05T10:00' }, now),
    'E-SCREEN-359',
  ],
  ['a method to choose', readShippingMethodForm({ ...method, shippingMethod: null }), null],
  [
    'a method for no marketplace',
    readShippingMethodForm({ ...method, platformCode: null, shippingMethod: '1' }),
    'E-SCREEN-778',
  ],
])('a form with %s', (_what, reading, expected) => {
  expect(whatIsRead(reading)).toEqual(expected);
});

test('the first price names what the marketplaces make of it, unless the seller says otherwise', () => {
  const onlyMercari = onMercari(PlatformPriceChangeKind.CLEAR);
  const texts = [
    setTo('４980'),
    { ...onlyMercari, ...{ baseKind: BasePriceChangeKind.SET_TO, amountText: '4980' } },
    INITIAL_PRICE_FORM,
  ].map((form) => firstPricesTextOf(form, SAMPLE_SETTINGS));
  expect(texts).toEqual(['まだ価格のない商品: ¥4,980 → メルカリ ¥5,478', null, null]);
});

test.each([
  [PERCENT, '-15', '値下げ（例 ¥1,980 → ¥1,680）'],
  [PERCENT, '15', '値上げ（例 ¥1,980 → ¥2,280）'],
  [YEN, '-3000', '値下げ（例 ¥19,800 → ¥16,800）'],
  [YEN, '-0', null],
  [PERCENT, '-100', null],
  [PERCENT, '-', null],
] as const)(
  'a change by %s %s tells where it leads, rounded as the seller wants it',
  (kind, valueText, text) => {
    const settings = { ...SAMPLE_SETTINGS.sellerCommonSettings, priceRoundingUnitYen: 10 };
    expect(priceExampleTextOf({ kind, valueText }, settings)).toBe(text);
  },
);

test.each([
  [loweredByAFifth, '値下げ（例 ¥1,584 → ¥1,267）'],
  [setTo('4,000'), '値下げ（例 ¥4,000 → ¥3,200）'],
])('a change from the base price tells what it makes of the new one (%#)', (form, text) => {
  const settings = { ...SAMPLE_SETTINGS.sellerCommonSettings, priceRoundingUnitYen: 1 };
  expect(priceExampleTextOf(loweredByAFifth.baseAdjustment, settings, form)).toBe(text);
});

test.each([
  [StockChangeMethod.SET_TO, '0', true],
  [StockChangeMethod.SET_TO, '3', false],
  [StockChangeMethod.DECREASE_BY, '1', true],
  [StockChangeMethod.INCREASE_BY, '1', false],
])('a stock change of %s %s may end listings: %s', (method, quantityText, mayEnd) => {
  expect(mayEndListings({ method, quantityText })).toBe(mayEnd);
});

test('going back to a default names it, as far as it is known', () => {
  const labelWith = (defaults: Parameters<typeof bulkShippingSettingFieldOf>[2]) =>
    bulkShippingSettingFieldOf('payer', 'KEEP', defaults).choices[1]?.label;
  const defaultsWith = (effectiveValue: string | null) => ({
    selectedPlatforms: [],
    sellerCommonDefaultShippingSettings: {
      payer: { effectiveValue, source: null },
      duration: { effectiveValue, source: null },
      originPrefecture: { effectiveValue, source: null },
    },
  });
  expect(labelWith(null)).toBe('既定に戻す');
  expect(labelWith(defaultsWith(null))).toBe('既定に戻す（未設定）');
  expect(labelWith(defaultsWith('BUYER'))).toBe('既定に戻す（着払い）');
});
