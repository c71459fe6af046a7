import type {
  SettingChoice,
  SettingChoiceField,
} from '#screens/catalogue/choices/settingChoiceField.ts';
import {
  SettingValueOrigin,
  type SettingValuesSummary,
  type SettingValueWithOrigin,
  settingChoiceLabelOf,
  settingValuesSummaryOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { ShippingSettingSource } from '#screens/catalogue/product/listingStateEnums.ts';
import type { DetailPlatform, ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { ListingSettingEdit } from '#screens/catalogue/product/productEdits.ts';
import {
  type EffectiveShippingSetting,
  effectiveShippingValueOf,
  effectiveShippingValuesOf,
  SHIPPING_EDIT_FIELD_NAMES,
  SHIPPING_SETTING_NAMES,
  type ShippingSettingName,
} from '#screens/catalogue/product/shippingValues.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import { shippingValueChoicesOf } from './shippingValueChoices.ts';

export type ListingShippingSettings = NonNullable<ListingSetting['shippingSettings']>;

export type PlatformShippingSettingField = {
  readonly settingName: ShippingSettingName;
  readonly field: SettingChoiceField<string>;
};

export function isAnyShippingSettingThisPlatformOnly(
  shippingSettings: ListingShippingSettings,
): boolean {
  return SHIPPING_SETTING_NAMES.some((name) => isThisPlatformOnly(shippingSettings[name]));
}

export function platformShippingSummaryOf(
  shippingSettings: ListingShippingSettings,
): SettingValuesSummary {
  const summary = settingValuesSummaryOf(effectiveShippingValuesOf(shippingSettings));
  return shippingSettings.needsSettingReasons.length > 0
    ? { ...summary, tone: SummaryTone.ATTENTION }
    : summary;
}

/** `INHERIT` unless the marketplace has a value of its own. */
export function selectedShippingValueOf(setting: EffectiveShippingSetting): string {
  return isThisPlatformOnly(setting) && setting.effectiveValue !== null
    ? setting.effectiveValue
    : INHERIT_SETTING;
}

/** Null where the seller can only look at the values. */
export function platformShippingSettingFieldsOf(
  shippingSettings: ListingShippingSettings | null,
  detailPlatform: DetailPlatform | undefined,
  isProductActive: boolean,
  shippingSettingsWithoutOverride: ListingSetting['shippingSettingsWithoutOverride'],
): readonly PlatformShippingSettingField[] | null {
  const { hasBuyerPaidShipping, hasUndecidedShippingOrigin } = detailPlatform ?? {};
  if (
    !shippingSettings ||
    !isProductActive ||
    hasBuyerPaidShipping === undefined ||
    hasUndecidedShippingOrigin === undefined
  ) {
    return null;
  }
  const valuesNotTaken = [
    ...(hasBuyerPaidShipping ? [] : ['BUYER']),
    ...(hasUndecidedShippingOrigin ? [] : ['UNDECIDED']),
  ];
  return SHIPPING_SETTING_NAMES.map((settingName) => {
    const setting = shippingSettings[settingName];
    const selectedValue = selectedShippingValueOf(setting);
    const inheritedValue = isThisPlatformOnly(setting)
      ? inheritedValueOf(settingName, shippingSettingsWithoutOverride?.[settingName])
      : effectiveShippingValueOf(settingName, setting);
    return {
      settingName,
      field: {
        selectedValue,
        choices: shippingValueChoicesOf({
          settingName,
          appliedValue: selectedValue,
          inheritChoice: inheritChoiceOf(inheritedValue),
          valueSupplementText: 'このフリマだけ。既定を変えても変わりません',
          valuesNotTaken,
        }),
      },
    };
  });
}

export function platformShippingEditOf(
  settingName: ShippingSettingName,
  chosenValue: string,
): ListingSettingEdit {
  return { [SHIPPING_EDIT_FIELD_NAMES[settingName]]: chosenValue };
}

function isThisPlatformOnly({ source }: EffectiveShippingSetting): boolean {
  return source === ShippingSettingSource.LISTING_SETTING;
}

function inheritedValueOf(
  settingName: ShippingSettingName,
  withoutOverride: EffectiveShippingSetting | undefined,
): SettingValueWithOrigin {
  return withoutOverride
    ? effectiveShippingValueOf(settingName, withoutOverride)
    : { valueText: null, origin: SettingValueOrigin.SELLER_DEFAULTS };
}

function inheritChoiceOf(inheritedValue: SettingValueWithOrigin): SettingChoice<string> {
  return {
    settingValue: INHERIT_SETTING,
    ...settingChoiceLabelOf(inheritedValue),
    supplementText:
      inheritedValue.origin === SettingValueOrigin.PRODUCT_COMMON_SETTINGS
        ? 'この商品の共通設定の値を使います'
        : '設定の画面の既定を使います',
  };
}
