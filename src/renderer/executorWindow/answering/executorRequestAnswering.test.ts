import { expect, test } from 'vitest';
import { AppMetricKind } from '#executor/jobs/appMetrics/appMetric.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { JobExecutorStartOutcome } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import { PublicCommentDeletionRefusal } from '#executor/jobs/screenServices/publicCommentDeletionPolicy.ts';
import { ListingVariationsReadingRefusal } from '#executor/jobs/screenServices/screenCallRefusals.ts';
import { SettlementImportStatusKind } from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import {
  executorRequestAnswerOf,
  executorRequestOf,
} from '#executor/requests/executorRequestPolicy.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ExecutorAbsence, ExecutorRequestAnswering } from './executorRequestAnswering.ts';
import type { AskedExecutor } from './executorRequestAnswers.ts';
import { executorRequestFailureCountingOf } from './executorRequestFailureCounting.ts';

type ScreenOperations = Partial<AskedExecutor['screenOperations']>;

function newAnswering(
  executor: ExecutorAbsence | (Partial<AskedExecutor> & object),
  { untilAttemptEnds = async () => {}, isTooLate = false } = {},
) {
  const counted: unknown[] = [];
  const answering = new ExecutorRequestAnswering({
    untilAttemptEnds,
    delayTimer: {
      runAfter: (_milliseconds, run) => {
        if (isTooLate) run();
        return () => {};
      },
    },
    readExecutor: () =>
      typeof executor === 'string'
        ? executor
        : ({
            isRunning: () => true,
            untilStartIsDecided: async () => {},
            ...executor,
          } as AskedExecutor), // asked for no more than this
    requestReceiving: {
      onExecutorRequest: () => () => {},
      answerExecutorRequest: async () => {},
    },
    requestLogs: { logExecutorRequestFailure: () => {}, logExecutorStartOutcome: () => {} },
    requestFailureCounting: executorRequestFailureCountingOf(() => ({
      countAppMetric: (metric) => counted.push(metric),
    })),
  });
  return { answering, counted };
}

const answeringWith = (screenOperations: ScreenOperations) =>
  newAnswering({ screenOperations: screenOperations as AskedExecutor['screenOperations'] });

const CONFIRMATION = { requestKind: 'REQUEST_CONFIRMATION_NOW' };
const START = { requestKind: 'START_AS_OPERATING_DEVICE' };
const notStarted = {
  isRunning: () => false,
  isRefusingNewWork: () => false,
  start: async () => JobExecutorStartOutcome.STARTED,
};

test.each([
  [ExecutorAbsence.NOT_ASSEMBLED_YET, { requestKind: 'UNHEARD_OF' }, 'E-ASSEMBLY-103'],
  [ExecutorAbsence.NOT_ASSEMBLED_YET, CONFIRMATION, 'E-ASSEMBLY-101'],
  [ExecutorAbsence.NOT_STARTED_IN_WINDOW, START, 'E-ASSEMBLY-108'],
  [notStarted, CONFIRMATION, 'E-ASSEMBLY-102'],
  [{ ...notStarted, isRefusingNewWork: () => true }, START, 'E-ASSEMBLY-102'],
])('%o refuses %j with %s', async (executor, request, errorNumber) => {
  const { answering, counted } = newAnswering(executor);
  const answer = await answering.answerExecutorRequest(request);
  expect(answer).toMatchObject({ isAnswered: false, errorNumber });
  expect(counted).toEqual([]);
});

test('what is asked while the executor starts is answered once it runs', async () => {
  let isStarted = false;
  const { answering } = newAnswering({
    isRunning: () => isStarted,
    untilStartIsDecided: async () => {
      isStarted = true;
    },
    requestConfirmationNow: () => {},
  });
  expect(await answering.answerExecutorRequest(CONFIRMATION)).toMatchObject({ isAnswered: true });
});

test.each([
  ['the executor to be assembled', 'E-ASSEMBLY-101'],
  ['its start', 'E-ASSEMBLY-102'],
])(
  'what has waited too long for %s is refused, before the screen gives it up',
  async (awaited, errorNumber) => {
    const never = () => new Promise<void>(() => {});
    const { answering } =
      awaited === 'its start'
        ? newAnswering({ ...notStarted, untilStartIsDecided: never }, { isTooLate: true })
        : newAnswering(ExecutorAbsence.NOT_ASSEMBLED_YET, {
            untilAttemptEnds: never,
            isTooLate: true,
          });
    expect(await answering.answerExecutorRequest(CONFIRMATION)).toMatchObject({ errorNumber });
  },
);

test('an executor that stands still can be started', async () => {
  const { answering } = newAnswering(notStarted);
  expect(await answering.answerExecutorRequest(START)).toMatchObject({ startOutcome: 'STARTED' });
});

test.each(['REPORT_LOGIN_WINDOW_OPENED', 'REPORT_LOGIN_OPERATION_COMPLETED'])(
  'an executor that stands still, as another PC is the main one, hears %s',
  async (requestKind) => {
    const heard: string[] = [];
    const hear = (platformCode: string) => void heard.push(platformCode);
    const screenOperations = {
      registerLoginWindowOpened: hear,
      registerLoginOperationCompleted: hear,
    } as unknown as AskedExecutor['screenOperations']; // asked for no more than this
    const { answering } = newAnswering({ ...notStarted, screenOperations });
    await answering.answerExecutorRequest({ requestKind, platformCode: 'MERCARI' });
    expect(heard).toEqual(['MERCARI']);
  },
);

