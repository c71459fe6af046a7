import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ProductContentField, type VariationContentField } from './productContentCheck.ts';
import { VariationTextFieldPlacement } from './variationTextFields.ts';

/** Beside the texts, a variation has a price. */
export const VARIATION_PRICE_FIELD = 'VARIATION_PRICE';

/** A field where it is drawn: the name stands in two places, and its answer where it was typed. */
export type VariationFieldIdentity = {
  readonly placement: VariationTextFieldPlacement;
  readonly variationId: number;
  readonly field: VariationContentField | typeof VARIATION_PRICE_FIELD;
};

/** What the server answered to the last sending. */
export type SentAnswers = {
  readonly notices: readonly CustomerNotice[];
  readonly problemLines: readonly string[];
  readonly doneLines: readonly string[];
};

export type VariationFieldAnswer = {
  /** Why the typed text can't be sent. */
  readonly inputNotice: CustomerNotice | null;
  readonly sentAnswers: SentAnswers;
};

export type VariationFieldAnswers = ReadonlyMap<string, VariationFieldAnswer>;

export const NO_SENT_ANSWERS: SentAnswers = { notices: [], problemLines: [], doneLines: [] };

export const NO_FIELD_ANSWER: VariationFieldAnswer = {
  inputNotice: null,
  sentAnswers: NO_SENT_ANSWERS,
};

export function variationFieldIdentityTextOf({
  placement,
  variationId,
  field,
}: VariationFieldIdentity): string {
  return `${placement}:${variationId}:${field}`;
}

export function fieldAnswersAfterChange(
  answers: VariationFieldAnswers,
  identity: VariationFieldIdentity,
  partialAnswer: Partial<VariationFieldAnswer>,
): VariationFieldAnswers {
  const key = variationFieldIdentityTextOf(identity);
  return new Map(answers).set(key, { ...(answers.get(key) ?? NO_FIELD_ANSWER), ...partialAnswer });
}

export function hasInputNoticeIn(answers: VariationFieldAnswers): boolean {
  return [...answers.values()].some(({ inputNotice }) => inputNotice !== null);
}

/** The text that is refused now says more than what became of the one before. */
export function shownVariationFieldAnswersOf({
  inputNotice,
  sentAnswers,
}: VariationFieldAnswer): SentAnswers {
  return inputNotice ? { ...NO_SENT_ANSWERS, notices: [inputNotice] } : sentAnswers;
}

export function hasShownVariationFieldAnswers({
  notices,
  problemLines,
  doneLines,
}: SentAnswers): boolean {
  return notices.length + problemLines.length + doneLines.length > 0;
}

/** In the order of the columns. */
export function variationLineFieldIdentitiesOf(
  variationId: number,
): readonly VariationFieldIdentity[] {
  const fields = [
    ProductContentField.VARIATION_NAME,
    VARIATION_PRICE_FIELD,
    ProductContentField.SKU_CODE,
  ] as const;
  return fields.map((field) => ({
    placement: VariationTextFieldPlacement.VARIATION_TABLE,
    variationId,
    field,
  }));
}
