import type { CategoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import { chosenCategorySummaryOf } from '#screens/catalogue/categories/categoryTree.ts';
import {
  type SearchableChoice,
  SearchableChoicesStateKind,
  unlistedChoiceTextOf,
} from '#screens/catalogue/choices/searchableChoices.ts';
import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import {
  ListingFieldCandidateKind,
  type ListingFieldCandidates,
} from '#screens/catalogue/listingFieldChoices/listingFieldCandidates.ts';
import { LISTING_FIELD_CANDIDATES_READING_TEXT } from '#screens/catalogue/listingFieldChoices/listingFieldChoiceWay.ts';
import { isRequiredMarkShownOf } from '#screens/catalogue/listingFieldChoices/listingFieldEditingWay.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import {
  sellerDefaultFieldPartsOf,
  sellerDefaultFieldTextOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { MISSING_FIELD_TEXT } from '#screens/catalogue/product/listingFieldValues.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  detailedFieldInputsOf,
  MAIN_FIELD_NAME_GROUPS,
} from '../platforms/platformSettingSheetContents.ts';

export enum SheetLineValueTone {
  SET = 'set',
  PLAIN = 'plain',
  REQUIRED_EMPTY = 'required-empty',
}

/** One of the few fields that every marketplace needs, as it stands in the sheet. */
export type SheetFieldLine = {
  readonly fieldName: string;
  readonly label: string;
  readonly isRequiredMarkShown: boolean;
  readonly valueText: string;
  readonly valueTone: SheetLineValueTone;
  /** Of a value that comes from the seller's defaults. */
  readonly valueTextParts?: readonly SettingValueTextPart[];
};

/** What the window of a field shows. */
export enum SheetFieldChoosingKind {
  CATEGORY = 'CATEGORY',
  CHOICES = 'CHOICES',
  READING = 'READING',
  GUIDE = 'GUIDE',
  NOTICE = 'NOTICE',
}

export type SheetFieldChoosing =
  | {
      readonly kind: SheetFieldChoosingKind.CATEGORY;
      readonly categoryOptions: readonly CategoryOption[];
    }
  | {
      readonly kind: SheetFieldChoosingKind.CHOICES;
      readonly choices: readonly SearchableChoice[];
    }
  | { readonly kind: SheetFieldChoosingKind.READING }
  | { readonly kind: SheetFieldChoosingKind.GUIDE; readonly text: string }
  | {
      readonly kind: SheetFieldChoosingKind.NOTICE;
      /** Null when nobody can tell why there is nothing to choose. */
      readonly notice: CustomerNotice | null;
    };

export const SHEET_MISSING_VALUE_TEXT = MISSING_FIELD_TEXT;

export function mainFieldInputsOf(platformCode: string): readonly ListingFieldInput[] {
  const fieldInputs = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
  return MAIN_FIELD_NAME_GROUPS.flatMap((names) =>
    fieldInputs.filter(({ fieldName }) => names.includes(fieldName)),
  );
}

export function detailedFieldNamesOf(platformCode: string): readonly string[] {
  return detailedFieldInputsOf(platformCode).map(({ fieldName }) => fieldName);
}

