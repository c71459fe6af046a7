import {
  type CategoryOption,
  categoryPathSentenceOf,
  chosenCategoryTextOf,
  unknownCategoryLabelOf,
} from '#screens/catalogue/categories/categoryPaths.ts';
import {
  chosenChoiceLabelOf,
  type SearchableChoice,
  type SearchableChoicesState,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import {
  SHIPPING_PAYER_TEXTS,
  settingTextOf,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';
import type { ListingFieldChoice } from './listingFieldChoices.ts';
import {
  type FieldChoiceWay,
  FieldChoiceWayKind,
  LISTING_FIELD_CANDIDATES_READING_TEXT,
  waitingForFieldTextOf,
} from './listingFieldChoiceWay.ts';
import { ListingFieldEditing, type ListingFieldEditingWay } from './listingFieldEditingWay.ts';
import {
  type ListingFieldOptionsDisplay,
  ListingFieldOptionsDisplayKind,
  type ShippingMethodOption,
} from './listingFieldOptionsDisplay.ts';
import { sellerDefaultFieldPartsOf } from './listingFieldSellerDefaults.ts';
import { isShippingMethodUsableWithPayer } from './shippingMethods.ts';

export enum ListingFieldCandidateKind {
  CHOICES = 'CHOICES',
  CATEGORY = 'CATEGORY',
  /** Found by their names. */
  SEARCHED_CHOICES = 'SEARCHED_CHOICES',
  FREE_TEXT = 'FREE_TEXT',
  /** A short text stands in place of the value. */
  GUIDE = 'GUIDE',
  HIDDEN = 'HIDDEN',
}

/** What the seller can set a listing field to. */
export type ListingFieldCandidates =
  | {
      readonly kind: ListingFieldCandidateKind.CHOICES;
      readonly choicesState: SearchableChoicesState;
    }
  | {
      readonly kind: ListingFieldCandidateKind.CATEGORY;
      readonly categoryOptionsDisplay: Extract<
        ListingFieldOptionsDisplay<CategoryOption>,
        { readonly options: unknown }
      >;
    }
  | { readonly kind: ListingFieldCandidateKind.GUIDE; readonly guideText: string }
  | {
      readonly kind:
        | ListingFieldCandidateKind.SEARCHED_CHOICES
        | ListingFieldCandidateKind.FREE_TEXT
        | ListingFieldCandidateKind.HIDDEN;
    };

export const UNUSABLE_WITH_SHIPPING_PAYER_TEXT =
  '今の送料の負担では使えません。選び直してください。';

/** The server's choices for the field win over the lists that it keeps for each marketplace. */
export function listingFieldCandidatesOf({
  choiceWay,
  editingWay,
  enteredText,
  effectiveShippingPayer,
  dependsOnFieldLabel,
}: {
  readonly choiceWay: FieldChoiceWay | null;
  readonly editingWay: ListingFieldEditingWay;
  readonly enteredText: string;
  readonly effectiveShippingPayer: string | null;
  readonly dependsOnFieldLabel: string | null;
}): ListingFieldCandidates {
  const enteredValue = enteredText || null;
  switch (choiceWay?.kind) {
    case FieldChoiceWayKind.CHOOSING:
      return choosableOf(
        searchableChoicesOfListingFieldChoices(
          choiceWay.choices,
          effectiveShippingPayer,
          enteredValue,
        ),
      );
    case FieldChoiceWayKind.WAITING_FOR_FIELD:
      return {
        kind: ListingFieldCandidateKind.GUIDE,
        guideText: waitingForFieldTextOf(dependsOnFieldLabel ?? 'ほかの項目'),
      };
    case FieldChoiceWayKind.READING:
      return STILL_READING;
    case FieldChoiceWayKind.HIDDEN:
      return { kind: ListingFieldCandidateKind.HIDDEN };
    case FieldChoiceWayKind.SEARCHING:
      return { kind: ListingFieldCandidateKind.SEARCHED_CHOICES };
  }
  switch (editingWay.kind) {
    case ListingFieldEditing.CHOOSING_CATEGORY:
      return {
        kind: ListingFieldCandidateKind.CATEGORY,
        categoryOptionsDisplay: {
          kind: ListingFieldOptionsDisplayKind.CHOOSABLE,
          options: editingWay.categoryOptions,
        },
      };
    case ListingFieldEditing.CHOOSING_SHIPPING_METHOD:
      return choosableOf(
        searchableChoicesOfShippingMethods(
          editingWay.shippingMethodOptions,
          effectiveShippingPayer,
          enteredValue,
        ),
      );
    case ListingFieldEditing.READING_OPTIONS:
      return STILL_READING;
    case ListingFieldEditing.NOT_CHOOSABLE:
      return {
        kind: ListingFieldCandidateKind.CHOICES,
        choicesState: {
          kind: SearchableChoicesStateKind.NOT_CHOOSABLE,
          notice: editingWay.notice,
          tone: editingWay.tone,
        },
      };
    case ListingFieldEditing.FREE_TEXT:
      return { kind: ListingFieldCandidateKind.FREE_TEXT };
  }
}

export function searchableChoicesOfListingFieldChoices(
  choices: readonly ListingFieldChoice[],
  shippingPayer: string | null,
  enteredValue: string | null,
): readonly SearchableChoice[] {
  return choices.flatMap(({ listingFieldValue, name, groupName, shippingPayers }) =>
    choiceForPayerOf(
      {
        choiceValue: listingFieldValue,
        label: name,
        supplementText: null,
        groupLabel: groupName,
      },
      isShippingMethodUsableWithPayer(shippingPayers, shippingPayer),
      enteredValue,
    ),
  );
}

export function searchableChoicesOfShippingMethods(
  options: readonly ShippingMethodOption[],
  shippingPayer: string | null,
  enteredValue: string | null,
): readonly SearchableChoice[] {
  return options.flatMap(({ shippingMethod, shippingMethodName, shippingPayers }) =>
    choiceForPayerOf(
      {
        choiceValue: shippingMethod,
        label: shippingMethodName,
        supplementText: shippingPayers
          .map((payer) => settingTextOf(SHIPPING_PAYER_TEXTS, payer))
          .join('・'),
        groupLabel: null,
      },
      isShippingMethodUsableWithPayer(shippingPayers, shippingPayer),
      enteredValue,
    ),
  );
}

/** What stands under a field whose choice no longer fits the payer. */
export function unusableChosenChoiceGuideOf(
  candidates: ListingFieldCandidates,
  enteredText: string,
): string | null {
  const isUnusable = choosableChoicesOf(candidates)?.some(
    (choice) =>
      choice.choiceValue === enteredText &&
      choice.supplementText === UNUSABLE_WITH_SHIPPING_PAYER_TEXT,
  );
  return isUnusable ? UNUSABLE_WITH_SHIPPING_PAYER_TEXT : null;
}

/** Null when nothing is chosen, or when its name isn't among the candidates. */
export function listingFieldCandidateSummaryOf(
  candidates: ListingFieldCandidates,
  value: string,
  fieldLabel: string,
): string | null {
  switch (candidates.kind) {
    case ListingFieldCandidateKind.CHOICES: {
      const choices = choosableChoicesOf(candidates);
      return (choices && chosenChoiceLabelOf(choices, value, fieldLabel)?.text) ?? null;
    }
    case ListingFieldCandidateKind.CATEGORY:
      return chosenCategoryTextOf(candidates.categoryOptionsDisplay.options, value)?.text ?? null;
    case ListingFieldCandidateKind.FREE_TEXT:
      return value.trim() || null;
    case ListingFieldCandidateKind.SEARCHED_CHOICES:
    case ListingFieldCandidateKind.GUIDE:
    case ListingFieldCandidateKind.HIDDEN:
      return null;
  }
}

/** Whether a form has anything to save, now or as soon as its choices are read. */
export function isSavingLineShown(fields: readonly ListingFieldCandidates[]): boolean {
  return fields.some(isSettable);
}

/** The seller's default as it stands in an empty field; null while its name can't be told. */
export function sellerDefaultChoicePartsOf(
  candidates: ListingFieldCandidates,
  defaultText: string,
  fieldLabel: string,
): readonly SettingValueTextPart[] | null {
  if (defaultText === '') return null;
  if (candidates.kind === ListingFieldCandidateKind.CATEGORY) {
    const path = candidates.categoryOptionsDisplay.options.find(
      (option) => option.categoryId === defaultText,
    )?.categoryPath;
    return sellerDefaultFieldPartsOf(
      path?.length ? categoryPathSentenceOf(path) : unknownCategoryLabelOf(defaultText),
    );
  }
  const choices = choosableChoicesOf(candidates);
  if (!choices) return null;
  const chosen = chosenChoiceLabelOf(choices, defaultText, fieldLabel);
  return sellerDefaultFieldPartsOf(chosen?.isInChoices ? chosen.text : null);
}

const STILL_READING: ListingFieldCandidates = {
  kind: ListingFieldCandidateKind.GUIDE,
  guideText: LISTING_FIELD_CANDIDATES_READING_TEXT,
};

function isSettable(candidates: ListingFieldCandidates): boolean {
  switch (candidates.kind) {
    case ListingFieldCandidateKind.CHOICES:
      return candidates.choicesState.kind !== SearchableChoicesStateKind.NOT_CHOOSABLE;
    case ListingFieldCandidateKind.GUIDE:
      return candidates.guideText === LISTING_FIELD_CANDIDATES_READING_TEXT;
    case ListingFieldCandidateKind.CATEGORY:
    case ListingFieldCandidateKind.SEARCHED_CHOICES:
    case ListingFieldCandidateKind.FREE_TEXT:
      return true;
    case ListingFieldCandidateKind.HIDDEN:
      return false;
  }
}

function choosableOf(choices: readonly SearchableChoice[]): ListingFieldCandidates {
  return {
    kind: ListingFieldCandidateKind.CHOICES,
    choicesState: { kind: SearchableChoicesStateKind.CHOOSABLE, choices },
  };
}

function choosableChoicesOf(
  candidates: ListingFieldCandidates,
): readonly SearchableChoice[] | null {
  return candidates.kind === ListingFieldCandidateKind.CHOICES &&
    candidates.choicesState.kind === SearchableChoicesStateKind.CHOOSABLE
    ? candidates.choicesState.choices
    : null;
}

/** A choice that doesn't fit the payer is offered only where it is chosen already. */
function choiceForPayerOf(
  choice: SearchableChoice,
  isUsable: boolean,
  enteredValue: string | null,
): readonly SearchableChoice[] {
  if (isUsable) return [choice];
  return choice.choiceValue === enteredValue
    ? [{ ...choice, supplementText: UNUSABLE_WITH_SHIPPING_PAYER_TEXT }]
    : [];
}
