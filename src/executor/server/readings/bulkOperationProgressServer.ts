import * as z from 'zod/mini';
import type { BulkOperationProgressServer } from '#executor/jobs/bulkOperationSending/bulkOperationItemSending.ts';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  type PendingBulkOperationItemsReading,
  PendingBulkOperationItemsReadingKind,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import {
  anyObject,
  fieldOf,
  idText,
  listOf,
  readableOnesOf,
  record,
} from '#shared/serverClient/serverRecords.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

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
      fieldOf('bulk_operations', readableOnesOf(runningBulkOperation)),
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
      return {
        kind: PendingBulkOperationItemsReadingKind.READ,
        ...readDoneBody(operationId, answer, pendingItems),
      };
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

const runningBulkOperation = record({
  bulkOperationId: idText,
  /** An operation of a kind that only the server knows yet can't be read, and is left alone. */
  operationKind: z.enum(BulkOperationKind),
  pendingItemCount: z.int(),
  areItemsSentOneByOne: z.boolean(),
  isHeldForResumeAnswer: z.boolean(),
});

const pendingItems = record({
  isFinished: z.boolean(),
  operationKind: z.enum(BulkOperationKind),
  operationParameters: anyObject,
  pendingItems: listOf(record({ bulkOperationItemId: idText, productId: z.nullable(idText) })),
});
