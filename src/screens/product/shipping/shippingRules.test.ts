import { expect, test } from 'vitest';
import {
  ShippingDurationSetting,
  ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import {
  commonPayerChoiceNeededPlatformsOf,
  type PayerChange,
  type PayerChangeState,
  payerChangeNoticeOf,
} from '#screens/catalogue/product/payerChangeNotices.ts';
import type { DetailPlatform, ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  shippingDifferentValueNoticesOf,
  shippingValueNoticePartsOf,
} from '#screens/catalogue/product/shippingDifferenceNotices.ts';
import {
  type ListingShippingSettings,
  platformShippingSettingFieldsOf,
} from './platformShippingSettings.ts';

const { LISTING_SETTING, PRODUCT, SELLER_DEFAULT, SELLER_PLATFORM_DEFAULT } = ShippingSettingSource;

const settingOf = (
  effectiveValue: string | null,
  source: ShippingSettingSource | null = SELLER_DEFAULT,
  skippedValues: readonly string[] = [],
) => ({ effectiveValue, source, skippedValues });

const SHIPPING: ListingShippingSettings = {
  payer: settingOf('SELLER'),
  duration: settingOf('WITHIN_1_2_DAYS', PRODUCT),
  originPrefecture: settingOf('TOKYO', LISTING_SETTING),
  needsSettingReasons: [],
};

test.each([
  ['payer', 'SELLER', settingOf('SELLER'), null],
  [
    'payer',
    'SELLER',
    settingOf('BUYER', SELLER_PLATFORM_DEFAULT),
    'ラクマは 着払い で出品します（ラクマの既定）。',
  ],
  ['payer', 'SELLER', settingOf('BUYER'), 'ラクマは 着払い で出品します。'],
  [
    'payer',
    'BUYER',
    settingOf('SELLER', SELLER_PLATFORM_DEFAULT, ['BUYER']),
    'ラクマは着払いを選べないため、送料込み で出品します。',
  ],
  [
    'originPrefecture',
    'UNDECIDED',
    settingOf(null, null, ['UNDECIDED']),
    'ラクマは発送元の「未定」を送れないため、発送元の地域を選んでください。',
  ],
  [
    'duration',
    'WITHIN_4_7_DAYS',
    settingOf('WITHIN_1_2_DAYS', null, ['WITHIN_4_7_DAYS']),
    'ラクマは「4〜7日で発送」を選べないため、1〜2日で発送 で出品します。',
  ],
  [
    'duration',
    'WITHIN_4_7_DAYS',
    settingOf(null, null),
    'ラクマは発送までの日数が決まっていないため、出品できません。',
  ],
] as const)('%s: %s is wanted, %j is sent', (name, commonValue, setting, text) => {
  const parts = shippingValueNoticePartsOf('ラクマ', name, commonValue, setting);
  expect(parts?.map((part) => part.text).join('') ?? null).toBe(text);
});

test('a product tells each difference once, and none that the seller chose or can’t be known', () => {
  const rakuma = {
    platformCode: 'RAKUMA',
    shippingSettings: { ...SHIPPING, payer: settingOf('BUYER') },
  };
  const notices = shippingDifferentValueNoticesOf({
    listingSettings: [rakuma, rakuma],
    detailPlatforms: [{ platformCode: 'RAKUMA', platformName: 'ラクマ' } as DetailPlatform], // no more is read
    productShippingSettings: {
      shippingPayer: ShippingPayerSetting.SELLER,
      shippingDuration: ShippingDurationSetting.INHERIT,
      shippingOriginPrefecture: 'OSAKA',
    },
  });
  expect(notices.map(({ text }) => text)).toEqual(['ラクマは 着払い で出品します。']);
});

const PLATFORM = {
  hasBuyerPaidShipping: false,
  hasUndecidedShippingOrigin: false,
} as DetailPlatform; // no more is read

test('a marketplace offers the inherited value first, and only what it takes', () => {
  const fields = platformShippingSettingFieldsOf(SHIPPING, PLATFORM, true, {
    ...SHIPPING,
    originPrefecture: settingOf('OSAKA', PRODUCT),
  });
  const [payer, duration, origin] = fields?.map(({ field }) => field) ?? [];
  expect(payer?.choices.map(({ label }) => label)).toEqual([
    '送料込み（既定）',
    '送料込み（出品者負担）',
  ]);
  expect(duration?.choices[0]).toMatchObject({
    label: '1〜2日で発送（共通設定）',
    supplementText: 'この商品の共通設定の値を使います',
  });
  expect(origin?.selectedValue).toBe('TOKYO');
  expect(origin?.choices.slice(0, 2).map(({ label }) => label)).toEqual([
    '大阪府（共通設定）',
    '北海道',
  ]);
});

test('a value of a newer version stays selected; without knowing the marketplace nothing is offered', () => {
  const newer = { ...SHIPPING, payer: settingOf('SHARED', LISTING_SETTING) };
  const [payer] = platformShippingSettingFieldsOf(newer, PLATFORM, true, null) ?? [];
  expect(payer?.field.choices[0]?.label).toBe('既定');
  expect(payer?.field.choices.at(-1)).toEqual({
    settingValue: 'SHARED',
    label: 'このバージョンでは表示できない値',
  });
  expect(platformShippingSettingFieldsOf(SHIPPING, PLATFORM, false, null)).toBeNull();
  expect(platformShippingSettingFieldsOf(SHIPPING, undefined, true, null)).toBeNull();
});

const STATE: PayerChangeState = {
  selectedPayer: 'BUYER',
  effectivePayer: 'BUYER',
  shouldChooseShippingMethodOnProduct: false,
  hasShippingMethodChosen: false,
  defaultShippingMethodName: null,
};
const CLEARED_TEXT =
  'ラクマの送料の負担を着払いにしたため、配送方法の選択を外しました。着払いで使える配送方法を選んでください。';

test.each<[string, Partial<PayerChange>, Partial<PayerChangeState>, string | null]>([
  ['the method was cleared', {}, {}, CLEARED_TEXT],
  [
    'the new payer isn’t read yet',
    {},
    { selectedPayer: 'INHERIT', effectivePayer: 'SELLER' },
    CLEARED_TEXT,
  ],
  ['a method was chosen again', {}, { hasShippingMethodChosen: true }, null],
  ['the default was chosen and isn’t read yet', { changedPayer: 'INHERIT' }, {}, null],
  [
    'the payer was refused once more',
    { isPayerSaved: false },
    {},
    'ラクマの配送方法の選択を外しました。送料の負担は変更できませんでした。再度、送料の負担を選んでください。',
  ],
  [
    'the default method doesn’t fit',
    { isShippingMethodCleared: false },
    { shouldChooseShippingMethodOnProduct: true, defaultShippingMethodName: '普通郵便' },
    'ラクマの既定の配送方法（普通郵便）は着払いでは使えないため、着払いで使える配送方法を選んでください。',
  ],
  ['everything fits', { isShippingMethodCleared: false }, {}, null],
])('after a payer was chosen and %s', (_case, change, state, text) => {
  const payerChange = {
    changedPayer: 'BUYER',
    isShippingMethodCleared: true,
    isPayerSaved: true,
    ...change,
  };
  expect(payerChangeNoticeOf('ラクマ', payerChange, { ...STATE, ...state })?.text ?? null).toBe(
    text,
  );
});

test('a new common payer asks for a method only where it applies and is read', () => {
  const follows = {
    shippingSettings: { ...SHIPPING, payer: settingOf('BUYER', PRODUCT) },
    shouldChooseShippingMethodOnProduct: true,
  };
  const hasOwn = {
    ...follows,
    shippingSettings: { ...SHIPPING, payer: settingOf('BUYER', LISTING_SETTING) },
  };
  const settings: readonly Pick<
    ListingSetting,
    'shippingSettings' | 'shouldChooseShippingMethodOnProduct'
  >[] = [follows, hasOwn, { shippingSettings: null }];
  expect(commonPayerChoiceNeededPlatformsOf('BUYER', 'BUYER', settings)).toEqual([
    { listingSetting: follows, effectivePayer: 'BUYER' },
  ]);
  expect(commonPayerChoiceNeededPlatformsOf('BUYER', 'INHERIT', settings)).toEqual([]);
});
