import { expect, test, vi } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  PageState,
  type PagesOfAccount,
  type PageToReconcile,
} from '../ownListingSearch/pageLookupSelection.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import {
  DraftOriginKind,
  type LookedUpPage,
  type ReconcileAssignment,
  type ReconcileListingSeen,
  ReconcileListKind,
  type ReconcileObservationReport,
  ReconcileServerAnswerKind,
  SHIPPING_NOT_READ,
  WatchedTradeState,
} from '../shared/reconcileRecords.ts';
import { ReconcileRun, ReconcileSliceEnding } from './reconcileRun.ts';

const now = new Date('2026-04-10T00:00:00Z');
const hoursAgo = (hours: number): Date => new Date(now.getTime() - hours * 3_600_000);

const done = <Value>(succeededValue: Value) => ({ isSucceeded: true, succeededValue }) as const;
const failed = (meaning: PlatformResponseMeaning): PlatformCallOutcome<never> => ({
  isSucceeded: false,
  triage: {
    meaning,
    errorNumber: 'E-PLATFORM-001',
    platformErrorCode: null,
    platformMessage: null,
  },
});

const listing = (externalItemId: string, title = externalItemId): ReconcileListingSeen => ({
  externalItemId,
  title,
  observationKind: PageObservationKind.OPEN,
  observedPrices: [],
  reactionIndicators: null,
  expiryTimeClue: null,
  listedTimeRange: null,
  imageReferencesOnPlatform: null,
});
const page = (externalItemId: string, changes: Partial<PageToReconcile> = {}): PageToReconcile => ({
  externalItemId,
  urlId: externalItemId,
  state: PageState.OPEN,
  lastObservedAt: hoursAgo(1),
  needsCrossListingCheck: false,
  needsSentShippingLookup: false,
  tradesToWatch: [],
  ...changes,
});
const openPage: LookedUpPage = {
  pageState: { observationKind: PageObservationKind.OPEN },
  observedPrices: [{ externalVariantId: '', price: 900 }],
  expiryTimeClue: null,
  crossListingMark: null,
  observedListingFields: null,
  observedShipping: SHIPPING_NOT_READ,
};
const describedPage: LookedUpPage = {
  ...openPage,
  listingDetails: {
    title: 'bundle',
    description: '',
    condition: null,
    shipping: SHIPPING_NOT_READ,
    listedAt: hoursAgo(1),
  },
};

const pagesOfAccount: PagesOfAccount = {
  pagesToReconcile: [],
  uncertainListingTasks: [],
  endedListingCleanupCandidates: [],
  maxLookupsPerReconcile: 10,
  awaitingListingLookupsReservedPerReconcile: 0,
  canMarkPriceSetBySeller: false,
  bundleCandidateItemIdsToLookUp: [],
  awaitingUrlIdsToLookUp: [],
};

/** Two pages of the selling list, one draft, one closed listing, and pages that are all gone. */
const reconcileReading: ReconcileReadingPort = {
  listPageReadings: {
    SELLING: {
      readReconcileListPage: async (position) =>
        position === null
          ? done({ listingsSeen: [listing('listed')], nextPagePosition: '2' })
          : done({ listingsSeen: [listing('new', 'A  cup')], nextPagePosition: null }),
    },
    DRAFTS: {
      hasDraftListBeenRead: async () => true,
      readDraftList: async () =>
        done({
          isWholeList: true,
          draftsSeen: [
            { draftUrlId: 'd', title: 'd', knownOrigin: null, isNewSinceLastReading: true },
          ],
        }),
      openDraft: async () =>
        done({ kind: DraftOriginKind.ORIGINAL_LISTING, externalItemId: 'drafted' }),
    },
  },
  closedListCleanup: {
    readClosedUnsoldListPage: async () =>
      done({
        closedListingsSeen: [{ externalItemId: 'ended', endedAt: now }],
        nextPagePosition: null,
      }),
    deleteFromClosedList: async () => {},
  },
  watchedTradeReading: null,
  lookUpPage: async () => failed(PlatformResponseMeaning.ALREADY_GONE),
};

