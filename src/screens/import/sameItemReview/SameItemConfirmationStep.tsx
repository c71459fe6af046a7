import { ImportConfirmationWindow } from './ImportConfirmationWindow.tsx';
import { describeImportConfirmation } from './importConfirmation.ts';
import { hasPreviousStep, previousStepOf, startSameItemReview } from './reviewStages.ts';
import type { SameItemReviewFlow } from './useSameItemReview.ts';

/** The last step of every review; shows nothing before. */
export function SameItemConfirmationStep({ review }: { readonly review: SameItemReviewFlow }) {
  const { answers, confirmation, session } = review;
  if (!confirmation || !session) return null;
  const { reviewPlan, settlement, ...state } = confirmation;
  const { progress } = session;
  return (
    <ImportConfirmationWindow
      confirmation={describeImportConfirmation({ ...state, counts: settlement.counts })}
      isSending={state.isSending}
      failureNotice={state.failureNotice}
      rereadFailureNotice={state.rereadFailureNotice}
      onReread={() => review.openConfirmation(session)}
      onConfirm={review.startImport}
      onRecheck={() =>
        review.moveTo({
          ...session,
          reviewPlan,
          progress: startSameItemReview(reviewPlan, answers),
        })
      }
      onBack={
        hasPreviousStep(progress)
          ? () => review.moveTo({ ...session, progress: previousStepOf(progress) })
          : null
      }
      onClose={review.close}
    />
  );
}
