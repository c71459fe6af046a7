import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import { MercariAdapterErrorNumber } from '#executor/platforms/mercari/errors/mercariAdapterErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

/** What Mercari's forms say for "none". */
export const NONE_CHOSEN_ON_MERCARI = '0';

/** Throws for a value that the table lacks, so that Mercari never gets a guess. */
export function mercariCodeToSendOf(
  codes: ReadonlyMap<string, string>,
  contentItemName: string,
  contentValue: string,
): string {
  const code = codes.get(contentValue);
  if (code !== undefined) return code;
  throw new CallerMistakeError(MercariAdapterErrorNumber.CONTENT_VALUE_NOT_IN_CODE_TABLE, {
    contentItemName,
    contentValue,
  });
}

/** Throws when the listing field was not of the form that the reader knows. */
export function wellFormedListingField<Value>(
  fieldName: string,
  fieldValue: unknown,
  read: Value | null,
): Value {
  if (read !== null) return read;
  throw new CallerMistakeError(MercariAdapterErrorNumber.LISTING_FIELDS_TO_EDIT_MALFORMED, {
    fieldName,
    fieldValue: JSON.stringify(fieldValue) ?? '値が無い',
  });
}

/** Fields with null are left out. */
export function formFieldsOf(
  fields: readonly (readonly [fieldName: string, fieldText: string | number | null])[],
): readonly FormField[] {
  return fields.flatMap(([fieldName, fieldText]) =>
    fieldText === null ? [] : [{ fieldName, fieldText: String(fieldText) }],
  );
}

export function photoFormFieldsOf(photoPaths: readonly string[]): readonly FormField[] {
  return formFieldsOf(photoPaths.map((path, index) => [`photo_${index + 1}`, path]));
}