test.each([
  [
    new CallerMistakeError(JobErrorNumber.PLATFORM_ADAPTER_ABSENT, {
      componentName: 'test',
      platformCode: null,
      platformAccountId: null,
    }),
    JobErrorNumber.PLATFORM_ADAPTER_ABSENT.number,
  ],
  [new Error('odd'), 'E-ASSEMBLY-104'],
])('%s is answered, and counted as %s', async (failure, errorNumber) => {
  const { answering, counted } = newAnswering({
    repeatServerReadAtNextConfirmation: () => {
      throw failure;
    },
  });
  const request = { requestKind: 'REPORT_SCREEN_REREAD_NOT_FINISHED', triggerKind: 'PRODUCT_LIST' };
  expect(await answering.answerExecutorRequest(request)).toMatchObject({
    refusal: 'REQUEST_FAILED_UNEXPECTEDLY',
    errorNumber: 'E-ASSEMBLY-104',
  });
  expect(counted).toEqual([
    {
      metricKind: AppMetricKind.EXECUTOR_REQUEST_FAILURE,
      platformCode: null,
      outcomeKind: 'REPORT_SCREEN_REREAD_NOT_FINISHE',
      errorNumber,
    },
  ]);
});

const account = { platformAccountId: 5, externalItemId: 'm1' };
const shipping = { payer: 'SELLER', duration: null, originPrefecture: null };
const lookedUp = (observationKind: PageObservationKind, prices: readonly number[]) =>
  ({
    lookUpListingForScreen: async () => ({
      isCalled: true,
      platformCallOutcome: {
        isSucceeded: true,
        succeededValue: {
          pageState: { observationKind },
          observedPrices: prices.map((price) => ({ price })),
          listingDetails: { title: '皿', description: null, condition: null, shipping },
        },
      },
    }),
  }) as unknown as ScreenOperations; // the answer takes no more of the page

test.each<[object, ScreenOperations, object]>([
  [
    { requestKind: 'READ_SNAPSHOT_REFRESH_STATUSES', platformAccountIds: [5, 5, 9] },
    {
      readSnapshotRefreshStatus: (id) =>
        id === '9' ? { kind: SnapshotRefreshStatusKind.READING } : undefined,
    },
    {
      snapshotRefreshStatuses: [
        { platformAccountId: 5, snapshotRefreshStatus: null },
        { platformAccountId: 5, snapshotRefreshStatus: null },
        { platformAccountId: 9, snapshotRefreshStatus: { kind: 'READING' } },
      ],
    },
  ],
  [
    { requestKind: 'READ_LISTING_VARIATIONS', ...account },
    {
      readListingVariations: async () => ({
        isCalled: false,
        refusal: ListingVariationsReadingRefusal.ACCOUNT_NOT_CONFIRMED,
      }),
    },
    { listingVariations: { isRead: false, errorNumber: 'E-ASSEMBLY-105', platformMessage: null } },
  ],
  [
    { requestKind: 'READ_BUNDLE_LISTING_DETAILS', ...account },
    lookedUp(PageObservationKind.IN_DRAFTS, [500, 500]),
    { bundleListingDetails: { bundleListing: { observedState: 'PAUSED', price: 500, shipping } } },
  ],
  [
    { requestKind: 'READ_BUNDLE_LISTING_DETAILS', ...account },
    lookedUp(PageObservationKind.OPEN, [500, 600]),
    { bundleListingDetails: { bundleListing: { price: null } } },
  ],
  [
    { requestKind: 'READ_BUNDLE_LISTING_DETAILS', ...account },
    lookedUp(PageObservationKind.ABSENT, [500]),
    { bundleListingDetails: { isRead: false, errorNumber: 'E-ASSEMBLY-113' } },
  ],
  [
    { requestKind: 'DELETE_PUBLIC_COMMENT', ...account, externalCommentId: '1', deletionId: 'd' },
    {
      requestPublicCommentDeletion: () => ({
        isAccepted: false,
        refusal: PublicCommentDeletionRefusal.LOGIN_REQUIRED,
      }),
    },
    { publicCommentDeletion: { refusal: 'LOGIN_REQUIRED', errorNumber: 'E-ASSEMBLY-133' } },
  ],
  [
    { requestKind: 'READ_SETTLEMENT_IMPORT_STATUSES' },
    {
      readSettlementImportStatuses: () => ({
        historyReadingErrorNumber: null,
        statusesByPlatform: new Map([
          [
            'RAKUMA',
            {
              kind: SettlementImportStatusKind.IMPORTED,
              importedUntil: new Date(0),
              tally: null,
              unreachableBefore: null,
            },
          ],
        ]),
      }),
    },
    {
      settlementImportStatuses: {
        platformStatuses: [
          { platformCode: 'RAKUMA', status: { importedUntil: '1970-01-01T00:00:00.000Z' } },
        ],
      },
    },
  ],
])('%j is answered so that the screen reads it', async (received, operations, fields) => {
  const answer = await answeringWith(operations).answering.answerExecutorRequest(received);
  expect(answer).toMatchObject({ isAnswered: true, ...fields });
  const request = executorRequestOf(received);
  expect(request && executorRequestAnswerOf(request, structuredClone(answer))).toEqual(answer);
});
