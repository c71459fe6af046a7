import type { SettingChoiceField } from '#screens/catalogue/choices/settingChoiceField.ts';
import { settingChoiceLabelOf } from '#screens/catalogue/choices/settingValueText.ts';
import { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { PRODUCT_CONDITION_LABELS } from '#screens/catalogue/product/productScreenWords.ts';
import {
  productCommonShippingValueOf,
  SHIPPING_EDIT_FIELD_NAMES,
  type ShippingSettingName,
} from '#screens/catalogue/product/shippingValues.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import type { ProductCommonSettingsForm } from './productCommonSettings.ts';
import { shippingValueChoicesOf } from './shippingValueChoices.ts';

export type ProductCommonSettingsEditing = {
  readonly condition: SettingChoiceField<ProductCondition>;
  readonly shipping: Readonly<Record<ShippingSettingName, SettingChoiceField<string>>>;
  readonly conditionRequirementText: string | null;
};

export function describeProductCommonSettingsEditing(
  { saved, entered }: ProductCommonSettingsForm,
  sellerCommonDefaults: ProductDetail['sellerCommonDefaultShippingSettings'],
): ProductCommonSettingsEditing {
  const shippingFieldOf = (settingName: ShippingSettingName): SettingChoiceField<string> => {
    const fieldName = SHIPPING_EDIT_FIELD_NAMES[settingName];
    return {
      selectedValue: entered[fieldName],
      choices: shippingValueChoicesOf({
        settingName,
        appliedValue: saved[fieldName],
        inheritChoice: {
          settingValue: INHERIT_SETTING,
          ...settingChoiceLabelOf(
            productCommonShippingValueOf(settingName, INHERIT_SETTING, sellerCommonDefaults),
          ),
          supplementText: '設定の「出品の既定値」の値を使います',
        },
        valueSupplementText: 'この商品だけ。既定を変えても変わりません',
      }),
    };
  };
  return {
    condition: {
      selectedValue: entered.condition,
      // Once a product has a condition, it keeps one.
      choices: PRODUCT_CONDITION_LABELS.filter(
        ({ condition }) =>
          condition !== ProductCondition.UNSET || saved.condition === ProductCondition.UNSET,
      ).map(({ condition, label }) => ({ settingValue: condition, label })),
    },
    shipping: {
      payer: shippingFieldOf('payer'),
      duration: shippingFieldOf('duration'),
      originPrefecture: shippingFieldOf('originPrefecture'),
    },
    conditionRequirementText:
      entered.condition === ProductCondition.UNSET ? '出品には商品の状態が要ります' : null,
  };
}
