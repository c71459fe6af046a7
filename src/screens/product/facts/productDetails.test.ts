import { expect, test } from 'vitest';
import { SettingValueOrigin } from '#screens/catalogue/choices/settingValueText.ts';
import { stockPriceSectionValuesOf } from '#screens/catalogue/product/detailSectionValues.ts';
import {
  ProductState,
  ShippingDurationSetting,
  ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  tagAdditionOf,
  VariationMoveDirection,
  variationMoveChangeOf,
} from '#screens/catalogue/product/productOrganization.ts';
import {
  productCommonShippingValueOf,
  productShippingUnsetNoticeOf,
} from '#screens/catalogue/product/shippingValues.ts';
import {
  apparentStockFoldSummaryOf,
  organizationSummaryOf,
  productDescriptionSummaryOf,
  stockAndVariationsSummaryOf,
} from './detailSummaries.ts';

test.each([
  [[{ stock: 3 }], '在庫 3・種類なし'],
  [[{ stock: 3, name: '25cm' }], '在庫 3・25cm'],
  [[{ stock: 3, skuCode: 'A-1', apparentStockQuantity: 2 }], '在庫 3・SKU A-1・見かけの在庫 2'],
  [
    [
      { stock: 1, apparentStockQuantity: 5 },
      { stock: 2, apparentStockQuantity: null },
      { stock: 3, apparentStockQuantity: 4 },
    ],
    '在庫 計 6・種類 3・見かけの在庫 計 9（2 種類だけ）',
  ],
])('stock %j is summed up', (variations, text) => {
  expect(stockAndVariationsSummaryOf(variations)).toBe(text);
});

test('an apparent stock names its variation, and where its details are set', () => {
  const detailedAllocation = { isEnabled: true, priorityOrder: [] };
  expect(
    apparentStockFoldSummaryOf([
      { name: '赤', apparentStockQuantity: 2, detailedAllocation },
      { name: null, apparentStockQuantity: null, detailedAllocation },
    ]),
  ).toBe('赤 2（詳細設定）・（種類名なし） 未設定');
});

test.each([
  ['\n\n 一二三四五六七八九十一二三 \n次', 'タグ 1・メモ「一二三四五六七八九十一二…」'],
  [' \n ', 'タグ 1・メモなし'],
])('the memo %j is summed up by its first line', (memo, text) => {
  expect(organizationSummaryOf({ isPinned: false, tagNames: ['夏'], memo })).toBe(text);
});

test.each([
  ['𠮷'.repeat(50), '𠮷'.repeat(50)],
  ['𠮷'.repeat(51), `${'𠮷'.repeat(50)}…`],
  [' \n　', '未設定'],
])('the description %j is cut after 50 characters', (description, text) => {
  expect(productDescriptionSummaryOf({ description }).text).toBe(text);
});

const PLATFORM = {
  platformCode: 'MERCARI',
  platformName: 'メルカリ',
  isSelected: true,
  hasQuantity: false,
  hasVariants: false,
};
const PRODUCT = {
  state: ProductState.ACTIVE,
  variations: [
    {
      variationId: 1,
      name: '赤',
      stock: 1,
      variationPrice: null,
      apparentStockQuantity: null,
      detailedAllocation: { isEnabled: false, priorityOrder: [] },
    },
  ],
  listingSettings: [
    {
      listingSettingId: 1,
      platformCode: 'MERCARI',
      releaseCause: null,
      listingPages: [],
      listingSwitches: [{ listingSwitchId: 11, variationId: 1, isOn: true, platformPrice: null }],
    },
  ],
  detailPlatforms: [PLATFORM],
} as unknown as ProductDetail; // the rules read nothing else

test('stock and prices can be edited where the server told everything', () => {
  expect(stockPriceSectionValuesOf(PRODUCT)).toMatchObject({
    variationStocks: [{ listingSwitches: [{ listingSwitchId: 11, platformHasQuantity: false }] }],
    platformPriceListingSwitches: [{ listingSwitchId: 11, variationName: null }],
    selectedPlatforms: [{ platformCode: 'MERCARI', displayOrder: 1 }],
    productDeletingPlatformName: 'フリマ',
  });
});

test.each<[string, object]>([
  ['in the trash', { state: ProductState.TRASHED }],
  ['on a marketplace that nobody declares', { detailPlatforms: [] }],
  ['without its prices', { variations: [{ variationId: 1, name: null, stock: 1 }] }],
])('and not for a product %s', (_, special) => {
  expect(stockPriceSectionValuesOf({ ...PRODUCT, ...special })).toBeNull();
});

test.each([
  [' 冬 ', { kind: 'ADD', tagName: '冬', change: { tagNames: ['夏', '冬'] } }],
  ['夏', { kind: 'ALREADY_ATTACHED', tagName: '夏' }],
  ['𠮷'.repeat(513), { kind: 'TOO_LONG' }],
  ['　', { kind: 'EMPTY' }],
])('the tag %j is judged', (text, addition) => {
  expect(tagAdditionOf(['夏'], text)).toEqual(addition);
});

test('a variation changes places with its neighbour, and not beyond the ends', () => {
  const variations = [1, 2, 3].map((variationId) => ({ variationId }));
  const { UPWARD, DOWNWARD } = VariationMoveDirection;
  expect(variationMoveChangeOf(variations, 2, DOWNWARD)).toEqual({ variationOrder: [1, 3, 2] });
  expect(variationMoveChangeOf(variations, 1, UPWARD)).toBeNull();
  expect(variationMoveChangeOf(variations, 3, DOWNWARD)).toBeNull();
});

test('a shipping value that follows an undecided default keeps the product from being listed', () => {
  const settings = {
    shippingPayer: ShippingPayerSetting.INHERIT,
    shippingDuration: ShippingDurationSetting.WITHIN_1_2_DAYS,
    shippingOriginPrefecture: 'INHERIT',
  };
  const undecided = { effectiveValue: null, source: null };
  const defaults = {
    payer: { effectiveValue: 'SELLER', source: ShippingSettingSource.SELLER_DEFAULT },
    duration: undecided,
    originPrefecture: undecided,
  } as const;
  expect(productShippingUnsetNoticeOf(settings, defaults)?.text).toBe(
    '発送元の地域が決まっていないため、出品できません。',
  );
  expect(productShippingUnsetNoticeOf(settings, undefined)).toBeNull();
  expect(productCommonShippingValueOf('payer', 'INHERIT', defaults)).toEqual({
    valueText: '送料込み',
    origin: SettingValueOrigin.SELLER_DEFAULTS,
  });
});
