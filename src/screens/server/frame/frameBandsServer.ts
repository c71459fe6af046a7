import * as z from 'zod/mini';
import {
  finishedItemCounts,
  type RunningBulkOperation,
  runningBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { platformOperatingDevice } from '#screens/catalogue/settings/sellerSettings.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { BodyObject } from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { anyObject, listOf } from '#shared/serverClient/serverRecords.ts';
import { answerBulkOperationResumeQuestion } from '../bulkOperations/bulkOperationResumeAnswering.ts';
import {
  abortBulkOperation,
  readBulkOperationOutcome,
} from '../bulkOperations/bulkOperationStarting.ts';
import { fieldAs, ScreenServerPort } from '../screenServerPort.ts';

/** The main PC and the work on many products, which the frame shows above every screen. */
export class SelvioFrameBandsServer extends ScreenServerPort {
  readonly readPlatformOperatingDevice = (screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'read_seller_settings',
      screenOperation,
      get: 'api/seller-settings/',
      readDoneBody: fieldAs('platform_operating_device', z.nullable(platformOperatingDevice)),
    });

  readonly readRunningBulkOperations = async (): Promise<
    ServerAnswer<readonly RunningBulkOperation[]>
  > => {
    const operationId = 'read_running_bulk_operations';
    const answer = await this.ask({
      operationId,
      get: 'api/bulk-operations/running/',
      readDoneBody: fieldAs('bulk_operations', listOf(runningBulkOperation)),
    });
    const operations = answer.kind === ServerAnswerKind.DONE ? answer.doneBody : [];
    const unknownKindTexts = operations
      .filter(({ operationKind }) => operationKind === null)
      .map(({ operationKindText }) => operationKindText);
    for (const serverOperationKindText of new Set(unknownKindTexts)) {
      this.parts.contractMismatches.logContractMismatch(
        new CallerMistakeError(ServerPortErrorNumber.UNKNOWN_BULK_OPERATION_KIND, {
          operationId,
          serverOperationKindText,
        }),
      );
    }
    return answer;
  };

  readonly abortBulkOperation = (bulkOperationId: string) =>
    abortBulkOperation(this.parts, bulkOperationId);

  readonly readFinishedBulkOperationOutcome = readBulkOperationOutcome.bind(null, this.parts);

  /** Null when the latest operations don't include it, or the server tells no counts. */
  readonly readFinishedItemCounts = (bulkOperationId: string) =>
    this.ask(() => {
      const operationId = 'read_bulk_operation_history';
      const serverId = serverIdOf(operationId, 'bulkOperationId', bulkOperationId);
      return {
        operationId,
        get: 'api/bulk-operations/history/',
        query: { offset: 0, limit: 100 },
        // Only this operation is read as a whole: another one that can't be read does no harm.
        readDoneBody: (body, reading) => {
          const idOf = ({ bulk_operation_id: id }: BodyObject) =>
            reading.read(z.int(), id, 'bulk_operation_id');
          const finished = reading
            .read(listOf(anyObject), body.bulk_operations, 'bulk_operations')
            .find((operation) => idOf(operation) === serverId);
          return finished?.item_count_by_state === undefined
            ? null
            : reading.read(finishedItemCounts, finished);
        },
      };
    });

  readonly answerResumeQuestion = answerBulkOperationResumeQuestion.bind(null, this.parts);
}
