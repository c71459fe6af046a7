import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { startedBulkOperationOf } from '../bulkOperations/bulkOperationStarting.ts';
import type { BodyReader } from '../screenServerPort.ts';
import {
  AwaitingConfirmationKind,
  type AwaitingImportConfirmation,
  BulkImportDeclineReason,
  BulkImportItemState,
  type BulkImportItems,
  type BulkImportStarted,
} from './importRecords.ts';

export const bulkImportStartedOf: BodyReader<BulkImportStarted> = (body, reading) => ({
  ...startedBulkOperationOf(body, reading),
  declinedItems: objectsOf(reading, body, 'declined_items').map((item) => ({
    itemPosition: reading.integerOf(item, 'item_position'),
    declineReason: reading.choiceOf(item, 'declined_reason', BulkImportDeclineReason),
    errorNumber: reading.textOf(item, 'error_number'),
  })),
});

export const bulkImportItemsOf: BodyReader<BulkImportItems> = (body, reading) => ({
  bulkOperationId: reading.integerOf(body, 'bulk_operation_id'),
  isFinished: reading.booleanOf(body, 'is_finished'),
  wasAborted: body.was_aborted === null ? null : reading.booleanOf(body, 'was_aborted'),
  importItems: objectsOf(reading, body, 'import_items').map((item) => ({
    bulkOperationItemId: reading.integerOf(item, 'bulk_operation_item_id'),
    targetName: reading.textOf(item, 'target_name'),
    listingPlatformAccountId: reading.nullableIntegerOf(item, 'listing_platform_account_id'),
    listingExternalItemId: reading.nullableTextOf(item, 'listing_external_item_id'),
    state: reading.choiceOf(item, 'state', BulkImportItemState),
    worstOutcome: reading.nullableChoiceOf(item, 'worst_outcome', BulkImportItemState),
    worstOutcomeReason: reading.nullableTextOf(item, 'worst_outcome_reason'),
    errorNumber: reading.nullableTextOf(item, 'error_number'),
  })),
});

/** Only the list that belongs to the question is read. */
export const awaitingConfirmationOf: BodyReader<AwaitingImportConfirmation> = (
  confirmation,
  reading,
) => {
  const imported = {
    importRequestId: reading.integerOf(confirmation, 'import_request_id'),
    targetName: reading.textOf(confirmation, 'target_name'),
    platformCode: reading.textOf(confirmation, 'platform_code'),
  };
  const confirmationKind = reading.choiceOf(
    confirmation,
    'confirmation_kind',
    AwaitingConfirmationKind,
  );
  switch (confirmationKind) {
    case AwaitingConfirmationKind.ZERO_QUANTITY_VARIATIONS:
      return {
        ...imported,
        confirmationKind,
        zeroQuantityVariations: objectsOf(reading, confirmation, 'zero_quantity_variations').map(
          (variation) => ({
            externalVariationId: reading.textOf(variation, 'external_variation_id'),
            variationName: reading.nullableTextOf(variation, 'variation_name'),
          }),
        ),
      };
    case AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH:
      return {
        ...imported,
        confirmationKind,
        linkQuantityMismatches: objectsOf(reading, confirmation, 'link_quantity_mismatches').map(
          (mismatch) => ({
            variationId: reading.integerOf(mismatch, 'variation_id'),
            variationName: reading.nullableTextOf(mismatch, 'variation_name'),
            selvioStock: reading.integerOf(mismatch, 'selvio_stock'),
            platformQuantity: reading.integerOf(mismatch, 'platform_quantity'),
          }),
        ),
      };
  }
};
