import * as z from 'zod/mini';
import type { ListingTaskServer } from '#executor/jobs/listingTasks/listingTaskSending.ts';
import {
  type ClaimedListingTask,
  ListingTaskReportKind,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  anyObject,
  fieldOf,
  ITSELF,
  idText,
  listOf,
  record,
  timeText,
} from '#shared/serverClient/serverRecords.ts';
import { atMostOne, leaseOf } from './leasedTask.ts';
import { failureFieldsOf, TaskServerPort } from './taskServerPort.ts';

type ReportToSend = Parameters<ListingTaskServer['reportListingTaskOutcome']>[1];

/** The leases of listing tasks are renewed through the page sync port. */
export class SelvioListingTaskServer extends TaskServerPort implements ListingTaskServer {
  claimListingTask(platformAccountId: string) {
    return this.claimLeased({
      operationId: 'claim_listing_task',
      post: 'api/listing-tasks/claim/',
      platformAccountId,
      claimed: fieldOf('claimed_listing_task', atMostOne(listingTask)),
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

const contentToSend = record({
  variants: listOf(
    record({
      variationId: idText,
      listingSwitchId: z.int(),
      variationName: z.nullable(z.string()),
      price: z.nullable(z.int()),
      quantity: z.int(),
      skuCode: z.nullable(z.string()),
      janCode: z.nullable(z.string()),
    }),
  ),
  title: z.nullable(z.string()),
  description: z.nullable(z.string()),
  imagePaths: listOf(z.string()),
  condition: z.nullable(z.string()),
  listingFields: anyObject,
  shippingPayer: z.string(),
  shippingDuration: z.string(),
  shippingOriginPrefecture: z.string(),
});

const listingTask = record(
  {
    claimedTask: leaseOf(TaskKind.LISTING_TASK, 'listing_task_id'),
    platformCode: z.string(),
    claimedAt: timeText,
    isClaimedFirstTime: z._default(z.boolean(), false),
    productId: idText,
    imagesToSend: listOf(record({ imagePath: z.string() }, { imagePath: 'path' })),
    contentToSend,
    isWarningAccepted: z.boolean(),
    isUnattendedListing: z.boolean(),
    shouldAcceptPlatformWarnings: z.boolean(),
    consentedWarningKindCode: z.nullable(z.string()),
    platformIsCrossListingSource: z.boolean(),
  },
  { claimedTask: ITSELF },
);
