import type { BulkOperationProgressServer } from '#executor/jobs/bulkOperationSending/bulkOperationItemSending.ts';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  type PendingBulkOperationItemsReading,
  PendingBulkOperationItemsReadingKind,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  objectsOf,
  readableOnesOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

export const OPERATION_KIND_BY_SERVER_VALUE: Readonly<Record<string, BulkOperationKind>> =
  BulkOperationKind;

const OPERATION_ABSENT_ERROR_NUMBER = 'E-BULK-301';

export class SelvioBulkOperationProgressServer
  extends ExecutorServerPort
  implements BulkOperationProgressServer
{
  async readRunningBulkOperations(): ReturnType<
    BulkOperationProgressServer['readRunningBulkOperations']
  > {
    const answer = await this.get('api/bulk-operations/running/');
    if (answer.kind !== ServerAnswerKind.DONE) return { isRead: false };
    const runningBulkOperations = readDoneBody(
      'read_running_bulk_operations',
      answer,
      'RunningBulkOperations',
      (body, reading) =>
        readableOnesOf(reading, body, 'bulk_operations', (operation) => ({
          bulkOperationId: terminalIdOf(reading.integerOf(operation, 'bulk_operation_id')),
          operationKind: operationKindOf(operation, reading),
          createdAt: reading.timeOf(operation, 'created_at'),
          totalItemCount: reading.integerOf(operation, 'total_item_count'),
          decidedItemCount: reading.integerOf(operation, 'decided_item_count'),
          pendingItemCount: reading.integerOf(operation, 'pending_item_count'),
          areItemsSentOneByOne: reading.booleanOf(operation, 'are_items_sent_one_by_one'),
          isHeldForResumeAnswer: reading.booleanOf(operation, 'is_held_for_resume_answer'),
        })),
    );
    return { isRead: true, runningBulkOperations };
  }

  async readPendingBulkOperationItems(
    bulkOperationId: string,
  ): Promise<PendingBulkOperationItemsReading> {
    const operationId = 'read_pending_bulk_operation_items';
    const serverId = serverIdOf(operationId, 'bulkOperationId', bulkOperationId);
    const answer = await this.get(`api/bulk-operations/${serverId}/pending-items/`);
    if (answer.kind === ServerAnswerKind.DONE) {
      return readDoneBody(operationId, answer, 'PendingBulkOperationItems', pendingItemsOf);
    }
    const isAbsent =
      answer.kind === ServerAnswerKind.NOT_ACCEPTED &&
      answer.httpStatus === 404 &&
      answer.errorNumber === OPERATION_ABSENT_ERROR_NUMBER;
    return {
      kind: isAbsent
        ? PendingBulkOperationItemsReadingKind.ABSENT
        : PendingBulkOperationItemsReadingKind.NOT_READ,
    };
  }
}

function operationKindOf(operation: BodyObject, reading: ServerBodyReading): BulkOperationKind {
  return reading.choiceOf(operation, 'operation_kind', OPERATION_KIND_BY_SERVER_VALUE);
}

function pendingItemsOf(
  body: BodyObject,
  reading: ServerBodyReading,
): PendingBulkOperationItemsReading {
  return {
    kind: PendingBulkOperationItemsReadingKind.READ,
    isFinished: reading.booleanOf(body, 'is_finished'),
    operationKind: operationKindOf(body, reading),
    operationParameters: reading.objectOf(body.operation_parameters, 'operation_parameters'),
    pendingItems: objectsOf(reading, body, 'pending_items').map((item) => {
      const productId = reading.nullableIntegerOf(item, 'product_id');
      return {
        bulkOperationItemId: terminalIdOf(reading.integerOf(item, 'bulk_operation_item_id')),
        productId: productId === null ? null : terminalIdOf(productId),
      };
    }),
  };
}
