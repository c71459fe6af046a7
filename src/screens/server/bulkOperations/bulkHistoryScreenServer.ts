import type { BulkHistoryRecord } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';
import {
  declinedReasonCountsOf,
  excludedPlatformCountsOf,
  itemStateCountsPartOf,
  operationKindOf,
} from './bulkOperationReading.ts';
import { answerBulkOperationResumeQuestion } from './bulkOperationResumeAnswering.ts';

/** The seller's bulk operations, past and running. */
export class SelvioBulkHistoryScreenServer extends ScreenServerPort {
  readonly readBulkOperationHistory = (offset: number, limit: number) =>
    this.ask({
      operationId: 'read_bulk_operation_history',
      get: 'api/bulk-operations/history/',
      query: { offset, limit },
      readDoneBody: (body, reading) => ({
        bulkOperations: objectsOf(reading, body, 'bulk_operations').map((operation) =>
          recordOf(operation, reading),
        ),
        totalCount: reading.integerOf(body, 'total_count'),
      }),
    });

  readonly answerResumeQuestion = answerBulkOperationResumeQuestion.bind(null, this.parts);
}

const recordOf: BodyReader<EveryFieldOf<BulkHistoryRecord>> = (operation, reading) => ({
  bulkOperationId: terminalIdOf(reading.integerOf(operation, 'bulk_operation_id')),
  operationKind: operationKindOf(operation, reading),
  createdAt: reading.timeOf(operation, 'created_at'),
  finishedAt: reading.nullableTimeOf(operation, 'finished_at'),
  wasAborted: reading.booleanOf(operation, 'was_aborted'),
  totalItemCount: reading.integerOf(operation, 'total_item_count'),
  decidedItemCount: reading.integerOf(operation, 'decided_item_count'),
  isAwaitingResumeAnswer: reading.booleanOf(operation, 'is_awaiting_resume_answer'),
  excludedPlatformCounts: excludedPlatformCountsOf(operation, reading),
  declinedReasonCounts: declinedReasonCountsOf(operation, reading),
  itemStateCounts: itemStateCountsPartOf(operation, reading).itemStateCounts,
});
