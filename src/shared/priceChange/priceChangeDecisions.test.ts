import { expect, test } from 'vitest';
import { readBulkPriceChangeParameters } from './bulkPriceChangeParameters.ts';
import {
  decidePriceChangeToSend,
  type ProductPriceFacts,
  pricedSwitchesOfOneProductPriceChange,
} from './priceChangeDecisions.ts';

const UP_10_PERCENT = { kind: 'PERCENT', adjustment_value: '10' };
const UNCHANGED = { kind: 'UNCHANGED' };

const SWITCH = {
  variationId: 1,
  platformCode: 'MERCARI',
  platformPrice: null,
  isPlatformSelected: true,
  isAccountReleased: false,
  hasOnePriceForAll: false,
};

const PRODUCT: ProductPriceFacts = {
  basePrice: 1000,
  variations: [
    { variationId: 1, price: null, isDeleted: false },
    { variationId: 2, price: 2000, isDeleted: false },
    { variationId: 3, price: 3000, isDeleted: true },
  ],
  listingSwitches: [
    { ...SWITCH, listingSwitchId: 11, platformPrice: 1200 },
    { ...SWITCH, listingSwitchId: 12, platformCode: 'RAKUMA' },
    { ...SWITCH, listingSwitchId: 21, variationId: 2 },
    { ...SWITCH, listingSwitchId: 31, variationId: 3 },
    { ...SWITCH, listingSwitchId: 41, isAccountReleased: true },
    { ...SWITCH, listingSwitchId: 51, isPlatformSelected: false },
  ],
};

test.each<[string, object, object, object]>([
  [
    'a marketplace price keeps its distance to the price it derives from',
    { kind: 'ADJUST', adjustment: UP_10_PERCENT },
    {},
    { basePrice: 1100, variations: [null, 2200], platforms: [1300, null, null] },
  ],
  [
    'one price for all clears the prices of variations',
    { kind: 'SET_TO', amount: 1500 },
    {},
    { basePrice: 1500, variations: [null, null], platforms: [1700, null, null] },
  ],
  [
    'a marketplace that keeps its price gets one of its own',
    { kind: 'SET_TO', amount: 900 },
    { RAKUMA: { kind: 'KEEP_CURRENT_PRICE', adjustment: null } },
    { basePrice: 900, variations: [null, null], platforms: [1100, 1000, null] },
  ],
  [
    'an adjustment starts from the new price, or from what the marketplace shows now',
    { kind: 'SET_TO', amount: 1100 },
    {
      RAKUMA: { kind: 'ADJUST_FROM_BASE', adjustment: { kind: 'PERCENT', adjustment_value: '5' } },
      MERCARI: { kind: 'ADJUST_FROM_CURRENT', adjustment: UP_10_PERCENT },
    },
    { basePrice: 1100, variations: [null, null], platforms: [1320, 1160, 2200] },
  ],
  [
    'a price equal to the one it would follow is none of its own',
    UNCHANGED,
    {
      MERCARI: {
        kind: 'ADJUST_FROM_CURRENT',
        adjustment: { kind: 'YEN', adjustment_value: '-200' },
      },
    },
    { basePrice: null, variations: [null, 2000], platforms: [null, null, 1800] },
  ],
])('%s', (_, base_price_change, platform_price_changes, expected) => {
  const reading = readBulkPriceChangeParameters({
    base_price_change,
    platform_price_changes,
    price_rounding_unit_yen: 10,
  });
  if (!reading.isRead) throw new Error(reading.fieldName);
  const { readPrices, newPrices } = decidePriceChangeToSend(PRODUCT, reading.bulkPriceChange);
  expect([...readPrices.platformPrices.keys()]).toEqual([11, 12, 21]);
  expect({
    basePrice: newPrices.basePrice,
    variations: [...newPrices.variationPrices.values()],
    platforms: [...newPrices.platformPrices.values()],
  }).toEqual(expected);
});

test('where all variations have one price, they keep one', () => {
  const shop = { ...SWITCH, platformCode: 'MERCARI_SHOPS', hasOnePriceForAll: true };
  const product = {
    basePrice: 2000,
    variations: [
      { variationId: 1, price: 1500, isDeleted: false },
      { variationId: 2, price: null, isDeleted: false },
    ],
    listingSwitches: [
      { ...shop, listingSwitchId: 11, platformPrice: 2000 },
      { ...shop, listingSwitchId: 12, variationId: 2 },
    ],
  };
  const platformPricesAfter = (base_price_change: object, change?: object) => {
    const reading = readBulkPriceChangeParameters({
      base_price_change,
      platform_price_changes: change ? { MERCARI_SHOPS: change } : {},
      price_rounding_unit_yen: 1,
    });
    if (!reading.isRead) throw new Error(reading.fieldName);
    const { newPrices } = decidePriceChangeToSend(product, reading.bulkPriceChange);
    return [...newPrices.platformPrices.values()];
  };
  expect(platformPricesAfter({ kind: 'ADJUST', adjustment: UP_10_PERCENT })).toEqual([2200, null]);
  expect(platformPricesAfter({ kind: 'SET_TO', amount: 1800 })).toEqual([null, null]);
  const fromBase = { kind: 'ADJUST_FROM_BASE', adjustment: UP_10_PERCENT };
  expect(platformPricesAfter(UNCHANGED, fromBase)).toEqual([2200, 2200]);
  const toPriceOfOne = { kind: 'PERCENT', adjustment_value: '-25' };
  expect(
    platformPricesAfter(UNCHANGED, { kind: 'ADJUST_FROM_BASE', adjustment: toPriceOfOne }),
  ).toEqual([1500, 1500]);
  const clearing = { kind: 'CLEAR', adjustment: null };
  expect(platformPricesAfter(UNCHANGED, clearing)).toEqual([2000, null]);

  const [ownPriced] = pricedSwitchesOfOneProductPriceChange(product, {
    newBasePrice: 1800,
    enteredVariationPrices: new Map(),
    enteredPlatformPrices: new Map(),
  });
  expect(ownPriced).toMatchObject({ originPrice: 2000, newOriginPrice: 1800 });
});

