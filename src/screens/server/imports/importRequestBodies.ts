import type { ImportItem, ImportItemRequest, LinkedGroupTitlesRequest } from './importItems.ts';
import type { BulkImportStart, ImportConfirmationAnswer } from './importRecords.ts';

type ListingReference = Pick<ImportItemRequest, 'platformAccountId' | 'externalItemId'>;

export function importStartBodyOf({
  creatingRequestId,
  deviceId,
  importItems,
}: BulkImportStart): object {
  return {
    creating_request_id: creatingRequestId,
    import_items: importItems.map(importItemBodyOf),
    device_id: deviceId,
  };
}

export function linkedGroupTitlesBodyOf(request: LinkedGroupTitlesRequest): object {
  return {
    import_requests: request.importRequests.map(({ assignedExternalVariantId, ...listing }) => ({
      ...listingBodyOf(listing),
      assigned_external_variant_id: assignedExternalVariantId,
    })),
    source_listing: listingBodyOf(request.sourceListing),
    variation_source_variations: request.variationSourceVariations.map((variation) => ({
      external_variation_id: variation.externalVariationId,
      variation_name: variation.variationName,
    })),
  };
}

export function confirmationAnswerBodyOf(
  { linkQuantityAnswer, zeroQuantityAnswers }: ImportConfirmationAnswer,
  deviceId: string | null,
): object {
  return {
    ...(linkQuantityAnswer && { link_quantity_answer: linkQuantityAnswer }),
    ...(zeroQuantityAnswers.length > 0 && {
      zero_quantity_answers: zeroQuantityAnswers.map((answer) => ({
        external_variation_id: answer.externalVariationId,
        restock_quantity: answer.restockQuantity,
      })),
    }),
    device_id: deviceId,
  };
}

function importItemBodyOf(item: ImportItem): object {
  return {
    import_requests: item.importRequests.map((request) => ({
      ...listingBodyOf(request),
      link_target_product_id: request.linkTargetProductId,
      link_variations: request.linkVariations.map(({ externalVariantId, variationId }) => ({
        external_variant_id: externalVariantId,
        variation_id: variationId,
      })),
      assigned_external_variant_id: request.assignedExternalVariantId,
    })),
    source_listing: item.sourceListing && listingBodyOf(item.sourceListing),
    is_new_product_confirmed: item.isNewProductConfirmed,
    zero_stock_link_answers: item.zeroStockLinkAnswers.map((answer) => ({
      variation_id: answer.variationId,
      choice: answer.choice,
      restock_quantity: answer.restockQuantity,
    })),
    is_previously_linked_listing_confirmed: item.isPreviouslyLinkedListingConfirmed ?? false,
  };
}

function listingBodyOf({ externalItemId, platformAccountId }: ListingReference) {
  return { platform_account_id: platformAccountId, external_item_id: externalItemId };
}
