import {
  bulkOperationItemsPage,
  type FailedItemsResend,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { STARTED_BULK_OPERATION } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { bulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { idText, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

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
      readDoneBody: bodyAs(bulkOperationItemsPage),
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
      readDoneBody: bodyAs(record({ itemsPlan: bulkItemsPlan })),
    });

  readonly resendFailedItems = (
    resend: FailedItemsResend & { readonly creatingRequestId: string },
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'start_bulk_operation',
      screenOperation,
      post: 'api/bulk-operations/',
      body: { ...resendBodyOf(resend), creating_request_id: resend.creatingRequestId },
      readDoneBody: bodyAs(record({ ...STARTED_BULK_OPERATION, bulkOperationId: idText })),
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