function newReconcileRun({
  answer = () => ReconcileServerAnswerKind.ANSWERED,
  isUrlNumberKeptApart = false,
  pages = {},
  reading = {},
}: {
  readonly pages?: Partial<PagesOfAccount>;
  readonly reading?: Partial<ReconcileReadingPort>;
  readonly answer?: (report: ReconcileObservationReport) => ReconcileServerAnswerKind;
  readonly isUrlNumberKeptApart?: boolean;
}) {
  const adapter: Partial<PlatformAdapter> = {
    reconcileReading: { ...reconcileReading, ...reading },
    listingIdentifierPageReading: isUrlNumberKeptApart
      ? { pageLimit: 1, readSellingListPage: async () => failed(PlatformResponseMeaning.NETWORK) }
      : null,
    listedTimeReading: {
      readListedTime: async ({ externalItemId }) =>
        externalItemId === 'new'
          ? done({ earliestListedAt: hoursAgo(3), latestListedAt: hoursAgo(2) })
          : expect.unreachable(),
    },
  };
  const reports: ReconcileObservationReport[] = [];
  const finishedLists: ReconcileListKind[] = [];
  const failures: string[] = [];
  const loginEvidence: string[] = [];
  const receiveNewWork = vi.fn();
  const run = new ReconcileRun({
    accounts: {
      platformCodeOf: () => 'YAHOO_AUCTION',
      listLoggedInAccountIds: () => ['1'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    appMetricsSending: { countAppMetric: () => {} },
    clock: { now: () => now },
    newWork: { receiveNewWork },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(String(failure)) },
    loginEvidence: { reportLoginEvidence: (platformCode) => loginEvidence.push(platformCode) },
    platformAdapters: new Map([['YAHOO_AUCTION', adapter as PlatformAdapter]]),
    reconcileServer: {
      readPagesToReconcile: async () => ({
        kind: ReconcileServerAnswerKind.ANSWERED,
        pagesOfAccount: { ...pagesOfAccount, ...pages },
      }),
      sendReconcileObservations: async (report) => {
        reports.push(report);
        return answer(report);
      },
      finishReconcileRead: async ({ reconcileListKind }) => {
        finishedLists.push(reconcileListKind);
        return ReconcileServerAnswerKind.ANSWERED;
      },
    },
    firstCreationRequestTimes: { readSentTitles: async () => [] },
    uncertainListingSettlement: { isSettledByResending: () => false },
  });
  return {
    failures,
    finishedLists,
    loginEvidence,
    reports,
    receiveNewWork,
    async runRound(changes: Partial<ReconcileAssignment> = {}, listKinds = allListKinds) {
      run.startReconcileRound(
        '1',
        listKinds.map((reconcileListKind) => ({
          platformAccountId: '1',
          reconcileListKind,
          readStartedAt: now.toISOString(),
          ...changes,
        })),
      );
      let ending = ReconcileSliceEnding.CONTINUE;
      while (ending === ReconcileSliceEnding.CONTINUE) {
        ending = await run.runNextReconcileSlice('1');
      }
      return ending;
    },
    observed: () =>
      reports.map(({ pageObservations, reconcileListKind, sourceKind }) =>
        [
          `${reconcileListKind} ${sourceKind}`,
          ...pageObservations.map((one) => `${one.externalItemId} ${one.observationKind}`),
        ].join(', '),
      ),
  };
}

const allListKinds = Object.values(ReconcileListKind);

test.each([
  { isUrlNumberKeptApart: true, expectedLookups: ['gone'] },
  { isUrlNumberKeptApart: false, expectedLookups: ['gone', 'without url id'] },
])(
  'a round tells where every page is, and deletes what ended: $expectedLookups',
  async (wanted) => {
    const deleted: string[] = [];
    const lookedUp: string[] = [];
    const { failures, finishedLists, observed, reports, runRound } = newReconcileRun({
      isUrlNumberKeptApart: wanted.isUrlNumberKeptApart,
      pages: {
        pagesToReconcile: ['listed', 'drafted', 'gone']
          .map((itemId) => page(itemId))
          .concat(page('without url id', { urlId: null })),
        endedListingCleanupCandidates: [{ externalItemId: 'ended', endedAt: now }],
        uncertainListingTasks: [
          { listingTaskId: '7', claimedAt: hoursAgo(2), sentTitle: 'A cup' },
          { listingTaskId: '8', claimedAt: hoursAgo(2), sentTitle: ' ' },
        ],
      },
      reading: {
        closedListCleanup: {
          readClosedUnsoldListPage: async () =>
            done({
              closedListingsSeen: ['kept', 'ended'].map((externalItemId) => ({
                externalItemId,
                endedAt: now,
              })),
              nextPagePosition: null,
            }),
          deleteFromClosedList: async (itemId) => {
            deleted.push(itemId);
          },
        },
        lookUpPage: async ({ externalItemId }) => {
          lookedUp.push(externalItemId);
          return failed(PlatformResponseMeaning.ALREADY_GONE);
        },
      },
    });
    expect(await runRound()).toBe('ROUND_FINISHED');
    expect(lookedUp).toEqual(wanted.expectedLookups);
    expect(observed()).toEqual([
      'SELLING LIST_PAGE, listed OPEN',
      'SELLING LIST_PAGE, new OPEN',
      'DRAFTS LIST_PAGE, drafted IN_DRAFTS',
      'SELLING PAGE_LOOKUP, gone ABSENT, without url id ABSENT',
    ]);
    expect(reports.map(({ nextPagePosition }) => nextPagePosition)).toEqual([
      '2',
      undefined,
      undefined,
      undefined,
    ]);
    expect(reports.at(-1)?.uncertainListingSearchReports).toEqual([
      {
        listingTaskId: '7',
        candidateCount: 'ONE',
        candidateExternalItemIds: ['new'],
        shouldLeaveCandidatesToSeller: false,
      },
    ]);
    expect(failures).toEqual([expect.stringContaining('E-RECONCILE-514')]);
    expect(deleted).toEqual(['ended']);
    expect(finishedLists).toEqual(allListKinds);
  },
);

test.each([
  {
    answerKind: ReconcileServerAnswerKind.SKIPPED,
    ending: 'ROUND_FINISHED',
    finished: ['CLOSED_UNSOLD'],
  },
  {
    answerKind: ReconcileServerAnswerKind.NOT_DELIVERED,
    ending: 'ROUND_FINISHED_NOT_READ',
    finished: ['CLOSED_UNSOLD'],
  },
  {
    answerKind: ReconcileServerAnswerKind.REFUSED,
    ending: 'ROUND_FINISHED_NOT_READ',
    finished: [],
  },
])('after a list page was $answerKind no page counts as missing', async (wanted) => {
  const { finishedLists, observed, runRound } = newReconcileRun({
    pages: { pagesToReconcile: [page('gone')] },
    answer: () => wanted.answerKind,
  });
  expect(await runRound()).toBe(wanted.ending);
  expect(observed()).toEqual(['SELLING LIST_PAGE, listed OPEN']);
  expect(finishedLists).toEqual(wanted.finished);
});

test('a list is read on where it stopped, and is whole only if its beginning is still known', async () => {
  let isServerReached = false;
  const { observed, reports, runRound } = newReconcileRun({
    pages: { pagesToReconcile: [page('gone')] },
    answer: ({ nextPagePosition }) =>
      nextPagePosition === '2' || isServerReached
        ? ReconcileServerAnswerKind.ANSWERED
        : ReconcileServerAnswerKind.NOT_DELIVERED,
  });
  const listKinds = [ReconcileListKind.SELLING];
  await runRound({}, listKinds);
  isServerReached = true;

  reports.length = 0;
  await runRound({ nextPagePosition: '2' }, listKinds);
  expect(observed()).toEqual(['SELLING LIST_PAGE, new OPEN', 'SELLING PAGE_LOOKUP, gone ABSENT']);
  reports.length = 0;
  await runRound({ nextPagePosition: '2', readStartedAt: 'second' }, listKinds);
  expect(observed()).toEqual(['SELLING LIST_PAGE, new OPEN']);
});

test('a page that was listed after the list was begun does not count as missing', async () => {
  const { observed, runRound } = newReconcileRun({
    isUrlNumberKeptApart: true,
    pages: { pagesToReconcile: [page('young', { urlId: null, lastObservedAt: now })] },
  });
  await runRound();
  expect(observed().filter((report) => report.includes('young'))).toEqual([]);
});

const endedAuction = (hasBids: boolean) => ({
  observationKind: PageObservationKind.ENDED_PUBLIC_PAGE as const,
  endedPublicPage: { endedAt: now, hasBids, isCancelled: false },
});
test.each<{ state: PageState; pageState: LookedUpPage['pageState']; count: number }>([
  { state: PageState.OPEN, pageState: { observationKind: PageObservationKind.SOLD }, count: 1 },
  { state: PageState.PAUSED, pageState: { observationKind: PageObservationKind.SOLD }, count: 1 },
  { state: PageState.ENDED, pageState: { observationKind: PageObservationKind.SOLD }, count: 0 },
  { state: PageState.ENDED, pageState: { observationKind: PageObservationKind.OPEN }, count: 1 },
  { state: PageState.OPEN, pageState: { observationKind: PageObservationKind.STOPPED }, count: 0 },
  { state: PageState.OPEN, pageState: endedAuction(true), count: 1 },
  { state: PageState.OPEN, pageState: endedAuction(false), count: 0 },
])(
  'a page that was $state and is $pageState brings $count confirmations forward',
  async ({ count, pageState, state }) => {
    const { receiveNewWork, runRound } = newReconcileRun({
      pages: { pagesToReconcile: [page('looked up', { state, latestUncancelledSoldAt: now })] },
      reading: { lookUpPage: async () => done({ ...openPage, pageState }) },
    });
    await runRound({}, [ReconcileListKind.SELLING]);
    expect(receiveNewWork).toHaveBeenCalledTimes(count);
  },
);

test('a login that ran out amid the look-ups leaves nothing to report', async () => {
  const { loginEvidence, observed, runRound } = newReconcileRun({
    pages: { pagesToReconcile: [page('gone'), page('after')] },
    reading: {
      lookUpPage: async ({ externalItemId }) =>
        failed(
          externalItemId === 'gone'
            ? PlatformResponseMeaning.ALREADY_GONE
            : PlatformResponseMeaning.AUTHENTICATION,
        ),
    },
  });
  expect(await runRound({}, [ReconcileListKind.SELLING])).toBe('ROUND_FINISHED');
  expect(observed()).toHaveLength(2);
  expect(loginEvidence).toEqual(['YAHOO_AUCTION']);
});

test('bundle candidates go first, and awaiting listings keep their reserve', async () => {
  const lookedUp: string[] = [];
  const { observed, reports, runRound } = newReconcileRun({
    pages: {
      maxLookupsPerReconcile: 4,
      awaitingListingLookupsReservedPerReconcile: 1,
      pagesToReconcile: ['1', '2', '3'].map((itemId) => page(itemId)),
      bundleCandidateItemIdsToLookUp: ['candidate', 'candidate'],
      awaitingUrlIdsToLookUp: ['listed', 'awaiting', 'awaiting later'],
    },
    reading: {
      listPageReadings: { ...reconcileReading.listPageReadings, DRAFTS: null },
      lookUpPage: async ({ externalItemId }) => {
        lookedUp.push(externalItemId);
        if (externalItemId === 'candidate') return done(describedPage);
        if (externalItemId === 'bundle') {
          return done({ ...describedPage, bundleSourceExternalItemIds: ['1'] });
        }
        if (externalItemId !== '1') return done(openPage);
        const bundleHold = { bundleListingExternalItemId: 'bundle', isBundleListingSold: false };
        const observationKind = PageObservationKind.HELD_FOR_BUNDLE;
        return done({ ...openPage, pageState: { observationKind, bundleHold } });
      },
    },
  });
  await runRound({}, [ReconcileListKind.SELLING]);
  expect(lookedUp).toEqual(['candidate', '1', '2', 'awaiting', 'bundle']);
  expect(observed().at(-1)).toBe(
    'SELLING PAGE_LOOKUP, candidate OPEN, bundle OPEN, 1 HELD_FOR_BUNDLE, 2 OPEN, awaiting OPEN',
  );
  const report = reports.at(-1);
  expect(report?.awaitingUrlIdsLookedUp).toEqual(['awaiting']);
  expect(report?.pageObservations[1]).toMatchObject({
    bundleSourceExternalItemIds: ['1'],
    listingDetails: { price: 900 },
  });
});

test('the trades that the server watches are told with their pages', async () => {
  const { failures, reports, runRound } = newReconcileRun({
    pages: {
      maxLookupsPerReconcile: 2,
      pagesToReconcile: [
        page('listed', {
          tradesToWatch: ['in list', 'broken', 'completed', 'too many'].map((externalSaleId) => ({
            externalSaleId,
          })),
        }),
      ],
    },
    reading: {
      watchedTradeReading: {
        readTradesInProgress: async () =>
          done(new Map([['in list', WatchedTradeState.IN_PROGRESS]])),
        readTradeState: async (saleId) =>
          saleId === 'broken'
            ? failed(PlatformResponseMeaning.NETWORK)
            : done(WatchedTradeState.COMPLETED),
      },
    },
  });
  await runRound({}, [ReconcileListKind.SELLING]);
  expect(reports[0]?.pageObservations[0]?.observedTradeStates).toEqual([
    { externalSaleId: 'in list', tradeState: 'IN_PROGRESS' },
    { externalSaleId: 'completed', tradeState: 'COMPLETED' },
  ]);
  expect(failures).toEqual([expect.stringContaining('E-RECONCILE-515')]);
});

test('a round that breaks ends, and the next one can start', async () => {
  const { failures, runRound } = newReconcileRun({
    pages: { pagesToReconcile: [page('twice'), page('twice')] },
  });
  expect(await runRound({}, [ReconcileListKind.SELLING])).toBe('ROUND_FINISHED_NOT_READ');
  expect(failures).toEqual([expect.stringContaining('E-JOB-801')]);
  expect(await runRound({}, [ReconcileListKind.DRAFTS])).toBe('ROUND_FINISHED');
});
