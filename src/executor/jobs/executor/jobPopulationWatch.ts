import type { AppMetric } from '../appMetrics/appMetric.ts';
import { appMetricOfJobPopulationReading } from '../appMetrics/appMetricBuilders.ts';
import type { BulkOperationProgressServer } from '../bulkOperationSending/bulkOperationItemSending.ts';
import { PendingBulkOperationItemsReadingKind } from '../bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { BundleAcceptTaskServer } from '../bundleAccept/bundleAcceptSending.ts';
import type { CategoryInferenceServer } from '../categoryInference/categoryInferenceRun.ts';
import type { CommentTaskServer } from '../commentTask/commentTaskSending.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';
import {
  type JobAttempt,
  jobAttemptFailed,
  jobAttemptSucceeded,
} from '../failureStreaks/jobFailureStreaks.ts';
import type { ImportRequestServer } from '../importDetails/importDetailsFetchRun.ts';
import { AwaitingUrlIdsReadingKind } from '../itemIdMatching/itemIdMatchingPolicy.ts';
import type { ListingAwaitingItemIdServer } from '../itemIdMatching/itemIdMatchingRun.ts';
import type { ListingTaskServer } from '../listingTasks/listingTaskSending.ts';
import type { PageSyncTaskServer } from '../pageSync/pageSyncTaskSending.ts';
import type { JobPorts } from '../ports/jobPorts.ts';
import type { PurchaseGreetingTaskServer } from '../purchaseGreeting/purchaseGreetingSending.ts';
import { JobKind } from '../queue/jobKinds.ts';
import type { ReconcileServer } from '../reconcile/reconcileSteps.ts';
import type { SaleIntakeServer } from '../saleIntake/saleIntakeConfirmationRun.ts';
import type { SalesListReadingServer } from '../salesLists/salesListReadingLoop.ts';
import { CategoryInferenceTargetsAnswerKind } from '../shared/categoryInferenceKinds.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import type { ConfirmationServer } from './confirmationPoll.ts';
import {
  JobPopulation,
  type JobPopulationReading,
  JobPopulationReadingKind,
  jobPopulationNotReadFailureOf,
  POPULATION_READ,
  populationNotReadOf,
  populationReadingOfAnswerKind,
  populationReadingOfDeliveredAnswer,
} from './jobPopulations.ts';

type CountingPorts = Pick<JobPorts, 'jobFailures'> & {
  readonly persistentJobFailures: { readonly countJobAttempt: (attempt: JobAttempt) => void };
  readonly appMetricsSending: { readonly countAppMetric: (metric: AppMetric) => void };
};

type WatchedServers = Pick<SaleIntakeServer, 'saleIntakeClaim'> & {
  readonly confirmationServer: ConfirmationServer;
  readonly reconcileServer: Pick<
    ReconcileServer,
    'readPagesToReconcile' | 'sendReconcileObservations'
  >;
  readonly categoryInferenceServer: Pick<CategoryInferenceServer, 'readCategoryInferenceTargets'>;
  readonly taskServer: Pick<PageSyncTaskServer, 'claimPageSyncTasks'>;
  readonly listingTaskServer: Pick<ListingTaskServer, 'claimListingTask'>;
  readonly commentTaskServer: Pick<CommentTaskServer, 'claimCommentTask'>;
  readonly bundleAcceptTaskServer: Pick<BundleAcceptTaskServer, 'claimBundleAcceptTask'>;
  readonly purchaseGreetingTaskServer: Pick<
    PurchaseGreetingTaskServer,
    'claimPurchaseGreetingTask'
  >;
  readonly importRequestServer: Pick<ImportRequestServer, 'claimImportRequests'>;
  readonly bulkOperationProgressServer: BulkOperationProgressServer;
  readonly listingAwaitingItemIdServer: Pick<ListingAwaitingItemIdServer, 'readAwaitingUrlIds'>;
  readonly salesListReadingServer: Pick<SalesListReadingServer, 'acceptSalesListPage'>;
};

export type PopulationWatchedPorts = CountingPorts & WatchedServers;

type WatchedReading = {
  readonly population: JobPopulation;
  /** Null where the server answers for all accounts at once. */
  readonly platformAccountId: string | null;
  readonly reading: JobPopulationReading;
};

