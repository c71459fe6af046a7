import { bulkHistoryPage } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';
import { answerBulkOperationResumeQuestion } from './bulkOperationResumeAnswering.ts';

/** The seller's bulk operations, past and running. */
export class SelvioBulkHistoryScreenServer extends ScreenServerPort {
  readonly readBulkOperationHistory = (offset: number, limit: number) =>
    this.ask({
      operationId: 'read_bulk_operation_history',
      get: 'api/bulk-operations/history/',
      query: { offset, limit },
      readDoneBody: bodyAs(bulkHistoryPage),
    });

  readonly answerResumeQuestion = answerBulkOperationResumeQuestion.bind(null, this.parts);
}
