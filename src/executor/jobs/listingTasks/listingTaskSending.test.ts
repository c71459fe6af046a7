import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { LeaseRenewalAnswer } from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { ListingReportDelivery } from '#executor/jobs/listingReports/listingReportDelivery.ts';
import {
  type ListingSuccessReport,
  ServerReportResponseKind,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import type { PagesOfAccount } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import type { ListingSeen } from '../shared/listingSearchWindow.ts';
import {
  type ClaimedListingTask,
  CreationRequestSendingHistoryKind,
  type ListingCreationOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '../shared/listingTaskRecords.ts';
import { ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import { FirstCreationRequestTimes } from './firstCreationRequestTimes.ts';
import { ListingTaskSending, type ListingTaskSendingPorts } from './listingTaskSending.ts';

const NOW = new Date('2026-04-01T00:00:00Z');

const CLAIMED: ClaimedListingTask = {
  claimedTask: {
    taskKind: TaskKind.LISTING_TASK,
    taskId: '7',
    platformAccountId: '3',
    claimId: 'claim',
    leaseDurationSeconds: 120,
    leaseRequestSentAt: NOW,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  },
  platformCode: 'MERCARI',
  claimedAt: NOW.toISOString(),
  isClaimedFirstTime: false,
  productId: '1',
  imagesToSend: [],
  contentToSend: {
    variants: [
      {
        variationId: '1',
        variationName: null,
        price: 1000,
        quantity: 1,
        skuCode: null,
        janCode: null,
        listingSwitchId: 5,
      },
    ],
    title: 'お茶',
    description: null,
    imagePaths: [],
    condition: 'NEW',
    listingFields: {},
    shippingPayer: 'SELLER',
    shippingDuration: 'WITHIN_1_2_DAYS',
    shippingOriginPrefecture: '東京都',
  },
  isWarningAccepted: false,
  isUnattendedListing: false,
  shouldAcceptPlatformWarnings: false,
  consentedWarningKindCode: null,
  platformIsCrossListingSource: false,
};

const triageOf = (meaning: PlatformResponseMeaning, errorNumber = 'E-TEST-001') => ({
  meaning,
  errorNumber,
  platformErrorCode: null,
  platformMessage: null,
});

/**
 * The marketplace warns until the warning is accepted, refuses a repetition for 30 minutes, and shows no
 * listing of the seller.
 */
async function runListingJob(
  claimed: ClaimedListingTask,
  {
    hasJustTakenOver = false,
    isSendingHeld = false,
    isOutOfReach = false,
    isSelvioEnding = false,
    isVariationReadingBroken = false,
    listingsSeen = [] as readonly ListingSeen[],
    minutesForPhotos = 0,
    minutesPcIsSlow = 0,
    minutesSinceSent = 0,
    minutesSinceSentAgain = 0,
    minutesUntilTurn = 0,
    queuedReports = [] as readonly ListingSuccessReport[],
    renewal = null as LeaseRenewalAnswer | null,
    reportStatus = 200,
  } = {},
) {
  let now = NOW;
  const reports: string[] = [];
  const sendings: boolean[] = [];
  const failures: unknown[] = [];
  const createListing = async ({
    isStillToCreate,
    shouldAcceptWarnings,
  }: ListingToCreate): Promise<ListingCreationOutcome> => {
    const notSucceeded = {
      kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
      receivedWarning: null,
    } as const;
    now = new Date(now.getTime() + minutesUntilTurn * 60_000);
    if (!(await isStillToCreate())) {
      const { number } = PlatformErrorNumber.NO_LONGER_TO_SEND;
      return { ...notSucceeded, responseTriage: triageOf(PlatformResponseMeaning.NETWORK, number) };
    }
    sendings.push(shouldAcceptWarnings);
    return shouldAcceptWarnings
      ? {
          kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
          externalItemId: 'm1',
          urlId: null,
        }
      : {
          ...notSucceeded,
          responseTriage: triageOf(PlatformResponseMeaning.WARNING),
          receivedWarning: {
            content: {},
            isDuplicateListingWarning: false,
            consentableWarningKindCode: '911',
          },
        };
  };
  const jobFailures = { reportUnexpectedJobFailure: (failure: unknown) => failures.push(failure) };
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const firstCreationRequestTimes = new FirstCreationRequestTimes({ deviceStorage, jobFailures });
  const listingReportDelivery = new ListingReportDelivery({
    deviceStorage,
    jobFailures,
    sendingNotes: firstCreationRequestTimes,
    reportLosses: { logUndeliveredReport: () => {}, logUnreadableStoredPart: () => {} },
    listingReportServer: {
      sendListingSuccessReport: async ({ externalItemId }) => {
        reports.push(`LISTED ${externalItemId}`);
        return {
          kind: ServerReportResponseKind.ANSWERED,
          httpStatus: reportStatus,
          isSkippedByServer: false,
        };
      },
    },
  });
  for (const minutes of [minutesSinceSent, minutesSinceSentAgain]) {
    if (minutes === 0) continue;
    const sentAt = new Date(NOW.getTime() - minutes * 60_000);
    await firstCreationRequestTimes.keepCreationRequestSending({
      listingTaskId: '7',
      platformAccountId: '3',
      sentAt,
      sentTitle: 'お茶',
      claimedAt: sentAt,
      sentImageReferences: [],
    });
  }
  const clock = new PcClock({
    clock: () => now.getTime() - minutesPcIsSlow * 60_000,
    uptime: () => now.getTime(),
  });
  clock.receiveServerNow(now, clock.now());
  const ports: Partial<ListingTaskSendingPorts> = {
    clock,
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([
      [
        'MERCARI',
        {
          listingCreation: { createListing, isSentTitleKeptBeforeCreationRequest: false },
          requiredListingFields: [],
          ownListingReading: {
            readOwnListingsSince: async () =>
              isOutOfReach
                ? { isSucceeded: false, triage: triageOf(PlatformResponseMeaning.NETWORK) }
                : { isSucceeded: true, succeededValue: { listingsSeen, isReadPastBoundary: true } },
          },
          listingVariationsReading: isVariationReadingBroken
            ? {
                readListingVariations: async () => ({
                  isSucceeded: false,
                  triage: triageOf(PlatformResponseMeaning.PLATFORM_ERROR),
                }),
              }
            : null,
          salesListPageReading: {
            readSalesListPage: async () => ({
              isSucceeded: true,
              succeededValue: {
                pageContent: { soldListings: [], emptyMessageShown: true },
                nextPagePosition: null,
              },
            }),
          },
          duplicateSubmissionRefusal: {
            confirmedRefusalWindowMilliseconds: 30 * 60_000,
            isSubmissionTokenKeptAcrossClaims: true,
            isRefusedForSameTitleAsLastListing: false,
            isRefusedOnlyForOwnSubmission: true,
            submissionTokenOf: () => null,
          },
        } as Partial<PlatformAdapter> as PlatformAdapter, // what a listing without photos asks for
      ],
    ]),
    platformSendingHolds: {
      isSendingHeld: () => isSendingHeld,
      isSellingHeldByWritingRefusal: () => false,
    },
    platformOperationUnits: { openOperationUnit: () => {}, closeOperationUnit: () => {} },
    changesUnderWay: { beginChange: () => !isSelvioEnding },
    loginEvidence: { reportLoginEvidence: () => {} },
    breakdownsOverContent: { isJudgement: async () => true, forget: async () => {} },
    jobFailures,
    taskServer: {
      renewLease: async () =>
        renewal ?? {
          isDelivered: true,
          isRenewed: true,
          leaseDurationSeconds: 120,
          leaseRequestSentAt: clock.now(),
        },
    },
    delayTimer: { runAfter: () => () => {} },
    declaredSalesLists: [],
    reconcileServer: {
      readPagesToReconcile: async () => ({
        kind: ReconcileServerAnswerKind.ANSWERED,
        pagesOfAccount: { pagesToReconcile: [] } as Partial<PagesOfAccount> as PagesOfAccount, // all that a search asks for
      }),
    },
    firstCreationRequestTimes,
    operatingDeviceTakeover: { readTakeoverTime: async () => (hasJustTakenOver ? NOW : null) },
    productImages: {
      fetchImagesToSend: async () => {
        now = new Date(NOW.getTime() + minutesForPhotos * 60_000);
        return { isFetched: true, imagesToSend: [] };
      },
    },
    listingTaskServer: {
      claimListingTask: async () => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [claimed],
      }),
      reportListingTaskOutcome: async (_claimed, { kind }) => {
        reports.push(kind);
        return { isDelivered: true, isSkipped: false };
      },
    },
    listingSuccessReports: {
      readQueuedReports: async () => ({ isRead: true, queuedReports, takenReports: [] }),
      queueAndSendReport: (report) => listingReportDelivery.queueAndSendReport(report),
    },
    holdMillisecondsAfterListingLimits: [1],
  };
  const sending = new ListingTaskSending(ports as ListingTaskSendingPorts); // nothing waits in hand for long
  await sending.runListingJob({
    platformAccountId: '3',
    jobKind: JobKind.LISTING_TASKS,
    jobIdentity: 'LISTING_TASKS:3',
  });
  expect(failures).toEqual([]);
  const history = await firstCreationRequestTimes.readSendingHistory('7');
  return {
    reports,
    sendings,
    isNoted: history.kind !== CreationRequestSendingHistoryKind.NOT_SENT,
  };
}

test.each([
  ['held for the seller', {}, [false], 'WARNING_HELD'],
  ['accepted as the seller answered', { isWarningAccepted: true }, [false, true], 'LISTED m1'],
  [
    'accepted as the seller has set',
    { shouldAcceptPlatformWarnings: true },
    [false, true],
    'LISTED m1',
  ],
])('a warning of the marketplace is %s', async (_name, answers, sendings, report) => {
  expect(await runListingJob({ ...CLAIMED, ...answers })).toEqual({
    sendings,
    reports: [report],
    // Notes of finished tasks would push out those of open ones.
    isNoted: false,
  });
});

test('what the seller has looked for in vain after a lost answer is listed, though others of its title are there', async () => {
  const listedTimeRange = { earliestListedAt: NOW, latestListedAt: NOW };
  const listing = { urlId: null, title: 'お茶', listedTimeRange, imageReferencesOnPlatform: null };
  const listingsSeen = ['m5', 'm6'].map((externalItemId) => ({ ...listing, externalItemId }));
  const sendings = async (isClaimedFirstTime: boolean) => {
    const claimed = { ...CLAIMED, isWarningAccepted: true, isClaimedFirstTime };
    return (await runListingJob(claimed, { listingsSeen, minutesSinceSent: 60 })).sendings;
  };
  expect(await sendings(false)).toEqual([]);
  // After the seller's answer the server counts the claims anew, so this one is the first.
  expect(await sendings(true)).toEqual([false, true]);
});

test('a listing is noted until the server knows it', async () => {
  const claimed = { ...CLAIMED, isWarningAccepted: true };
  expect(await runListingJob(claimed, { reportStatus: 503 })).toMatchObject({ isNoted: true });
});

test.each<[string, LeaseRenewalAnswer]>([
  ['refused', { isDelivered: true, isRenewed: false }],
  ['not answered', { isDelivered: false }],
])(
  'with a lease that is %s nothing is listed, and the task goes back: another PC may have it',
  async (_, renewal) => {
    const left = await runListingJob(CLAIMED, { renewal });
    expect(left).toMatchObject({ sendings: [], reports: ['RELEASED'] });
  },
);

test('a PC that slept until the turn of its request lists nothing', async () => {
  expect(await runListingJob(CLAIMED, { minutesUntilTurn: 10 })).toEqual({
    sendings: [],
    reports: ['RELEASED'],
    isNoted: false,
  });
});

test.each([
  ['7', 'LISTED m9'],
  // Task 6 listed a piece that was sold since, and task 7 is to list the next one.
  ['6', 'LISTED m1'],
])('a report of task %s that the server has not taken yet', async (listingTaskId, report) => {
  const queued: ListingSuccessReport = {
    listingTaskId,
    claimId: 'earlier claim',
    claimedAt: NOW.toISOString(),
    externalItemId: 'm9',
    urlId: null,
    listedVariations: [{ listingSwitchId: 5, externalVariantId: null }],
    crossListingCheck: null,
  };
  const claimed = { ...CLAIMED, isWarningAccepted: true };
  const { reports } = await runListingJob(claimed, { queuedReports: [queued] });
  expect(reports).toEqual([report]);
});

test.each([
  ['Selvio still prepares when it ends', { isSelvioEnding: true }, ['RELEASED']],
  ['comes while the marketplace takes no requests', { isSendingHeld: true }, []],
])('a listing that %s is left for later', async (_name, circumstances, reports) => {
  const left = await runListingJob(CLAIMED, circumstances);
  expect(left).toEqual({ sendings: [], reports, isNoted: false });
});

test('a repetition that the marketplace would no longer refuse is not sent', async () => {
  const claimed = { ...CLAIMED, isWarningAccepted: true };
  const repeated = await runListingJob(claimed, { minutesSinceSent: 28, minutesForPhotos: 1 });
  expect(repeated).toEqual({ sendings: [false, true], reports: ['LISTED m1'], isNoted: false });
  // The task waits in hand, and looks for what the first request may have listed.
  const late = await runListingJob(claimed, { minutesSinceSent: 29, minutesForPhotos: 2 });
  expect(late).toEqual({ sendings: [], reports: [], isNoted: true });
  const lateOnSlowPc = { minutesSinceSent: 29, minutesForPhotos: 2, minutesPcIsSlow: 5 };
  expect(await runListingJob(claimed, lateOnSlowPc)).toMatchObject({ sendings: [] });
});

test.each([
  [true, [false, true]],
  [false, []],
])(
  'on a new main PC a task that no PC has had before (%s) is listed at once',
  async (isClaimedFirstTime, sendings) => {
    const claimed = { ...CLAIMED, isWarningAccepted: true, isClaimedFirstTime };
    expect(await runListingJob(claimed, { hasJustTakenOver: true })).toMatchObject({ sendings });
  },
);

test.each([
  [9, []],
  [11, [false, true]],
])(
  '%i minutes after the last of two sendings the marketplace can show what they listed',
  async (minutes, sendings) => {
    const claimed = { ...CLAIMED, isWarningAccepted: true };
    const sent = { minutesSinceSent: 40, minutesSinceSentAgain: minutes };
    expect(await runListingJob(claimed, sent)).toMatchObject({ sendings });
  },
);

test('a listing whose variations can never be read is left to the seller', async () => {
  const claimed = { ...CLAIMED, isWarningAccepted: true };
  const { reports } = await runListingJob(claimed, { isVariationReadingBroken: true });
  expect(reports).toEqual(['UNCERTAIN']);
});
