import {
  CATEGORY_FIELD_NAME,
  type CategoryOption,
} from '#screens/catalogue/categories/categoryPaths.ts';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { type ChoicesReadingProgress, ChoicesReadingProgressKind } from './listingFieldChoices.ts';
import { type ListingFieldInput, SHIPPING_METHOD_FIELD_NAMES } from './listingFieldInputs.ts';
import {
  type ListingFieldOptionsDisplay,
  ListingFieldOptionsDisplayKind,
  type ShippingMethodOption,
} from './listingFieldOptionsDisplay.ts';

export enum ListingFieldEditing {
  FREE_TEXT = 'FREE_TEXT',
  NOT_CHOOSABLE = 'NOT_CHOOSABLE',
  READING_OPTIONS = 'READING_OPTIONS',
  CHOOSING_CATEGORY = 'CHOOSING_CATEGORY',
  CHOOSING_SHIPPING_METHOD = 'CHOOSING_SHIPPING_METHOD',
}

/** How a field is edited about which the server's choices say nothing. */
export type ListingFieldEditingWay =
  | { readonly kind: ListingFieldEditing.FREE_TEXT | ListingFieldEditing.READING_OPTIONS }
  | {
      readonly kind: ListingFieldEditing.NOT_CHOOSABLE;
      readonly notice: CustomerNotice;
      readonly tone: 'danger' | 'warning';
    }
  | {
      readonly kind: ListingFieldEditing.CHOOSING_CATEGORY;
      readonly categoryOptions: readonly CategoryOption[];
    }
  | {
      readonly kind: ListingFieldEditing.CHOOSING_SHIPPING_METHOD;
      readonly shippingMethodOptions: readonly ShippingMethodOption[];
    };

export const LISTING_FIELDS_SAVED_TEXT = '出品項目を保存しました。';

export const LISTING_FIELD_CANDIDATES_NONE_NOTICE: CustomerNotice = {
  text: ListingScreenErrorNumber.LISTING_FIELD_CANDIDATES_NONE.customerGuide,
  errorNumber: ListingScreenErrorNumber.LISTING_FIELD_CANDIDATES_NONE.number,
};

export function editingWayOf({
  fieldInput,
  optionsDisplays,
  choicesReadingProgress,
}: {
  readonly fieldInput: Pick<ListingFieldInput, 'fieldName' | 'isFreeText'>;
  /** The lists that the server keeps for each marketplace; null where the screen can't read them. */
  readonly optionsDisplays: {
    readonly category: ListingFieldOptionsDisplay<CategoryOption>;
    readonly shippingMethod: ListingFieldOptionsDisplay<ShippingMethodOption>;
  } | null;
  readonly choicesReadingProgress: ChoicesReadingProgress;
}): ListingFieldEditingWay {
  if (fieldInput.isFreeText) return { kind: ListingFieldEditing.FREE_TEXT };
  if (optionsDisplays && fieldInput.fieldName === CATEGORY_FIELD_NAME) {
    return optionsWayOf(optionsDisplays.category, choicesReadingProgress, (categoryOptions) => ({
      kind: ListingFieldEditing.CHOOSING_CATEGORY,
      categoryOptions,
    }));
  }
  if (optionsDisplays && SHIPPING_METHOD_FIELD_NAMES.includes(fieldInput.fieldName)) {
    return optionsWayOf(
      optionsDisplays.shippingMethod,
      choicesReadingProgress,
      (shippingMethodOptions) => ({
        kind: ListingFieldEditing.CHOOSING_SHIPPING_METHOD,
        shippingMethodOptions,
      }),
    );
  }
  return wayWithoutOptionsOf(choicesReadingProgress);
}

/** Whether "必須" stands at the field. */
export function isRequiredMarkShownOf(
  fieldInput: Pick<ListingFieldInput, 'isRequired'>,
  enteredText: string,
  hasSellerDefault = false,
): boolean {
  return fieldInput.isRequired && enteredText.trim() === '' && !hasSellerDefault;
}

function optionsWayOf<Option>(
  display: ListingFieldOptionsDisplay<Option>,
  progress: ChoicesReadingProgress,
  choosingWayOf: (options: readonly Option[]) => ListingFieldEditingWay,
): ListingFieldEditingWay {
  switch (display.kind) {
    case ListingFieldOptionsDisplayKind.CHOOSABLE:
      return choosingWayOf(display.options);
    case ListingFieldOptionsDisplayKind.READING:
      return { kind: ListingFieldEditing.READING_OPTIONS };
    case ListingFieldOptionsDisplayKind.NOT_READ:
      return { kind: ListingFieldEditing.NOT_CHOOSABLE, notice: display.notice, tone: 'danger' };
    case ListingFieldOptionsDisplayKind.NOT_CHOOSABLE:
      return wayWithoutOptionsOf(progress);
  }
}

function wayWithoutOptionsOf(progress: ChoicesReadingProgress): ListingFieldEditingWay {
  switch (progress.kind) {
    case ChoicesReadingProgressKind.READING:
      return { kind: ListingFieldEditing.READING_OPTIONS };
    case ChoicesReadingProgressKind.NOT_READ:
      return { kind: ListingFieldEditing.NOT_CHOOSABLE, notice: progress.notice, tone: 'danger' };
    case ChoicesReadingProgressKind.NO_PORT:
    case ChoicesReadingProgressKind.ANSWERED:
      return {
        kind: ListingFieldEditing.NOT_CHOOSABLE,
        notice: LISTING_FIELD_CANDIDATES_NONE_NOTICE,
        tone: 'warning',
      };
  }
}
