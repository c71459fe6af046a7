import { expect, test, vi } from 'vitest';
import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { LeaseRenewalAnswer } from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { ChangesUnderWay } from '#executor/jobs/queue/changesUnderWay.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type { ExchangeClue } from '#executor/platformSessions/triage/exchangeClue.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { BreakdownsOverContent } from '../shared/breakdownsOverContent.ts';
import { TaskClaimAnswerKind, TaskSendingRunEnding } from '../shared/claimedTaskPolicy.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import {
  type ClaimedPageSync,
  type ContentToSend,
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageSyncToSend,
  QuantityChange,
} from '../shared/pageSyncRecords.ts';
import type { PageSyncReport, PageSyncSendingOutcome } from '../shared/pageSyncReport.ts';
import { PlatformAnswers } from '../shared/platformAnswers.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import { PageSyncTaskSending } from './pageSyncTaskSending.ts';

const CLAIMED_AT = Date.parse('2026-04-01T00:00:00Z');

const triageOf = (meaning: PlatformResponseMeaning): PlatformTriage => ({
  meaning,
  errorNumber: `E-TEST-${meaning}`,
  platformErrorCode: null,
  platformMessage: null,
});

const LOWERING: PageSyncToSend = {
  desiredPageAction: DesiredPageAction.KEEP,
  isLowerOnly: false,
  variations: [
    {
      variationId: '1',
      isKeptOnPage: true,
      desiredQuantity: 1,
      quantityChange: QuantityChange.LOWER,
      isRaiseAllowed: true,
      lastSentPrice: null,
      priceToSend: null,
      isListedOnPage: true,
    },
  ],
  contentToSend: null,
  isWarningAccepted: false,
  shouldAcceptPlatformWarnings: false,
  consentedWarningKindCode: null,
  shouldDeleteProduct: false,
  lastSentListingFields: {},
  tradesAppliedToStock: [],
};
const PHOTOS: ContentToSend = {
  title: null,
  description: null,
  condition: null,
  imagePaths: ['p/a.jpg'],
  listingFields: null,
  shipping: null,
  variations: [],
  itemsSentToPlatform: [],
  itemsNotReflected: [],
  listingFieldNamesKeptFromOpenPage: [],
};
const ENDING: PageSyncToSend = {
  ...LOWERING,
  desiredPageAction: DesiredPageAction.END,
  variations: [],
};

