import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { withToggled } from '../withToggled.ts';
import { NearCertainPairsPage } from './NearCertainPairsPage.tsx';
import {
  afterPageDone,
  afterReviewSkippedAll,
  hasPreviousStep,
  pairPagesOf,
  previousStepOf,
  selectedPairsOfPage,
  withPagePairsMerged,
} from './reviewStages.ts';
import { listingIdentityTextOf } from './sameItemReviewPlan.ts';
import type { BegunAnswerHolding } from './useBegunAnswer.ts';
import type { ReviewSession, SameItemReviewFlow } from './useSameItemReview.ts';

/** One page of pairs. The ticks count only once the seller has merged the page's pairs. */
export function NearCertainPairsStep({
  review,
  session,
  begunAnswer,
  platforms,
}: {
  readonly review: SameItemReviewFlow;
  readonly session: ReviewSession;
  readonly begunAnswer: BegunAnswerHolding;
  readonly platforms: ImportScreenSetup['platforms'];
}) {
  const { reviewPlan, progress } = session;
  const { answers, readinessByListing } = review;
  const { pageIndex } = progress;
  const selectedLeftTexts =
    begunAnswer.selectedLeftTexts ?? selectedPairsOfPage(reviewPlan, answers, pageIndex);
  const select = (leftTexts: ReadonlySet<string>) =>
    begunAnswer.change({ selectedLeftTexts: leftTexts });
  const pages = pairPagesOf(reviewPlan);
  const pairs = pages[pageIndex] ?? [];

  const gather = (leftTexts: ReadonlySet<string>) => {
    const newAnswers = withPagePairsMerged(reviewPlan, answers, pageIndex, leftTexts);
    return review.moveTo(
      { ...session, progress: afterPageDone(reviewPlan, newAnswers, progress) },
      { answers: newAnswers, readinessByListing },
    );
  };

  return (
    <NearCertainPairsPage
      pairs={pairs}
      pageIndex={pageIndex}
      pageCount={pages.length}
      pairCount={reviewPlan.nearCertainPairs.length}
      platforms={platforms}
      selectedLeftTexts={selectedLeftTexts}
      onToggle={(leftText) => select(withToggled(selectedLeftTexts, leftText))}
      onSelectPage={(isAll) =>
        select(
          new Set(isAll ? pairs.map(({ leftListing }) => listingIdentityTextOf(leftListing)) : []),
        )
      }
      onMerge={() => gather(selectedLeftTexts)}
      onSkipPage={() => gather(new Set())}
      onPreviousPage={
        hasPreviousStep(progress)
          ? () => review.moveTo({ ...session, progress: previousStepOf(progress) })
          : null
      }
      onSkipAll={() => review.moveTo({ ...session, progress: afterReviewSkippedAll(progress) })}
    />
  );
}
