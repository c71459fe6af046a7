import {
  isNoneChosenMark,
  type ListingFieldValues,
} from '#screens/catalogue/product/listingFieldValues.ts';
import { CategoryAttributeListingFieldForm } from '#screens/catalogue/product/productAnswerEnums.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

/** What is chosen for one detail of a category. */
export type CategoryAttributeChoosing = {
  readonly attributeId: string;
  readonly chosenChoiceIds: readonly string[];
};

/** The listing field that holds all chosen details. */
export const CATEGORY_ATTRIBUTES_FIELD_NAMES: Readonly<
  Record<CategoryAttributeListingFieldForm, string>
> = {
  ATTRIBUTE_SELECTIONS: 'attributes',
  SPEC_SELECTIONS: 'specs',
  ATTRIBUTE_CHOICE_MAP: 'attributes',
};

/** By attribute. What doesn't have the form is passed over. */
export function chosenChoiceIdsByAttributeOf(
  form: CategoryAttributeListingFieldForm,
  listingFields: ListingFieldValues,
): ReadonlyMap<string, readonly string[]> {
  const stored = listingFields[CATEGORY_ATTRIBUTES_FIELD_NAMES[form]];
  if (form === CategoryAttributeListingFieldForm.ATTRIBUTE_CHOICE_MAP) {
    const choices = isBodyObject(stored) ? Object.entries(stored) : [];
    return new Map(
      choices.flatMap(([attributeId, chosen]) => {
        if (typeof chosen === 'string') return [[attributeId, [chosen]]];
        if (!Array.isArray(chosen)) return [];
        return [[attributeId, chosen.filter((id) => typeof id === 'string')]];
      }),
    );
  }
  const selections: readonly unknown[] = Array.isArray(stored) ? stored : [];
  const { idsName } = SELECTION_LOOKS[form];
  return new Map(
    selections.flatMap((selection) => {
      const attributeId = attributeIdOf(selection);
      const ids = isBodyObject(selection) && selection[idsName];
      return attributeId === null || !Array.isArray(ids)
        ? []
        : [[attributeId, ids.filter(isId).map(String)]];
    }),
  );
}

/** The whole field anew: one detail changes, and the others stay as they are stored. */
export function listingFieldValuesOfChoosing(
  form: CategoryAttributeListingFieldForm,
  listingFields: ListingFieldValues,
  { attributeId, chosenChoiceIds }: CategoryAttributeChoosing,
): ListingFieldValues {
  const fieldName = CATEGORY_ATTRIBUTES_FIELD_NAMES[form];
  const stored = listingFields[fieldName];
  if (form === CategoryAttributeListingFieldForm.ATTRIBUTE_CHOICE_MAP) {
    const { [attributeId]: _, ...others } =
      isBodyObject(stored) && !isNoneChosenMark(stored) ? stored : {};
    const [firstId, ...furtherIds] = chosenChoiceIds;
    const choices =
      firstId === undefined
        ? others
        : { ...others, [attributeId]: furtherIds.length === 0 ? firstId : chosenChoiceIds };
    return { [fieldName]: Object.keys(choices).length === 0 ? null : choices };
  }
  const { idsName, idOf } = SELECTION_LOOKS[form];
  const selections: readonly unknown[] = Array.isArray(stored) ? stored : [];
  const isOther = (selection: unknown) => attributeIdOf(selection) !== attributeId;
  const place = selections.findIndex((selection) => !isOther(selection));
  const newSelections = [
    ...selections.slice(0, place === -1 ? undefined : place),
    ...(chosenChoiceIds.length > 0
      ? [{ id: idOf(attributeId), [idsName]: chosenChoiceIds.map((id) => idOf(id)) }]
      : []),
    ...(place === -1 ? [] : selections.slice(place).filter(isOther)),
  ];
  return { [fieldName]: newSelections.length === 0 ? null : newSelections };
}

export function listingFieldsWithChoosings(
  form: CategoryAttributeListingFieldForm,
  listingFields: ListingFieldValues,
  choosings: readonly CategoryAttributeChoosing[],
): ListingFieldValues {
  const chosenFields = choosings.reduce(
    (fields, choosing) => listingFieldValuesOfChoosing(form, fields, choosing),
    listingFields,
  );
  return { ...listingFields, ...chosenFields };
}

/** Of several for one detail, the last one counts. */
export function areChoosingsApplied(
  form: CategoryAttributeListingFieldForm,
  listingFields: ListingFieldValues,
  choosings: readonly CategoryAttributeChoosing[],
): boolean {
  const chosenIds = chosenChoiceIdsByAttributeOf(form, listingFields);
  const wantedIds = new Map(choosings.map((one) => [one.attributeId, one.chosenChoiceIds]));
  return [...wantedIds].every(([id, wanted]) => wanted.join() === (chosenIds.get(id) ?? []).join());
}

/** How the marketplace writes the ids, and where the chosen ones stand. */
const SELECTION_LOOKS = {
  ATTRIBUTE_SELECTIONS: { idsName: 'values', idOf: String },
  SPEC_SELECTIONS: { idsName: 'specRefs', idOf: Number },
} as const;

function attributeIdOf(selection: unknown): string | null {
  return isBodyObject(selection) && isId(selection.id) ? String(selection.id) : null;
}

function isId(value: unknown): value is string | number {
  return typeof value === 'string' || typeof value === 'number';
}
