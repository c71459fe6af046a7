import type { FinishedItemCounts } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import {
  declinedReasonCountsOf,
  excludedPlatformCountsOf,
  itemStateCountsPartOf,
  operationKindOf,
} from '../bulkOperations/bulkOperationReading.ts';
import { answerBulkOperationResumeQuestion } from '../bulkOperations/bulkOperationResumeAnswering.ts';
import { abortBulkOperation } from '../bulkOperations/bulkOperationStarting.ts';
import { ScreenServerPort } from '../screenServerPort.ts';
import { platformOperatingDeviceOf } from '../settings/sellerSettingsReading.ts';

/** The main PC and the work on many products, which the frame shows above every screen. */
export class SelvioFrameBandsServer extends ScreenServerPort {
  readonly readPlatformOperatingDevice = (screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'read_seller_settings',
      screenOperation,
      get: 'api/seller-settings/',
      readDoneBody: platformOperatingDeviceOf,
    });

  readonly readRunningBulkOperations = async () => {
    const operationId = 'read_running_bulk_operations';
    const unknownKindTexts = new Set<string>();
    const answer = await this.ask({
      operationId,
      get: 'api/bulk-operations/running/',
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'bulk_operations').map((operation) => {
          const running = runningBulkOperationOf(operation, reading);
          if (running.operationKind === null) {
            unknownKindTexts.add(reading.textOf(operation, 'operation_kind'));
          }
          return running;
        }),
    });
    if (answer.kind === ServerAnswerKind.DONE) {
      for (const serverOperationKindText of unknownKindTexts) {
        this.parts.contractMismatches.logContractMismatch(
          new CallerMistakeError(ServerPortErrorNumber.UNKNOWN_BULK_OPERATION_KIND, {
            operationId,
            serverOperationKindText,
          }),
        );
      }
    }
    return answer;
  };

  readonly abortBulkOperation = (bulkOperationId: string) =>
    abortBulkOperation(this.parts, bulkOperationId);

  readonly readFinishedBulkOperationOutcome = (bulkOperationId: string) =>
    this.ask(() => ({
      operationId: 'read_bulk_operation_items',
      get: `api/bulk-operations/${serverIdOf('read_bulk_operation_items', 'bulkOperationId', bulkOperationId)}/items/`,
      query: { offset: 0, limit: 1, only_failed: true },
      readDoneBody: (body, reading) => ({
        failedItemCount: reading.integerOf(body, 'total_count'),
        wasAborted: reading.booleanOf(body, 'was_aborted'),
      }),
    }));

  /** Null when the latest operations don't include it, or the server tells no counts. */
  readonly readFinishedItemStateCounts = (bulkOperationId: string) =>
    this.ask(() => {
      const operationId = 'read_bulk_operation_history';
      const serverId = serverIdOf(operationId, 'bulkOperationId', bulkOperationId);
      return {
        operationId,
        get: 'api/bulk-operations/history/',
        query: { offset: 0, limit: 100 },
        readDoneBody: (body, reading): FinishedItemCounts | null => {
          const finished = objectsOf(reading, body, 'bulk_operations').find(
            (operation) => reading.integerOf(operation, 'bulk_operation_id') === serverId,
          );
          const { itemStateCounts } = finished ? itemStateCountsPartOf(finished, reading) : {};
          if (!finished || !itemStateCounts) return null;
          const declinedReasonCounts = declinedReasonCountsOf(finished, reading);
          return { ...itemStateCounts, declinedReasonCounts };
        },
      };
    });

  readonly answerResumeQuestion = answerBulkOperationResumeQuestion.bind(null, this.parts);
}

function runningBulkOperationOf(operation: BodyObject, reading: ServerBodyReading) {
  return {
    bulkOperationId: terminalIdOf(reading.integerOf(operation, 'bulk_operation_id')),
    operationKind: operationKindOf(operation, reading),
    createdAt: reading.timeOf(operation, 'created_at'),
    totalItemCount: reading.integerOf(operation, 'total_item_count'),
    decidedItemCount: reading.integerOf(operation, 'decided_item_count'),
    pendingItemCount: reading.integerOf(operation, 'pending_item_count'),
    awaitingResultItemCount: reading.integerOf(operation, 'awaiting_result_item_count'),
    isAwaitingOperatingDevice: reading.booleanOf(operation, 'is_awaiting_operating_device'),
    wasAborted: reading.booleanOf(operation, 'was_aborted'),
    isAbortable: reading.ifPresent(operation, 'is_abortable', reading.booleanOf) ?? true,
    isAwaitingResumeAnswer:
      reading.ifPresent(operation, 'is_awaiting_resume_answer', reading.booleanOf) ?? false,
    excludedPlatformCounts: excludedPlatformCountsOf(operation, reading),
  };
}