export function sheetFieldLinesOf({
  platformCode,
  hiddenFieldNames,
  enteredTexts,
  valueNameByFieldName,
  sellerDefaultValueNameByFieldName,
}: {
  readonly platformCode: string;
  /** The marketplace doesn't use them in the chosen category. */
  readonly hiddenFieldNames: readonly string[];
  readonly enteredTexts: Readonly<Record<string, string>>;
  /** Without an entry, or null, where no name is known. */
  readonly valueNameByFieldName: ReadonlyMap<string, string | null>;
  /** Has an entry for each field with a default. */
  readonly sellerDefaultValueNameByFieldName: ReadonlyMap<string, string | null>;
}): readonly SheetFieldLine[] {
  return mainFieldInputsOf(platformCode)
    .filter(({ fieldName }) => !hiddenFieldNames.includes(fieldName))
    .map((fieldInput) => {
      const { fieldName, label, isRequired } = fieldInput;
      const enteredText = enteredTexts[fieldName] ?? '';
      const defaultName = sellerDefaultValueNameByFieldName.get(fieldName);
      const hasDefault = defaultName !== undefined;
      const line = {
        fieldName,
        label,
        isRequiredMarkShown: isRequiredMarkShownOf(fieldInput, enteredText, hasDefault),
      };
      if (enteredText.trim() !== '') {
        const valueText = valueNameByFieldName.get(fieldName) ?? '設定済み';
        return { ...line, valueText, valueTone: SheetLineValueTone.SET };
      }
      if (hasDefault) {
        return {
          ...line,
          valueText: sellerDefaultFieldTextOf(defaultName),
          valueTextParts: sellerDefaultFieldPartsOf(defaultName),
          valueTone: SheetLineValueTone.PLAIN,
        };
      }
      return {
        ...line,
        valueText: SHEET_MISSING_VALUE_TEXT,
        valueTone: isRequired ? SheetLineValueTone.REQUIRED_EMPTY : SheetLineValueTone.PLAIN,
      };
    });
}

export function sheetFieldChoosingOf(
  candidates: ListingFieldCandidates,
  { label }: Pick<ListingFieldInput, 'label'>,
  enteredText: string,
): SheetFieldChoosing {
  switch (candidates.kind) {
    case ListingFieldCandidateKind.CATEGORY:
      return {
        kind: SheetFieldChoosingKind.CATEGORY,
        categoryOptions: candidates.categoryOptionsDisplay.options,
      };
    case ListingFieldCandidateKind.CHOICES: {
      const { choicesState } = candidates;
      switch (choicesState.kind) {
        case SearchableChoicesStateKind.READING:
          return { kind: SheetFieldChoosingKind.READING };
        case SearchableChoicesStateKind.NOT_CHOOSABLE:
          return { kind: SheetFieldChoosingKind.NOTICE, notice: choicesState.notice };
        case SearchableChoicesStateKind.CHOOSABLE:
          return {
            kind: SheetFieldChoosingKind.CHOICES,
            choices: choicesWithEnteredOf(choicesState.choices, label, enteredText),
          };
      }
      break;
    }
    case ListingFieldCandidateKind.GUIDE:
      return candidates.guideText === LISTING_FIELD_CANDIDATES_READING_TEXT
        ? { kind: SheetFieldChoosingKind.READING }
        : { kind: SheetFieldChoosingKind.GUIDE, text: candidates.guideText };
    case ListingFieldCandidateKind.SEARCHED_CHOICES:
    case ListingFieldCandidateKind.FREE_TEXT:
    case ListingFieldCandidateKind.HIDDEN:
      return { kind: SheetFieldChoosingKind.NOTICE, notice: null };
  }
}

/** Null when it isn't known. */
export function sheetFieldValueNameOf(choosing: SheetFieldChoosing, value: string): string | null {
  switch (choosing.kind) {
    case SheetFieldChoosingKind.CATEGORY: {
      const chosen = chosenCategorySummaryOf(choosing.categoryOptions, value);
      return chosen?.isInOptions ? chosen.pathSentence : null;
    }
    case SheetFieldChoosingKind.CHOICES:
      return choosing.choices.find((one) => one.choiceValue === value)?.label ?? null;
    default:
      return null;
  }
}

/** A value that the marketplace no longer offers stands first. */
function choicesWithEnteredOf(
  choices: readonly SearchableChoice[],
  label: string,
  enteredText: string,
): readonly SearchableChoice[] {
  const isOffered = choices.some((one) => one.choiceValue === enteredText);
  if (enteredText === '' || isOffered) return choices;
  return [
    {
      choiceValue: enteredText,
      label: unlistedChoiceTextOf(label, enteredText),
      supplementText: null,
      groupLabel: null,
    },
    ...choices,
  ];
}
