import type {
  SettingChoice,
  SettingChoiceField,
} from '#screens/catalogue/choices/settingChoiceField.ts';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  ShippingDurationSetting,
  ShippingPayerSetting,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  SellerCommonSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import {
  type HashtagLayout,
  INHERIT_SETTING,
} from '#screens/catalogue/settingValues/settingValues.ts';
import {
  choicesFromTexts,
  HASHTAG_LAYOUT_TEXTS,
  SHIPPING_DURATION_TEXTS,
  SHIPPING_ORIGIN_TEXTS,
  SHIPPING_PAYER_TEXTS,
  shortShippingValueTextOf,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';

export type SellerCommonSettingsEditing = {
  readonly priceRounding: SettingChoiceField<number>;
  readonly shippingPayer: SettingChoiceField<ShippingPayerSetting>;
  readonly shippingDuration: SettingChoiceField<ShippingDurationSetting>;
  readonly shippingOrigin: SettingChoiceField<string>;
  readonly hashtagLayout: SettingChoiceField<HashtagLayout>;
};

export function describeSellerCommonSettingsEditing(
  settings: SellerCommonSettings,
  platformFixedValues?: SellerSettings['shippingSettingsByPlatformFixedValues'],
): SellerCommonSettingsEditing {
  const fixedPayer = platformFixedValues?.payer.effectiveValue ?? null;
  return {
    priceRounding: priceRoundingFieldOf(settings.priceRoundingUnitYen),
    shippingPayer: shippingFieldOf(
      SHIPPING_PAYER_TEXTS,
      settings.defaultShippingPayer,
      fixedPayer === null
        ? UNSET_LABEL
        : `${UNSET_LABEL}（${shortShippingValueTextOf('payer', fixedPayer)}で出品します）`,
    ),
    shippingDuration: shippingFieldOf(
      SHIPPING_DURATION_TEXTS,
      settings.defaultShippingDuration,
      UNSET_LABEL,
    ),
    shippingOrigin: shippingFieldOf(
      SHIPPING_ORIGIN_TEXTS,
      settings.defaultShippingOriginPrefecture,
      UNSET_LABEL,
    ),
    hashtagLayout: {
      selectedValue: settings.hashtagLayout,
      choices: choicesFromTexts(HASHTAG_LAYOUT_TEXTS, settings.hashtagLayout),
    },
  };
}

/** Null sends no greeting. Otherwise the text stays as typed. */
export function purchaseGreetingOfDraft(typedText: string): string | null {
  return typedText.trim() === '' ? null : typedText;
}

/** Tells which marketplaces get the greeting; null when the server says of none. */
export function purchaseGreetingPlatformsTextOf(
  declaredPlatforms: readonly DeclaredPlatform[],
): string | null {
  const sentenceOf = (canSendTradeMessages: boolean, ending: string) => {
    const names = declaredPlatforms
      .filter((platform) => platform.canSendTradeMessages === canSendTradeMessages)
      .map((platform) => platform.platformName);
    return names.length === 0 ? '' : `${names.join('・')}${ending}`;
  };
  return `${sentenceOf(true, 'で送ります。')}${sentenceOf(false, 'では送りません。')}` || null;
}

const UNSET_LABEL = '未設定';

const PRICE_ROUNDING_UNITS_YEN: readonly number[] = [1, 10, 100];

function priceRoundingFieldOf(currentUnitYen: number): SettingChoiceField<number> {
  const units = new Set([...PRICE_ROUNDING_UNITS_YEN, currentUnitYen]);
  return {
    selectedValue: currentUnitYen,
    choices: [...units].map((unitYen) => ({ settingValue: unitYen, label: `${unitYen} 円` })),
  };
}

/** The common settings have nothing to inherit from: what would inherit is shown as not set. */
function shippingFieldOf<Value extends string>(
  texts: Readonly<Record<NoInfer<Value>, string>>,
  selectedValue: Value,
  unsetLabel: string,
): SettingChoiceField<Value> {
  const withUnsetLabel = (choice: SettingChoice<Value>) =>
    choice.settingValue === INHERIT_SETTING ? { ...choice, label: unsetLabel } : choice;
  return { selectedValue, choices: choicesFromTexts(texts, selectedValue).map(withUnsetLabel) };
}