/** One account with one page for each sync, which holds 3 pieces and is open. */
function startSending(
  syncs: readonly PageSyncToSend[],
  answer: (plan: PageSyncSendingPlan, sendingCount: number) => PageSyncSendingOutcome | null,
  reading: Partial<PageReadingBeforeSending> = {},
) {
  let now = CLAIMED_AT;
  const quantities = new Map<string, number>();
  const isEnded = new Set<string>();
  const sentSides: string[] = [];
  const reports: PageSyncReport[] = [];
  const pageSync: PageSyncPort = {
    readPageBeforeSending: async ({ externalItemId }) => ({
      isSucceeded: true,
      succeededValue: {
        variationReadings: [
          { variationId: '1', quantity: quantities.get(externalItemId) ?? 3, price: null },
        ],
        quantitiesInOrdersNotYetApplied: [],
        observedListingFields: null,
        ...reading,
      },
    }),
    sendPageSync: async ({ externalItemId }, plan) => {
      sentSides.push(plan.sendingSides.join('+'));
      const refusal = answer(plan, sentSides.length);
      if (refusal) return refusal;
      for (const { quantity } of plan.quantitiesToSend) quantities.set(externalItemId, quantity);
      if (plan.pageOperationToSend === DesiredPageAction.END) isEnded.add(externalItemId);
      return { isSent: true, addedVariations: [] };
    },
    rereadPage: async ({ externalItemId }) => ({
      isRead: true,
      variationReadings: [
        { variationId: '1', quantity: quantities.get(externalItemId) ?? 3, price: null },
      ],
      observationKind: isEnded.has(externalItemId)
        ? PageObservationKind.STOPPED
        : PageObservationKind.OPEN,
    }),
    checkPage: async () => ({ isRead: true, observationKind: PageObservationKind.OPEN }),
  };
  const claimed = syncs.map((pageSyncToSend, index): ClaimedPageSync => {
    const taskId = String(index + 1);
    return {
      claimedTask: {
        taskKind: TaskKind.PAGE_SYNC_TASK,
        taskId,
        platformAccountId: '3',
        claimId: 'claim',
        leaseDurationSeconds: 120,
        leaseRequestSentAt: new Date(now),
        hasCalledPlatform: false,
        isLeaseRenewalRefused: false,
      },
      pageSyncToSend,
      listingPage: { externalItemId: taskId, urlId: null, productId: '7', listedVariations: [] },
    };
  });
  const taskServer = {
    claimPageSyncTasks: async () => ({
      kind: TaskClaimAnswerKind.CLAIMED as const,
      claimedTasks: claimed.map((one) => ({
        ...one,
        claimedTask: { ...one.claimedTask, leaseRequestSentAt: new Date(now) },
      })),
    }),
    renewLease: vi.fn(
      async (): Promise<LeaseRenewalAnswer> => ({
        isDelivered: true,
        isRenewed: true,
        leaseDurationSeconds: 120,
        leaseRequestSentAt: new Date(now),
      }),
    ),
    giveBackAsLoggedOut: vi.fn(async () => {}),
    reportPageSyncResult: async (_task: unknown, report: PageSyncReport) => {
      reports.push(report);
      return { isDelivered: true as const, isSkipped: false };
    },
  };
  const receiveNewWork = vi.fn();
  const pass = (milliseconds: number) => {
    now += milliseconds;
  };
  const fetchImagesOfPaths = vi.fn(async () => ({ isFetched: true as const, imagesToSend: [] }));
  const changesUnderWay = new ChangesUnderWay();
  const isSendingHeld = vi.fn(() => false);
  const platformAnswers = new PlatformAnswers();
  const deviceStorage = new LocalStorageDeviceStorage(newMemoryStorage());
  const sending = new PageSyncTaskSending({
    platformAnswers,
    breakdownsOverContent: new BreakdownsOverContent({ deviceStorage, platformAnswers }),
    changesUnderWay,
    clock: { now: () => new Date(now) },
    delayTimer: {
      runAfter: (_milliseconds, step) => {
        const timer = setImmediate(step);
        return () => clearImmediate(timer);
      },
    },
    accounts: {
      platformCodeOf: () => 'RAKUMA',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([
      ['RAKUMA', { pageSync } as Partial<PlatformAdapter> as PlatformAdapter],
    ]),
    platformOperationUnits: { openOperationUnit: () => {}, closeOperationUnit: () => {} },
    platformSendingHolds: { isSendingHeld, isSellingHeldByWritingRefusal: () => false },
    loginEvidence: { reportLoginEvidence: () => {} },
    jobFailures: {
      reportUnexpectedJobFailure: (failure) => {
        throw failure;
      },
    },
    claimRefusals: { reportTaskClaimRefused: () => {} },
    newWork: { receiveNewWork },
    productImages: { fetchImagesOfPaths },
    taskServer,
  });
  const run = (
    jobKind:
      | JobKind.PAGE_SYNC_TASKS_PROTECT
      | JobKind.PAGE_SYNC_TASKS_SELL = JobKind.PAGE_SYNC_TASKS_PROTECT,
    isWithdrawalExpected = () => false,
  ) => sending.sendPageSyncTasksOf({ platformAccountId: '3', jobKind, isWithdrawalExpected });
  return {
    changesUnderWay,
    fetchImagesOfPaths,
    isSendingHeld,
    pageSync,
    pass,
    receiveAnswer: () => platformAnswers.receiveAnswer('RAKUMA', new Date(now)),
    reports,
    receiveNewWork,
    run,
    sentSides,
    taskServer,
  };
}

const refusedFor =
  (
    meaning: PlatformResponseMeaning,
    side = PageSyncSendingSide.PROTECTING,
    exchangeClue?: ExchangeClue,
  ) =>
  (): PageSyncSendingOutcome => ({
    isSent: false,
    triage: { ...triageOf(meaning), exchangeClue },
    failedSendingSides: [side],
    receivedWarning: null,
    pageOperationSentBeforeFailure: null,
  });

test('refused content does not hold up what protects from a second sale', async () => {
  const { reports, run, sentSides } = startSending(
    [{ ...LOWERING, contentToSend: { ...PHOTOS, imagePaths: null, title: 'コート' } }],
    (_plan, sendingCount) =>
      sendingCount === 1
        ? refusedFor(PlatformResponseMeaning.CONTENT_REJECTED, PageSyncSendingSide.SELLING)()
        : null,
  );
  await run();
  expect(sentSides).toEqual(['PROTECTING+SELLING', 'PROTECTING']);
  expect(reports).toMatchObject([
    {
      kind: 'FINISHED',
      sentQuantities: [{ variationId: '1', quantity: 1 }],
      contentIssue: { state: 'REJECTED_BY_PLATFORM', errorNumber: 'E-TEST-CONTENT_REJECTED' },
    },
  ]);
});

test('what could have been refused, but was taken, leaves nothing to mend', async () => {
  const contentToSend = { ...PHOTOS, imagePaths: null, title: 'コート' };
  const contentRefusal = triageOf(PlatformResponseMeaning.CONTENT_REJECTED);
  const { reports, run } = startSending([{ ...LOWERING, contentToSend }], () => null, {
    contentRefusal,
  });
  await run();
  expect(reports).toMatchObject([{ kind: 'FINISHED', isContentSent: true, contentIssue: null }]);
});

test.each([PlatformResponseMeaning.UNKNOWN, PlatformResponseMeaning.NETWORK])(
  'a marketplace that is down has refused nothing: the content goes out later (%s)',
  async (meaning) => {
    const { SELLING } = PageSyncSendingSide;
    const exchangeClue = { endpoint: 'POST items', httpStatus: 503 };
    const down = refusedFor(meaning, SELLING, exchangeClue);
    const contentToSend = { ...PHOTOS, imagePaths: null, title: 'コート' };
    const variations = LOWERING.variations.map((one) => ({ ...one, desiredQuantity: 3 }));
    const { reports, run, sentSides } = startSending(
      [
        { ...LOWERING, contentToSend },
        { ...LOWERING, contentToSend, variations },
      ],
      ({ sendingSides }) => (sendingSides.includes(SELLING) ? down() : null),
    );
    await run();
    expect(sentSides).toEqual(['PROTECTING+SELLING', 'PROTECTING', 'SELLING']);
    expect(reports).toMatchObject([
      { kind: 'FINISHED', shouldSendAgain: true, contentIssue: null },
      { kind: 'RELEASED', releaseReason: 'TRANSIENT_FAILURE' },
    ]);
  },
);

test.each<[string, PlatformResponseMeaning, number, boolean, readonly number[]]>([
  ['an error', PlatformResponseMeaning.UNKNOWN, 500, true, [0, 2, 4, 34, 64]],
  ['a redirect', PlatformResponseMeaning.UNKNOWN, 0, true, [0, 2, 4, 34, 64]],
  ['a guard', PlatformResponseMeaning.UNKNOWN, 403, true, [0, 2, 4, 34, 64]],
  ['a page of its own', PlatformResponseMeaning.RESPONSE_CHANGED, 200, true, [0, 2, 34, 64]],
  // Nobody can tell an outage from trouble with the content.
  ['an error as all else', PlatformResponseMeaning.UNKNOWN, 500, false, [0, 60, 120, 720, 1440]],
])(
  'content that meets %s is refused only in the third outage',
  async (_, meaning, httpStatus, isAnsweringOtherwise, minutesOfRuns) => {
    const { SELLING } = PageSyncSendingSide;
    const contentToSend = { ...PHOTOS, imagePaths: null, title: 'コート' };
    const exchangeClue = { endpoint: 'POST items', httpStatus };
    const { pass, receiveAnswer, reports, run } = startSending(
      [{ ...LOWERING, contentToSend }],
      ({ sendingSides }) =>
        sendingSides.includes(SELLING) ? refusedFor(meaning, SELLING, exchangeClue)() : null,
    );
    let minutesPassed = 0;
    for (const minutes of minutesOfRuns) {
      pass((minutes - minutesPassed) * 60_000);
      minutesPassed = minutes;
      if (isAnsweringOtherwise) receiveAnswer();
      await run();
    }
    expect(reports).toMatchObject([
      { shouldSendAgain: true, contentIssue: null },
      ...reports.slice(1, -1).map(() => ({
        kind: 'RELEASED',
        releaseReason: 'TRANSIENT_FAILURE',
      })),
      { shouldSendAgain: false, contentIssue: { state: 'REJECTED_BY_PLATFORM' } },
    ]);
  },
);

test('with a lost lease only the protecting side goes out', async () => {
  const { fetchImagesOfPaths, pass, reports, run, sentSides, taskServer } = startSending(
    [{ ...LOWERING, contentToSend: PHOTOS }],
    () => null,
  );
  fetchImagesOfPaths.mockImplementationOnce(async () => {
    pass(3_600_000);
    return { isFetched: true, imagesToSend: [] };
  });
  await run();
  expect(taskServer.renewLease).not.toHaveBeenCalled();
  expect(sentSides).toEqual(['PROTECTING']);
  expect(reports).toMatchObject([{ kind: 'FINISHED', shouldSendAgain: true }]);
});

test.each([
  { jobKind: JobKind.PAGE_SYNC_TASKS_PROTECT, pagesSent: 3 },
  { jobKind: JobKind.PAGE_SYNC_TASKS_SELL, pagesSent: 1 },
] as const)(
  'when Selvio ends during the first of three pages, $jobKind sends $pagesSent',
  async ({ jobKind, pagesSent }) => {
    const { changesUnderWay, run, sentSides } = startSending([LOWERING, LOWERING, LOWERING], () => {
      void changesUnderWay.finish();
      return null;
    });
    await run(jobKind);
    expect(sentSides).toHaveLength(pagesSent);
  },
);

test.each<[string, Partial<PageSyncToSend>]>([
  ['with new content', { contentToSend: { ...PHOTOS, imagePaths: null, title: 'コート' } }],
  [
    'with more pieces',
    { variations: LOWERING.variations.map((one) => ({ ...one, desiredQuantity: 5 })) },
  ],
  ['that was stopped', { desiredPageAction: DesiredPageAction.RESUME }],
])('a PC that slept before the request puts no page %s up for sale again', async (_, sync) => {
  const { pageSync, pass, run } = startSending([{ ...LOWERING, ...sync }], () => null);
  const answers: unknown[] = [];
  vi.spyOn(pageSync, 'sendPageSync').mockImplementation(async (_page, { isStillToSend }) => {
    answers.push(await isStillToSend?.());
    pass(3_600_000);
    answers.push(await isStillToSend?.());
    return { isSent: true, addedVariations: [] };
  });
  await run();
  expect(answers).toEqual([true, false]);
});

test('an ending that the page does not show is sent once more', async () => {
  const { reports, run, sentSides } = startSending([ENDING], (_plan, sendingCount) =>
    sendingCount < 3 ? { isSent: true, addedVariations: [] } : null,
  );
  await run();
  expect(sentSides).toEqual(['PROTECTING', 'PROTECTING']);
  expect(reports).toMatchObject([{ kind: 'RELEASED', lastFailure: { errorNumber: 'E-JOB-511' } }]);
});

test.each([
  { meaning: PlatformResponseMeaning.RESPONSE_CHANGED, isEnded: true },
  { meaning: PlatformResponseMeaning.PLATFORM_ERROR, isEnded: true },
  { meaning: PlatformResponseMeaning.NETWORK, isEnded: false },
  { meaning: PlatformResponseMeaning.RATE_LIMITED, isEnded: false },
])('a page that is not read for $meaning: ended is $isEnded', async ({ isEnded, meaning }) => {
  const { pageSync, reports, run, sentSides } = startSending([ENDING], () => null);
  const triage = triageOf(meaning);
  vi.spyOn(pageSync, 'readPageBeforeSending').mockResolvedValue({ isSucceeded: false, triage });
  await run();
  expect(sentSides).toEqual(isEnded ? ['PROTECTING'] : []);
  expect(reports).toMatchObject([{ kind: isEnded ? 'FINISHED' : 'RELEASED' }]);
});

test.each([
  {
    page: 'that is gone',
    secondMeaning: PlatformResponseMeaning.ALREADY_GONE,
    kind: 'PAGE_OBSERVED',
  },
  { page: 'that is still on sale', secondMeaning: null, kind: 'FINISHED' },
  // A marketplace that loses answers may not find its pages either.
  {
    page: 'that nobody knows of',
    secondMeaning: PlatformResponseMeaning.NETWORK,
    kind: 'RELEASED',
  },
])('an ending whose answer got lost is sent once more: a page $page is $kind', async (lost) => {
  const { pageSync, reports, run, sentSides } = startSending([ENDING], (_plan, sendingCount) => {
    const meaning = sendingCount === 1 ? PlatformResponseMeaning.NETWORK : lost.secondMeaning;
    return meaning && refusedFor(meaning)();
  });
  const triage = triageOf(PlatformResponseMeaning.ALREADY_GONE);
  vi.spyOn(pageSync, 'checkPage').mockResolvedValue({ isRead: false, triage });
  await run();
  expect(sentSides).toHaveLength(2);
  expect(reports).toMatchObject([{ kind: lost.kind }]);
});

const { NETWORK, PLATFORM_ERROR } = PlatformResponseMeaning;

test.each([
  { meaning: NETWORK, observationKind: PageObservationKind.ABSENT, isFailureTold: false },
  { meaning: NETWORK, observationKind: PageObservationKind.OPEN, isFailureTold: true },
  { meaning: NETWORK, observationKind: null, isFailureTold: false },
  { meaning: PLATFORM_ERROR, observationKind: PageObservationKind.ABSENT, isFailureTold: false },
  { meaning: PLATFORM_ERROR, observationKind: PageObservationKind.OPEN, isFailureTold: true },
] as const)(
  'an ending without a clear answer has failed only where the page is known to be open: %j',
  async ({ isFailureTold, meaning, observationKind }) => {
    const { pageSync, reports, run } = startSending([ENDING], refusedFor(meaning));
    vi.spyOn(pageSync, 'checkPage').mockResolvedValue(
      observationKind
        ? { isRead: true, observationKind }
        : { isRead: false, triage: triageOf(NETWORK) },
    );
    await run();
    expect(reports).toMatchObject([
      {
        kind: 'RELEASED',
        lastFailure: isFailureTold ? { errorNumber: `E-TEST-${meaning}` } : null,
      },
    ]);
  },
);

test('an ending that was taken is no failure when the page can not be read after it', async () => {
  const { pageSync, reports, run } = startSending([ENDING], () => null);
  const triage = triageOf(PlatformResponseMeaning.NETWORK);
  vi.spyOn(pageSync, 'rereadPage').mockResolvedValue({ isRead: false, triage });
  const observationKind = PageObservationKind.ABSENT;
  vi.spyOn(pageSync, 'checkPage').mockResolvedValue({ isRead: true, observationKind });
  await run();
  expect(reports).toEqual([{ kind: 'PAGE_OBSERVED', observationKind }]);
});

test('what a buyer took right before its ending is told as sold, not as gone', async () => {
  const { pageSync, reports, receiveNewWork, run } = startSending([ENDING], () => null);
  const observationKind = PageObservationKind.SOLD;
  vi.spyOn(pageSync, 'rereadPage').mockResolvedValue({
    isRead: true,
    variationReadings: [],
    observationKind,
  });
  await run();
  expect(reports).toEqual([{ kind: 'PAGE_OBSERVED', observationKind }]);
  expect(receiveNewWork).toHaveBeenCalledOnce();
});

test('an ended page whose item is in a bundle is told as held, not as gone', async () => {
  const { pageSync, reports, run } = startSending([ENDING], () => null);
  const observationKind = PageObservationKind.HELD_FOR_BUNDLE;
  const bundleHold = { bundleListingExternalItemId: 'b1', isBundleListingSold: false };
  vi.spyOn(pageSync, 'rereadPage').mockResolvedValue({
    isRead: true,
    variationReadings: [],
    observationKind,
  });
  vi.spyOn(pageSync, 'checkPage').mockResolvedValue({ isRead: true, observationKind, bundleHold });
  await run();
  expect(reports).toEqual([{ kind: 'PAGE_OBSERVED', observationKind, bundleHold }]);
});

test('a page that was resumed counts as open, also when it could not be read after it', async () => {
  const { pageSync, reports, run } = startSending(
    [{ ...LOWERING, desiredPageAction: DesiredPageAction.RESUME }],
    () => null,
  );
  vi.spyOn(pageSync, 'rereadPage').mockResolvedValue({
    isRead: false,
    triage: triageOf(PlatformResponseMeaning.NETWORK),
  });
  await run();
  expect(reports).toMatchObject([{ kind: 'RELEASED', sentPageOperation: 'RESUME' }]);
});

test('the server is asked at once how to stop what can’t be deleted', async () => {
  const { reports, receiveNewWork, run } = startSending(
    [{ ...ENDING, shouldDeleteProduct: true }],
    refusedFor(PlatformResponseMeaning.UNKNOWN),
  );
  await run();
  expect(reports).toMatchObject([{ kind: 'RELEASED', lastFailure: expect.anything() }]);
  expect(receiveNewWork).toHaveBeenCalledOnce();
});

test('a sold page is told at once, so that the others are withdrawn', async () => {
  const { reports, receiveNewWork, run } = startSending(
    [ENDING],
    refusedFor(PlatformResponseMeaning.ALREADY_SOLD),
  );
  await run();
  expect(reports).toMatchObject([{ kind: 'PAGE_OBSERVED', observationKind: 'SOLD' }]);
  expect(receiveNewWork).toHaveBeenCalledOnce();
});

test('a page that takes no content because it was just sold is told as sold', async () => {
  const { pageSync, reports, run } = startSending(
    [
      {
        ...LOWERING,
        variations: [],
        contentToSend: { ...PHOTOS, imagePaths: null, title: 'コート' },
      },
    ],
    refusedFor(PlatformResponseMeaning.CONTENT_REJECTED, PageSyncSendingSide.SELLING),
  );
  const observationKind = PageObservationKind.SOLD;
  vi.spyOn(pageSync, 'checkPage').mockResolvedValue({ isRead: true, observationKind });
  await run();
  expect(reports).toEqual([{ kind: 'PAGE_OBSERVED', observationKind }]);
});

test('after a logout the rest of the claim goes back without a call', async () => {
  const { reports, run, sentSides, taskServer } = startSending(
    [LOWERING, ENDING, ENDING],
    (_plan, sendingCount) =>
      sendingCount === 2 ? refusedFor(PlatformResponseMeaning.AUTHENTICATION)() : null,
  );
  await run();
  expect(sentSides).toHaveLength(2);
  expect(reports).toMatchObject([
    { kind: 'FINISHED' },
    { kind: 'RELEASED', releaseReason: 'AUTHENTICATION_FAILURE' },
  ]);
  expect(taskServer.giveBackAsLoggedOut).toHaveBeenCalledOnce();
});

test.each([
  { jobKind: JobKind.PAGE_SYNC_TASKS_PROTECT, pagesSent: 3 },
  { jobKind: JobKind.PAGE_SYNC_TASKS_SELL, pagesSent: 1 },
] as const)(
  'when something is sold during the first of three pages, $jobKind sends $pagesSent and gives back the rest',
  async ({ jobKind, pagesSent }) => {
    const { reports, run, sentSides } = startSending([LOWERING, LOWERING, LOWERING], () => null);
    const ending = await run(jobKind, () => true);
    expect(sentSides).toHaveLength(pagesSent);
    expect(reports.map((report) => 'shouldSendAgain' in report && report.shouldSendAgain)).toEqual(
      [0, 1, 2].map((index) => index >= pagesSent),
    );
    expect(ending).toBe(TaskSendingRunEnding.ASK_WHAT_FOLLOWS);
  },
);

test('tasks that wait keep their lease', async () => {
  const { pass, reports, run, taskServer } = startSending([ENDING, ENDING, ENDING], () => {
    pass(50_000);
    return null;
  });
  await run();
  expect(reports.map(({ kind }) => kind)).toEqual(['FINISHED', 'FINISHED', 'FINISHED']);
  expect(taskServer.renewLease.mock.calls.length).toBeGreaterThanOrEqual(3);
});

test('a server that is silent after a PC has slept is asked once about each task that waits', async () => {
  const { pass, run, sentSides, taskServer } = startSending([ENDING, ENDING, ENDING], () => {
    pass(3_600_000);
    return null;
  });
  taskServer.renewLease.mockResolvedValue({ isDelivered: false });
  await run();
  expect(sentSides).toHaveLength(1);
  expect(taskServer.renewLease).toHaveBeenCalledTimes(2);
});

test('withdrawals go out while the server is silent, as long as their lease runs', async () => {
  const { pass, run, sentSides, taskServer } = startSending(Array(10).fill(ENDING), () => {
    pass(8000);
    return null;
  });
  const waitInVain = () => new Promise<never>(() => {});
  taskServer.renewLease.mockImplementation(waitInVain);
  taskServer.reportPageSyncResult = waitInVain;
  void run();
  await expect.poll(() => sentSides).toHaveLength(10);
});

test('a withdrawal that the server takes back while it waits does not go out', async () => {
  const { pass, run, sentSides, taskServer } = startSending([ENDING, ENDING, ENDING], () => {
    pass(30_000);
    return null;
  });
  taskServer.renewLease.mockResolvedValue({ isDelivered: true, isRenewed: false });
  await run();
  expect(sentSides).toHaveLength(1);
});

test('a job that meets a hold ends, and the next one withdraws', async () => {
  const { isSendingHeld, run, sentSides } = startSending([ENDING], () => null);
  isSendingHeld.mockReturnValueOnce(true);
  expect(await run()).toBe(TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION);
  expect(sentSides).toEqual([]);
  await run();
  expect(sentSides).toEqual(['PROTECTING']);
});

test.each(['read', 'ended', 'read after its end'])(
  'a withdrawal whose page is held back when it is to be %s is given back, and has not failed',
  async (heldStep) => {
    const heldBack = {
      ...triageOf(PlatformResponseMeaning.RATE_LIMITED),
      errorNumber: PlatformErrorNumber.HELD_FOR_RATE_LIMIT.number,
    };
    const refused = refusedFor(PlatformResponseMeaning.RATE_LIMITED)();
    const { pageSync, reports, run } = startSending([ENDING], () =>
      heldStep === 'ended' ? { ...refused, triage: heldBack } : null,
    );
    if (heldStep === 'read') {
      const reading = { isSucceeded: false, triage: heldBack } as const;
      vi.spyOn(pageSync, 'readPageBeforeSending').mockResolvedValue(reading);
    }
    if (heldStep === 'read after its end') {
      vi.spyOn(pageSync, 'rereadPage').mockResolvedValue({ isRead: false, triage: heldBack });
    }
    await run();
    expect(reports).toMatchObject([{ kind: 'FINISHED', shouldSendAgain: true }]);
  },
);

test('a marketplace that asks for silence has ended no page', async () => {
  const { reports, run } = startSending(
    [ENDING],
    refusedFor(PlatformResponseMeaning.RATE_LIMITED, PageSyncSendingSide.PROTECTING),
  );
  await run();
  expect(reports).toMatchObject([{ kind: 'RELEASED', releaseReason: 'TRANSIENT_FAILURE' }]);
});
