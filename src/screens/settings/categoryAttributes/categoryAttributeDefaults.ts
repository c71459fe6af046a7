import type { SearchableChoice } from '#screens/catalogue/choices/searchableChoices.ts';
import type { SellerPlatformPreference } from '#screens/catalogue/settings/sellerSettings.ts';
import { hasNoFields } from '#screens/catalogue/settingValues/settingRecords.ts';
import { type BodyObject, isBodyObject } from '#shared/serverClient/serverBodyReading.ts';
import {
  type CategoryAttributeChoices,
  CategoryAttributeValueForm,
  type WrittenCategoryAttribute,
} from './categoryAttributeChoices.ts';

/** Holds the chosen values by attribute. It is left out while nothing is chosen. */
export const CATEGORY_ATTRIBUTES_LISTING_FIELD_NAME = 'category_attributes';

export const CATEGORY_ATTRIBUTE_DEFAULT_NOT_SET_TEXT = '未設定';

export type CategoryAttributeDefault = CategoryAttributeChoices & {
  /** At most one for a single choice. */
  readonly chosenValueIds: readonly string[];
};

type ListingFields = SellerPlatformPreference['defaultListingFields'];

/** What is stored, though the master doesn't have it. Null for all of it, when it is no record. */
type ValueNotInMaster = { readonly attributeId: string | null; readonly storedValue: unknown };

export function describeCategoryAttributeDefaults(
  attributeChoices: readonly CategoryAttributeChoices[],
  defaultListingFields: ListingFields,
): {
  readonly attributeDefaults: readonly CategoryAttributeDefault[];
  readonly valuesNotInMaster: readonly ValueNotInMaster[];
} {
  const stored = defaultListingFields[CATEGORY_ATTRIBUTES_LISTING_FIELD_NAME];
  const storedValues = storedValuesOf(defaultListingFields);
  const written = attributeChoices.flatMap(({ writtenAttributes }) => writtenAttributes);
  const knownIds = new Set(written.map(({ attributeId }) => attributeId));
  return {
    attributeDefaults: attributeChoices.map((choices) => {
      const chosenValueIds = new Set(
        choices.writtenAttributes.flatMap((attribute) =>
          storedElementsOf(storedValues, attribute).flatMap(({ valueId }) => valueId ?? []),
        ),
      );
      return {
        ...choices,
        chosenValueIds: [...chosenValueIds].slice(0, choices.isMultiple ? undefined : 1),
      };
    }),
    valuesNotInMaster: [
      ...(stored === undefined || isBodyObject(stored)
        ? []
        : [{ attributeId: null, storedValue: stored }]),
      ...written.flatMap((attribute) =>
        storedElementsOf(storedValues, attribute)
          .filter(({ valueId }) => valueId === null)
          .map(({ element }) => ({ attributeId: attribute.attributeId, storedValue: element })),
      ),
      ...Object.entries(storedValues)
        .filter(([attributeId]) => !knownIds.has(attributeId))
        .map(([attributeId, storedValue]) => ({ attributeId, storedValue })),
    ],
  };
}

/** Null when nothing changes. Without chosen values the attribute has no default. */
export function sellerPlatformPreferenceEditOfCategoryAttribute(
  defaultListingFields: ListingFields,
  {
    attributeDefault: { valueForm, writtenAttributes },
    chosenValueIds,
  }: {
    readonly attributeDefault: CategoryAttributeChoices;
    readonly chosenValueIds: readonly string[];
  },
): Pick<SellerPlatformPreference, 'defaultListingFields'> | null {
  const storedValues = storedValuesOf(defaultListingFields);
  const writtenValues = new Map(
    writtenAttributes.map((attribute) => [
      attribute.attributeId,
      writtenValueOf(attribute, valueForm, chosenValueIds),
    ]),
  );
  const isUnchanged = [...writtenValues].every(
    ([attributeId, value]) =>
      JSON.stringify(value) === JSON.stringify(storedValues[attributeId] ?? null),
  );
  if (isUnchanged) return null;
  const values = Object.fromEntries([
    ...Object.entries(storedValues).filter(([attributeId]) => !writtenValues.has(attributeId)),
    ...[...writtenValues].filter(([, value]) => value !== null),
  ]);
  const { [CATEGORY_ATTRIBUTES_LISTING_FIELD_NAME]: _, ...otherFields } = defaultListingFields;
  return {
    defaultListingFields: hasNoFields(values)
      ? otherFields
      : { ...otherFields, [CATEGORY_ATTRIBUTES_LISTING_FIELD_NAME]: values },
  };
}

/** For the picker of a single choice. */
export function describeSingleValueDefaultChoosing({
  chosenValueIds: [chosenValueId],
  valueChoices,
}: CategoryAttributeDefault): {
  readonly choices: readonly SearchableChoice[];
  /** Empty when there is no default. */
  readonly chosenValue: string;
  readonly chosenText: string | null;
} {
  const chosenChoice = valueChoices.find(({ valueId }) => valueId === chosenValueId);
  return {
    choices: [
      { valueId: '', label: CATEGORY_ATTRIBUTE_DEFAULT_NOT_SET_TEXT, choiceGroupLabel: null },
      ...valueChoices,
    ].map(({ valueId, label, choiceGroupLabel }) => ({
      choiceValue: valueId,
      label,
      supplementText: null,
      groupLabel: choiceGroupLabel,
    })),
    chosenValue: chosenChoice?.valueId ?? '',
    chosenText: chosenChoice?.label ?? null,
  };
}

export function chosenValueIdsOfDefaultChoice(pickedValue: string): readonly string[] {
  return pickedValue === '' ? [] : [pickedValue];
}

function storedValuesOf(defaultListingFields: ListingFields): BodyObject {
  const stored = defaultListingFields[CATEGORY_ATTRIBUTES_LISTING_FIELD_NAME];
  return isBodyObject(stored) ? stored : {};
}

/** What is stored for one attribute, each with the value that it stands for, if the master has it. */
function storedElementsOf(
  storedValues: BodyObject,
  { attributeId, valueIdOfChoice }: WrittenCategoryAttribute,
): readonly { readonly element: unknown; readonly valueId: string | null }[] {
  const valueIdByWrittenId = new Map(
    [...valueIdOfChoice].map(([valueId, writtenId]) => [writtenId, valueId]),
  );
  return [storedValues[attributeId] ?? []].flat().map((element) => ({
    element,
    valueId:
      typeof element === 'string' || typeof element === 'number'
        ? (valueIdByWrittenId.get(String(element)) ?? null)
        : null,
  }));
}

/** Null for nothing. */
function writtenValueOf(
  { isMultiple, valueIdOfChoice }: WrittenCategoryAttribute,
  valueForm: CategoryAttributeValueForm,
  chosenValueIds: readonly string[],
): readonly string[] | readonly number[] | string | null {
  const writtenIds = chosenValueIds
    .flatMap((valueId) => valueIdOfChoice.get(valueId) ?? [])
    .slice(0, isMultiple ? undefined : 1);
  const [firstId] = writtenIds;
  if (firstId === undefined) return null;
  switch (valueForm) {
    case CategoryAttributeValueForm.VALUE_NUMBER_LIST:
      return writtenIds.map(Number);
    case CategoryAttributeValueForm.VALUE_TEXT:
      return firstId;
    case CategoryAttributeValueForm.VALUE_TEXT_LIST:
      return writtenIds;
  }
}
