import type { SettingChoice } from '#screens/catalogue/choices/settingChoiceField.ts';
import type { ShippingSettingName } from '#screens/catalogue/product/shippingValues.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  SHIPPING_DURATION_TEXTS,
  SHIPPING_ORIGIN_TEXTS,
  SHIPPING_PAYER_TEXTS,
  UNKNOWN_SETTING_VALUE_TEXT,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';

/** The choice to follow another setting comes first, then the values. */
export function shippingValueChoicesOf({
  settingName,
  appliedValue,
  inheritChoice,
  valueSupplementText,
  valuesNotTaken = [],
}: {
  readonly settingName: ShippingSettingName;
  /** Stays selectable, though this version may have no word for it. */
  readonly appliedValue: string;
  readonly inheritChoice: SettingChoice<string>;
  readonly valueSupplementText: string;
  readonly valuesNotTaken?: readonly string[];
}): readonly SettingChoice<string>[] {
  const ownChoices = Object.entries(TEXTS_BY_SETTING[settingName])
    .filter(([value]) => value !== INHERIT_SETTING && !valuesNotTaken.includes(value))
    .map(([settingValue, label]) => ({
      settingValue,
      label,
      supplementText: valueSupplementText,
    }));
  const choices = [inheritChoice, ...ownChoices];
  return choices.some(({ settingValue }) => settingValue === appliedValue)
    ? choices
    : [...choices, { settingValue: appliedValue, label: UNKNOWN_SETTING_VALUE_TEXT }];
}

const TEXTS_BY_SETTING = {
  payer: SHIPPING_PAYER_TEXTS,
  duration: SHIPPING_DURATION_TEXTS,
  originPrefecture: SHIPPING_ORIGIN_TEXTS,
} as const;
