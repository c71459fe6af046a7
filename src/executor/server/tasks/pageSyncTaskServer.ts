import type { PageSyncTaskServer } from '#executor/jobs/pageSync/pageSyncTaskSending.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import {
  type ClaimedPageSync,
  ContentItem,
  type ContentToSend,
  DesiredPageAction,
  type PageSyncToSend,
  QuantityChange,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  PageSyncReleaseReason,
  type PageSyncReport,
  PageSyncReportKind,
} from '#executor/jobs/shared/pageSyncReport.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  type BodyObject,
  objectsOf,
  readableOnesOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { type ClaimReading, claimedTaskOf, idOf, ownUrlIdOf } from './claimedTaskReading.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { pageSyncReportBodyOf } from './pageSyncReportBody.ts';

type PageSyncClaim = Parameters<PageSyncTaskServer['claimPageSyncTasks']>[0];

const CLAIM_OPERATION_ID = 'claim_page_sync_tasks';
const REPORT_OPERATION_ID = 'register_page_sync_result';

export class SelvioPageSyncTaskServer extends SelvioLeaseExtension implements PageSyncTaskServer {
  claimPageSyncTasks({ jobKind, loggedInAccountIds, platformAccountId }: PageSyncClaim) {
    return this.claim({
      operationId: CLAIM_OPERATION_ID,
      post: 'api/page-sync-tasks/claim/',
      platformAccountId,
      furtherFields: {
        job_kind: jobKind,
        logged_in_platform_account_ids: loggedInAccountIds.map((accountId) =>
          serverIdOf(CLAIM_OPERATION_ID, 'platformAccountId', accountId),
        ),
      },
      readClaimed: (body, claim) =>
        readableOnesOf(claim.reading, body, 'claimed_page_sync_tasks', (task) =>
          claimedPageSyncOf(task, claim),
        ),
    });
  }

  giveBackAsLoggedOut(claimedTask: ClaimedTask) {
    return this.#registerResult(claimedTask, {
      kind: PageSyncReportKind.RELEASED,
      release_reason: PageSyncReleaseReason.LOGGED_OUT,
      last_failure: null,
    });
  }

  async reportPageSyncResult(claimedTask: ClaimedTask, report: PageSyncReport) {
    const variationIdOf = (variationId: string) =>
      serverIdOf(REPORT_OPERATION_ID, 'variationId', variationId);
    return this.#registerResult(claimedTask, pageSyncReportBodyOf(report, variationIdOf));
  }

  #registerResult(claimedTask: ClaimedTask, pageSyncReport: object) {
    return this.report({
      operationId: REPORT_OPERATION_ID,
      post: (taskId) => `api/page-sync-tasks/${taskId}/register-result/`,
      claimedTask,
      fields: { page_sync_report: pageSyncReport },
    });
  }
}

function claimedPageSyncOf(task: BodyObject, claim: ClaimReading): ClaimedPageSync {
  const { reading } = claim;
  const toSend = reading.objectOf(task.page_sync_to_send, 'page_sync_to_send');
  const page = reading.objectOf(task.listing_page, 'listing_page');
  const externalItemId = reading.textOf(page, 'external_item_id');
  return {
    claimedTask: claimedTaskOf(TaskKind.PAGE_SYNC_TASK, task, claim),
    pageSyncToSend: pageSyncToSendOf(toSend, reading),
    listingPage: {
      externalItemId,
      urlId: ownUrlIdOf(reading.nullableTextOf(page, 'url_id'), externalItemId),
      productId: idOf(reading, page, 'product_id'),
      listedVariations: objectsOf(reading, toSend, 'variations')
        .map((variation) => ({
          isListed: reading.booleanOf(variation, 'is_listed_on_page'),
          variationId: idOf(reading, variation, 'variation_id'),
          externalVariantId: reading.nullableTextOf(variation, 'external_variant_id'),
        }))
        .filter(({ isListed }) => isListed)
        .map(({ externalVariantId, variationId }) => ({ variationId, externalVariantId })),
    },
  };
}

