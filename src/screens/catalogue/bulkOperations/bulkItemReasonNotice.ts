import { failureGuideOf } from '../guides/customerGuide.ts';
import { platformFailureGuideOf } from '../guides/platformFailureGuide.ts';
import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';
import { declinedReasonTextOf, knownDeclinedReasonTextOf } from './bulkDeclineReasons.ts';
import type { BulkOperationItem } from './bulkHistoryRecords.ts';
import { BulkOperationItemState, STATES_WITH_REASON } from './bulkOperationItemState.ts';

/** Why an item was not done; null when there is nothing to tell. */
export function reasonNoticeOf({
  state,
  worstOutcome,
  worstOutcomeReason,
  errorNumber,
}: Pick<
  BulkOperationItem,
  'state' | 'worstOutcome' | 'worstOutcomeReason' | 'errorNumber'
>): CustomerNotice | null {
  if (!STATES_WITH_REASON.includes(state) || !worstOutcomeReason || errorNumber === null) {
    return null;
  }
  const text =
    worstOutcome === BulkOperationItemState.DECLINED
      ? declinedReasonTextOf(worstOutcomeReason)
      : (knownDeclinedReasonTextOf(worstOutcomeReason) ??
        platformFailureGuideOf(errorNumber, null) ??
        failureGuideOf({ errorNumber }));
  return { text, errorNumber };
}
