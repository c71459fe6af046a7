import { ProductContentScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { InputRefusal } from '#screens/catalogue/fields/screenPartsInputErrorNumber.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';

export enum ProductContentField {
  PRODUCT_NAME = 'PRODUCT_NAME',
  DESCRIPTION = 'DESCRIPTION',
  VARIATION_NAME = 'VARIATION_NAME',
  SKU_CODE = 'SKU_CODE',
  JAN_CODE = 'JAN_CODE',
}

export type ProductTextField = ProductContentField.PRODUCT_NAME | ProductContentField.DESCRIPTION;
export type VariationContentField = Exclude<ProductContentField, ProductTextField>;

// In code points.
export const PRODUCT_NAME_MAXIMUM_LENGTH = 130;
export const DESCRIPTION_MAXIMUM_LENGTH = 4000;

export type ProductContentProblem = InputRefusal & {
  readonly field: ProductContentField;
  /** Null for the product's own texts. */
  readonly variationId: number | null;
};

/** Product names and descriptions are counted and saved as entered, blanks at their ends included. */
export function productTextProblemOf(
  field: ProductTextField,
  enteredText: string,
): ProductContentProblem | null {
  return lengthProblemOf({ field, variationId: null }, enteredText);
}

export function isVariationNameRequired(variationCount: number): boolean {
  return variationCount >= 2;
}

export function variationFieldProblemOf(
  {
    enteredText,
    ...place
  }: {
    readonly field: VariationContentField;
    readonly variationId: number;
    readonly enteredText: string;
  },
  variationCount: number,
): ProductContentProblem | null {
  const text = enteredText.trim();
  const isNameMissing =
    place.field === ProductContentField.VARIATION_NAME &&
    text === '' &&
    isVariationNameRequired(variationCount);
  return isNameMissing
    ? {
        ...place,
        errorDescription: ProductContentScreenErrorNumber.VARIATION_NAME_REQUIRED,
        messageValues: { variationCount, variationId: place.variationId },
      }
    : lengthProblemOf(place, text);
}

function lengthProblemOf(
  place: Pick<ProductContentProblem, 'field' | 'variationId'>,
  text: string,
): ProductContentProblem | null {
  const { maximumLength, errorDescription } = LENGTH_RULES[place.field];
  const enteredLength = textLengthOf(text);
  if (enteredLength <= maximumLength) return null;
  const { variationId } = place;
  return {
    ...place,
    errorDescription,
    messageValues: { enteredLength, maximumLength, variationId },
  };
}

const LENGTH_RULES = {
  [ProductContentField.PRODUCT_NAME]: {
    maximumLength: PRODUCT_NAME_MAXIMUM_LENGTH,
    errorDescription: ProductContentScreenErrorNumber.PRODUCT_NAME_TOO_LONG,
  },
  [ProductContentField.DESCRIPTION]: {
    maximumLength: DESCRIPTION_MAXIMUM_LENGTH,
    errorDescription: ProductContentScreenErrorNumber.DESCRIPTION_TOO_LONG,
  },
  [ProductContentField.VARIATION_NAME]: {
    maximumLength: 64,
    errorDescription: ProductContentScreenErrorNumber.VARIATION_NAME_TOO_LONG,
  },
  [ProductContentField.SKU_CODE]: {
    maximumLength: 64,
    errorDescription: ProductContentScreenErrorNumber.SKU_CODE_TOO_LONG,
  },
  [ProductContentField.JAN_CODE]: {
    maximumLength: 32,
    errorDescription: ProductContentScreenErrorNumber.JAN_CODE_TOO_LONG,
  },
} as const;
