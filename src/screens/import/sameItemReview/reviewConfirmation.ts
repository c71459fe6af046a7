import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ImportListTab, listingsOfImportListTab } from '../importList/importListTabs.ts';
import type { ImportScreenPorts } from '../importScreenPorts.ts';
import type { ReadyLinks } from './linkReadiness.ts';
import { resolveLinkReadings } from './linkReadings.ts';
import { reconcileReviewDraft } from './reviewDraft.ts';
import { answerStateOf, type ReviewAnswer } from './sameItemAnswers.ts';
import {
  listingIdentityTextOf,
  planSameItemReview,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';
import {
  type SameItemSettlement,
  settleSameItemReview,
  undecidedListingTextsOf,
} from './sameItemSettlement.ts';

/** What the seller has decided, with what was read for it. */
export type ReviewDecisions = {
  readonly answers: readonly ReviewAnswer[];
  readonly readinessByListing: ReadyLinks;
};

/** What an import would do now. */
export type ReviewConfirmation = {
  readonly reviewPlan: SameItemReviewPlan;
  readonly settlement: SameItemSettlement;
  readonly removedByOtherDeviceCount: number;
  /** Listings that need an answer since they were read again. */
  readonly newlyPendingCount: number;
  readonly failureNotice: CustomerNotice | null;
  readonly rereadFailureNotice: CustomerNotice | null;
  readonly isSending: boolean;
};

/** Reads the listings once more: since the review began, others may have imported some of them. */
export async function readReviewConfirmation(
  ports: {
    readonly serverPort: Pick<
      ImportScreenPorts['serverPort'],
      'readListingSnapshots' | 'readLinkTargetProduct'
    >;
  },
  reviewPlan: SameItemReviewPlan,
  decisions: ReviewDecisions,
): Promise<{ readonly confirmation: ReviewConfirmation; readonly decisions: ReviewDecisions }> {
  const answer = await ports.serverPort.readListingSnapshots('');
  if (answer.kind !== ServerAnswerKind.DONE) {
    const rereadFailureNotice = noticeOfFailedAnswer(answer);
    const confirmation = { ...confirmationOf(reviewPlan, decisions), rereadFailureNotice };
    return { confirmation, decisions };
  }
  const { platforms, targets, traits } = reviewPlan.facts;
  const { listingSnapshots } = answer.doneBody;
  const stateBefore = answerStateOf(reviewPlan, decisions.answers);
  const now = new Date();
  const { answers, removedByOtherDeviceCount } = reconcileReviewDraft(
    { savedAt: now, answers: stateBefore.answers },
    { listings: listingSnapshots, platforms, traits },
    now,
  );
  const targetTexts = new Set(targets.map(listingIdentityTextOf));
  const newPlan = planSameItemReview({
    ...reviewPlan.facts,
    targets: listingsOfImportListTab(listingSnapshots, ImportListTab.BEFORE_IMPORT).filter(
      (listing) => targetTexts.has(listingIdentityTextOf(listing)),
    ),
    shownListings: listingSnapshots,
  });
  const { readinessByListing } = decisions;
  const newDecisions = await resolveLinkReadings(ports, newPlan, answers, {
    readinessByListing,
    traits,
  });
  const confirmation = confirmationOf(newPlan, newDecisions);
  const undecidedBefore = undecidedListingTextsOf(stateBefore);
  return {
    confirmation: {
      ...confirmation,
      removedByOtherDeviceCount,
      newlyPendingCount: confirmation.settlement.deferredListingIdentityTexts.filter(
        (text) => !undecidedBefore.has(text),
      ).length,
    },
    decisions: newDecisions,
  };
}

const confirmationOf = (
  reviewPlan: SameItemReviewPlan,
  { answers, readinessByListing }: ReviewDecisions,
): ReviewConfirmation => ({
  reviewPlan,
  settlement: settleSameItemReview({
    reviewPlan,
    answers,
    linkReadinessByListing: readinessByListing,
  }),
  removedByOtherDeviceCount: 0,
  newlyPendingCount: 0,
  failureNotice: null,
  rereadFailureNotice: null,
  isSending: false,
});
