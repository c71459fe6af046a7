import * as z from 'zod/mini';
import type { PageSyncTaskServer } from '#executor/jobs/pageSync/pageSyncTaskSending.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import {
  ContentItem,
  type ContentToSend,
  DesiredPageAction,
  QuantityChange,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  PageSyncReleaseReason,
  type PageSyncReport,
  PageSyncReportKind,
} from '#executor/jobs/shared/pageSyncReport.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import {
  anyObject,
  fieldOf,
  ITSELF,
  idText,
  listOf,
  type Read,
  readableOnesOf,
  readableOr,
  record,
} from '#shared/serverClient/serverRecords.ts';
import { leaseOf, ownUrlIdOf, SHIPPING_NAMES } from './leasedTask.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { pageSyncReportBodyOf } from './pageSyncReportBody.ts';

type PageSyncClaim = Parameters<PageSyncTaskServer['claimPageSyncTasks']>[0];

const CLAIM_OPERATION_ID = 'claim_page_sync_tasks';
const REPORT_OPERATION_ID = 'register_page_sync_result';

export class SelvioPageSyncTaskServer extends SelvioLeaseExtension implements PageSyncTaskServer {
  claimPageSyncTasks({ jobKind, loggedInAccountIds, platformAccountId }: PageSyncClaim) {
    return this.claimLeased({
      operationId: CLAIM_OPERATION_ID,
      post: 'api/page-sync-tasks/claim/',
      platformAccountId,
      furtherFields: {
        job_kind: jobKind,
        logged_in_platform_account_ids: loggedInAccountIds.map((accountId) =>
          serverIdOf(CLAIM_OPERATION_ID, 'platformAccountId', accountId),
        ),
      },
      claimed: fieldOf(
        'claimed_page_sync_tasks',
        readableOnesOf(
          jobKind === JobKind.PAGE_SYNC_TASKS_PROTECT ? protectingPageSyncTask : pageSyncTask,
        ),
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

/** Either all three values are there, or none. */
const shipping = z.union([
  record({ payer: z.string(), duration: z.string(), originPrefecture: z.string() }, SHIPPING_NAMES),
  z.pipe(
    record({ payer: z.null(), duration: z.null(), originPrefecture: z.null() }, SHIPPING_NAMES),
    z.transform(() => null),
  ),
]);

const contentToSend = record(
  {
    title: z.nullable(z.string()),
    description: z.nullable(z.string()),
    condition: z.nullable(z.string()),
    imagePaths: z.nullable(listOf(z.string())),
    listingFields: z.nullable(anyObject),
    shipping,
    variations: listOf(
      record({
        variationId: idText,
        variationName: z.nullable(z.string()),
        price: z.nullable(z.int()),
        skuCode: z.nullable(z.string()),
        janCode: z.nullable(z.string()),
      }),
    ),
    itemsSentToPlatform: listOf(z.enum(ContentItem)),
    itemsNotReflected: listOf(z.enum(ContentItem)),
    listingFieldNamesKeptFromOpenPage: listOf(z.string()),
  },
  { shipping: ITSELF },
);

const pageSyncToSendWith = (content: Read<ContentToSend | null>) =>
  record({
    desiredPageAction: z.enum(DesiredPageAction),
    isLowerOnly: z.boolean(),
    variations: listOf(
      record({
        variationId: idText,
        isKeptOnPage: z.boolean(),
        desiredQuantity: z.nullable(z.int()),
        quantityChange: z.nullable(z.enum(QuantityChange)),
        isRaiseAllowed: z.boolean(),
        lastSentPrice: z.nullable(z.int()),
        priceToSend: z.nullable(z.int()),
        isListedOnPage: z.boolean(),
        externalVariantId: z.nullable(z.string()),
      }),
    ),
    contentToSend: content,
    isWarningAccepted: z.boolean(),
    shouldAcceptPlatformWarnings: z.boolean(),
    consentedWarningKindCode: z.nullable(z.string()),
    shouldDeleteProduct: z.boolean(),
    lastSentListingFields: anyObject,
    tradesAppliedToStock: listOf(
      record({ externalSaleId: z.string(), externalVariantId: z.string() }),
    ),
  });

const pageSyncTaskWith = (content: Read<ContentToSend | null>) =>
  z.pipe(
    record(
      {
        claimedTask: leaseOf(TaskKind.PAGE_SYNC_TASK, 'page_sync_task_id'),
        pageSyncToSend: pageSyncToSendWith(content),
        listingPage: record({
          externalItemId: z.string(),
          urlId: z.nullable(z.string()),
          productId: idText,
        }),
      },
      { claimedTask: ITSELF },
    ),
    z.transform(({ listingPage, ...task }) => ({
      ...task,
      listingPage: {
        ...listingPage,
        urlId: ownUrlIdOf(listingPage),
        listedVariations: task.pageSyncToSend.variations
          .filter(({ isListedOnPage }) => isListedOnPage)
          .map(({ externalVariantId, variationId }) => ({ variationId, externalVariantId })),
      },
    })),
  );

const pageSyncTask = pageSyncTaskWith(z.nullable(contentToSend));
/** Read even when its content can't be: until the task is done, too much stays on sale. */
const protectingPageSyncTask = pageSyncTaskWith(readableOr(null, z.nullable(contentToSend)));
