import { expect, test } from 'vitest';
import { type AppMetric, AppMetricKind } from '../appMetrics/appMetric.ts';
import { withAppMetricsCounting } from '../appMetrics/appMetricsCounting.ts';
import type { JobAttempt } from '../failureStreaks/jobFailureStreaks.ts';
import { JobKind } from '../queue/jobKinds.ts';
import {
  type PopulationWatchedPorts,
  withJobPopulationReadingWatched,
} from './jobPopulationWatch.ts';

/** Every operation gives the same answer; the private field fails any call on a view of the server. */
class AnsweringServer {
  readonly #answer: unknown;

  constructor(answer: unknown) {
    this.#answer = answer;
  }

  async answer(): Promise<unknown> {
    if (this.#answer instanceof Error) throw this.#answer;
    return this.#answer;
  }

  renewLease(): unknown {
    return this.#answer;
  }
}

const OPERATIONS = {
  confirmationServer: ['confirm'],
  reconcileServer: ['readPagesToReconcile', 'sendReconcileObservations'],
  categoryInferenceServer: ['readCategoryInferenceTargets'],
  saleIntakeClaim: ['claimSaleIntakes'],
  taskServer: ['claimPageSyncTasks'],
  listingTaskServer: ['claimListingTask'],
  commentTaskServer: ['claimCommentTask'],
  bundleAcceptTaskServer: ['claimBundleAcceptTask'],
  purchaseGreetingTaskServer: ['claimPurchaseGreetingTask'],
  importRequestServer: ['claimImportRequests'],
  bulkOperationProgressServer: ['readRunningBulkOperations', 'readPendingBulkOperationItems'],
  listingAwaitingItemIdServer: ['readAwaitingUrlIds'],
  salesListReadingServer: ['acceptSalesListPage'],
} as const;

function watchPorts(answer: unknown) {
  const attempts: JobAttempt[] = [];
  const metrics: AppMetric[] = [];
  const failures: unknown[] = [];
  const servers = Object.entries(OPERATIONS).map(([portName, operations]) => {
    const server = new AnsweringServer(answer);
    for (const operation of operations) Object.assign(server, { [operation]: server.answer });
    return [portName, server];
  });
  const ignore = () => {};
  const ports = withJobPopulationReadingWatched(
    withAppMetricsCounting({
      ...(Object.fromEntries(servers) as PopulationWatchedPorts), // the table names them all
      persistentJobFailures: { countJobAttempt: (attempt: JobAttempt) => attempts.push(attempt) },
      appMetricsSending: { countAppMetric: (metric: AppMetric) => metrics.push(metric) },
      jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(failure) },
      claimRefusals: { reportTaskClaimRefused: ignore },
      categoryInferenceMeasurements: {
        measureCategoryInferenceOutcome: ignore,
        measureCategoryInferenceRegistrationRefused: ignore,
      },
    }),
  );
  const ask = async (portName: keyof typeof OPERATIONS, operation: string, args: unknown[]) => {
    const server: object = ports[portName];
    return Reflect.apply(Reflect.get(server, operation), server, args);
  };
  return { ask, attempts, failures, metrics, ports };
}

const REFUSED = { kind: 'REFUSED', errorNumber: 'E-JOB-1' };
const CLAIMED = { kind: 'CLAIMED', claimedTasks: [] };
const NOT_DELIVERED = { kind: 'NOT_DELIVERED' };
const page = { salesList: { platformAccountId: '3' } };
const sellClaim = { platformAccountId: '3', jobKind: JobKind.PAGE_SYNC_TASKS_SELL };
const protectClaim = { platformAccountId: '3', jobKind: JobKind.PAGE_SYNC_TASKS_PROTECT };

