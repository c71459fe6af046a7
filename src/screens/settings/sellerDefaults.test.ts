import { expect, test } from 'vitest';
import {
  ShippingDurationSetting,
  ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { HashtagLayout } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  describeSellerCommonSettingsEditing,
  purchaseGreetingOfDraft,
  purchaseGreetingPlatformsTextOf,
} from './sellerDefaults.ts';

const settings = {
  defaultShippingPayer: ShippingPayerSetting.INHERIT,
  defaultShippingDuration: ShippingDurationSetting.INHERIT,
  defaultShippingOriginPrefecture: 'ATLANTIS',
  shouldAcceptPlatformWarnings: false,
  priceRoundingUnitYen: 5,
  hashtagLayout: HashtagLayout.VERTICAL,
  shouldGenerateWithAiOnPhotoUpload: false,
  purchaseGreeting: null,
};

test('a value that this version does not offer stays choosable', () => {
  const { priceRounding, shippingOrigin } = describeSellerCommonSettingsEditing(settings);
  expect(priceRounding.choices.map((choice) => choice.label)).toStrictEqual([
    '1 円',
    '10 円',
    '100 円',
    '5 円',
  ]);
  expect(shippingOrigin.choices.at(-1)).toStrictEqual({
    settingValue: 'ATLANTIS',
    label: 'ATLANTIS',
  });
});

const UNDECIDED = { effectiveValue: null, source: null };

test.each([
  [UNDECIDED, '未設定'],
  [
    { effectiveValue: 'SELLER', source: ShippingSettingSource.PLATFORM_FIXED_VALUE },
    '未設定（送料込みで出品します）',
  ],
] as const)('nothing stands above the common settings but %o', (payer, label) => {
  const { shippingPayer } = describeSellerCommonSettingsEditing(settings, {
    payer,
    duration: UNDECIDED,
    originPrefecture: UNDECIDED,
  });
  expect(shippingPayer.choices[0]).toStrictEqual({ settingValue: 'INHERIT', label });
});

test('the purchase greeting, and where it goes', () => {
  expect(purchaseGreetingOfDraft(' 　\n')).toBeNull();
  expect(purchaseGreetingOfDraft(' どうも ')).toBe(' どうも ');
  const platform = (platformName: string, canSendTradeMessages?: boolean) => ({
    platformCode: platformName,
    platformName,
    ...(canSendTradeMessages !== undefined && { canSendTradeMessages }),
  });
  expect(
    purchaseGreetingPlatformsTextOf([
      platform('メルカリ', true),
      platform('ヤフオク', false),
      platform('イーベイ'),
      platform('ラクマ', true),
    ]),
  ).toBe('メルカリ・ラクマで送ります。ヤフオクでは送りません。');
  expect(purchaseGreetingPlatformsTextOf([platform('イーベイ')])).toBeNull();
});
