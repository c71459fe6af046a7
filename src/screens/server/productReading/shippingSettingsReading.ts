import {
  ShippingNeedsSettingReason,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SHIPPING_ORIGIN_TEXTS } from '#screens/catalogue/settingValues/settingValueTexts.ts';
import type { BodyObject, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';

type SellerCommonShippingSettings = NonNullable<
  ProductDetail['sellerCommonDefaultShippingSettings']
>;

/** What applies to a listing, and from where. */
export function shippingSettingsOf(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
): ListingSetting['shippingSettings'] {
  const settings = reading.nullableObjectOf(object, name);
  if (settings === null) return null;
  const shippingValueOf = (valueName: string) => {
    const value = reading.objectOf(settings[valueName], valueName);
    return {
      effectiveValue: reading.nullableTextOf(value, 'effective_value'),
      source: reading.nullableChoiceOf(value, 'source', ShippingSettingSource),
      skippedValues: reading.textListOf(value, 'skipped_values'),
    };
  };
  return {
    payer: shippingValueOf('payer'),
    duration: shippingValueOf('duration'),
    originPrefecture: shippingValueOf('origin_prefecture'),
    needsSettingReasons: reading.choiceListOf(
      settings,
      'needs_setting_reasons',
      ShippingNeedsSettingReason,
    ),
  };
}

/** What applies on every marketplace without a default of its own. */
export function sellerCommonDefaultShippingSettingsOf(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
): SellerCommonShippingSettings {
  const settings = reading.objectOf(object[name], name);
  const shippingValueOf = (valueName: string) => {
    const value = reading.objectOf(settings[valueName], valueName);
    return {
      effectiveValue: reading.nullableTextOf(value, 'effective_value'),
      source: reading.nullableChoiceOf(value, 'source', COMMON_DEFAULT_SOURCES),
    };
  };
  return {
    payer: shippingValueOf('payer'),
    duration: shippingValueOf('duration'),
    originPrefecture: shippingValueOf('origin_prefecture'),
  };
}

/** `INHERIT`, `UNDECIDED` or a prefecture's name in capital Latin letters. */
export function shippingOriginPrefectureOf(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
): string {
  return reading.choiceOf(object, name, SHIPPING_ORIGINS);
}

const COMMON_DEFAULT_SOURCES = {
  SELLER_DEFAULT: ShippingSettingSource.SELLER_DEFAULT,
  PLATFORM_FIXED_VALUE: ShippingSettingSource.PLATFORM_FIXED_VALUE,
} as const;

const SHIPPING_ORIGINS = Object.fromEntries(
  Object.keys(SHIPPING_ORIGIN_TEXTS).map((origin) => [origin, origin]),
);