test.each([
  ['confirmationServer', 'confirm', [{}], { isDelivered: true }, 'CONFIRMATION', null],
  ['reconcileServer', 'readPagesToReconcile', ['3'], { kind: 'SKIPPED' }, 'RECONCILE_PAGES', '3'],
  [
    'reconcileServer',
    'sendReconcileObservations',
    [sellClaim],
    'ANSWERED',
    'RECONCILE_OBSERVATIONS',
    '3',
  ],
  [
    'categoryInferenceServer',
    'readCategoryInferenceTargets',
    ['3'],
    { kind: 'READ' },
    'CATEGORY_INFERENCE_TARGETS',
    '3',
  ],
  ['saleIntakeClaim', 'claimSaleIntakes', ['3'], CLAIMED, 'SALE_INTAKES', '3'],
  ['taskServer', 'claimPageSyncTasks', [sellClaim], CLAIMED, 'PAGE_SYNC_TASKS_SELL', '3'],
  ['taskServer', 'claimPageSyncTasks', [protectClaim], CLAIMED, 'PAGE_SYNC_TASKS_PROTECT', '3'],
  ['listingTaskServer', 'claimListingTask', ['3'], CLAIMED, 'LISTING_TASKS', '3'],
  ['commentTaskServer', 'claimCommentTask', ['3'], CLAIMED, 'COMMENT_TASKS', '3'],
  ['bundleAcceptTaskServer', 'claimBundleAcceptTask', ['3'], CLAIMED, 'BUNDLE_ACCEPT', '3'],
  [
    'purchaseGreetingTaskServer',
    'claimPurchaseGreetingTask',
    ['3'],
    CLAIMED,
    'PURCHASE_GREETING',
    '3',
  ],
  ['importRequestServer', 'claimImportRequests', ['3'], CLAIMED, 'IMPORT_DETAILS', '3'],
  [
    'bulkOperationProgressServer',
    'readRunningBulkOperations',
    [],
    { isRead: true },
    'RUNNING_BULK_OPERATIONS',
    null,
  ],
  [
    'bulkOperationProgressServer',
    'readPendingBulkOperationItems',
    ['9'],
    { kind: 'READ' },
    'PENDING_BULK_OPERATION_ITEMS',
    null,
  ],
  [
    'listingAwaitingItemIdServer',
    'readAwaitingUrlIds',
    ['3'],
    { kind: 'READ' },
    'LISTINGS_AWAITING_ITEM_ID',
    '3',
  ],
  [
    'salesListReadingServer',
    'acceptSalesListPage',
    [page],
    { isDelivered: true },
    'SALES_LIST_PAGES',
    '3',
  ],
] as const)(
  '%s.%s that answers ends the failures of its reading',
  async (portName, operation, args, answer, jobName, platformAccountId) => {
    const { ask, attempts, failures, metrics } = watchPorts(answer);
    expect(await ask(portName, operation, [...args])).toBe(answer);
    expect(attempts).toEqual([{ jobName, platformAccountId, isSucceeded: true }]);
    expect(metrics).toMatchObject([
      { metricKind: AppMetricKind.JOB_POPULATION_READING, outcomeKind: jobName, errorNumber: null },
    ]);
    expect(failures).toEqual([]);
  },
);

test.each([
  ['confirmationServer', 'confirm', { isDelivered: false }, 'NOT_DELIVERED'],
  ['reconcileServer', 'readPagesToReconcile', REFUSED, 'REFUSED'],
  ['listingTaskServer', 'claimListingTask', NOT_DELIVERED, 'NOT_DELIVERED'],
  ['bulkOperationProgressServer', 'readRunningBulkOperations', { isRead: false }, 'NOT_READ'],
  ['bulkOperationProgressServer', 'readPendingBulkOperationItems', { kind: 'ABSENT' }, 'ABSENT'],
] as const)(
  '%s.%s that gives no answer is a failure, not an empty list',
  async (portName, operation, answer, answerKind) => {
    const { ask, attempts, failures, metrics } = watchPorts(answer);
    expect(await ask(portName, operation, ['3'])).toBe(answer);
    expect(attempts).toMatchObject([{ isSucceeded: false, errorNumber: 'E-JOB-180' }]);
    expect(failures).toMatchObject([{ errorNumber: 'E-JOB-180', messageValues: { answerKind } }]);
    expect(metrics).toMatchObject([
      { metricKind: AppMetricKind.UNEXPECTED_JOB_FAILURE, errorNumber: 'E-JOB-180' },
      { metricKind: AppMetricKind.JOB_POPULATION_READING, errorNumber: 'E-JOB-180' },
    ]);
  },
);

test('a refusal, a thrown failure and the other operations count nothing', async () => {
  const refused = { isDelivered: false, refusedErrorNumber: 'E-JOB-1' };
  const confirmation = watchPorts(refused);
  expect(await confirmation.ask('confirmationServer', 'confirm', [{}])).toBe(refused);

  const claim = watchPorts(REFUSED);
  expect(await claim.ask('commentTaskServer', 'claimCommentTask', ['3'])).toBe(REFUSED);
  expect(await claim.ask('commentTaskServer', 'renewLease', [])).toBe(REFUSED);

  const failure = new Error('not in shape');
  const broken = watchPorts(failure);
  await expect(broken.ask('taskServer', 'claimPageSyncTasks', [sellClaim])).rejects.toBe(failure);

  for (const { attempts, failures, metrics } of [confirmation, claim, broken]) {
    expect([...attempts, ...failures, ...metrics]).toEqual([]);
  }
});
