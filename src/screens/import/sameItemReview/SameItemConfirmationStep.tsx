import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { ImportConfirmationForm } from './ImportConfirmationForm.tsx';
import { describeImportConfirmation } from './importConfirmation.ts';
import {
  hasPreviousStep,
  previousStepOf,
  ReviewStage,
  startSameItemReview,
} from './reviewStages.ts';
import { SAME_ITEM_WORDS } from './sameItemWords.ts';
import type { SameItemReviewFlow } from './useSameItemReview.ts';

/**
 * The last step of every review; shows nothing before that step. It opens while the listings are still being
 * read again: with only the list in sight, the seller would take them for imported.
 */
export function SameItemConfirmationStep({ review }: { readonly review: SameItemReviewFlow }) {
  const { answers, confirmation, session } = review;
  if (session?.progress.stage !== ReviewStage.CONFIRMATION) return null;
  const { progress } = session;
  const description =
    confirmation &&
    describeImportConfirmation({ ...confirmation, counts: confirmation.settlement.counts });
  return (
    <OperationWindow
      isOpen
      title={description?.titleText ?? SAME_ITEM_WORDS.confirmReadingTitle}
      onClose={review.close}
    >
      {confirmation && description ? (
        <ImportConfirmationForm
          confirmation={description}
          isSending={confirmation.isSending}
          failureNotice={confirmation.failureNotice}
          rereadFailureNotice={confirmation.rereadFailureNotice}
          onReread={() => review.openConfirmation(session)}
          onConfirm={review.startImport}
          onRecheck={() =>
            review.moveTo({
              ...session,
              reviewPlan: confirmation.reviewPlan,
              progress: startSameItemReview(confirmation.reviewPlan, answers),
            })
          }
          onBack={
            hasPreviousStep(progress)
              ? () => review.moveTo({ ...session, progress: previousStepOf(progress) })
              : null
          }
          onClose={review.close}
        />
      ) : (
        <ReadingCard text={SAME_ITEM_WORDS.confirmReading} lineCount={2} />
      )}
    </OperationWindow>
  );
}
