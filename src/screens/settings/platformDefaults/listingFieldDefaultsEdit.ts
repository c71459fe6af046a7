import {
  answeredChoicesOf,
  type ListingFieldChoicesReading,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { buildListingFieldsEdit } from '#screens/catalogue/product/listingFieldsEdit.ts';
import type { SellerPlatformPreference } from '#screens/catalogue/settings/sellerSettings.ts';
import { listingFieldDefaultInputsOf } from './listingFieldDefaults.ts';

export enum ListingFieldDefaultChoiceKind {
  CHOSEN_VALUE = 'CHOSEN_VALUE',
  /** The field is to have no value, such as no brand. */
  NONE = 'NONE',
  /** Each product decides for itself. */
  UNSET = 'UNSET',
}

export type ListingFieldDefaultChoice =
  | { readonly kind: ListingFieldDefaultChoiceKind.CHOSEN_VALUE; readonly enteredText: string }
  | { readonly kind: ListingFieldDefaultChoiceKind.NONE | ListingFieldDefaultChoiceKind.UNSET };

/** What can be chosen in these fields depends on the given one. */
export function dependentFieldNamesOf(
  reading: ListingFieldChoicesReading | null,
  fieldName: string,
): readonly string[] {
  return answeredChoicesOf(reading)
    .filter(({ dependsOnFieldName }) => dependsOnFieldName === fieldName)
    .map((field) => field.fieldName);
}

/** Null when nothing changes. The fields that depend on the changed one are undecided again. */
export function listingFieldDefaultsEditOf({
  platformCode,
  currentDefaultListingFields,
  fieldName,
  choice,
  dependentFieldNames,
}: {
  readonly platformCode: string;
  readonly currentDefaultListingFields: SellerPlatformPreference['defaultListingFields'];
  readonly fieldName: string;
  readonly choice: ListingFieldDefaultChoice;
  readonly dependentFieldNames: readonly string[];
}): Pick<SellerPlatformPreference, 'defaultListingFields'> | null {
  const hasDefault = listingFieldDefaultInputsOf(platformCode).some(
    (input) => input.fieldName === fieldName,
  );
  if (!hasDefault) return null;
  const enteredText =
    choice.kind === ListingFieldDefaultChoiceKind.CHOSEN_VALUE ? choice.enteredText : '';
  const edit = buildListingFieldsEdit(
    platformCode,
    currentDefaultListingFields,
    { [fieldName]: enteredText },
    choice.kind === ListingFieldDefaultChoiceKind.NONE ? [fieldName] : [],
  );
  if (!edit.isReady || !Object.hasOwn(edit.fieldValues, fieldName)) return null;
  const changed = { ...currentDefaultListingFields, [fieldName]: edit.fieldValues[fieldName] };
  return {
    defaultListingFields: Object.fromEntries(
      Object.entries(changed).filter(
        ([name, value]) => value !== null && !dependentFieldNames.includes(name),
      ),
    ),
  };
}
