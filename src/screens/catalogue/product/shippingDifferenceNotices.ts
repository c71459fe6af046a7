import {
  type SettingValueTextPart,
  SettingValueTextPartTone,
} from '../choices/settingValueText.ts';
import { platformNameOf } from '../platforms/platformNames.ts';
import { INHERIT_SETTING } from '../settingValues/settingValues.ts';
import { shortShippingValueTextOf } from '../settingValues/settingValueTexts.ts';
import { ShippingSettingSource } from './listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from './productDetail.ts';
import {
  type EffectiveShippingSetting,
  SHIPPING_EDIT_FIELD_NAMES,
  SHIPPING_SETTING_NAME_LABELS,
  SHIPPING_SETTING_NAMES,
  type ShippingSettingName,
} from './shippingValues.ts';

/** A marketplace lists with another value than the product has. */
export type ShippingDifferentValueNotice = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly parts: readonly SettingValueTextPart[];
  readonly text: string;
};

type ListingShippingSetting = EffectiveShippingSetting & {
  /** Wanted, but not to be had on this marketplace. */
  readonly skippedValues: readonly string[];
};

/** Null when the marketplace lists with the common value. */
export function shippingValueNoticePartsOf(
  platformName: string,
  settingName: ShippingSettingName,
  commonValue: string | null,
  { effectiveValue, source, skippedValues }: ListingShippingSetting,
): readonly SettingValueTextPart[] | null {
  if (effectiveValue === commonValue) return null;
  const label = SHIPPING_SETTING_NAME_LABELS[settingName];
  const isSkipped = commonValue !== null && skippedValues.includes(commonValue);
  const skippingText = isSkipped
    ? `${platformName}は${skippingReasonOf(settingName, commonValue)}ため、`
    : '';
  if (effectiveValue === null) {
    return [
      plainPart(
        isSkipped
          ? `${skippingText}${label}を選んでください。`
          : `${platformName}は${label}が決まっていないため、出品できません。`,
      ),
    ];
  }
  const isPlatformDefault = !isSkipped && source === ShippingSettingSource.SELLER_PLATFORM_DEFAULT;
  return [
    plainPart(skippingText || `${platformName}は `),
    {
      text: shortShippingValueTextOf(settingName, effectiveValue),
      tone: SettingValueTextPartTone.CHOSEN,
    },
    plainPart(isPlatformDefault ? ` で出品します（${platformName}の既定）。` : ' で出品します。'),
  ];
}

/** No notice of what the seller chose for the marketplace itself. */
export function shippingDifferentValueNoticesOf({
  listingSettings,
  detailPlatforms = [],
  productShippingSettings,
  sellerCommonDefaultShippingSettings: sellerDefaults,
}: {
  readonly listingSettings: readonly Pick<ListingSetting, 'platformCode' | 'shippingSettings'>[];
  readonly productShippingSettings: NonNullable<ProductDetail['productShippingSettings']>;
} & Pick<
  ProductDetail,
  'detailPlatforms' | 'sellerCommonDefaultShippingSettings'
>): readonly ShippingDifferentValueNotice[] {
  const notices = listingSettings.flatMap(({ platformCode, shippingSettings }) => {
    const platformName = platformNameOf(platformCode, detailPlatforms);
    return SHIPPING_SETTING_NAMES.flatMap((name) => {
      const productValue = productShippingSettings[SHIPPING_EDIT_FIELD_NAMES[name]];
      const commonValue =
        productValue === INHERIT_SETTING ? sellerDefaults?.[name].effectiveValue : productValue;
      const setting = shippingSettings?.[name];
      if (
        !setting ||
        setting.source === ShippingSettingSource.LISTING_SETTING ||
        commonValue === undefined
      ) {
        return [];
      }
      const parts = shippingValueNoticePartsOf(platformName, name, commonValue, setting);
      if (!parts) return [];
      return [{ platformCode, platformName, parts, text: parts.map(({ text }) => text).join('') }];
    });
  });
  return [...Map.groupBy(notices, ({ text }) => text).values()].flatMap(([first]) => first ?? []);
}

function skippingReasonOf(settingName: ShippingSettingName, skippedValue: string): string {
  switch (skippedValue) {
    case 'BUYER':
      return '着払いを選べない';
    case 'UNDECIDED':
      return '発送元の「未定」を送れない';
    default:
      return `「${shortShippingValueTextOf(settingName, skippedValue)}」を選べない`;
  }
}

function plainPart(text: string): SettingValueTextPart {
  return { text, tone: SettingValueTextPartTone.PLAIN };
}