function pageSyncToSendOf(toSend: BodyObject, reading: ServerBodyReading): PageSyncToSend {
  const content = reading.nullableObjectOf(toSend, 'content_to_send');
  return {
    desiredPageAction: reading.choiceOf(toSend, 'desired_page_action', DesiredPageAction),
    isLowerOnly: reading.booleanOf(toSend, 'is_lower_only'),
    variations: objectsOf(reading, toSend, 'variations').map((variation) => ({
      variationId: idOf(reading, variation, 'variation_id'),
      isKeptOnPage: reading.booleanOf(variation, 'is_kept_on_page'),
      desiredQuantity: reading.nullableIntegerOf(variation, 'desired_quantity'),
      quantityChange: reading.nullableChoiceOf(variation, 'quantity_change', QuantityChange),
      isRaiseAllowed: reading.booleanOf(variation, 'is_raise_allowed'),
      lastSentPrice: reading.nullableIntegerOf(variation, 'last_sent_price'),
      priceToSend: reading.nullableIntegerOf(variation, 'price_to_send'),
      isListedOnPage: reading.booleanOf(variation, 'is_listed_on_page'),
    })),
    contentToSend: content && contentToSendOf(content, reading),
    isWarningAccepted: reading.booleanOf(toSend, 'is_warning_accepted'),
    shouldAcceptPlatformWarnings: reading.booleanOf(toSend, 'should_accept_platform_warnings'),
    consentedWarningKindCode: reading.nullableTextOf(toSend, 'consented_warning_kind_code'),
    shouldDeleteProduct: reading.booleanOf(toSend, 'should_delete_product'),
    lastSentListingFields: reading.objectOf(
      toSend.last_sent_listing_fields,
      'last_sent_listing_fields',
    ),
    tradesAppliedToStock: objectsOf(reading, toSend, 'trades_applied_to_stock').map((trade) => ({
      externalSaleId: reading.textOf(trade, 'external_sale_id'),
      externalVariantId: reading.textOf(trade, 'external_variant_id'),
    })),
  };
}

function contentToSendOf(content: BodyObject, reading: ServerBodyReading): ContentToSend {
  return {
    title: reading.nullableTextOf(content, 'title'),
    description: reading.nullableTextOf(content, 'description'),
    condition: reading.nullableTextOf(content, 'condition'),
    imagePaths: content.image_paths === null ? null : reading.textListOf(content, 'image_paths'),
    listingFields: reading.nullableObjectOf(content, 'listing_fields'),
    shipping: shippingOf(content, reading),
    variations: objectsOf(reading, content, 'variations').map((variation) => ({
      variationId: idOf(reading, variation, 'variation_id'),
      variationName: reading.nullableTextOf(variation, 'variation_name'),
      price: reading.nullableIntegerOf(variation, 'price'),
      skuCode: reading.nullableTextOf(variation, 'sku_code'),
      janCode: reading.nullableTextOf(variation, 'jan_code'),
    })),
    itemsSentToPlatform: reading.choiceListOf(content, 'items_sent_to_platform', ContentItem),
    itemsNotReflected: reading.choiceListOf(content, 'items_not_reflected', ContentItem),
    listingFieldNamesKeptFromOpenPage: reading.textListOf(
      content,
      'listing_field_names_kept_from_open_page',
    ),
  };
}

/** All of it or nothing. */
function shippingOf(content: BodyObject, reading: ServerBodyReading): ContentToSend['shipping'] {
  const names = ['shipping_payer', 'shipping_duration', 'shipping_origin_prefecture'];
  if (names.every((name) => content[name] === null)) return null;
  return {
    payer: reading.textOf(content, 'shipping_payer'),
    duration: reading.textOf(content, 'shipping_duration'),
    originPrefecture: reading.textOf(content, 'shipping_origin_prefecture'),
  };
}