test.each([
  [{ kind: 'ADJUST', adjustment: { kind: 'YEN', adjustment_value: '500' } }, 0],
  [{ kind: 'SET_TO', amount: 3800 }, 3800],
])('a draft without a price has nothing that %j could raise', (base_price_change, basePrice) => {
  const reading = readBulkPriceChangeParameters({
    base_price_change,
    platform_price_changes: {},
    price_rounding_unit_yen: 1,
  });
  if (!reading.isRead) throw new Error(reading.fieldName);
  const draft = {
    basePrice: 0,
    variations: [{ variationId: 1, price: null, isDeleted: false }],
    listingSwitches: [
      { ...SWITCH, listingSwitchId: 11, platformPrice: 5000 },
      { ...SWITCH, listingSwitchId: 12, platformCode: 'RAKUMA' },
    ],
  };
  const { newPrices } = decidePriceChangeToSend(draft, reading.bulkPriceChange);
  expect(newPrices.basePrice).toBe(basePrice);
  expect([...newPrices.platformPrices.values()]).toEqual([5000, null]);
});

test.each(['ADJUST_FROM_BASE', 'ADJUST_FROM_CURRENT', 'KEEP_CURRENT_PRICE'])(
  'without a base price nothing is worked out where all variations have one price, also by %s',
  (kind) => {
    const reading = readBulkPriceChangeParameters({
      base_price_change: { kind: 'ADJUST', adjustment: UP_10_PERCENT },
      platform_price_changes: {
        MERCARI_SHOPS: { kind, adjustment: kind.startsWith('ADJUST') ? UP_10_PERCENT : null },
      },
      price_rounding_unit_yen: 1,
    });
    if (!reading.isRead) throw new Error(reading.fieldName);
    const shop = { ...SWITCH, platformCode: 'MERCARI_SHOPS', hasOnePriceForAll: true };
    const product = {
      basePrice: 0,
      variations: [
        { variationId: 1, price: 1000, isDeleted: false },
        { variationId: 2, price: 2000, isDeleted: false },
      ],
      listingSwitches: [{ ...shop, listingSwitchId: 11 }],
    };
    const { newPrices } = decidePriceChangeToSend(product, reading.bulkPriceChange);
    expect([...newPrices.variationPrices.values()]).toEqual([1100, 2200]);
    // 0 would be refused, and the prices of the variations with it.
    expect([...newPrices.platformPrices.values()]).toEqual([null]);
  },
);

test.each<[string, string, object]>([
  ['price_rounding_unit_yen', '5', { price_rounding_unit_yen: 5 }],
  ['price_rounding_unit_yen', 'undefined', { price_rounding_unit_yen: undefined }],
  [
    'base_price_change',
    '{"kind":"SET_TO","amount":1.5}',
    { base_price_change: { kind: 'SET_TO', amount: 1.5 }, platform_price_changes: [] },
  ],
  [
    'base_price_change.adjustment.adjustment_value',
    '10',
    {
      base_price_change: {
        kind: 'ADJUST',
        adjustment: { kind: 'PERCENT', adjustment_value: 10 },
      },
    },
  ],
  [
    'platform_price_changes.MERCARI.adjustment',
    'undefined',
    { platform_price_changes: { MERCARI: { kind: 'CLEAR' } } },
  ],
  [
    'platform_price_changes.MERCARI.adjustment.adjustment_value',
    '"1.5"',
    {
      platform_price_changes: {
        MERCARI: {
          kind: 'ADJUST_FROM_BASE',
          adjustment: { kind: 'YEN', adjustment_value: '1.5' },
        },
      },
    },
  ],
])('tells that %s is wrong, with %s', (fieldName, seenValueText, wrong) => {
  const parameters = {
    base_price_change: UNCHANGED,
    platform_price_changes: {},
    price_rounding_unit_yen: 1,
    ...wrong,
  };
  expect(readBulkPriceChangeParameters(parameters)).toEqual({
    isRead: false,
    fieldName,
    seenValueText,
  });
});

test.each<[string, number | null, [number, number | null][], [number, number, number][]]>([
  [
    'a new base price reaches whoever follows it',
    1500,
    [],
    [
      [11, 1000, 1500],
      [12, 1000, 1500],
      [51, 1000, 1500],
    ],
  ],
  ['a price of 0 clears the price of a variation', null, [[2, 0]], [[21, 2000, 1000]]],
  ['the same price again changes nothing', null, [[2, 2000]], []],
])('on one product, %s', (_, newBasePrice, variationPrices, expected) => {
  const pricedSwitches = pricedSwitchesOfOneProductPriceChange(PRODUCT, {
    newBasePrice,
    enteredVariationPrices: new Map(variationPrices),
    enteredPlatformPrices: new Map(),
  });
  expect(
    pricedSwitches.map((one) => [
      one.listingSwitch.listingSwitchId,
      one.originPrice,
      one.newOriginPrice,
    ]),
  ).toEqual(expected);
});
