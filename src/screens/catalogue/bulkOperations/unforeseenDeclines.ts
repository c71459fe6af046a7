import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { CommentSendingDeclineReason } from '../productList/productListEnums.ts';
import { BulkTargetDeclineReason } from './bulkDeclineReasons.ts';
import type { BulkHistoryRecord } from './bulkHistoryRecords.ts';
import { RelistExclusionReason } from './relisting.ts';

/** Declined for a reason that no preview tells: the seller counts on these products being done. */
export function unforeseenDeclinesOf(
  operationKind: BulkOperationKind | null,
  declinedReasonCounts: BulkHistoryRecord['declinedReasonCounts'],
): BulkHistoryRecord['declinedReasonCounts'] {
  const foreseenReasons = foreseenReasonsOf(operationKind);
  return declinedReasonCounts.filter(({ reason }) => !Object.hasOwn(foreseenReasons, reason));
}

function foreseenReasonsOf(operationKind: BulkOperationKind | null): object {
  switch (operationKind) {
    case BulkOperationKind.RELIST:
      return RelistExclusionReason;
    case BulkOperationKind.SEND_COMMENT:
      return CommentSendingDeclineReason;
    default:
      return BulkTargetDeclineReason;
  }
}
