import type {
  BulkOperationTargets,
  StartedBulkOperation,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { askServer, type BodyReader, type ScreenServerPortParts } from '../screenServerPort.ts';
import { itemsPlanOfBody } from './bulkItemsPlanReading.ts';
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
    readDoneBody: itemsPlanOf,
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
    readDoneBody: (body, reading) => ({
      ...startedBulkOperationOf(body, reading),
      itemsPlan: itemsPlanOf(body, reading),
    }),
    readRefusalDetails: (body, reading) => ({ itemsPlan: itemsPlanOf(body, reading) }),
  }));
}

export function abortBulkOperation(parts: ScreenServerPortParts, bulkOperationId: number | string) {
  return askServer(parts, () => ({
    operationId: 'abort_bulk_operation',
    post: `api/bulk-operations/${serverIdOf('abort_bulk_operation', 'bulkOperationId', String(bulkOperationId))}/abort/`,
    readDoneBody: readBulkOperationAborted,
  }));
}

export const readBulkOperationAborted: BodyReader<{ readonly wasAlreadyAborted: boolean }> = (
  body,
  reading,
) => ({ wasAlreadyAborted: reading.booleanOf(body, 'was_already_aborted') });

/** Every start of an operation on many products answers so. */
export const startedBulkOperationOf: BodyReader<StartedBulkOperation> = (body, reading) => ({
  bulkOperationId: reading.integerOf(body, 'bulk_operation_id'),
  isAlreadyStarted: reading.booleanOf(body, 'is_already_started'),
});

const itemsPlanOf: BodyReader<BulkItemsPlan | null> = (body, reading) => {
  const plan = reading.nullableObjectOf(body, 'items_plan');
  return plan && itemsPlanOfBody(plan, reading);
};

function bulkBodyOf({ operationParameters, ...targets }: BulkOperationTargets) {
  return {
    operation_kind: operationParameters.kind,
    operation_parameters: bulkOperationParametersBodyOf(operationParameters),
    ...targetProductsBodyOf(targets),
  };
}
