import type { ListingFields } from '../shared/listingTaskRecords.ts';

export enum ListingFieldChoiceKind {
  NOT_CHOSEN = 'NOT_CHOSEN',
  /** The seller chose that the field has no value. */
  NONE_CHOSEN = 'NONE_CHOSEN',
  VALUE_CHOSEN = 'VALUE_CHOSEN',
}

export type ListingFieldChoice =
  | {
      readonly kind: Exclude<ListingFieldChoiceKind, ListingFieldChoiceKind.VALUE_CHOSEN>;
    }
  | { readonly kind: ListingFieldChoiceKind.VALUE_CHOSEN; readonly chosenValue: unknown };

export function listingFieldChoiceOf(
  listingFields: ListingFields,
  fieldName: string,
): ListingFieldChoice {
  if (!Object.hasOwn(listingFields, fieldName)) return { kind: ListingFieldChoiceKind.NOT_CHOSEN };
  const chosenValue = listingFields[fieldName];
  return isNone(chosenValue)
    ? { kind: ListingFieldChoiceKind.NONE_CHOSEN }
    : { kind: ListingFieldChoiceKind.VALUE_CHOSEN, chosenValue };
}

/** Undefined when the field is not sent. */
export function listingFieldValueToSend<NoneValue, SentValue>(
  listingFields: ListingFields,
  fieldName: string,
  {
    noneValue,
    readChosenValue,
  }: {
    readonly noneValue: NoneValue;
    /** May refuse a value of the wrong form. */
    readonly readChosenValue: (chosenValue: unknown) => SentValue;
  },
): NoneValue | SentValue | undefined {
  const choice = listingFieldChoiceOf(listingFields, fieldName);
  switch (choice.kind) {
    case ListingFieldChoiceKind.NOT_CHOSEN:
      return undefined;
    case ListingFieldChoiceKind.NONE_CHOSEN:
      return noneValue;
    case ListingFieldChoiceKind.VALUE_CHOSEN:
      return readChosenValue(choice.chosenValue);
  }
}

export function listingFieldsWithoutNoneChosen(listingFields: ListingFields): ListingFields {
  return Object.fromEntries(Object.entries(listingFields).filter(([, value]) => !isNone(value)));
}

/** An attribute of the old category must not survive a new one. */
export function categoryAttributeValueToSend<Value, NoneValue>({
  isCategoryChanged,
  noneValue,
  valueToSend,
}: {
  readonly valueToSend: Value | undefined;
  readonly noneValue: NoneValue;
  readonly isCategoryChanged: boolean;
}): Value | NoneValue | undefined {
  return valueToSend === undefined && isCategoryChanged ? noneValue : valueToSend;
}

/** Takes what the marketplaces write in several ways, such as an empty selection, as one. */
export function isSameListingFieldValue(one: unknown, other: unknown): boolean {
  if (isNone(one) || isNone(other)) return isNone(one) && isNone(other);
  return isEqual(normalized(one), normalized(other));
}

type Fields = Readonly<Record<string, unknown>>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isNone = (value: unknown): boolean =>
  value === null || (isFields(value) && value.kind === 'NONE');

function isEmptySelection(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isEmptySelection);
  if (!isFields(value)) return false;
  const lists = Object.values(value).filter((one) => Array.isArray(one));
  return lists.length > 0 && lists.every(isEmptySelection);
}

function normalized(value: unknown): unknown {
  if (Array.isArray(value)) {
    const elements = value.filter((element) => !isEmptySelection(element)).map(normalized);
    return elements.length === 1 ? elements[0] : elements;
  }
  if (!isFields(value)) return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, field]) => !isEmptySelection(field))
      .map(([name, field]) => [name, normalized(field)]),
  );
}

function isEqual(one: unknown, other: unknown): boolean {
  if (Array.isArray(one) && Array.isArray(other)) {
    const unpaired = [...other];
    return (
      one.length === other.length &&
      one.every((element) => {
        const index = unpaired.findIndex((candidate) => isEqual(element, candidate));
        if (index >= 0) unpaired.splice(index, 1);
        return index >= 0;
      })
    );
  }
  if (isFields(one) && isFields(other)) {
    const names = Object.keys(one);
    return (
      names.length === Object.keys(other).length &&
      names.every((name) => Object.hasOwn(other, name) && isEqual(one[name], other[name]))
    );
  }
  return one === other;
}
