import { FollowUpKind, type SameAnswerFollowUp } from './linkReadiness.ts';
import {
  openQuestionsOfListing,
  type SameItemAnswerState,
  type SameItemQuestion,
} from './sameItemAnswers.ts';
import { allCounterpartsOf, type Counterpart, CounterpartKind } from './sameItemReviewPlan.ts';
import {
  differentFromAllNote,
  differentWithRemainingText,
  SAME_ITEM_WORDS,
} from './sameItemWords.ts';

/** What each answer would do. */
export type QuestionNotes = {
  readonly same: string;
  readonly different: string;
  /** Null where no other question is left to be answered with it. */
  readonly differentFromAll: string | null;
};

export function questionNotesOf(
  state: SameItemAnswerState,
  { counterpart, listing }: SameItemQuestion,
  { kind: followUpKind }: SameAnswerFollowUp,
): QuestionNotes {
  const isProduct = counterpart.kind === CounterpartKind.PRODUCT;
  const remainingCount = openQuestionsOfListing(state, listing).length - 1;
  const counterpartPrice = priceOfCounterpart(counterpart);
  const isPriceChosenLater = counterpartPrice !== null && counterpartPrice !== listing.price;
  const lastDifferentNote = isProduct
    ? SAME_ITEM_WORDS.differentLastProduct
    : SAME_ITEM_WORDS.differentLastListing;
  return {
    same: [
      isProduct ? SAME_ITEM_WORDS.sameUnderProduct : SAME_ITEM_WORDS.sameUnderListing,
      ...(followUpKind === FollowUpKind.NEEDS_ONE_BY_ONE
        ? [SAME_ITEM_WORDS.variationChosenNext]
        : []),
      ...(isPriceChosenLater ? [SAME_ITEM_WORDS.priceChosenLater] : []),
    ].join(''),
    different: remainingCount > 0 ? differentWithRemainingText(remainingCount) : lastDifferentNote,
    differentFromAll:
      remainingCount > 0
        ? differentFromAllNote(allCounterpartsOf(state.reviewPlan, listing).length)
        : null,
  };
}

/** Null when the server didn't tell it. */
export const priceOfCounterpart = (counterpart: Counterpart): number | null =>
  counterpart.kind === CounterpartKind.PRODUCT
    ? (counterpart.product.price ?? null)
    : counterpart.listing.price;
