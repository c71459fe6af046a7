import type { SellerPlatformPreference } from '#screens/catalogue/settings/sellerSettings.ts';

type BooleanListingFieldDefault = {
  readonly fieldName: string;
  readonly label: string;
  readonly hint: string;
};

export function describeBooleanListingFieldDefaults(
  platformCode: string,
  defaultListingFields: SellerPlatformPreference['defaultListingFields'],
): readonly (BooleanListingFieldDefault & { readonly isChecked: boolean })[] {
  return (DEFAULTS_BY_PLATFORM.get(platformCode) ?? []).map((field) => ({
    ...field,
    isChecked: defaultListingFields[field.fieldName] === true,
  }));
}

/** Null when nothing changes. */
export function sellerPlatformPreferenceEditOf(
  defaultListingFields: SellerPlatformPreference['defaultListingFields'],
  { fieldName, isChecked }: { readonly fieldName: string; readonly isChecked: boolean },
): Pick<SellerPlatformPreference, 'defaultListingFields'> | null {
  return (defaultListingFields[fieldName] === true) === isChecked
    ? null
    : { defaultListingFields: { ...defaultListingFields, [fieldName]: isChecked } };
}

const NEW_LISTINGS_HINT = 'ヤフオクに新しく出品するときに使います。';

const DEFAULTS_BY_PLATFORM: ReadonlyMap<string, readonly BooleanListingFieldDefault[]> = new Map([
  [
    'YAHOO_AUCTION',
    [
      { fieldName: 'return_policy', label: '返品を受け付ける', hint: NEW_LISTINGS_HINT },
      {
        fieldName: 'paypay_auto_charge',
        label: '売上金を PayPay にオートチャージ',
        hint: `${NEW_LISTINGS_HINT}PayPay と連携しているアカウントで使えます。`,
      },
    ],
  ],
]);
