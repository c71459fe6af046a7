import {
  type LabelledSettingValue,
  SettingValueOrigin,
  type SettingValueWithOrigin,
} from '../choices/settingValueText.ts';
import { INHERIT_SETTING } from '../settingValues/settingValues.ts';
import { shortShippingValueTextOf } from '../settingValues/settingValueTexts.ts';
import { ShippingSettingSource } from './listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from './productDetail.ts';

export type ShippingSettingName = 'payer' | 'duration' | 'originPrefecture';

/** One of a listing's shipping values, and where it comes from. */
export type EffectiveShippingSetting = {
  /** Null while it is undecided. */
  readonly effectiveValue: string | null;
  readonly source: ShippingSettingSource | null;
};

type ProductShippingSettings = NonNullable<ProductDetail['productShippingSettings']>;
type SellerCommonDefaults = ProductDetail['sellerCommonDefaultShippingSettings'];
type ListingShippingSettings = NonNullable<ListingSetting['shippingSettings']>;

/** In the order shown. */
export const SHIPPING_SETTING_NAMES: readonly ShippingSettingName[] = [
  'payer',
  'duration',
  'originPrefecture',
];

export const SHIPPING_SETTING_NAME_LABELS: Readonly<Record<ShippingSettingName, string>> = {
  payer: '送料の負担',
  duration: '発送までの日数',
  originPrefecture: '発送元の地域',
};

/** What the settings are called where a product or a listing is edited. */
export const SHIPPING_EDIT_FIELD_NAMES = {
  payer: 'shippingPayer',
  duration: 'shippingDuration',
  originPrefecture: 'shippingOriginPrefecture',
} as const;

export function originOfShippingSettingSource(
  source: ShippingSettingSource | null,
): SettingValueOrigin {
  switch (source) {
    case null:
      return SettingValueOrigin.NOT_DECIDED;
    case ShippingSettingSource.LISTING_SETTING:
      return SettingValueOrigin.CHOSEN_HERE;
    case ShippingSettingSource.PRODUCT:
      return SettingValueOrigin.PRODUCT_COMMON_SETTINGS;
    case ShippingSettingSource.SELLER_PLATFORM_DEFAULT:
    case ShippingSettingSource.SELLER_DEFAULT:
    case ShippingSettingSource.PLATFORM_FIXED_VALUE:
      return SettingValueOrigin.SELLER_DEFAULTS;
    case ShippingSettingSource.LAST_SENT_TO_PAGE:
      return SettingValueOrigin.LISTED_PAGE;
  }
}

export function effectiveShippingValueOf(
  settingName: ShippingSettingName,
  { effectiveValue, source }: EffectiveShippingSetting,
): SettingValueWithOrigin {
  return effectiveValue === null
    ? UNDECIDED_VALUE
    : {
        valueText: shortShippingValueTextOf(settingName, effectiveValue),
        origin: originOfShippingSettingSource(source),
      };
}

export function effectiveShippingValuesOf(
  shippingSettings: ListingShippingSettings,
): readonly LabelledSettingValue[] {
  return SHIPPING_SETTING_NAMES.map((name) => ({
    settingLabel: SHIPPING_SETTING_NAME_LABELS[name],
    valueWithOrigin: effectiveShippingValueOf(name, shippingSettings[name]),
  }));
}

export function productCommonShippingValueOf(
  settingName: ShippingSettingName,
  productValue: string,
  sellerCommonDefaults: SellerCommonDefaults,
): SettingValueWithOrigin {
  if (productValue !== INHERIT_SETTING) {
    return {
      valueText: shortShippingValueTextOf(settingName, productValue),
      origin: SettingValueOrigin.CHOSEN_HERE,
    };
  }
  if (!sellerCommonDefaults) {
    return { valueText: null, origin: SettingValueOrigin.SELLER_DEFAULTS };
  }
  const { effectiveValue } = sellerCommonDefaults[settingName];
  return effectiveValue === null
    ? UNDECIDED_VALUE
    : {
        valueText: shortShippingValueTextOf(settingName, effectiveValue),
        origin: SettingValueOrigin.SELLER_DEFAULTS,
      };
}

export function productCommonShippingValuesOf(
  productShippingSettings: ProductShippingSettings,
  sellerCommonDefaults: SellerCommonDefaults,
): readonly LabelledSettingValue[] {
  return SHIPPING_SETTING_NAMES.map((name) => ({
    settingLabel: SHIPPING_SETTING_NAME_LABELS[name],
    valueWithOrigin: productCommonShippingValueOf(
      name,
      productShippingSettings[SHIPPING_EDIT_FIELD_NAMES[name]],
      sellerCommonDefaults,
    ),
  }));
}

export function undecidedShippingSettingNamesOf(
  productShippingSettings: ProductShippingSettings,
  sellerCommonDefaults: SellerCommonDefaults,
): readonly ShippingSettingName[] {
  return SHIPPING_SETTING_NAMES.filter((name) => {
    const productValue = productShippingSettings[SHIPPING_EDIT_FIELD_NAMES[name]];
    const { origin } = productCommonShippingValueOf(name, productValue, sellerCommonDefaults);
    return origin === SettingValueOrigin.NOT_DECIDED;
  });
}

/** Null when every value is decided. */
export function productShippingUnsetNoticeOf(
  productShippingSettings: ProductShippingSettings,
  sellerCommonDefaults: SellerCommonDefaults,
): { readonly text: string; readonly guideText: string } | null {
  const names = undecidedShippingSettingNamesOf(productShippingSettings, sellerCommonDefaults);
  if (names.length === 0) return null;
  const labels = names.map((name) => SHIPPING_SETTING_NAME_LABELS[name]).join('と');
  return {
    text: `${labels}が決まっていないため、出品できません。`,
    guideText: 'この商品だけ選ぶか、既定を設定してください。既定は、ほかの商品にも使われます。',
  };
}

const UNDECIDED_VALUE: SettingValueWithOrigin = {
  valueText: null,
  origin: SettingValueOrigin.NOT_DECIDED,
};
