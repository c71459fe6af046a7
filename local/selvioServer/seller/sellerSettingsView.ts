import { z } from 'zod';
import { isStopped, mainPcOf } from '../executor/mainPc.ts';
import {
  effectiveShippingOf,
  FIXED_SHIPPING,
  type ShippingLevel,
  sellerShippingLevelsOf,
  shippingView,
  shippingViewOf,
} from '../listings/effectiveShipping.ts';
import { listingFieldValues, type PlatformCode, platformCode } from '../listings/listing.ts';
import { shippingDuration, shippingOriginPrefecture, shippingPayer } from '../listings/shipping.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { isShippingMethodUsable, shippingMethodOf } from '../masters/shippingMethods.ts';
import type { SellerState } from '../sellerState.ts';
import { accountsOfSeller, platformAccountFields } from './platformAccountRoutes.ts';
import { platformPriceStopOf, pricesOutsideRangeAfterStop } from './platformPrices.ts';
import { platformFields, platformFieldsOf } from './selectedPlatformRoutes.ts';
import { preferenceOf, type SellerSettings, sellerSettingsOf } from './sellerSettings.ts';

export const shippingDefaults = {
  default_shipping_payer: shippingPayer,
  default_shipping_duration: shippingDuration,
  default_shipping_origin_prefecture: shippingOriginPrefecture,
};

export const commonSettings = {
  should_accept_platform_warnings: z.boolean(),
  price_rounding_unit_yen: z.union([z.literal(1), z.literal(10), z.literal(100)]),
  ...shippingDefaults,
  hashtag_layout: z.enum(['VERTICAL', 'HORIZONTAL']),
  should_generate_with_ai_on_photo_upload: z.boolean(),
  purchase_greeting: z.string().nullable(),
};

export const initialPriceAdjustment = z
  .strictObject({
    kind: z.enum(['PERCENT', 'YEN']),
    adjustment_value: z.string().regex(/^[+-]?\d+(\.\d+)?$/),
  })
  .nullable();

export const platformPreference = {
  default_listing_fields: listingFieldValues,
  ...shippingDefaults,
  default_auto_relist: z.enum(['ENABLED', 'DISABLED']),
  should_list_independently_on_cross_listing_target: z.boolean(),
  initial_price_adjustment: initialPriceAdjustment,
};

export const pricesOutsideRange = z.array(
  z.strictObject({
    product_id: z.int(),
    variation_id: z.int(),
    listing_switch_id: z.int(),
    platform_code: platformCode,
    final_price: z.int(),
    shortage_yen: z.int(),
    excess_yen: z.int(),
  }),
);

const commonShippingValue = z.strictObject({
  effective_value: z.string().nullable(),
  source: z.enum(['SELLER_DEFAULT', 'PLATFORM_FIXED_VALUE']).nullable(),
});
const commonShipping = z.strictObject({
  payer: commonShippingValue,
  duration: commonShippingValue,
  origin_prefecture: commonShippingValue,
});

export const sellerSettingsFields = {
  seller_common_settings: z.strictObject(commonSettings),
  is_platform_price_enabled: z.boolean(),
  platform_price_disabling_confirmation: z
    .strictObject({
      product_count: z.int(),
      listing_page_count: z.int(),
      prices_outside_platform_range: pricesOutsideRange,
    })
    .nullable(),
  selected_platforms: z.array(
    z.strictObject({
      ...platformFields,
      has_expiry: z.boolean(),
      seller_platform_preference: z.strictObject({
        ...platformPreference,
        fee_rate_for_estimate: z.string().nullable(),
      }),
      is_default_shipping_method_not_usable_with_payer: z.boolean(),
      shipping_settings_by_seller_defaults: shippingView,
      shipping_settings_by_seller_common_default: shippingView,
      default_shipping_payer_following_shipping_method: z.enum(['SELLER', 'BUYER']).nullable(),
      cross_listing_target_platform_code: platformCode.nullable(),
    }),
  ),
  platform_accounts: z.array(platformAccountFields),
  platform_operating_device: z
    .strictObject({
      device_id: z.string(),
      device_name: z.string(),
      last_contacted_at: z.iso.datetime(),
      is_stopped: z.boolean(),
    })
    .nullable(),
  business_entity_kind: z.enum(['SOLE_PROPRIETOR', 'CORPORATION']),
  is_taxable_business: z.boolean(),
  includes_payout_fees_in_accounting: z.boolean(),
  seller_common_default_shipping_settings: commonShipping,
  shipping_settings_by_platform_fixed_values: commonShipping,
};

