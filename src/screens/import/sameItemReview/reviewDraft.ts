import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { answerStateOf, type ReviewAnswer, SameItemAnswer } from './sameItemAnswers.ts';
import {
  listingMemberTextOf,
  planSameItemReview,
  type SameItemReviewFacts,
} from './sameItemReviewPlan.ts';

export type ReviewDraft = { readonly savedAt: Date; readonly answers: readonly ReviewAnswer[] };

/** Each of them may throw: the storage is full or not there. */
export type SameItemReviewDraftMemoryPort = {
  readonly readReviewDraft: () => ReviewDraft | null;
  readonly writeReviewDraft: (draft: ReviewDraft) => void;
  readonly clearReviewDraft: () => void;
};

export const NO_REVIEW_DRAFT_MEMORY: SameItemReviewDraftMemoryPort = {
  readReviewDraft: () => null,
  writeReviewDraft: () => {},
  clearReviewDraft: () => {},
};

export const DRAFT_KEPT_DAYS = 7;

export const REVIEW_DRAFT_NOT_KEPT_NOTICE = noticeOfError(
  ImportScreenErrorNumber.REVIEW_DRAFT_NOT_KEPT,
);

/** Null for a text that holds no draft; broken answers in it are left out. */
export function reviewDraftOfStoredText(storedText: string | null): ReviewDraft | null {
  const { answers, savedAt } = fieldsOf(parsedJsonOf(storedText));
  const savedTime = typeof savedAt === 'string' ? new Date(savedAt) : null;
  if (!savedTime || Number.isNaN(savedTime.getTime()) || !Array.isArray(answers)) return null;
  return { savedAt: savedTime, answers: answers.flatMap((entry) => reviewAnswerOf(entry) ?? []) };
}

/** What of the draft still fits the listings as they are now. */
export function reconcileReviewDraft(
  draft: ReviewDraft | null,
  {
    listings,
    ...platformFacts
  }: Pick<SameItemReviewFacts, 'platforms' | 'traits'> & {
    readonly listings: SameItemReviewFacts['shownListings'];
  },
  now: Date,
): { readonly answers: readonly ReviewAnswer[]; readonly removedByOtherDeviceCount: number } {
  if (!draft || now.getTime() - draft.savedAt.getTime() > DRAFT_KEPT_DAYS * DAY_MILLISECONDS) {
    return { answers: [], removedByOtherDeviceCount: 0 };
  }
  const isTaken = (listing: (typeof listings)[number]) =>
    listing.isImported || listing.isImportInProgress === true;
  const plan = planSameItemReview({
    ...platformFacts,
    targets: listings.filter((listing) => !isTaken(listing)),
    shownListings: listings,
  });
  const namedTexts = new Set(
    draft.answers.flatMap((one) => [listingMemberTextOf(one.listing), one.counterpartIdentityText]),
  );
  return {
    answers: answerStateOf(plan, draft.answers).answers,
    removedByOtherDeviceCount: listings.filter(
      (listing) => isTaken(listing) && namedTexts.has(listingMemberTextOf(listing)),
    ).length,
  };
}

const DAY_MILLISECONDS = 86_400_000;

function reviewAnswerOf(entry: unknown): ReviewAnswer | null {
  const { answer, counterpartIdentityText, listing } = fieldsOf(entry);
  const { externalItemId, platformAccountId } = fieldsOf(listing);
  const knownAnswer = Object.values(SameItemAnswer).find((one) => one === answer);
  return knownAnswer &&
    typeof platformAccountId === 'number' &&
    typeof externalItemId === 'string' &&
    typeof counterpartIdentityText === 'string'
    ? {
        listing: { platformAccountId, externalItemId },
        counterpartIdentityText,
        answer: knownAnswer,
      }
    : null;
}

const fieldsOf = (value: unknown): Readonly<Record<string, unknown>> => Object(value);
