import { expect, test } from 'vitest';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  SELLER_SETTINGS_WITHOUT_READING,
  type SellerSettingsReading,
  SellerSettingsReadingKind,
} from '../fields/sellerSettingsReading.ts';
import {
  decideLinePrices,
  originPricePlaceholderOf,
  platformLinePriceFieldNameOf,
  platformLinePriceOf,
  sheetPriceLineOf,
} from './platformLinePrice.ts';

const SETTING = {
  platformCode: 'RAKUMA',
  releaseCause: null,
  listingPages: [],
  listingSwitches: [
    { listingSwitchId: 12, variationId: 2, platformPrice: 1500 },
    { listingSwitchId: 11, variationId: 1, platformPrice: null },
  ],
} as unknown as ListingSetting; // the rules read nothing else

const PRODUCT = {
  basePrice: 1200,
  state: ProductState.ACTIVE,
  variations: [
    { variationId: 1, name: '赤', variationPrice: null },
    { variationId: 2, name: '青', variationPrice: 1300 },
  ],
  detailPlatforms: [{ platformCode: 'RAKUMA', isSelected: true }],
} as unknown as ProductDetail; // the rules read nothing else

function settingsReadingWith(isPlatformPriceEnabled: boolean): SellerSettingsReading {
  const sellerSettings = { isPlatformPriceEnabled } as SellerSettings; // no more is read
  return { kind: SellerSettingsReadingKind.READ, sellerSettings };
}

test.each<[string, object, SellerSettingsReading, string]>([
  ['of its own', {}, settingsReadingWith(true), 'PRICE_FIELDS'],
  ['that the settings allow', {}, settingsReadingWith(false), 'PLATFORM_PRICE_SETTING_LINK'],
  ['of unread settings', {}, SELLER_SETTINGS_WITHOUT_READING, 'READ_ONLY'],
  ['in the trash', { state: ProductState.TRASHED }, settingsReadingWith(true), 'READ_ONLY'],
  ['no longer chosen', { detailPlatforms: [] }, settingsReadingWith(false), 'READ_ONLY'],
])('the line of a price %s', (_, special, sellerSettingsReading, look) => {
  const product = { ...PRODUCT, ...special };
  const line = platformLinePriceOf({ listingSetting: SETTING, product, sellerSettingsReading });
  expect(line.look).toBe(look);
  expect(line.fields.length > 0).toBe(look === 'PRICE_FIELDS');
});

test('each variation has a field, which names the price that applies while it is empty', () => {
  const { fields } = platformLinePriceOf({
    listingSetting: SETTING,
    product: PRODUCT,
    sellerSettingsReading: settingsReadingWith(true),
  });
  expect(
    fields.map((field) => [
      platformLinePriceFieldNameOf(field, 'ラクマ'),
      field.platformPrice,
      originPricePlaceholderOf(field),
    ]),
  ).toEqual([
    ['赤・ラクマの価格', null, '1,200（基準価格）'],
    ['青・ラクマの価格', 1500, '1,300（種類の価格）'],
  ]);
});

test.each([
  [[1000, null], [null, null], '種類ごと'],
  [[1000, 1000], [null, null], '¥1,000（別価格）'],
  [[null, null], [null, null], '¥3,980（基準価格）'],
  [[null, null], [null, 1500], '種類ごと'],
  [[null], [1500], '¥1,500（種類の価格）'],
  [[], [], '¥3,980（基準価格）'],
])(
  'the prices %j of variations for %j are shown as %s',
  (platformPrices, variationPrices, text) => {
    const listingSwitches = platformPrices.map((platformPrice, variationId) => ({
      variationId,
      platformPrice,
    }));
    const setting = { listingPages: [], listingSwitches } as unknown as ListingSetting; // no more is read
    const variations = variationPrices.map((variationPrice, variationId) => ({
      variationId,
      variationPrice,
    }));
    const product = { basePrice: 3980, variations } as unknown as ProductDetail; // no more is read
    expect(sheetPriceLineOf(setting, product).valueText).toBe(text);
  },
);

test('a price of 0 keeps all of them from being sent', () => {
  const fields = [
    { listingSwitchId: 1, readPrice: 900, enteredText: '' },
    { listingSwitchId: 2, readPrice: null, enteredText: '０' },
  ];
  expect(decideLinePrices(fields)).toMatchObject({
    refusedFields: [{ listingSwitchId: 2, errorDescription: { number: 'E-SCREEN-561' } }],
  });
  expect(decideLinePrices(fields.slice(0, 1))).toMatchObject({
    enteredPlatformPrices: [{ listingSwitchId: 1, price: null }],
  });
});