/** A server that couldn't be asked is never taken for one with nothing to do. */
export function withJobPopulationReadingWatched<Ports extends PopulationWatchedPorts>(
  ports: Ports,
): Ports {
  const {
    bulkOperationProgressServer,
    bundleAcceptTaskServer,
    categoryInferenceServer,
    commentTaskServer,
    confirmationServer,
    importRequestServer,
    listingAwaitingItemIdServer,
    listingTaskServer,
    purchaseGreetingTaskServer,
    reconcileServer,
    saleIntakeClaim,
    salesListReadingServer,
    taskServer,
  } = ports;

  const watched =
    <Args extends readonly unknown[], Answer>(
      ask: (...args: Args) => Promise<Answer>,
      readingOf: (answer: Answer, ...args: Args) => WatchedReading,
    ) =>
    async (...args: Args): Promise<Answer> => {
      const answer = await ask(...args);
      countReading(ports, readingOf(answer, ...args));
      return answer;
    };
  const watchedClaim = <Answer extends { readonly kind: TaskClaimAnswerKind }>(
    population: JobPopulation,
    claim: (platformAccountId: string) => Promise<Answer>,
  ) =>
    watched(claim, ({ kind }, platformAccountId) => ({
      population,
      platformAccountId,
      reading: readingOfClaim(kind),
    }));

  const servers: WatchedServers = {
    confirmationServer: viewOf(confirmationServer, {
      confirm: watched(
        (request) => confirmationServer.confirm(request),
        (answer) => ({
          population: JobPopulation.CONFIRMATION,
          platformAccountId: null,
          reading: populationReadingOfDeliveredAnswer(answer),
        }),
      ),
    }),
    reconcileServer: viewOf(reconcileServer, {
      readPagesToReconcile: watched(
        (accountId, listKinds) => reconcileServer.readPagesToReconcile(accountId, listKinds),
        ({ kind }, platformAccountId) => ({
          population: JobPopulation.RECONCILE_PAGES,
          platformAccountId,
          reading: readingOfReconcileAnswer(kind),
        }),
      ),
      sendReconcileObservations: watched(
        (report) => reconcileServer.sendReconcileObservations(report),
        (answerKind, { platformAccountId }) => ({
          population: JobPopulation.RECONCILE_OBSERVATIONS,
          platformAccountId,
          reading: readingOfReconcileAnswer(answerKind),
        }),
      ),
    }),
    categoryInferenceServer: viewOf(categoryInferenceServer, {
      readCategoryInferenceTargets: watched(
        (accountId, limit) =>
          categoryInferenceServer.readCategoryInferenceTargets(accountId, limit),
        ({ kind }, platformAccountId) => ({
          population: JobPopulation.CATEGORY_INFERENCE_TARGETS,
          platformAccountId,
          reading: populationReadingOfAnswerKind(kind, [CategoryInferenceTargetsAnswerKind.READ]),
        }),
      ),
    }),
    saleIntakeClaim: viewOf(saleIntakeClaim, {
      claimSaleIntakes: watchedClaim(JobPopulation.SALE_INTAKES, (accountId) =>
        saleIntakeClaim.claimSaleIntakes(accountId),
      ),
    }),
    taskServer: viewOf(taskServer, {
      claimPageSyncTasks: watched(
        (claim) => taskServer.claimPageSyncTasks(claim),
        ({ kind }, { jobKind, platformAccountId }) => ({
          population:
            jobKind === JobKind.PAGE_SYNC_TASKS_SELL
              ? JobPopulation.PAGE_SYNC_TASKS_SELL
              : JobPopulation.PAGE_SYNC_TASKS_PROTECT,
          platformAccountId,
          reading: readingOfClaim(kind),
        }),
      ),
    }),
    listingTaskServer: viewOf(listingTaskServer, {
      claimListingTask: watchedClaim(JobPopulation.LISTING_TASKS, (accountId) =>
        listingTaskServer.claimListingTask(accountId),
      ),
    }),
    commentTaskServer: viewOf(commentTaskServer, {
      claimCommentTask: watchedClaim(JobPopulation.COMMENT_TASKS, (accountId) =>
        commentTaskServer.claimCommentTask(accountId),
      ),
    }),
    bundleAcceptTaskServer: viewOf(bundleAcceptTaskServer, {
      claimBundleAcceptTask: watchedClaim(JobPopulation.BUNDLE_ACCEPT, (accountId) =>
        bundleAcceptTaskServer.claimBundleAcceptTask(accountId),
      ),
    }),
    purchaseGreetingTaskServer: viewOf(purchaseGreetingTaskServer, {
      claimPurchaseGreetingTask: watchedClaim(JobPopulation.PURCHASE_GREETING, (accountId) =>
        purchaseGreetingTaskServer.claimPurchaseGreetingTask(accountId),
      ),
    }),
    importRequestServer: viewOf(importRequestServer, {
      claimImportRequests: watchedClaim(JobPopulation.IMPORT_DETAILS, (accountId) =>
        importRequestServer.claimImportRequests(accountId),
      ),
    }),
    bulkOperationProgressServer: viewOf(bulkOperationProgressServer, {
      readRunningBulkOperations: watched(
        () => bulkOperationProgressServer.readRunningBulkOperations(),
        ({ isRead }) => ({
          population: JobPopulation.RUNNING_BULK_OPERATIONS,
          platformAccountId: null,
          reading: isRead ? POPULATION_READ : populationNotReadOf('NOT_READ'),
        }),
      ),
      readPendingBulkOperationItems: watched(
        (bulkOperationId) =>
          bulkOperationProgressServer.readPendingBulkOperationItems(bulkOperationId),
        ({ kind }) => ({
          population: JobPopulation.PENDING_BULK_OPERATION_ITEMS,
          platformAccountId: null,
          reading: populationReadingOfAnswerKind(kind, [PendingBulkOperationItemsReadingKind.READ]),
        }),
      ),
    }),
    listingAwaitingItemIdServer: viewOf(listingAwaitingItemIdServer, {
      readAwaitingUrlIds: watched(
        (accountId) => listingAwaitingItemIdServer.readAwaitingUrlIds(accountId),
        ({ kind }, platformAccountId) => ({
          population: JobPopulation.LISTINGS_AWAITING_ITEM_ID,
          platformAccountId,
          reading: populationReadingOfAnswerKind(kind, [AwaitingUrlIdsReadingKind.READ]),
        }),
      ),
    }),
    salesListReadingServer: viewOf(salesListReadingServer, {
      acceptSalesListPage: watched(
        (page) => salesListReadingServer.acceptSalesListPage(page),
        (answer, { salesList }) => ({
          population: JobPopulation.SALES_LIST_PAGES,
          platformAccountId: salesList.platformAccountId,
          reading: populationReadingOfDeliveredAnswer(answer),
        }),
      ),
    }),
  };
  return { ...ports, ...servers };
}

