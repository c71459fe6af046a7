import { ProductContentScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { isVariationNameTaken } from '#shared/variationNames.ts';
import {
  isVariationNameRequired,
  ProductContentField,
  type VariationContentField,
  variationFieldProblemOf,
} from './productContentCheck.ts';
import { variationTextToSend } from './productContentForm.ts';

export enum VariationTextFieldPlacement {
  VARIATION_TABLE = 'VARIATION_TABLE',
  VARIATION_FIELDS_FOLD = 'VARIATION_FIELDS_FOLD',
}

export enum VariationTextCommitKind {
  UNCHANGED = 'UNCHANGED',
  COMMIT = 'COMMIT',
  /** The whole window lost the focus; nothing is decided until the seller is back. */
  AWAIT_RETURN_TO_WINDOW = 'AWAIT_RETURN_TO_WINDOW',
  REFUSED_INPUT = 'REFUSED_INPUT',
}

export type VariationTextCommitDecision =
  | { readonly kind: VariationTextCommitKind.UNCHANGED }
  /** Null clears the text. */
  | { readonly kind: VariationTextCommitKind.COMMIT; readonly textToSend: string | null }
  | { readonly kind: VariationTextCommitKind.AWAIT_RETURN_TO_WINDOW }
  | {
      readonly kind: VariationTextCommitKind.REFUSED_INPUT;
      readonly errorDescription: ErrorNumberEntry;
    };

export function decideVariationTextCommit({
  field,
  variationId,
  readText,
  enteredText,
  variationCount,
  otherVariationNames,
  isLeavingWindow,
}: {
  readonly field: VariationContentField;
  readonly variationId: number;
  readonly readText: string | null;
  readonly enteredText: string;
  readonly variationCount: number;
  readonly otherVariationNames: readonly (string | null)[];
  readonly isLeavingWindow: boolean;
}): VariationTextCommitDecision {
  if (isLeavingWindow) return { kind: VariationTextCommitKind.AWAIT_RETURN_TO_WINDOW };
  const textToSend = variationTextToSend(enteredText);
  // A name that was shared or missing before may stay as it is.
  if (enteredText === (readText ?? '') || textToSend === readText) {
    return { kind: VariationTextCommitKind.UNCHANGED };
  }
  const problem = variationFieldProblemOf({ field, variationId, enteredText }, variationCount);
  if (problem) return refusalOf(problem.errorDescription);
  return field === ProductContentField.VARIATION_NAME &&
    isVariationNameTaken(textToSend, otherVariationNames)
    ? refusalOf(ProductContentScreenErrorNumber.VARIATION_NAME_DUPLICATED)
    : { kind: VariationTextCommitKind.COMMIT, textToSend };
}

export function variationTextPlaceholderOf(
  field: VariationContentField,
  variationCount: number,
  placement: VariationTextFieldPlacement,
): string {
  const isRequired =
    field === ProductContentField.VARIATION_NAME && isVariationNameRequired(variationCount);
  switch (placement) {
    // The column heads name the field.
    case VariationTextFieldPlacement.VARIATION_TABLE:
      return isRequired ? '必須' : '任意';
    case VariationTextFieldPlacement.VARIATION_FIELDS_FOLD:
      return isRequired ? '種類名（必須）' : VARIATION_TEXT_LABELS[field];
  }
}

export const VARIATION_TEXT_LABELS: Readonly<Record<VariationContentField, string>> = {
  [ProductContentField.VARIATION_NAME]: '種類名',
  [ProductContentField.SKU_CODE]: 'SKU',
  [ProductContentField.JAN_CODE]: 'JAN',
};

export function variationTextEditOf(
  variationId: number,
  field: VariationContentField,
  text: string | null,
): ProductContentEdit {
  return { variations: [{ variationId, [EDIT_KEYS[field]]: text }] };
}

export function shownVariationNameOf(name: string | null): string {
  return name?.trim() || '（種類名なし）';
}

const EDIT_KEYS = {
  [ProductContentField.VARIATION_NAME]: 'name',
  [ProductContentField.SKU_CODE]: 'skuCode',
  [ProductContentField.JAN_CODE]: 'janCode',
} as const;

function refusalOf(errorDescription: ErrorNumberEntry): VariationTextCommitDecision {
  return { kind: VariationTextCommitKind.REFUSED_INPUT, errorDescription };
}
