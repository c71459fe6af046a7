import * as z from 'zod/mini';
import {
  type BulkOperationTargets,
  STARTED_BULK_OPERATION,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { bulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { askServer, bodyAs, fieldAs, type ScreenServerPortParts } from '../screenServerPort.ts';
import { bulkOperationParametersBodyOf } from './bulkOperationParameters.ts';
import { targetProductsBodyOf } from './targetProductsBody.ts';

export function previewBulkOperation(
  parts: ScreenServerPortParts,
  targets: BulkOperationTargets,
  screenOperation: ScreenOperationReference,
) {
  return askServer(parts, () => ({
    operationId: 'preview_bulk_operation',
    screenOperation,
    post: 'api/bulk-operations/preview/',
    body: bulkBodyOf(targets),
    readDoneBody: fieldAs('items_plan', itemsPlan),
  }));
}

export function startBulkOperation(
  parts: ScreenServerPortParts,
  targets: BulkOperationTargets,
  creatingRequestId: string,
  screenOperation: ScreenOperationReference,
) {
  return askServer(parts, () => ({
    operationId: 'start_bulk_operation',
    screenOperation,
    post: 'api/bulk-operations/',
    body: { ...bulkBodyOf(targets), creating_request_id: creatingRequestId },
    readDoneBody: bodyAs(record({ ...STARTED_BULK_OPERATION, itemsPlan })),
    readRefusalDetails: bodyAs(record({ itemsPlan })),
  }));
}

export function abortBulkOperation(parts: ScreenServerPortParts, bulkOperationId: number | string) {
  return askServer(parts, () => ({
    operationId: 'abort_bulk_operation',
    post: `api/bulk-operations/${serverIdOf('abort_bulk_operation', 'bulkOperationId', String(bulkOperationId))}/abort/`,
    readDoneBody: readNothing,
  }));
}

export function readBulkOperationOutcome(parts: ScreenServerPortParts, bulkOperationId: string) {
  return askServer(parts, () => ({
    operationId: 'read_bulk_operation_items',
    get: `api/bulk-operations/${serverIdOf('read_bulk_operation_items', 'bulkOperationId', bulkOperationId)}/items/`,
    query: { offset: 0, limit: 1, only_failed: true },
    readDoneBody: bodyAs(
      record(
        { failedItemCount: z.int(), wasAborted: z.boolean() },
        { failedItemCount: 'total_count' },
      ),
    ),
  }));
}

const itemsPlan = z.nullable(bulkItemsPlan);

function bulkBodyOf({ operationParameters, ...targets }: BulkOperationTargets) {
  return {
    operation_kind: operationParameters.kind,
    operation_parameters: bulkOperationParametersBodyOf(operationParameters),
    ...targetProductsBodyOf(targets),
  };
}