function countReading(
  { appMetricsSending, jobFailures, persistentJobFailures }: CountingPorts,
  { platformAccountId, population, reading }: WatchedReading,
): void {
  if (reading.kind === JobPopulationReadingKind.NOT_READ) {
    const errorNumber = JobErrorNumber.JOB_POPULATION_NOT_READ.number;
    persistentJobFailures.countJobAttempt(
      jobAttemptFailed(population, platformAccountId, errorNumber),
    );
    jobFailures.reportUnexpectedJobFailure(
      jobPopulationNotReadFailureOf(population, platformAccountId, reading.answerKind),
    );
    appMetricsSending.countAppMetric(appMetricOfJobPopulationReading(population, errorNumber));
  } else if (reading.kind === JobPopulationReadingKind.READ) {
    persistentJobFailures.countJobAttempt(jobAttemptSucceeded(population, platformAccountId));
    appMetricsSending.countAppMetric(appMetricOfJobPopulationReading(population, null));
  }
}

function readingOfClaim(answerKind: TaskClaimAnswerKind): JobPopulationReading {
  return populationReadingOfAnswerKind(
    answerKind,
    [TaskClaimAnswerKind.CLAIMED],
    [TaskClaimAnswerKind.REFUSED],
  );
}

function readingOfReconcileAnswer(answerKind: ReconcileServerAnswerKind): JobPopulationReading {
  return populationReadingOfAnswerKind(answerKind, [
    ReconcileServerAnswerKind.ANSWERED,
    ReconcileServerAnswerKind.SKIPPED,
  ]);
}

/** The other operations keep the server itself as their `this`. */
function viewOf<Server extends object>(server: Server, replacements: Partial<Server>): Server {
  return new Proxy(server, {
    get(target, name) {
      if (Object.hasOwn(replacements, name)) return Reflect.get(replacements, name);
      const member: unknown = Reflect.get(target, name, target);
      return typeof member === 'function' ? member.bind(target) : member;
    },
  });
}
