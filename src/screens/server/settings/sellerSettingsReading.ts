import {
  ShippingDurationSetting,
  ShippingPayerSetting,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  InitialPriceAdjustment,
  PlatformOperatingDevice,
  PlatformPriceDisablingConfirmation,
  PriceOutsidePlatformRange,
  SelectedPlatformInSettings,
  SellerCommonSettings,
  SellerPlatformPreference,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import {
  BusinessEntityKind,
  HashtagLayout,
  PlatformState,
} from '#screens/catalogue/settingValues/settingValues.ts';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import {
  type BodyObject,
  type EveryFieldOf,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { AUTO_RELIST_DEFAULTS } from '../productReading/listingSettingReading.ts';
import { platformAccountsOf } from '../productReading/platformAccountReading.ts';
import {
  sellerCommonDefaultShippingSettingsOf,
  shippingOriginPrefectureOf,
  shippingSettingsOf,
} from '../productReading/shippingSettingsReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const sellerSettingsOf: BodyReader<EveryFieldOf<SellerSettings>> = (settings, reading) => {
  const commonShippingIn = (object: BodyObject, name: string) =>
    sellerCommonDefaultShippingSettingsOf(object, name, reading);
  return {
    sellerCommonSettings: commonSettingsOf(
      reading.objectOf(settings.seller_common_settings, 'seller_common_settings'),
      reading,
    ),
    isPlatformPriceEnabled: reading.booleanOf(settings, 'is_platform_price_enabled'),
    platformPriceDisablingConfirmation: disablingConfirmationOf(settings, reading),
    selectedPlatforms: objectsOf(reading, settings, 'selected_platforms').map((platform) =>
      selectedPlatformOf(platform, reading),
    ),
    platformAccounts: platformAccountsOf(settings, reading),
    platformOperatingDevice: platformOperatingDeviceOf(settings, reading),
    sellerTaxSetting: {
      businessEntityKind: reading.choiceOf(settings, 'business_entity_kind', BusinessEntityKind),
      isTaxableBusiness: reading.booleanOf(settings, 'is_taxable_business'),
    },
    sellerCommonDefaultShippingSettings: reading.ifPresent(
      settings,
      'seller_common_default_shipping_settings',
      commonShippingIn,
    ),
    shippingSettingsByPlatformFixedValues: reading.ifPresent(
      settings,
      'shipping_settings_by_platform_fixed_values',
      commonShippingIn,
    ),
    includesPayoutFeesInAccounting: reading.ifPresent(
      settings,
      'includes_payout_fees_in_accounting',
      reading.booleanOf,
    ),
  };
};

/** The main PC; null while there is none. */
export const platformOperatingDeviceOf: BodyReader<PlatformOperatingDevice | null> = (
  settings,
  reading,
) => {
  const device = reading.nullableObjectOf(settings, 'platform_operating_device');
  return (
    device && {
      deviceId: reading.textOf(device, 'device_id'),
      deviceName: reading.textOf(device, 'device_name'),
      lastContactedAt: reading.timeOf(device, 'last_contacted_at'),
      isStopped: reading.booleanOf(device, 'is_stopped'),
    }
  );
};

type PlatformFields = Pick<
  SelectedPlatformInSettings,
  'platformCode' | 'platformName' | 'displayOrder' | 'platformState' | 'isLaunched'
>;

export const platformFieldsOf: BodyReader<PlatformFields> = (platform, reading) => ({
  platformCode: reading.textOf(platform, 'platform_code'),
  platformName: reading.textOf(platform, 'platform_name'),
  displayOrder: reading.integerOf(platform, 'display_order'),
  platformState: reading.choiceOf(platform, 'platform_state', PlatformState),
  isLaunched: reading.booleanOf(platform, 'is_launched'),
});

export const pricesOutsideRangeOf: BodyReader<{
  readonly pricesOutsideRange: readonly PriceOutsidePlatformRange[];
}> = (body, reading) => ({
  pricesOutsideRange: objectsOf(reading, body, 'prices_outside_platform_range').map((price) => ({
    productId: reading.integerOf(price, 'product_id'),
    variationId: reading.integerOf(price, 'variation_id'),
    listingSwitchId: reading.integerOf(price, 'listing_switch_id'),
    platformCode: reading.textOf(price, 'platform_code'),
    finalPrice: reading.integerOf(price, 'final_price'),
    shortageYen: reading.integerOf(price, 'shortage_yen'),
    excessYen: reading.integerOf(price, 'excess_yen'),
  })),
});

const disablingConfirmationOf: BodyReader<PlatformPriceDisablingConfirmation | null> = (
  settings,
  reading,
) => {
  const confirmation = reading.nullableObjectOf(settings, 'platform_price_disabling_confirmation');
  return (
    confirmation && {
      productCount: reading.integerOf(confirmation, 'product_count'),
      listingPageCount: reading.integerOf(confirmation, 'listing_page_count'),
      ...pricesOutsideRangeOf(confirmation, reading),
    }
  );
};

const commonSettingsOf: BodyReader<SellerCommonSettings> = (settings, reading) => ({
  shouldAcceptPlatformWarnings: reading.booleanOf(settings, 'should_accept_platform_warnings'),
  priceRoundingUnitYen: priceRoundingUnitOf(settings, reading),
  ...shippingDefaultsOf(settings, reading),
  hashtagLayout: reading.choiceOf(settings, 'hashtag_layout', HashtagLayout),
  shouldGenerateWithAiOnPhotoUpload: reading.booleanOf(
    settings,
    'should_generate_with_ai_on_photo_upload',
  ),
  purchaseGreeting: reading.nullableTextOf(settings, 'purchase_greeting'),
});

function priceRoundingUnitOf(settings: BodyObject, reading: ServerBodyReading): number {
  const name = 'price_rounding_unit_yen';
  const unit = reading.integerOf(settings, name);
  return reading.choiceOf({ [name]: String(unit) }, name, { 1: 1, 10: 10, 100: 100 });
}

type ShippingDefaults = Pick<
  SellerCommonSettings,
  'defaultShippingPayer' | 'defaultShippingDuration' | 'defaultShippingOriginPrefecture'
>;

const shippingDefaultsOf: BodyReader<ShippingDefaults> = (settings, reading) => ({
  defaultShippingPayer: reading.choiceOf(settings, 'default_shipping_payer', ShippingPayerSetting),
  defaultShippingDuration: reading.choiceOf(
    settings,
    'default_shipping_duration',
    ShippingDurationSetting,
  ),
  defaultShippingOriginPrefecture: shippingOriginPrefectureOf(
    settings,
    'default_shipping_origin_prefecture',
    reading,
  ),
});

const selectedPlatformOf: BodyReader<EveryFieldOf<SelectedPlatformInSettings>> = (
  platform,
  reading,
) => {
  const shippingIn = (object: BodyObject, name: string) =>
    shippingSettingsOf(object, name, reading);
  return {
    ...platformFieldsOf(platform, reading),
    hasExpiry: reading.booleanOf(platform, 'has_expiry'),
    sellerPlatformPreference: platformPreferenceOf(
      reading.objectOf(platform.seller_platform_preference, 'seller_platform_preference'),
      reading,
    ),
    isDefaultShippingMethodNotUsableWithPayer: reading.ifPresent(
      platform,
      'is_default_shipping_method_not_usable_with_payer',
      reading.booleanOf,
    ),
    shippingSettingsBySellerDefaults: reading.ifPresent(
      platform,
      'shipping_settings_by_seller_defaults',
      shippingIn,
    ),
    shippingSettingsBySellerCommonDefault: reading.ifPresent(
      platform,
      'shipping_settings_by_seller_common_default',
      shippingIn,
    ),
    defaultShippingPayerFollowingShippingMethod: reading.ifPresent(
      platform,
      'default_shipping_payer_following_shipping_method',
      (object, name) => reading.nullableChoiceOf(object, name, DECIDED_PAYERS),
    ),
    crossListingTargetPlatformCode: reading.ifPresent(
      platform,
      'cross_listing_target_platform_code',
      reading.nullableTextOf,
    ),
  };
};

const DECIDED_PAYERS = { SELLER: 'SELLER', BUYER: 'BUYER' } as const;

const platformPreferenceOf: BodyReader<EveryFieldOf<SellerPlatformPreference>> = (
  preference,
  reading,
) => ({
  defaultListingFields: reading.objectOf(
    preference.default_listing_fields,
    'default_listing_fields',
  ),
  ...shippingDefaultsOf(preference, reading),
  defaultAutoRelist: reading.choiceOf(preference, 'default_auto_relist', AUTO_RELIST_DEFAULTS),
  feeRateForEstimate: reading.nullableTextOf(preference, 'fee_rate_for_estimate'),
  initialPriceAdjustment: initialPriceAdjustmentOf(preference, reading),
  shouldListIndependentlyOnCrossListingTarget: reading.ifPresent(
    preference,
    'should_list_independently_on_cross_listing_target',
    reading.booleanOf,
  ),
});

const initialPriceAdjustmentOf: BodyReader<InitialPriceAdjustment | null> = (
  preference,
  reading,
) => {
  const adjustment = reading.nullableObjectOf(preference, 'initial_price_adjustment');
  return (
    adjustment && {
      kind: reading.choiceOf(adjustment, 'kind', PriceAdjustmentKind),
      adjustmentValue: reading.textOf(adjustment, 'adjustment_value'),
    }
  );
};
