import {
  SettingValueOrigin,
  type SettingValueTextPart,
  SettingValueTextPartTone,
  type SettingValueWithOrigin,
  settingValuePartsOf,
  settingValueTextOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { ListingFieldSource } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';

type ListingFieldValues = Readonly<Record<string, unknown>>;

/** The values that the seller set once for every product that leaves the field empty. */
export function sellerDefaultListingFieldsOf(
  listingSetting: Pick<ListingSetting, 'listingFieldsToSend'>,
): ListingFieldValues {
  const defaults = listingSetting.listingFieldsToSend?.filter(
    (field) => field.source === ListingFieldSource.SELLER_DEFAULT,
  );
  return Object.fromEntries(
    defaults?.map((field) => [field.fieldName, field.effectiveValue] as const) ?? [],
  );
}

/** The listing setting's own values win, also where they are null. */
export function listingFieldsWithSellerDefaultsOf(
  listingSetting: Pick<ListingSetting, 'listingFieldsToSend' | 'listingFields'>,
): ListingFieldValues {
  return { ...sellerDefaultListingFieldsOf(listingSetting), ...listingSetting.listingFields };
}

export function sellerDefaultFieldTextOf(valueName: string | null): string {
  return settingValueTextOf(sellerDefaultOf(valueName));
}

export function sellerDefaultFieldPartsOf(
  valueName: string | null,
): readonly SettingValueTextPart[] {
  return settingValuePartsOf(sellerDefaultOf(valueName));
}

/** For a default of which only the identifier is stored. */
export function searchedSellerDefaultPartsOf(
  { chosenText }: { readonly chosenText: string | null },
  isChosenNameBeingRead: boolean,
): readonly SettingValueTextPart[] | null {
  if (chosenText === null) return null;
  return isChosenNameBeingRead
    ? [{ text: chosenText, tone: SettingValueTextPartTone.PLAIN }]
    : sellerDefaultFieldPartsOf(chosenText);
}

function sellerDefaultOf(valueName: string | null): SettingValueWithOrigin {
  return { valueText: valueName ?? '設定済み', origin: SettingValueOrigin.SELLER_DEFAULTS };
}
