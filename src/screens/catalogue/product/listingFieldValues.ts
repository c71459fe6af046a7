import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';
import {
  type IdentifiedValueShape,
  isListingFieldRequired,
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
  ListingFieldInputKind,
} from '../listingFieldChoices/listingFieldInputs.ts';

/** By the marketplace's field names: a text, a number, an identified value, the mark below, or null. */
export type ListingFieldValues = Readonly<Record<string, unknown>>;

/** The seller chose that the field has none; an empty field follows the seller's default. */
export const NONE_CHOSEN_MARK = { kind: 'NONE' } as const;

/** Stands before the names of required fields without a value, and in place of a value. */
export const MISSING_FIELD_TEXT = '未設定';

export function isNoneChosenMark(value: unknown): boolean {
  return isBodyObject(value) && value.kind === NONE_CHOSEN_MARK.kind;
}

export function identifierOfListingFieldValue(
  { identifierFieldName }: IdentifiedValueShape,
  value: unknown,
): string | null {
  const identifier = isBodyObject(value) ? value[identifierFieldName] : null;
  return textOf(identifier) || null;
}

export function listingFieldValueOfIdentifier(
  { identifierFieldName }: IdentifiedValueShape,
  identifier: string,
): Readonly<Record<string, string>> {
  return { [identifierFieldName]: identifier };
}

/** What a form shows in each field of the marketplace. */
export function listingFieldTextsOf(
  platformCode: string,
  fieldValues: ListingFieldValues,
): Readonly<Record<string, string>> {
  return Object.fromEntries(
    inputsOf(platformCode).map(({ fieldName, inputKind, identifiedValueShape }) => {
      const value = fieldValues[fieldName];
      return inputKind === ListingFieldInputKind.IDENTIFIED && identifiedValueShape
        ? [fieldName, identifierOfListingFieldValue(identifiedValueShape, value) ?? '']
        : [fieldName, textOf(value)];
    }),
  );
}

export function noneChosenFieldNamesOf(
  platformCode: string,
  fieldValues: ListingFieldValues,
): readonly string[] {
  return inputsOf(platformCode)
    .map((input) => input.fieldName)
    .filter((fieldName) => isNoneChosenMark(fieldValues[fieldName]));
}

/** Takes the seller's defaults too, where one counts as a value. */
export function listMissingRequiredFields(
  platformCode: string,
  fieldValues: ListingFieldValues,
): readonly ListingFieldInput[] {
  return inputsOf(platformCode).filter(
    (input) =>
      isListingFieldRequired(input, fieldValues) &&
      textOf(fieldValues[input.fieldName]).trim() === '',
  );
}

function inputsOf(platformCode: string): readonly ListingFieldInput[] {
  return LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
}

function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}
