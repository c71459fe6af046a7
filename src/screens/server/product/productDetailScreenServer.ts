import * as z from 'zod/mini';
import { startedBulkOperation } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { withdrawalExcludedListingSwitch } from '#screens/catalogue/notices/operationResultPolicy.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  DeletionMethod,
  ListingExclusionReason,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { productImage } from '#screens/catalogue/product/productDetail.ts';
import {
  type ListingSettingEdit,
  type ProductContentEdit,
  removedPlatformPrice,
  type StockRestoration,
  type VariationToAdd,
} from '#screens/catalogue/product/productEdits.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { PriceRangeTarget } from '../screenServerAnswers.ts';
import { bodyAs, fieldAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';
import { countConfirmationReaderOf } from './countConfirmationReading.ts';
import { photoFileNameOf } from './listingScreenServer.ts';
import {
  listingSettingEditBodyOf,
  productContentBodyOf,
  variationAdditionBodyOf,
} from './productDetailBodies.ts';

/** What the seller changes about one product. */
export class SelvioProductDetailScreenServer extends ScreenServerPort {
  readonly turnOffListingSwitch = (listingSwitchId: number, confirmedPageCount: number | null) =>
    this.ask({
      operationId: 'turn_off_listing_switch',
      post: `api/listing-switches/${listingSwitchId}/turn-off/`,
      body: { confirmed_product_deleting_page_count: confirmedPageCount },
      readDoneBody: readNothing,
      readRefusalDetails: countConfirmationReaderOf('product_deleting_page_count'),
    });

  readonly startProductRelisting = (
    productId: number,
    relisting: {
      readonly platformCode: string;
      readonly creatingRequestId: string;
      readonly isDrawbackConfirmed: boolean;
    },
  ) =>
    this.ask({
      operationId: 'start_product_relisting',
      post: `api/products/${productId}/start-relisting/`,
      body: {
        platform_code: relisting.platformCode,
        creating_request_id: relisting.creatingRequestId,
        is_drawback_confirmed: relisting.isDrawbackConfirmed,
      },
      readDoneBody: bodyAs(startedBulkOperation),
    });

  readonly withdrawProduct = (
    productId: number,
    withdrawn: {
      readonly platformCodes: readonly string[];
      readonly listingSwitchIds: readonly number[];
    },
    confirmedPageCount: number | null,
  ) =>
    this.ask({
      operationId: 'withdraw_product',
      post: `api/products/${productId}/withdraw/`,
      body: {
        platform_codes: withdrawn.platformCodes,
        listing_switch_ids: withdrawn.listingSwitchIds,
        confirmed_product_deleting_page_count: confirmedPageCount,
      },
      readDoneBody: bodyAs(
        record({ excludedListingSwitches: listOf(withdrawalExcludedListingSwitch) }),
      ),
      readRefusalDetails: countConfirmationReaderOf('product_deleting_page_count'),
    });

  readonly editProductContent = (
    productId: number,
    edit: ProductContentEdit,
    isCodeClearingConfirmed: boolean,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'edit_product_content',
      screenOperation,
      post: `api/products/${productId}/edit-content/`,
      body: productContentBodyOf(edit, isCodeClearingConfirmed),
      readDoneBody: bodyAs(record({ removedPlatformPrices: listOf(removedPlatformPrice) })),
    });

  readonly changeStock = (
    variationId: number,
    { stockAfter, stockBefore }: { readonly stockBefore: number; readonly stockAfter: number },
    deviceId: string | null,
    isPageEndingConfirmed: boolean,
  ) =>
    this.ask({
      operationId: 'change_stock',
      post: `api/variations/${variationId}/change-stock/`,
      body: {
        stock_before: stockBefore,
        stock_after: stockAfter,
        device_id: deviceId,
        is_page_ending_confirmed: isPageEndingConfirmed,
      },
      readDoneBody: readNothing,
    });

  readonly restoreStockFromZero = (
    variationId: number,
    restoration: StockRestoration,
    deviceId: string | null,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'restore_stock_from_zero',
      screenOperation,
      post: `api/variations/${variationId}/restore-stock-from-zero/`,
      body: {
        stock_before: restoration.stockBefore,
        stock_after: restoration.stockAfter,
        listing_switch_ids_to_list: restoration.listingSwitchIdsToList,
        device_id: deviceId,
      },
      readDoneBody: bodyAs(stockRestored),
    });

  readonly changeApparentStock = (
    variationId: number,
    apparentStockQuantity: number | null,
    isPageEndingConfirmed: boolean,
  ) =>
    this.ask({
      operationId: 'change_apparent_stock',
      post: `api/variations/${variationId}/change-apparent-stock/`,
      body: {
        apparent_stock_quantity: apparentStockQuantity,
        is_page_ending_confirmed: isPageEndingConfirmed,
      },
      readDoneBody: readNothing,
    });

  readonly saveDetailedAllocation = (
    variationId: number,
    /** The first marketplace gets its quantity first. */ priorityOrder: readonly {
      readonly listingSwitchId: number;
      readonly enteredQuantity: number;
    }[],
    isPageEndingConfirmed: boolean,
  ) =>
    this.ask({
      operationId: 'save_detailed_allocation',
      post: `api/variations/${variationId}/save-detailed-allocation/`,
      body: {
        priority_order: priorityOrder.map(({ enteredQuantity, listingSwitchId }) => ({
          listing_switch_id: listingSwitchId,
          entered_quantity: enteredQuantity,
        })),
        is_page_ending_confirmed: isPageEndingConfirmed,
      },
      readDoneBody: readNothing,
    });

  readonly disableDetailedAllocation = (variationId: number, isPageEndingConfirmed: boolean) =>
    this.ask({
      operationId: 'disable_detailed_allocation',
      post: `api/variations/${variationId}/disable-detailed-allocation/`,
      body: { is_page_ending_confirmed: isPageEndingConfirmed },
      readDoneBody: readNothing,
    });

  readonly appendListingSwitchToPriorityOrder = (
    listingSwitchId: number,
    isPageEndingConfirmed: boolean,
  ) =>
    this.ask({
      operationId: 'append_listing_switch_to_priority_order',
      post: `api/listing-switches/${listingSwitchId}/append-to-priority-order/`,
      body: { is_page_ending_confirmed: isPageEndingConfirmed },
      readDoneBody: readNothing,
    });

  readonly readAddedVariationSwitchInitialValues = (productId: number) =>
    this.ask({
      operationId: 'read_added_variation_switch_initial_values',
      get: `api/products/${productId}/added-variation-switch-initial-values/`,
      readDoneBody: fieldAs(
        'listing_settings',
        listOf(record({ listingSettingId: z.int(), platformCode: z.string(), isOn: z.boolean() })),
      ),
    });

  readonly addVariation = (productId: number, variation: VariationToAdd) =>
    this.ask({
      operationId: 'add_variation_to_product',
      post: `api/products/${productId}/variations/`,
      body: variationAdditionBodyOf(variation),
      readDoneBody: readNothing,
      priceRangeTarget: PriceRangeTarget.LISTING_SETTING,
    });

  readonly deleteVariation = (variationId: number, confirmedPageCount: number | null) =>
    this.ask({
      operationId: 'delete_variation',
      post: `api/variations/${variationId}/delete/`,
      body: { confirmed_product_deleting_page_count: confirmedPageCount },
      readDoneBody: bodyAs(deletion),
      readRefusalDetails: countConfirmationReaderOf('product_deleting_page_count'),
    });

  readonly trashProduct = (
    productId: number,
    isPageEndingConfirmed: boolean,
    mergedIntoProductId?: number,
  ) =>
    this.ask({
      operationId: 'trash_product',
      post: `api/products/${productId}/trash/`,
      body: {
        is_page_ending_confirmed: isPageEndingConfirmed,
        merged_into_product_id: mergedIntoProductId,
      },
      readDoneBody: readNothing,
    });

  readonly restoreProduct = (productId: number) =>
    this.ask({
      operationId: 'restore_product',
      post: `api/products/${productId}/restore/`,
      readDoneBody: readNothing,
    });

  readonly deleteProduct = (productId: number, confirmedWaitingCommentCount: number | null) =>
    this.ask({
      operationId: 'delete_product',
      post: `api/products/${productId}/delete/`,
      body: { confirmed_waiting_comment_task_count: confirmedWaitingCommentCount },
      readDoneBody: bodyAs(deletion),
      readRefusalDetails: countConfirmationReaderOf('waiting_comment_task_count'),
    });

  readonly organizeProduct = (
    productId: number,
    organizing: {
      readonly memo?: string;
      readonly isPinned?: boolean;
      readonly tagNames?: readonly string[];
      /** The ids of the variations. */
      readonly variationOrder?: readonly number[];
    },
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'organize_product',
      screenOperation,
      post: `api/products/${productId}/organize/`,
      body: {
        memo: organizing.memo,
        is_pinned: organizing.isPinned,
        tag_names: organizing.tagNames,
        variation_order: organizing.variationOrder,
      },
      readDoneBody: readNothing,
    });

  readonly issueMobilePhotoUploadQr = (productId: number) =>
    this.ask({
      operationId: 'issue_mobile_photo_upload_qr',
      post: `api/products/${productId}/mobile-photo-upload-qr/`,
      body: {},
      readDoneBody: bodyAs(mobileQr),
    });

  readonly issueMobileProductCreationQr = () =>
    this.ask({
      operationId: 'issue_mobile_product_creation_qr',
      post: 'api/mobile-product-creation-qr/',
      body: {},
      readDoneBody: bodyAs(mobileQr),
    });

  readonly addProductImage = (productId: number, photo: Blob) =>
    this.ask({
      operationId: 'add_product_image',
      post: `api/products/${productId}/images/`,
      formParts: [{ fieldName: 'image', file: photo, fileName: photoFileNameOf(photo, 0) }],
      readDoneBody: bodyAs(productImage),
    });

  readonly reorderProductImages = (
    productId: number,
    productImageIds: readonly number[],
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'reorder_product_images',
      screenOperation,
      post: `api/products/${productId}/images/reorder/`,
      body: { product_image_ids: productImageIds },
      readDoneBody: readNothing,
    });

  readonly deleteProductImage = (productImageId: number) =>
    this.ask({
      operationId: 'delete_product_image',
      post: `api/product-images/${productImageId}/delete/`,
      readDoneBody: readNothing,
    });

  readonly readProductImageFile = (productImageId: number) =>
    this.ask({
      operationId: 'read_product_image_file',
      get: `api/product-images/${productImageId}/file/`,
      readDoneBody: bodyAs(productImageFile),
    });

  readonly selectImagesForVariation = (variationId: number, productImageIds: readonly number[]) =>
    this.ask({
      operationId: 'select_images_for_variation',
      post: `api/variations/${variationId}/select-images/`,
      body: { product_image_ids: productImageIds },
      readDoneBody: readNothing,
    });

  readonly editListingSetting = (
    listingSettingId: number,
    edit: ListingSettingEdit,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'edit_listing_setting',
      screenOperation,
      post: `api/listing-settings/${listingSettingId}/edit/`,
      body: listingSettingEditBodyOf(edit),
      readDoneBody: readNothing,
    });
}

const deletion = record({ deletionMethod: z.enum(DeletionMethod) });

export type ProductDetailServerPort = PortOf<SelvioProductDetailScreenServer>;

/** Where the variation is not listed although the seller chose it. */
const stockRestored = record({
  excludedListingSwitches: listOf(
    record({
      listingSwitchId: z.int(),
      exclusionReason: z.enum(ListingExclusionReason),
      unmetExistenceConditions: listOf(z.enum(UnmetExistenceCondition)),
    }),
  ),
});
export type StockRestored = RecordOf<typeof stockRestored>;

const mobileQr = record({
  /** Logs in whoever opens it: never log it. */
  mobileLoginUrl: z.string(),
  expiresInSeconds: z.int(),
});

const productImageFile = record({
  fileName: z.string(),
  contentType: z.string(),
  contentBase64: z.string(),
});
export type ProductImageFile = RecordOf<typeof productImageFile>;
