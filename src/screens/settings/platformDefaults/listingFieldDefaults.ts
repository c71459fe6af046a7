import { noneChoiceTextOf } from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import {
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
  listingFieldCandidateSummaryOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { LISTING_FIELD_CANDIDATES_READING_TEXT } from '#screens/catalogue/listingFieldChoices/listingFieldChoiceWay.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import {
  type ListingFieldValues,
  listingFieldTextsOf,
  noneChosenFieldNamesOf,
} from '#screens/catalogue/product/listingFieldValues.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';

export const UNSET_DEFAULT_TEXT = '決めていません';
export const UNSET_DEFAULT_CHOICE_TEXT = '決めない';

/** The fields of a marketplace that can have a default, in the order of its forms. */
export function listingFieldDefaultInputsOf(platformCode: string): readonly ListingFieldInput[] {
  const names = DEFAULT_FIELD_NAMES_BY_PLATFORM.get(platformCode) ?? [];
  const inputs = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
  return inputs.filter(({ fieldName }) => names.includes(fieldName));
}

/** By field name; empty where nothing is decided. */
export function listingFieldDefaultTextsOf(
  platformCode: string,
  defaultListingFields: ListingFieldValues,
): Readonly<Record<string, string>> {
  const texts = listingFieldTextsOf(platformCode, defaultListingFields);
  return Object.fromEntries(
    listingFieldDefaultInputsOf(platformCode).map(({ fieldName }) => [
      fieldName,
      texts[fieldName] ?? '',
    ]),
  );
}

export function noneChosenDefaultFieldNamesOf(
  platformCode: string,
  defaultListingFields: ListingFieldValues,
): readonly string[] {
  const names = listingFieldDefaultInputsOf(platformCode).map(({ fieldName }) => fieldName);
  return noneChosenFieldNamesOf(platformCode, defaultListingFields).filter((name) =>
    names.includes(name),
  );
}

/** Null when the name of the value has to be searched for. */
export function listingFieldDefaultValueTextOf({
  candidates,
  enteredText,
  isNoneChosen,
  fieldLabel,
}: {
  readonly candidates: ListingFieldCandidates;
  readonly enteredText: string;
  readonly isNoneChosen: boolean;
  readonly fieldLabel: string;
}): string | null {
  if (isNoneChosen) return noneChoiceTextOf(fieldLabel);
  if (enteredText.trim() === '') return UNSET_DEFAULT_TEXT;
  if (candidates.kind === ListingFieldCandidateKind.SEARCHED_CHOICES) return null;
  if (candidates.kind === ListingFieldCandidateKind.GUIDE) return candidates.guideText;
  return (
    listingFieldCandidateSummaryOf(candidates, enteredText, fieldLabel) ??
    LISTING_FIELD_CANDIDATES_READING_TEXT
  );
}

/** Null while nobody knows who pays. */
export function effectiveShippingPayerOf(
  platformDefaultPayer: string,
  commonDefaultPayer: string,
): 'SELLER' | 'BUYER' | null {
  const payer =
    platformDefaultPayer === INHERIT_SETTING ? commonDefaultPayer : platformDefaultPayer;
  return payer === 'SELLER' || payer === 'BUYER' ? payer : null;
}

/** Whose shipping methods are offered. A default method that leaves no choice decides. */
export function shippingPayerForDefaultMethodChoicesOf(
  followingPayer: 'SELLER' | 'BUYER' | null | undefined,
  platformDefaultPayer: string,
  commonDefaultPayer: string,
): 'SELLER' | 'BUYER' | null {
  return followingPayer ?? effectiveShippingPayerOf(platformDefaultPayer, commonDefaultPayer);
}

const DEFAULT_FIELD_NAMES_BY_PLATFORM: ReadonlyMap<string, readonly string[]> = new Map([
  ['MERCARI', ['ship_method', 'ship_class', 'brand']],
  ['MERCARI_SHOPS', ['ship_method']],
  ['RAKUMA', ['delivery_method', 'request_required']],
  ['YAHOO_FURIMA', ['ship_vendor', 'brand']],
  [
    'YAHOO_AUCTION',
    [
      'ship_method',
      'ship_name',
      'ship_fee',
      'item_size',
      'item_weight',
      'period_days',
      'closing_time',
    ],
  ],
]);
