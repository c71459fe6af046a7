import type {
  BulkOperationItem,
  BulkOperationItemsPage,
  FailedItemsResend,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { STATES_WITH_REASON } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';
import { itemsPlanOfBody } from './bulkItemsPlanReading.ts';
import { operationKindOf } from './bulkOperationReading.ts';
import { startedBulkOperationOf } from './bulkOperationStarting.ts';

/** What one bulk operation did with each product. */
export class SelvioBulkOperationDetailScreenServer extends ScreenServerPort {
  readonly readBulkOperationItems = (
    /** As it stands in the screen's path. */
    bulkOperationId: string,
    offset: number,
    limit: number,
    isOnlyFailed: boolean,
  ) =>
    this.ask({
      operationId: 'read_bulk_operation_items',
      get: `api/bulk-operations/${encodeURIComponent(bulkOperationId)}/items/`,
      query: { offset, limit, only_failed: isOnlyFailed },
      readDoneBody: itemsPageOf,
    });

  readonly previewFailedItemsResend = (
    resend: FailedItemsResend,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'preview_bulk_operation',
      screenOperation,
      post: 'api/bulk-operations/preview/',
      body: resendBodyOf(resend),
      readDoneBody: (body, reading) => ({
        itemsPlan: itemsPlanOfBody(reading.objectOf(body.items_plan, 'items_plan'), reading),
      }),
    });

  readonly resendFailedItems = (
    resend: FailedItemsResend,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'start_bulk_operation',
      screenOperation,
      post: 'api/bulk-operations/',
      body: { ...resendBodyOf(resend), creating_request_id: resend.creatingRequestId },
      readDoneBody: (body, reading) => {
        const { bulkOperationId, isAlreadyStarted } = startedBulkOperationOf(body, reading);
        return { bulkOperationId: terminalIdOf(bulkOperationId), isAlreadyStarted };
      },
    });
}

/** The parameters go back as they came, also those that this version does not know. */
function resendBodyOf(resend: FailedItemsResend) {
  return {
    operation_kind: resend.operationKindText,
    operation_parameters: resend.operationParameters,
    product_list_query: { tab: 'ALL' },
    selected_product_ids: resend.failedProductIds,
  };
}

const itemsPageOf: BodyReader<EveryFieldOf<BulkOperationItemsPage>> = (page, reading) => ({
  bulkOperationId: terminalIdOf(reading.integerOf(page, 'bulk_operation_id')),
  operationKind: operationKindOf(page, reading),
  operationKindText: reading.textOf(page, 'operation_kind'),
  createdAt: reading.timeOf(page, 'created_at'),
  items: objectsOf(reading, page, 'bulk_operation_items').map((item) => itemOf(item, reading)),
  totalCount: reading.integerOf(page, 'total_count'),
  failedItemCount: reading.integerOf(page, 'failed_item_count'),
  operationParameters: reading.objectOf(page.operation_parameters, 'operation_parameters'),
  failedProductIds: reading.integerListOf(page, 'failed_product_ids'),
  canResendFailedItems: reading.booleanOf(page, 'can_resend_failed_items'),
});

const itemOf: BodyReader<EveryFieldOf<BulkOperationItem>> = (item, reading) => {
  const state = reading.textOf(item, 'state');
  const reasonPartOf = (name: string) =>
    STATES_WITH_REASON.includes(state)
      ? reading.textOf(item, name)
      : reading.nullableTextOf(item, name);
  return {
    bulkOperationItemId: terminalIdOf(reading.integerOf(item, 'bulk_operation_item_id')),
    productId: reading.nullableIntegerOf(item, 'product_id'),
    targetName: reading.textOf(item, 'target_name'),
    state,
    worstOutcome: reasonPartOf('worst_outcome'),
    worstOutcomeReason: reasonPartOf('worst_outcome_reason'),
    errorNumber: reasonPartOf('error_number'),
  };
};
