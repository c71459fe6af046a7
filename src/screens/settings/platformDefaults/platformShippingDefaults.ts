import type {
  SettingChoice,
  SettingChoiceField,
} from '#screens/catalogue/choices/settingChoiceField.ts';
import {
  SettingValueOrigin,
  type SettingValueTextPart,
  settingChoiceLabelOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type ShippingDurationSetting,
  type ShippingPayerSetting,
  ShippingSettingSource,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { shippingValueNoticePartsOf } from '#screens/catalogue/product/shippingDifferenceNotices.ts';
import {
  SHIPPING_SETTING_NAME_LABELS,
  SHIPPING_SETTING_NAMES,
  type ShippingSettingName,
} from '#screens/catalogue/product/shippingValues.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  choicesFromTexts,
  SHIPPING_DURATION_TEXTS,
  SHIPPING_ORIGIN_TEXTS,
  SHIPPING_PAYER_TEXTS,
  settingTextOf,
  shortShippingValueTextOf,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';
import { platformSettingsSectionPathOf } from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

export type PlatformShippingDefaults = Pick<
  SellerPlatformPreference,
  'defaultShippingPayer' | 'defaultShippingDuration' | 'defaultShippingOriginPrefecture'
>;

export type PlatformShippingEditing = {
  readonly shippingPayer: SettingChoiceField<ShippingPayerSetting>;
  readonly shippingDuration: SettingChoiceField<ShippingDurationSetting>;
  readonly shippingOrigin: SettingChoiceField<string>;
  /** Why the marketplace lists with another value than the common default that it follows. */
  readonly notAcceptedNotes: Readonly<
    Record<ShippingSettingName, readonly SettingValueTextPart[] | null>
  >;
};

/** A marketplace on which a common default doesn't apply. */
export type PlatformOwnShippingDefaults = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly settingTexts: readonly string[];
  readonly settingsSectionPath: string;
};

type CommonDefaultsOnPlatform = SelectedPlatformInSettings['shippingSettingsBySellerCommonDefault'];

export function describePlatformShippingEditing(
  defaults: PlatformShippingDefaults,
  {
    platformName,
    bySellerCommonDefault,
  }: {
    readonly platformName: string;
    readonly bySellerCommonDefault: CommonDefaultsOnPlatform;
  },
): PlatformShippingEditing {
  const fieldOf = <Value extends string>(
    name: ShippingSettingName,
    texts: Readonly<Record<NoInfer<Value>, string>>,
    selectedValue: Value,
  ): SettingChoiceField<Value> => ({
    selectedValue,
    choices: choicesFromTexts(texts, selectedValue).map(
      (choice): SettingChoice<Value> =>
        choice.settingValue === INHERIT_SETTING
          ? { ...choice, ...inheritingLabelOf(name, bySellerCommonDefault) }
          : choice,
    ),
  });
  const noteOf = (name: ShippingSettingName) => {
    const followed = bySellerCommonDefault?.[name];
    const [skippedValue] = followed?.skippedValues ?? [];
    return followed &&
      skippedValue !== undefined &&
      defaultValueOf(defaults, name) === INHERIT_SETTING
      ? shippingValueNoticePartsOf(platformName, name, skippedValue, followed)
      : null;
  };
  return {
    shippingPayer: fieldOf('payer', SHIPPING_PAYER_TEXTS, defaults.defaultShippingPayer),
    shippingDuration: fieldOf(
      'duration',
      SHIPPING_DURATION_TEXTS,
      defaults.defaultShippingDuration,
    ),
    shippingOrigin: fieldOf<string>(
      'originPrefecture',
      SHIPPING_ORIGIN_TEXTS,
      defaults.defaultShippingOriginPrefecture,
    ),
    notAcceptedNotes: {
      payer: noteOf('payer'),
      duration: noteOf('duration'),
      originPrefecture: noteOf('originPrefecture'),
    },
  };
}

/** Two lines; null while the default shipping method and the payer fit together. */
export function platformDefaultShippingConflictNoticeOf({
  platformName,
  isDefaultShippingMethodNotUsableWithPayer,
}: SelectedPlatformInSettings): readonly string[] | null {
  return isDefaultShippingMethodNotUsableWithPayer
    ? [
        `${platformName}の既定の配送方法と送料の負担が合わないため、${platformName}に出品できません。`,
        '配送方法か送料の負担を選び直してください。',
      ]
    : null;
}

export function platformOwnShippingDefaultsOf(
  selectedPlatforms: readonly SelectedPlatformInSettings[],
): readonly PlatformOwnShippingDefaults[] {
  return platformsInSellerOrder(selectedPlatforms)
    .map(({ platformCode, platformName, sellerPlatformPreference }) => ({
      platformCode,
      platformName,
      settingTexts: SHIPPING_SETTING_NAMES.flatMap((name) => {
        const value = defaultValueOf(sellerPlatformPreference, name);
        const valueText = settingTextOf(TEXTS_BY_SETTING_NAME[name], value);
        return value === INHERIT_SETTING
          ? []
          : [`${SHIPPING_SETTING_NAME_LABELS[name]}: ${valueText}`];
      }),
      settingsSectionPath: platformSettingsSectionPathOf(platformCode),
    }))
    .filter(({ settingTexts }) => settingTexts.length > 0);
}

const DEFAULT_FIELD_NAMES = {
  payer: 'defaultShippingPayer',
  duration: 'defaultShippingDuration',
  originPrefecture: 'defaultShippingOriginPrefecture',
} as const;

const TEXTS_BY_SETTING_NAME = {
  payer: SHIPPING_PAYER_TEXTS,
  duration: SHIPPING_DURATION_TEXTS,
  originPrefecture: SHIPPING_ORIGIN_TEXTS,
};

function defaultValueOf(defaults: PlatformShippingDefaults, name: ShippingSettingName): string {
  return defaults[DEFAULT_FIELD_NAMES[name]];
}

/** Tells what following the common default gives on the marketplace. */
function inheritingLabelOf(
  name: ShippingSettingName,
  bySellerCommonDefault: CommonDefaultsOnPlatform,
): Pick<SettingChoice, 'label' | 'labelParts'> {
  const followed = bySellerCommonDefault?.[name];
  if (!followed) {
    return settingChoiceLabelOf({
      valueText: null,
      origin: SettingValueOrigin.SELLER_COMMON_DEFAULT,
    });
  }
  const { effectiveValue, source } = followed;
  if (effectiveValue === null) {
    return settingChoiceLabelOf({ valueText: null, origin: SettingValueOrigin.NOT_DECIDED });
  }
  return settingChoiceLabelOf({
    valueText: shortShippingValueTextOf(name, effectiveValue),
    origin:
      source === ShippingSettingSource.SELLER_DEFAULT
        ? SettingValueOrigin.SELLER_COMMON_DEFAULT
        : SettingValueOrigin.SELLER_DEFAULTS,
  });
}
