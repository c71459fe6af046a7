import {
  isListingFieldRequired,
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { sellerDefaultListingFieldsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import {
  listingFieldTextsOf,
  noneChosenFieldNamesOf,
} from '#screens/catalogue/product/listingFieldValues.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { ReadValue, SavedField } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';

/** What the fields of one marketplace hold, whether it is saved or not. */
export type EnteredListingFields = {
  readonly enteredTexts: Readonly<Record<string, string>>;
  readonly noneChosenFieldNames: readonly string[];
};

/** One listing field, with the place that keeps what is typed into it until it is saved. */
export type ListingFieldEntry = {
  readonly fieldInput: ListingFieldInput;
  readonly place: SavingPlace;
  readonly field: SavedField<string>;
  readonly read: ReadValue<string>;
};

/** Takes the place of a text in a field that the seller set to none. Nobody can type it. */
export const NONE_CHOSEN_ENTRY = '\u0000NONE';

export function listingFieldEntriesOf({
  platformCode,
  listingSetting,
  readingNumber,
  account,
}: {
  readonly platformCode: string;
  readonly listingSetting: Pick<
    ListingSetting,
    'listingSettingId' | 'listingFields' | 'listingFieldsToSend'
  >;
  readonly readingNumber: number;
  readonly account: SavingAccount;
}): readonly ListingFieldEntry[] {
  const { listingSettingId, listingFields } = listingSetting;
  const places = productSavingPlacesOf(account).listingSettingOf(listingSettingId);
  const savedTexts = listingFieldTextsOf(platformCode, listingFields);
  const noneChosenNames = noneChosenFieldNamesOf(platformCode, listingFields);
  const entries = (LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? []).map((fieldInput) => {
    const { fieldName } = fieldInput;
    const place = places.listingField(fieldName);
    const value = noneChosenNames.includes(fieldName)
      ? NONE_CHOSEN_ENTRY
      : (savedTexts[fieldName] ?? '');
    return {
      fieldInput,
      place,
      field: account.fieldOf<string>(place.fieldId),
      read: { value, readingNumber },
    };
  });
  const appliedTexts = appliedTextsOf(
    platformCode,
    listingSetting,
    enteredListingFieldsOf(entries),
  );
  return entries.map((entry) => {
    const { fieldInput } = entry;
    const isRequired = isListingFieldRequired(fieldInput, appliedTexts);
    return isRequired === fieldInput.isRequired
      ? entry
      : { ...entry, fieldInput: { ...fieldInput, isRequired } };
  });
}

export function enteredListingFieldsOf(
  entries: readonly ListingFieldEntry[],
): EnteredListingFields {
  const shown = entries.map(
    (entry) => [entry.fieldInput.fieldName, shownEntryTextOf(entry)] as const,
  );
  return {
    enteredTexts: Object.fromEntries(
      shown.map(([fieldName, text]) => [fieldName, text === NONE_CHOSEN_ENTRY ? '' : text]),
    ),
    noneChosenFieldNames: shown.flatMap(([fieldName, text]) =>
      text === NONE_CHOSEN_ENTRY ? [fieldName] : [],
    ),
  };
}

/** What the other fields go by: one that is empty follows the seller's default. */
export function appliedTextsOf(
  platformCode: string,
  listingSetting: Pick<ListingSetting, 'listingFieldsToSend'>,
  { enteredTexts, noneChosenFieldNames }: EnteredListingFields,
): Readonly<Record<string, string>> {
  const defaults = listingFieldTextsOf(platformCode, sellerDefaultListingFieldsOf(listingSetting));
  return Object.fromEntries(
    Object.entries(enteredTexts).map(([fieldName, text]) => [
      fieldName,
      text || noneChosenFieldNames.includes(fieldName) ? text : (defaults[fieldName] ?? ''),
    ]),
  );
}

export function shownEntryTextOf({ field, read }: ListingFieldEntry): string {
  return field.typedText() ?? field.valueOver(read);
}
