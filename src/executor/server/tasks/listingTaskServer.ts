import type { ListingTaskServer } from '#executor/jobs/listingTasks/listingTaskSending.ts';
import {
  type ClaimedListingTask,
  type ListingContentToSend,
  ListingTaskReportKind,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { atMostOneObjectOf, type ClaimReading, claimedTaskOf, idOf } from './claimedTaskReading.ts';
import { failureFieldsOf, TaskServerPort } from './taskServerPort.ts';

type ReportToSend = Parameters<ListingTaskServer['reportListingTaskOutcome']>[1];

/** The leases of listing tasks are renewed through the page sync port. */
export class SelvioListingTaskServer extends TaskServerPort implements ListingTaskServer {
  claimListingTask(platformAccountId: string) {
    return this.claim({
      operationId: 'claim_listing_task',
      post: 'api/listing-tasks/claim/',
      platformAccountId,
      readClaimed: (body, claim) =>
        atMostOneObjectOf(claim.reading, body, 'claimed_listing_task').map((task) =>
          claimedListingTaskOf(task, claim),
        ),
    });
  }

  reportListingTaskOutcome({ claimedTask }: ClaimedListingTask, report: ReportToSend) {
    return this.report({
      operationId: 'receive_listing_task_report',
      post: (taskId) => `api/listing-tasks/${taskId}/receive-report/`,
      claimedTask,
      fields: { report_kind: report.kind, ...reportFieldsOf(report) },
    });
  }
}

function reportFieldsOf(report: ReportToSend): object {
  switch (report.kind) {
    case ListingTaskReportKind.RELEASED: {
      const { lastFailure, reason } = report.release;
      return { release_reason: reason, last_failure: lastFailure && failureFieldsOf(lastFailure) };
    }
    case ListingTaskReportKind.FAILED:
      return { last_failure: failureFieldsOf(report.lastFailure) };
    case ListingTaskReportKind.WARNING_HELD:
      return { warning_content: report.warningContent };
    case ListingTaskReportKind.UNCERTAIN:
      return {};
  }
}

function claimedListingTaskOf(task: BodyObject, claim: ClaimReading): ClaimedListingTask {
  const { reading } = claim;
  return {
    claimedTask: claimedTaskOf(TaskKind.LISTING_TASK, task, claim),
    platformCode: reading.textOf(task, 'platform_code'),
    claimedAt: reading.timeTextOf(task, 'claimed_at'),
    productId: idOf(reading, task, 'product_id'),
    imagesToSend: objectsOf(reading, task, 'images_to_send').map((image) => ({
      productImageId: idOf(reading, image, 'product_image_id'),
      imagePath: reading.textOf(image, 'path'),
    })),
    contentToSend: contentToSendOf(
      reading.objectOf(task.content_to_send, 'content_to_send'),
      reading,
    ),
    isWarningAccepted: reading.booleanOf(task, 'is_warning_accepted'),
    isUnattendedListing: reading.booleanOf(task, 'is_unattended_listing'),
    shouldAcceptPlatformWarnings: reading.booleanOf(task, 'should_accept_platform_warnings'),
    consentedWarningKindCode: reading.nullableTextOf(task, 'consented_warning_kind_code'),
    platformIsCrossListingSource: reading.booleanOf(task, 'platform_is_cross_listing_source'),
  };
}

function contentToSendOf(content: BodyObject, reading: ServerBodyReading): ListingContentToSend {
  return {
    variants: objectsOf(reading, content, 'variants').map((variant) => ({
      variationId: idOf(reading, variant, 'variation_id'),
      listingSwitchId: reading.integerOf(variant, 'listing_switch_id'),
      variationName: reading.nullableTextOf(variant, 'variation_name'),
      price: reading.nullableIntegerOf(variant, 'price'),
      quantity: reading.integerOf(variant, 'quantity'),
      skuCode: reading.nullableTextOf(variant, 'sku_code'),
      janCode: reading.nullableTextOf(variant, 'jan_code'),
    })),
    title: reading.nullableTextOf(content, 'title'),
    description: reading.nullableTextOf(content, 'description'),
    imagePaths: reading.textListOf(content, 'image_paths'),
    condition: reading.nullableTextOf(content, 'condition'),
    listingFields: reading.objectOf(content.listing_fields, 'listing_fields'),
    shippingPayer: reading.textOf(content, 'shipping_payer'),
    shippingDuration: reading.textOf(content, 'shipping_duration'),
    shippingOriginPrefecture: reading.textOf(content, 'shipping_origin_prefecture'),
  };
}
