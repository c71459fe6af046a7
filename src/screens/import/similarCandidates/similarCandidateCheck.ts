import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type SimilarCandidateCheck,
  SimilarCandidateCheckState,
} from '#screens/server/imports/listingSnapshots.ts';

export type SimilarCandidateCheckView = {
  readonly checkingText: string | null;
  readonly delayedNotice: CustomerNotice | null;
  /** Before the check has ended, a listing could become a second product of the same thing. */
  readonly canStartImport: boolean;
};

const CHECK_DELAYED_ERROR_NUMBER = 'E-IMPORT-610';

export function describeSimilarCandidateCheck({
  errorNumber,
  state,
}: Pick<SimilarCandidateCheck, 'errorNumber' | 'state'>): SimilarCandidateCheckView {
  switch (state) {
    case SimilarCandidateCheckState.CHECKED:
      return { checkingText: null, delayedNotice: null, canStartImport: true };
    case SimilarCandidateCheckState.CHECKING:
      return {
        checkingText: '同一商品がないか確認中です（数分かかります）。終わるまで取り込めません。',
        delayedNotice: null,
        canStartImport: false,
      };
    case SimilarCandidateCheckState.DELAYED:
      return {
        checkingText: null,
        delayedNotice: delayedNoticeOf(errorNumber ?? CHECK_DELAYED_ERROR_NUMBER),
        canStartImport: false,
      };
  }
}

/** Whether the listings are worth reading again. */
export function hasSimilarCandidateCheckProgressed(
  shown: SimilarCandidateCheck,
  answered: SimilarCandidateCheck,
): boolean {
  return (
    shown.state !== answered.state ||
    shown.indexedThroughListingSnapshotId !== answered.indexedThroughListingSnapshotId ||
    shown.requestedRevision !== answered.requestedRevision
  );
}

function delayedNoticeOf(errorNumber: string): CustomerNotice {
  const inquiryLine = platformFailureInquiryLineOf(errorNumber);
  return {
    text: `似ている商品の確認に時間がかかっています。時間をおいてから、開き直してください。${inquiryLine}`,
    errorNumber,
  };
}
