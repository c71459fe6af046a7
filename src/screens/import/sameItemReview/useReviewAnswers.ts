import { useMemo, useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import type {
  ImportScreenSetup,
  ListingSnapshot,
} from '#screens/server/imports/listingSnapshots.ts';
import { answeredLineTextsOf } from '../importList/importListingLine.ts';
import { ImportListTab, listingsOfImportListTab } from '../importList/importListTabs.ts';
import type { ReadyLinks } from './linkReadiness.ts';
import {
  REVIEW_DRAFT_NOT_KEPT_NOTICE,
  type ReviewDraft,
  reconcileReviewDraft,
  type SameItemReviewDraftMemoryPort,
} from './reviewDraft.ts';
import { answerStateOf, type ReviewAnswer } from './sameItemAnswers.ts';
import {
  listingIdentityTextOf,
  listingMemberTextOf,
  planSameItemReview,
} from './sameItemReviewPlan.ts';
import { settleSameItemReview } from './sameItemSettlement.ts';

export type ReviewAnswersFacts = {
  /** Null until the server has answered once. */
  readonly listings: readonly ListingSnapshot[] | null;
  readonly platforms: ImportScreenSetup['platforms'];
  readonly traits: readonly PlatformTraits[];
};

export type ReviewAnswers = {
  readonly answers: readonly ReviewAnswer[];
  /** Replaces the answers kept on the device, too. */
  readonly replaceAnswers: (answers: readonly ReviewAnswer[]) => void;
  readonly readinessByListing: ReadyLinks;
  readonly setReadinessByListing: (readinessByListing: ReadyLinks) => void;
  readonly draftNotice: CustomerNotice | null;
  /** What will become of each listing about which nothing is asked any more, by its identity text. */
  readonly answeredTexts: ReadonlyMap<string, string>;
  /** How many listings the seller has decided about. Two of one marketplace differ without an answer. */
  readonly answeredCount: number;
};

/** The seller's answers, which outlive the screen. */
export function useReviewAnswers({
  listings,
  memory,
  platforms,
  traits,
}: ReviewAnswersFacts & { readonly memory: SameItemReviewDraftMemoryPort }): ReviewAnswers {
  const [{ draft, isDraftRead }] = useState(() => readDraft(memory));
  const [isDraftWritten, setIsDraftWritten] = useState(true);
  const [givenAnswers, setGivenAnswers] = useState<readonly ReviewAnswer[] | null>(null);
  const [readinessByListing, setReadinessByListing] = useState<ReadyLinks>(new Map());
  if (listings && !givenAnswers) {
    const facts = { listings, platforms, traits };
    setGivenAnswers(reconcileReviewDraft(draft, facts, new Date()).answers);
  }
  const answers = givenAnswers ?? NO_ANSWERS;

  const answeredTexts = useMemo(() => {
    if (!listings) return new Map<string, string>();
    const reviewPlan = planSameItemReview({
      targets: listingsOfImportListTab(listings, ImportListTab.BEFORE_IMPORT),
      shownListings: listings,
      platforms,
      traits,
    });
    return answeredLineTextsOf(
      answerStateOf(reviewPlan, answers),
      settleSameItemReview({ reviewPlan, answers, linkReadinessByListing: readinessByListing }),
      platforms,
    );
  }, [listings, platforms, traits, answers, readinessByListing]);

  const namedTexts = new Set(
    answers.flatMap((one) => [listingMemberTextOf(one.listing), one.counterpartIdentityText]),
  );
  const answeredListings = (listings ?? []).filter(
    (one) =>
      answeredTexts.has(listingIdentityTextOf(one)) && namedTexts.has(listingMemberTextOf(one)),
  );

  return {
    answers,
    replaceAnswers: (newAnswers) => {
      setGivenAnswers(newAnswers);
      setIsDraftWritten(writeDraft(memory, newAnswers));
    },
    readinessByListing,
    setReadinessByListing,
    draftNotice: isDraftRead && isDraftWritten ? null : REVIEW_DRAFT_NOT_KEPT_NOTICE,
    answeredTexts,
    answeredCount: answeredListings.length,
  };
}

const NO_ANSWERS: readonly ReviewAnswer[] = [];

function readDraft(memory: SameItemReviewDraftMemoryPort): {
  readonly draft: ReviewDraft | null;
  readonly isDraftRead: boolean;
} {
  try {
    return { draft: memory.readReviewDraft(), isDraftRead: true };
  } catch (failure) {
    console.error('[importScreen] 確かめの下書きを読めなかった（E-SCREEN-768）', failure);
    return { draft: null, isDraftRead: false };
  }
}

function writeDraft(
  memory: SameItemReviewDraftMemoryPort,
  answers: readonly ReviewAnswer[],
): boolean {
  try {
    if (answers.length === 0) memory.clearReviewDraft();
    else memory.writeReviewDraft({ savedAt: new Date(), answers });
    return true;
  } catch (failure) {
    console.error('[importScreen] 確かめの下書きを置けなかった（E-SCREEN-768）', failure);
    return false;
  }
}
