import type { ShippingSettings } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type {
  SettingChoice,
  SettingChoiceField,
} from '#screens/catalogue/choices/settingChoiceField.ts';
import {
  restoringDefaultChoiceTextOf,
  type SettingValueTextPart,
} from '#screens/catalogue/choices/settingValueText.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import { shippingValueNoticePartsOf } from '#screens/catalogue/product/shippingDifferenceNotices.ts';
import {
  productCommonShippingValueOf,
  type ShippingSettingName,
} from '#screens/catalogue/product/shippingValues.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  SHIPPING_DURATION_TEXTS,
  SHIPPING_ORIGIN_TEXTS,
  SHIPPING_PAYER_TEXTS,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';
import { type FormReading, readForm, refusedForm } from './bulkOperationOrder.ts';

export const KEEP_SETTING = 'KEEP';

/** `KEEP_SETTING`, `INHERIT_SETTING` or a value for each setting. */
export type ShippingSettingsForm = Required<ShippingSettings>;

/** Null until they are read. */
type SellerDefaults = Pick<
  SellerSettings,
  'sellerCommonDefaultShippingSettings' | 'selectedPlatforms'
> | null;

export const INITIAL_SHIPPING_SETTINGS_FORM: ShippingSettingsForm = {
  shippingPayer: KEEP_SETTING,
  shippingDuration: KEEP_SETTING,
  shippingOriginPrefecture: KEEP_SETTING,
};

export function readShippingSettingsForm(
  form: ShippingSettingsForm,
): FormReading<ShippingSettings> {
  const changes = Object.entries(form).filter(([, value]) => value !== KEEP_SETTING);
  return changes.length === 0
    ? refusedForm(BulkOperationScreenErrorNumber.BULK_NOTHING_TO_CHANGE)
    : readForm(Object.fromEntries(changes));
}

export function bulkShippingSettingFieldOf(
  settingName: ShippingSettingName,
  selectedValue: string,
  sellerDefaults: SellerDefaults,
): SettingChoiceField<string> {
  const defaultValue = productCommonShippingValueOf(
    settingName,
    INHERIT_SETTING,
    sellerDefaults?.sellerCommonDefaultShippingSettings,
  );
  const values = Object.entries(TEXTS_BY_SETTING[settingName]).filter(
    ([settingValue]) => settingValue !== INHERIT_SETTING,
  );
  const choices: readonly SettingChoice<string>[] = [
    { settingValue: KEEP_SETTING, label: '変えない' },
    { settingValue: INHERIT_SETTING, label: restoringDefaultChoiceTextOf(defaultValue) },
    ...values.map(([settingValue, label]) => ({ settingValue, label })),
  ];
  return { selectedValue, choices };
}

/** Where a marketplace would list with another value than the seller's common default. */
export function bulkShippingRestoringNoticesOf(
  settingName: ShippingSettingName,
  chosenValue: string,
  sellerDefaults: SellerDefaults,
): readonly (readonly SettingValueTextPart[])[] {
  const commonDefault = sellerDefaults?.sellerCommonDefaultShippingSettings?.[settingName];
  if (chosenValue !== INHERIT_SETTING || !commonDefault) return [];
  return sellerDefaults.selectedPlatforms.flatMap(
    ({ platformName, shippingSettingsBySellerDefaults: platformDefaults }) => {
      const parts =
        platformDefaults &&
        shippingValueNoticePartsOf(
          platformName,
          settingName,
          commonDefault.effectiveValue,
          platformDefaults[settingName],
        );
      return parts ? [parts] : [];
    },
  );
}

const TEXTS_BY_SETTING: Readonly<Record<ShippingSettingName, Readonly<Record<string, string>>>> = {
  payer: SHIPPING_PAYER_TEXTS,
  duration: SHIPPING_DURATION_TEXTS,
  originPrefecture: SHIPPING_ORIGIN_TEXTS,
};