export function sellerSettingsViewOf(
  seller: SellerState,
  now: Date,
): z.infer<z.ZodObject<typeof sellerSettingsFields>> {
  const settings = sellerSettingsOf(seller);
  const { device } = mainPcOf(seller);
  const commonLevel = { source: 'SELLER_DEFAULT', shipping: settings.defaultShipping } as const;
  return {
    seller_common_settings: {
      should_accept_platform_warnings: settings.shouldAcceptPlatformWarnings,
      price_rounding_unit_yen: settings.priceRoundingUnitYen,
      ...shippingDefaultsOf(settings),
      hashtag_layout: settings.hashtagLayout,
      should_generate_with_ai_on_photo_upload: settings.shouldGenerateWithAiOnPhotoUpload,
      purchase_greeting: settings.purchaseGreeting,
    },
    is_platform_price_enabled: settings.isPlatformPriceEnabled,
    platform_price_disabling_confirmation: settings.isPlatformPriceEnabled
      ? platformPriceDisablingOf(seller, settings)
      : null,
    selected_platforms: settings.selectedPlatforms.map((code) => ({
      ...platformFieldsOf(code),
      ...platformDefaultsOf(settings, code),
    })),
    platform_accounts: accountsOfSeller(seller),
    platform_operating_device: device && {
      device_id: device.deviceId,
      device_name: device.deviceName,
      last_contacted_at: device.lastContactedAt,
      is_stopped: isStopped(device, now),
    },
    business_entity_kind: settings.businessEntityKind,
    is_taxable_business: settings.isTaxableBusiness,
    includes_payout_fees_in_accounting: settings.includesPayoutFeesInAccounting,
    seller_common_default_shipping_settings: commonShippingOf([commonLevel, FIXED_SHIPPING]),
    shipping_settings_by_platform_fixed_values: commonShippingOf([FIXED_SHIPPING]),
  };
}

function platformPriceDisablingOf(seller: SellerState, settings: SellerSettings) {
  const stops = seller.products.map((product) => platformPriceStopOf(product, settings));
  return {
    product_count: stops.filter(({ hasPlatformPrice }) => hasPlatformPrice).length,
    listing_page_count: stops.reduce((count, { changedPageCount }) => count + changedPageCount, 0),
    prices_outside_platform_range: pricesOutsideRangeAfterStop(seller, settings),
  };
}

function platformDefaultsOf(settings: SellerSettings, code: PlatformCode) {
  const preference = preferenceOf(settings, code);
  const fields = preference.defaultListingFields;
  const levels = sellerShippingLevelsOf(settings, code);
  const commonLevels = levels.filter(({ source }) => source !== 'SELLER_PLATFORM_DEFAULT');
  const { payer } = effectiveShippingOf(code, levels);
  const [onlyPayer, ...otherPayers] = shippingMethodOf(code, fields)?.shippingPayers ?? [];
  const isFixedByMethod = onlyPayer === payer && otherPayers.length === 0;
  return {
    has_expiry: PLATFORMS[code].hasExpiry,
    seller_platform_preference: {
      default_listing_fields: fields,
      ...shippingDefaultsOf(preference),
      default_auto_relist: preference.defaultAutoRelist,
      fee_rate_for_estimate: PLATFORMS[code].feeRate,
      initial_price_adjustment: preference.initialPriceAdjustment && {
        kind: preference.initialPriceAdjustment.kind,
        adjustment_value: preference.initialPriceAdjustment.adjustmentValue,
      },
      should_list_independently_on_cross_listing_target:
        preference.shouldListIndependentlyOnCrossListingTarget,
    },
    is_default_shipping_method_not_usable_with_payer: !isShippingMethodUsable(code, fields, payer),
    shipping_settings_by_seller_defaults: shippingViewOf(code, levels, fields),
    shipping_settings_by_seller_common_default: shippingViewOf(code, commonLevels, fields),
    default_shipping_payer_following_shipping_method: isFixedByMethod ? onlyPayer : null,
    cross_listing_target_platform_code: PLATFORMS[code].crossListingTarget,
  };
}

function shippingDefaultsOf({ defaultShipping }: Pick<SellerSettings, 'defaultShipping'>) {
  return {
    default_shipping_payer: defaultShipping.payer,
    default_shipping_duration: defaultShipping.duration,
    default_shipping_origin_prefecture: defaultShipping.originPrefecture,
  };
}

/** Of no single marketplace, so nothing is skipped. */
function commonShippingOf(levels: readonly ShippingLevel[]): z.infer<typeof commonShipping> {
  const describe = (name: keyof ShippingLevel['shipping']) => {
    const level = levels.find(({ shipping }) => shipping[name] !== 'INHERIT');
    const source = level?.source === 'SELLER_DEFAULT' ? 'SELLER_DEFAULT' : 'PLATFORM_FIXED_VALUE';
    return level
      ? { effective_value: level.shipping[name], source: source as typeof source }
      : { effective_value: null, source: null };
  };
  return {
    payer: describe('payer'),
    duration: describe('duration'),
    origin_prefecture: describe('originPrefecture'),
  };
}
