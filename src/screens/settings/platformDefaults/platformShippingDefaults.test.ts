import { expect, test } from 'vitest';
import { ShippingSettingSource } from '#screens/catalogue/product/listingStateEnums.ts';
import { sampleSelectedPlatform } from '../sampleSellerSettings.ts';
import {
  describePlatformShippingEditing,
  platformOwnShippingDefaultsOf,
} from './platformShippingDefaults.ts';

test('a marketplace that follows the common defaults tells what it gets from them', () => {
  const { sellerPlatformPreference } = sampleSelectedPlatform('RAKUMA', 'ラクマ', 1);
  const editing = describePlatformShippingEditing(sellerPlatformPreference, {
    platformName: 'ラクマ',
    bySellerCommonDefault: {
      payer: {
        effectiveValue: 'SELLER',
        source: ShippingSettingSource.PLATFORM_FIXED_VALUE,
        skippedValues: ['BUYER'],
      },
      duration: {
        effectiveValue: 'WITHIN_1_2_DAYS',
        source: ShippingSettingSource.SELLER_DEFAULT,
        skippedValues: [],
      },
      originPrefecture: { effectiveValue: null, source: null, skippedValues: ['UNDECIDED'] },
      needsSettingReasons: [],
    },
  });
  const { shippingPayer, shippingDuration, shippingOrigin, notAcceptedNotes } = editing;
  expect(
    [shippingPayer, shippingDuration, shippingOrigin].map(({ choices }) => choices[0]?.label),
  ).toEqual(['送料込み（既定）', '1〜2日で発送（共通の既定）', '未設定']);
  expect(
    Object.values(notAcceptedNotes).map((parts) => parts?.map(({ text }) => text).join('')),
  ).toEqual([
    'ラクマは着払いを選べないため、送料込み で出品します。',
    undefined,
    'ラクマは発送元の「未定」を送れないため、発送元の地域を選んでください。',
  ]);
});

test('only marketplaces with defaults of their own are listed', () => {
  const platforms = platformOwnShippingDefaultsOf([
    sampleSelectedPlatform('MERCARI', 'メルカリ', 2, { defaultShippingOriginPrefecture: 'TOKYO' }),
    sampleSelectedPlatform('RAKUMA', 'ラクマ', 1),
  ]);
  expect(platforms).toEqual([
    {
      platformCode: 'MERCARI',
      platformName: 'メルカリ',
      settingTexts: ['発送元の地域: 東京都'],
      settingsSectionPath: '/screens/settings/platforms#platform-MERCARI',
    },
  ]);
});
