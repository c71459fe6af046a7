import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type { RunningBulkOperation } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';

export const SAMPLE_RELISTING: RunningBulkOperation = {
  bulkOperationId: '9',
  operationKind: BulkOperationKind.RELIST,
  createdAt: new Date(),
  totalItemCount: 10,
  decidedItemCount: 4,
  pendingItemCount: 6,
  awaitingResultItemCount: 0,
  isAwaitingOperatingDevice: false,
  wasAborted: false,
  isAbortable: true,
  isAwaitingResumeAnswer: false,
  excludedPlatformCounts: [],
};
