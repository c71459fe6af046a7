import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import {
  answerOfQuestion,
  answerStateOf,
  isListingPending,
  openQuestionsOfListing,
  questionedCounterpartsOf,
  type ReviewAnswer,
  SameItemAnswer,
  type SameItemAnswerState,
  type SameItemQuestion,
  withAnswer,
} from './sameItemAnswers.ts';
import {
  allCounterpartsOf,
  type Counterpart,
  CounterpartKind,
  counterpartIdentityTextOf,
  listingIdentityTextOf,
  listingMemberTextOf,
  type NearCertainPair,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';

export enum ReviewStage {
  PAIR_PAGE = 'PAIR_PAGE',
  ONE_BY_ONE = 'ONE_BY_ONE',
  CONFIRMATION = 'CONFIRMATION',
}

export const PAIRS_PER_PAGE = 30;

type QuestionReference = { readonly listingText: string; readonly counterpartText: string };

export type ReviewProgress = {
  readonly stage: ReviewStage;
  readonly pageIndex: number;
  readonly skippedListingTexts: readonly string[];
  /** Pair pages and questions, oldest first; going back retraces them. */
  readonly visitedSteps: readonly (
    | { readonly pageIndex: number }
    | { readonly question: QuestionReference }
  )[];
  /** Reached by going back; shown although it may be answered. */
  readonly revisitingQuestion: QuestionReference | null;
};

export function pairPagesOf({
  nearCertainPairs,
}: SameItemReviewPlan): readonly (readonly NearCertainPair[])[] {
  return Array.from({ length: Math.ceil(nearCertainPairs.length / PAIRS_PER_PAGE) }, (_, index) =>
    nearCertainPairs.slice(index * PAIRS_PER_PAGE, (index + 1) * PAIRS_PER_PAGE),
  );
}

/** By the left listings' identity texts. */
export function selectedPairsOfPage(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  pageIndex: number,
): ReadonlySet<string> {
  const selectedPairs = pairsOfPage(plan, pageIndex).filter((pair) =>
    questionsOfPair(plan, pair).some(
      (question) => answerOfQuestion({ answers }, question) === SameItemAnswer.SAME_ITEM,
    ),
  );
  return new Set(selectedPairs.map(({ leftListing }) => listingIdentityTextOf(leftListing)));
}

/** A pair that isn't selected stays unanswered, and so out of the import. */
export function withPagePairsMerged(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  pageIndex: number,
  selectedListingTexts: ReadonlySet<string>,
): readonly ReviewAnswer[] {
  const pairs = pairsOfPage(plan, pageIndex);
  const mateTexts = new Map(
    pairs.flatMap(({ leftListing, rightListing }) => [
      [listingIdentityTextOf(leftListing), listingMemberTextOf(rightListing)],
      [listingIdentityTextOf(rightListing), listingMemberTextOf(leftListing)],
    ]),
  );
  const otherAnswers = answers.filter(
    ({ counterpartIdentityText, listing }) =>
      mateTexts.get(listingIdentityTextOf(listing)) !== counterpartIdentityText,
  );
  return pairs
    .filter(({ leftListing }) => selectedListingTexts.has(listingIdentityTextOf(leftListing)))
    .reduce(
      (merged, pair) => withPairMerged(plan, merged, pair),
      answerStateOf(plan, otherAnswers).answers,
    );
}

export function startSameItemReview(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
): ReviewProgress {
  const state = answerStateOf(plan, answers);
  const pageIndex = pairPagesOf(plan).findIndex((pairs) =>
    pairs.some(({ leftListing }) => isListingPending(state, leftListing)),
  );
  return pageIndex === -1
    ? questionsOrConfirmation(plan, state, STARTING_PROGRESS)
    : { ...STARTING_PROGRESS, stage: ReviewStage.PAIR_PAGE, pageIndex };
}

export function afterPageDone(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  progress: ReviewProgress,
): ReviewProgress {
  const { pageIndex } = progress;
  const visitedSteps = [...progress.visitedSteps, { pageIndex }];
  return pageIndex + 1 < pairPagesOf(plan).length
    ? { ...progress, visitedSteps, pageIndex: pageIndex + 1 }
    : questionsOrConfirmation(plan, answerStateOf(plan, answers), { ...progress, visitedSteps });
}

export function currentQuestionOf(
  plan: SameItemReviewPlan,
  state: SameItemAnswerState,
  { revisitingQuestion, skippedListingTexts, stage }: ReviewProgress,
): SameItemQuestion | null {
  if (stage !== ReviewStage.ONE_BY_ONE) return null;
  const revisited = revisitingQuestion && questionOfReference(plan, revisitingQuestion);
  if (revisited) return revisited;
  const skippedTexts = new Set(skippedListingTexts);
  for (const listing of plan.reviewListings) {
    if (skippedTexts.has(listingIdentityTextOf(listing))) continue;
    const question = openQuestionsOfListing(state, listing).find(
      ({ counterpart }) =>
        counterpart.kind === CounterpartKind.PRODUCT ||
        !skippedTexts.has(listingIdentityTextOf(counterpart.listing)),
    );
    if (question) return question;
  }
  return null;
}

export function afterQuestionAnswered(
  progress: ReviewProgress,
  { counterpart, listing }: SameItemQuestion,
): ReviewProgress {
  const question = {
    listingText: listingIdentityTextOf(listing),
    counterpartText: counterpartIdentityTextOf(counterpart),
  };
  return {
    ...progress,
    visitedSteps: [...progress.visitedSteps, { question }],
    revisitingQuestion: null,
  };
}

/** A skip passes over the listing's other questions, too. */
export function afterQuestionSkipped(
  progress: ReviewProgress,
  question: SameItemQuestion,
): ReviewProgress {
  return {
    ...afterQuestionAnswered(progress, question),
    skippedListingTexts: [...progress.skippedListingTexts, listingIdentityTextOf(question.listing)],
  };
}

export const afterReviewSkippedAll = (progress: ReviewProgress): ReviewProgress => ({
  ...progress,
  stage: ReviewStage.CONFIRMATION,
  revisitingQuestion: null,
});

export function confirmationWhenNoQuestion(
  plan: SameItemReviewPlan,
  state: SameItemAnswerState,
  progress: ReviewProgress,
): ReviewProgress {
  return progress.stage === ReviewStage.ONE_BY_ONE && !currentQuestionOf(plan, state, progress)
    ? { ...progress, stage: ReviewStage.CONFIRMATION }
    : progress;
}

export const hasPreviousStep = ({ visitedSteps }: ReviewProgress): boolean =>
  visitedSteps.length > 0;

export function previousStepOf(progress: ReviewProgress): ReviewProgress {
  const lastStep = progress.visitedSteps.at(-1);
  if (!lastStep) return progress;
  const visitedSteps = progress.visitedSteps.slice(0, -1);
  if ('pageIndex' in lastStep) {
    return {
      ...progress,
      visitedSteps,
      stage: ReviewStage.PAIR_PAGE,
      pageIndex: lastStep.pageIndex,
      revisitingQuestion: null,
    };
  }
  const { question } = lastStep;
  return {
    ...progress,
    visitedSteps,
    stage: ReviewStage.ONE_BY_ONE,
    revisitingQuestion: question,
    skippedListingTexts: progress.skippedListingTexts.filter(
      (text) => text !== question.listingText,
    ),
  };
}

export function questionOrdinalsOf(
  state: SameItemAnswerState,
  { counterpart, listing }: SameItemQuestion,
): {
  readonly listingOrdinal: number;
  readonly listingCount: number;
  readonly counterpart: { readonly ordinal: number; readonly count: number };
} {
  const listingTexts = state.reviewPlan.reviewListings.map(listingIdentityTextOf);
  const counterpartTexts = questionedCounterpartsOf(state, listing).map(counterpartIdentityTextOf);
  return {
    listingOrdinal: listingTexts.indexOf(listingIdentityTextOf(listing)) + 1,
    listingCount: listingTexts.length,
    counterpart: {
      ordinal: counterpartTexts.indexOf(counterpartIdentityTextOf(counterpart)) + 1,
      count: counterpartTexts.length,
    },
  };
}

const STARTING_PROGRESS: ReviewProgress = {
  stage: ReviewStage.CONFIRMATION,
  pageIndex: 0,
  skippedListingTexts: [],
  visitedSteps: [],
  revisitingQuestion: null,
};

const questionsOrConfirmation = (
  plan: SameItemReviewPlan,
  state: SameItemAnswerState,
  progress: ReviewProgress,
): ReviewProgress =>
  confirmationWhenNoQuestion(plan, state, { ...progress, stage: ReviewStage.ONE_BY_ONE });

const pairsOfPage = (plan: SameItemReviewPlan, pageIndex: number) =>
  pairPagesOf(plan)[pageIndex] ?? [];

/** Where one of the two was already said to be a product, the other one goes there as well. */
function withPairMerged(
  plan: SameItemReviewPlan,
  answers: readonly ReviewAnswer[],
  pair: NearCertainPair,
): readonly ReviewAnswer[] {
  const { memberTextsWithSameAnswer } = answerStateOf(plan, answers);
  const [ofLeft, ofRight] = questionsOfPair(plan, pair);
  const isLeftAnswered = memberTextsWithSameAnswer.has(listingMemberTextOf(pair.leftListing));
  const question = isLeftAnswered ? ofRight : ofLeft;
  return question ? withAnswer(plan, answers, question, SameItemAnswer.SAME_ITEM) : answers;
}

/** Whether the left listing is the right one, and the other way round. */
const questionsOfPair = (
  plan: SameItemReviewPlan,
  { leftListing, rightListing }: NearCertainPair,
): readonly SameItemQuestion[] =>
  [
    { listing: leftListing, mate: rightListing },
    { listing: rightListing, mate: leftListing },
  ].flatMap(
    ({ listing, mate }) =>
      questionAmong(listing, allCounterpartsOf(plan, listing), listingMemberTextOf(mate)) ?? [],
  );

/** Null when the listings have changed and nobody would ask it any more. */
function questionOfReference(
  plan: SameItemReviewPlan,
  { counterpartText, listingText }: QuestionReference,
): SameItemQuestion | null {
  const listing = plan.reviewListings.find((one) => listingIdentityTextOf(one) === listingText);
  return (
    (listing && questionAmong(listing, allCounterpartsOf(plan, listing), counterpartText)) ?? null
  );
}

function questionAmong(
  listing: ListingSnapshot,
  counterparts: readonly Counterpart[],
  counterpartText: string,
): SameItemQuestion | null {
  const counterpart = counterparts.find(
    (one) => counterpartIdentityTextOf(one) === counterpartText,
  );
  return counterpart ? { listing, counterpart } : null;
}
