import { CATEGORY_FIELD_NAME } from '#screens/catalogue/categories/categoryPaths.ts';
import type { ShownChoicePickerValue } from '#screens/catalogue/choices/choicePickerPolicy.ts';
import {
  type SearchableChoice,
  unlistedChoiceTextOf,
} from '#screens/catalogue/choices/searchableChoices.ts';
import {
  SettingValueOrigin,
  SettingValueTextPartTone,
  settingValuePartsOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import {
  CategoryAttributeListingFieldForm,
  CategoryAttributeSource,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type {
  CategoryAttributeField,
  FieldsOfCategory,
} from '#screens/server/listingFields/categoryAttributeServers.ts';
import { chosenChoiceIdsByAttributeOf } from './categoryAttributeValues.ts';

export enum CategoryAttributeFieldsReadingKind {
  READING = 'READING',
  READ = 'READ',
  UNREADABLE = 'UNREADABLE',
}

/** The reading of the details that a marketplace asks for in a category. */
export type CategoryAttributeFieldsReading =
  | { readonly kind: CategoryAttributeFieldsReadingKind.READING }
  | {
      readonly kind: CategoryAttributeFieldsReadingKind.READ;
      readonly categoryId: string;
      readonly fieldsOfCategory: FieldsOfCategory;
    }
  | {
      readonly kind: CategoryAttributeFieldsReadingKind.UNREADABLE;
      readonly categoryId: string;
      readonly notice: CustomerNotice;
    };

export enum CategoryAttributeSectionKind {
  HIDDEN = 'HIDDEN',
  UNREADABLE = 'UNREADABLE',
  SHOWN = 'SHOWN',
}

export type CategoryAttributeSection =
  | { readonly kind: CategoryAttributeSectionKind.HIDDEN }
  | { readonly kind: CategoryAttributeSectionKind.UNREADABLE; readonly notice: CustomerNotice }
  | {
      readonly kind: CategoryAttributeSectionKind.SHOWN;
      readonly listingFieldForm: CategoryAttributeListingFieldForm;
      readonly heading: string;
      /** Something that the marketplace requires is missing. */
      readonly isOpenedAtFirst: boolean;
      readonly foldSummaryText: string;
      readonly lines: readonly CategoryAttributeLine[];
    };

export type CategoryAttributeLine = {
  readonly attributeId: string;
  /** With its unit. */
  readonly attributeName: string;
  readonly isMultipleChoice: boolean;
  readonly isRequiredMarkShown: boolean;
  readonly shownValue: ShownChoicePickerValue;
  readonly chosenChoiceIds: readonly string[];
  readonly chosenChoiceNames: readonly string[];
  readonly choices: readonly SearchableChoice[];
};

export const CATEGORY_ATTRIBUTE_NOT_SET_TEXT = '未設定';
export const CATEGORY_ATTRIBUTE_SAVING_TEXT = '保存しています…';
export const CATEGORY_ATTRIBUTE_SAVED_TEXT = '保存しました';
export const CHECKS_DECIDING_TEXT = '決定';

export function categoryIdOfListingFields(listingFields: ListingFieldValues): string | null {
  const value = listingFields[CATEGORY_FIELD_NAME];
  return typeof value === 'string' || typeof value === 'number'
    ? String(value).trim() || null
    : null;
}

export function categoryAttributeSectionOf({
  categoryId,
  fieldsReading,
  readListingFields,
  listingFields,
  categoryAttributesToSend,
}: {
  readonly categoryId: string | null;
  readonly fieldsReading: CategoryAttributeFieldsReading;
  /** The listing's own values as they were read. */
  readonly readListingFields: ListingFieldValues;
  /** `readListingFields` with what the seller has chosen since. */
  readonly listingFields: ListingFieldValues;
  /** What a listing would send with the fields as they were read. Missing when the server doesn't tell. */
  readonly categoryAttributesToSend: ListingSetting['categoryAttributesToSend'];
}): CategoryAttributeSection {
  if (
    fieldsReading.kind === CategoryAttributeFieldsReadingKind.READING ||
    fieldsReading.categoryId !== categoryId
  ) {
    return { kind: CategoryAttributeSectionKind.HIDDEN };
  }
  if (fieldsReading.kind === CategoryAttributeFieldsReadingKind.UNREADABLE) {
    return { kind: CategoryAttributeSectionKind.UNREADABLE, notice: fieldsReading.notice };
  }
  const { listingFieldForm, categoryAttributeFields } = fieldsReading.fieldsOfCategory;
  if (listingFieldForm === null || categoryAttributeFields.length === 0) {
    return { kind: CategoryAttributeSectionKind.HIDDEN };
  }

  const readIds = chosenChoiceIdsByAttributeOf(listingFieldForm, readListingFields);
  const ids = chosenChoiceIdsByAttributeOf(listingFieldForm, listingFields);
  const lines = categoryAttributeFields.map((field) => {
    const { attributeId } = field;
    const chosenIds = ids.get(attributeId) ?? [];
    const isChosenSince = String(chosenIds) !== String(readIds.get(attributeId) ?? []);
    if (isChosenSince || !categoryAttributesToSend) {
      return lineOf(field, chosenIds, SettingValueOrigin.CHOSEN_HERE);
    }
    const toSend = categoryAttributesToSend.find((one) => one.attributeId === attributeId);
    return toSend
      ? lineOf(field, toSend.choiceIds, ORIGIN_BY_SOURCE[toSend.source])
      : lineOf(field, [], SettingValueOrigin.CHOSEN_HERE);
  });
  const chosenNames = lines.flatMap((line) => line.chosenChoiceNames);
  return {
    kind: CategoryAttributeSectionKind.SHOWN,
    listingFieldForm,
    heading: HEADING_BY_FORM[listingFieldForm],
    isOpenedAtFirst: lines.some((line) => line.isRequiredMarkShown),
    foldSummaryText:
      chosenNames.join('・') || `${lines.length} 項目・${CATEGORY_ATTRIBUTE_NOT_SET_TEXT}`,
    lines,
  };
}

export function savingStatusTextOf(isSending: boolean, isSavedMarkShown: boolean): string | null {
  if (isSending) return CATEGORY_ATTRIBUTE_SAVING_TEXT;
  return isSavedMarkShown ? CATEGORY_ATTRIBUTE_SAVED_TEXT : null;
}

/** Whether the details are unfolded, and who did it. */
export type FoldOpening = { readonly isOpen: boolean; readonly isToggledByUser: boolean };

export const FIRST_FOLD_OPENING: FoldOpening = { isOpen: false, isToggledByUser: false };

/** Unfolds by itself what needs the seller, but never against the seller's own press. */
export function foldOpeningOnShowing(opening: FoldOpening, isOpenedAtFirst: boolean): FoldOpening {
  return opening.isToggledByUser || opening.isOpen || !isOpenedAtFirst
    ? opening
    : { isOpen: true, isToggledByUser: false };
}

export function foldOpeningAfterPressing({ isOpen }: FoldOpening): FoldOpening {
  return { isOpen: !isOpen, isToggledByUser: true };
}

const HEADING_BY_FORM: Readonly<Record<CategoryAttributeListingFieldForm, string>> = {
  [CategoryAttributeListingFieldForm.ATTRIBUTE_SELECTIONS]: '商品の詳細',
  [CategoryAttributeListingFieldForm.SPEC_SELECTIONS]: 'スペック',
  [CategoryAttributeListingFieldForm.ATTRIBUTE_CHOICE_MAP]: '商品の詳細',
};

const ORIGIN_BY_SOURCE: Readonly<Record<CategoryAttributeSource, SettingValueOrigin>> = {
  [CategoryAttributeSource.INDIVIDUAL]: SettingValueOrigin.CHOSEN_HERE,
  [CategoryAttributeSource.SELLER_DEFAULT]: SettingValueOrigin.SELLER_DEFAULTS,
  [CategoryAttributeSource.CATEGORY_STANDARD]: SettingValueOrigin.CATEGORY_STANDARD,
};

function lineOf(
  field: CategoryAttributeField,
  chosenChoiceIds: readonly string[],
  origin: SettingValueOrigin,
): CategoryAttributeLine {
  const { attributeId, isMultipleChoice, isRequired } = field;
  const choices = field.choices.map(({ choiceId, choiceName }) => choiceOf(choiceId, choiceName));
  const listedNameOf = (id: string) => choices.find((choice) => choice.choiceValue === id)?.label;
  const chosenChoiceNames = chosenChoiceIds.map(
    (id) => listedNameOf(id) ?? unlistedChoiceTextOf(field.attributeName, id),
  );
  const isUnset = chosenChoiceIds.length === 0;
  return {
    attributeId,
    attributeName: nameWithUnitOf(field),
    isMultipleChoice,
    isRequiredMarkShown: isRequired && isUnset,
    shownValue: isUnset
      ? unsetValueOf(isRequired)
      : {
          parts: settingValuePartsOf({ valueText: chosenChoiceNames.join('・'), origin }),
          isInChoices: chosenChoiceIds.every((id) => listedNameOf(id) !== undefined),
          isUnset: false,
        },
    chosenChoiceIds,
    chosenChoiceNames,
    choices: isMultipleChoice
      ? choices
      : [choiceOf('', CATEGORY_ATTRIBUTE_NOT_SET_TEXT), ...choices],
  };
}

function unsetValueOf(isRequired: boolean): ShownChoicePickerValue {
  const tone = isRequired ? SettingValueTextPartTone.ATTENTION : SettingValueTextPartTone.PLAIN;
  return {
    parts: [{ text: CATEGORY_ATTRIBUTE_NOT_SET_TEXT, tone }],
    isInChoices: true,
    isUnset: !isRequired,
  };
}

function nameWithUnitOf({ attributeName, attributeUnit }: CategoryAttributeField): string {
  const unitText = attributeUnit === null ? '' : `（${attributeUnit}）`;
  return attributeName.endsWith(unitText) ? attributeName : `${attributeName}${unitText}`;
}

function choiceOf(choiceValue: string, label: string): SearchableChoice {
  return { choiceValue, label, supplementText: null, groupLabel: null };
}
