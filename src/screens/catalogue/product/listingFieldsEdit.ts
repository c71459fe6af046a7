import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { ListingScreenErrorNumber } from '../errors/productScreenErrorNumbers.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
  ListingFieldInputKind,
} from '../listingFieldChoices/listingFieldInputs.ts';
import {
  identifierOfListingFieldValue,
  isNoneChosenMark,
  type ListingFieldValues,
  listingFieldValueOfIdentifier,
  NONE_CHOSEN_MARK,
} from './listingFieldValues.ts';

/** What a form sends, by field name; or why it can't be sent. */
export type ListingFieldsEdit =
  | { readonly isReady: true; readonly fieldValues: ListingFieldValues }
  | { readonly isReady: false; readonly problems: readonly ListingFieldProblem[] };

export type ListingFieldProblem = {
  readonly fieldName: string;
  readonly errorDescription: ErrorNumberEntry;
  readonly messageValues: { readonly fieldName: string; readonly enteredText: string };
};

export type ChosenListingField = {
  readonly fieldName: string;
  readonly enteredText: string;
  /** The seller set the field to none. */
  readonly isNoneChosen: boolean;
};

/** Holds what differs from the saved values. */
export function buildListingFieldsEdit(
  platformCode: string,
  savedFieldValues: ListingFieldValues,
  enteredTexts: Readonly<Record<string, string>>,
  noneChosenFieldNames: readonly string[],
): ListingFieldsEdit {
  const inputs = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
  const edit = buildChosenFieldsEdit(
    platformCode,
    inputs.map(({ fieldName }) => ({
      fieldName,
      enteredText: enteredTexts[fieldName] ?? '',
      isNoneChosen: noneChosenFieldNames.includes(fieldName),
    })),
  );
  if (!edit.isReady) return edit;
  const changedInputs = inputs.filter(
    (input) => !isSaved(input, edit.fieldValues[input.fieldName], savedFieldValues),
  );
  return {
    isReady: true,
    fieldValues: Object.fromEntries(
      changedInputs.map(({ fieldName }) => [fieldName, edit.fieldValues[fieldName]]),
    ),
  };
}

/** Holds every field that it is given: whoever chose them knows that they have changed. */
export function buildChosenFieldsEdit(
  platformCode: string,
  chosenFields: readonly ChosenListingField[],
): ListingFieldsEdit {
  const fieldValues: Record<string, unknown> = {};
  const problems: ListingFieldProblem[] = [];
  for (const input of LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? []) {
    const { fieldName } = input;
    const chosen = chosenFields.find((one) => one.fieldName === fieldName);
    if (!chosen) continue;
    const entered = chosen.isNoneChosen
      ? { value: NONE_CHOSEN_MARK }
      : enteredValueOf(input, chosen.enteredText.trim());
    if ('value' in entered) {
      fieldValues[fieldName] = entered.value;
    } else {
      const { enteredText } = chosen;
      problems.push({ fieldName, ...entered, messageValues: { fieldName, enteredText } });
    }
  }
  return problems.length > 0 ? { isReady: false, problems } : { isReady: true, fieldValues };
}

type EnteredValue = { readonly value: unknown } | Pick<ListingFieldProblem, 'errorDescription'>;

function enteredValueOf(
  { inputKind, identifiedValueShape }: ListingFieldInput,
  text: string,
): EnteredValue {
  if (text === '') return { value: null };
  if (identifiedValueShape) {
    return { value: listingFieldValueOfIdentifier(identifiedValueShape, text) };
  }
  switch (inputKind) {
    case ListingFieldInputKind.INTEGER: {
      const digits = text.replace(/[０-９]/g, (digit) => digit.normalize('NFKC'));
      const value = /^[0-9]+$/.test(digits) ? Number(digits) : Number.NaN;
      // Beyond the safe integers another number would be sent than was typed.
      return Number.isSafeInteger(value)
        ? { value }
        : { errorDescription: ListingScreenErrorNumber.LISTING_FIELD_NOT_INTEGER };
    }
    case ListingFieldInputKind.DATE:
      return /^[0-9]{4}-[0-9]{2}-[0-9]{2}$/.test(text)
        ? { value: text }
        : { errorDescription: ListingScreenErrorNumber.LISTING_FIELD_NOT_DATE };
    case ListingFieldInputKind.TEXT:
    case ListingFieldInputKind.IDENTIFIED:
      return { value: text };
  }
}

function isSaved(
  { fieldName, identifiedValueShape: shape }: ListingFieldInput,
  value: unknown,
  savedFieldValues: ListingFieldValues,
): boolean {
  const saved = savedFieldValues[fieldName];
  if (isNoneChosenMark(value) || isNoneChosenMark(saved)) {
    return isNoneChosenMark(value) && isNoneChosenMark(saved);
  }
  if (shape) {
    return (
      identifierOfListingFieldValue(shape, value) === identifierOfListingFieldValue(shape, saved)
    );
  }
  if (value === null) return saved === undefined || saved === null || saved === '';
  return saved === value || (typeof saved === 'number' && String(saved) === value);
}
