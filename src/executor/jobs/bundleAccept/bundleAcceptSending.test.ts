import { expect, test, vi } from 'vitest';
import {
  type ImportedListingDetails,
  ImportedListingState,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type {
  AcceptedBundleListing,
  BundleAcceptToSend,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { pointListedTimeOf } from '../shared/listingSearchWindow.ts';
import { ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import type { BundleAcceptReport } from './bundleAcceptPolicy.ts';
import { BundleAcceptSending } from './bundleAcceptSending.ts';

const claimedAt = new Date('2026-04-01T00:00:00Z');
const TEN_MINUTES = 10 * 60 * 1000;

type OwnListing = {
  readonly id: string;
  readonly price: number;
  readonly listedAt: Date;
  readonly payer?: string;
};

const detailsOf = (listing: OwnListing | undefined) =>
  ({
    title: listing?.id,
    price: listing?.price ?? null,
    shipping: { payer: listing?.payer ?? 'SELLER', duration: null, originPrefecture: null },
  }) as ImportedListingDetails; // no more is told

/** Each run claims the same task; a run without an answer breaks off during the call. */
function openSending({ loggedInAccountIds = ['3'] } = {}) {
  const reports: BundleAcceptReport[] = [];
  const failures: unknown[] = [];
  let now = claimedAt;
  let ownListings: readonly OwnListing[] | null = [];
  const listReadings: Pick<PlatformAdapter, 'importDetailReading' | 'ownListingReading'> = {
    ownListingReading: {
      readOwnListingsSince: async () =>
        ownListings
          ? {
              isSucceeded: true,
              succeededValue: {
                isReadPastBoundary: true,
                listingsSeen: ownListings.map(({ id, listedAt }) => ({
                  externalItemId: id,
                  urlId: null,
                  title: id,
                  listedTimeRange: pointListedTimeOf(listedAt),
                  imageReferencesOnPlatform: null,
                })),
              },
            }
          : refusedAs(PlatformResponseMeaning.NETWORK),
    },
    importDetailReading: {
      readImportDetail: async ({ externalItemId }) => ({
        isSucceeded: true,
        succeededValue: {
          listingState: ImportedListingState.OPEN,
          listingDetails: detailsOf(ownListings?.find(({ id }) => id === externalItemId)),
        },
      }),
    },
  };
  const adapter: { bundleAccept: PlatformAdapter['bundleAccept'] } = {
    bundleAccept: null,
    ...listReadings,
  };
  const claimedTask = {
    taskKind: TaskKind.BUNDLE_ACCEPT_TASK,
    taskId: '7',
    platformAccountId: '3',
    claimId: 'claim',
    leaseDurationSeconds: 120,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  };
  const bundleAcceptToSend = {
    price: 900,
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
  } as BundleAcceptToSend; // the rest passes through
  const clock = new PcClock({ clock: () => now.getTime(), uptime: () => now.getTime() });
  const receiveNewWork = vi.fn();
  const sending = new BundleAcceptSending({
    clock,
    listingSuccessReports: {
      readQueuedReports: async () => ({ isRead: true, queuedReports: [], takenReports: [] }),
    },
    reconcileServer: {
      readPagesToReconcile: async () => ({
        kind: ReconcileServerAnswerKind.ANSWERED,
        pagesOfAccount: { pagesToReconcile: [{ externalItemId: 'known' }] },
      }),
    },
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => loggedInAccountIds,
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => {} },
    claimRefusals: { reportTaskClaimRefused: () => {} },
    newWork: { receiveNewWork },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(String(failure)) },
    operatingDeviceTakeover: { readTakeoverTime: async () => null },
    perhapsDoneTasks: new PerhapsDoneTasks(new LocalStorageDeviceStorage(newMemoryStorage())),
    bundleAcceptTaskServer: {
      renewLease: async () => ({ isDelivered: false }),
      claimBundleAcceptTask: async () => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [
          { claimedTask: { ...claimedTask, leaseRequestSentAt: now }, bundleAcceptToSend },
        ],
      }),
      reportBundleAcceptResult: async (_task, report) => {
        reports.push(report);
        return { isDelivered: true, isSkipped: false };
      },
    },
  });
  type Outcome = PlatformCallOutcome<AcceptedBundleListing>;
  const runAnswering = async (
    outcome: Outcome | ((isStillToSend?: () => Promise<boolean>) => Promise<Outcome>) | null,
  ) => {
    adapter.bundleAccept = {
      acceptBundleRequest: async (_accept, isStillToSend) => {
        if (typeof outcome === 'function') return outcome(isStillToSend);
        if (outcome) return outcome;
        throw new Error('the PC went down');
      },
    };
    await sending.sendBundleAcceptOf({ platformAccountId: '3' });
    return reports.at(-1);
  };
  const show = (listings: typeof ownListings) => {
    ownListings = listings;
  };
  const letPass = (milliseconds: number) => {
    now = new Date(now.getTime() + milliseconds);
  };
  return {
    clock,
    failures,
    letPass,
    reports,
    receiveNewWork,
    runAnswering,
    sending,
    show,
  };
}

const accepted = { isSucceeded: true, succeededValue: {} as AcceptedBundleListing } as const;
const refusedAs = (meaning: PlatformResponseMeaning, httpStatus = 200) => ({
  isSucceeded: false as const,
  triage: {
    ...triageOfStatus(httpStatus),
    meaning,
    platformMessage: '',
    exchangeClue: { endpoint: 'POST bundles', httpStatus },
  },
});

test.each([
  [accepted, 'ACCEPTED'],
  [refusedAs(PlatformResponseMeaning.UNKNOWN, 400), 'FAILED'],
  [refusedAs(PlatformResponseMeaning.AUTHENTICATION), 'RELEASED'],
  [refusedAs(PlatformResponseMeaning.RATE_LIMITED), 'RELEASED'],
  [refusedAs(PlatformResponseMeaning.CONTENT_REJECTED), 'FAILED'],
])('an accept answered with %o is %s', async (outcome, kind) => {
  const { receiveNewWork, runAnswering } = openSending();
  expect((await runAnswering(outcome))?.kind).toBe(kind);
  // The pieces of an accepted bundle are to be withdrawn elsewhere.
  expect(receiveNewWork).toHaveBeenCalledTimes(kind === 'ACCEPTED' ? 1 : 0);
});

test('an accept whose turn comes after its lease is not sent, and given back', async () => {
  const { letPass, runAnswering } = openSending();
  const noLongerToSend = refusedAs(PlatformResponseMeaning.NETWORK);
  noLongerToSend.triage.errorNumber = PlatformErrorNumber.NO_LONGER_TO_SEND.number;
  const report = await runAnswering(async (isStillToSend) => {
    expect(await isStillToSend?.()).toBe(true);
    letPass(TEN_MINUTES);
    expect(await isStillToSend?.()).toBe(false);
    return noLongerToSend;
  });
  expect(report?.kind).toBe('RELEASED');
});

const unanswered = refusedAs(PlatformResponseMeaning.NETWORK);
const refusal = refusedAs(PlatformResponseMeaning.CONTENT_REJECTED);

test.each([
  ['no answer', unanswered],
  ['a breakdown', refusedAs(PlatformResponseMeaning.PLATFORM_ERROR)],
  ['a status 500', refusedAs(PlatformResponseMeaning.UNKNOWN, 500)],
  ['a refusal as sent before', refusedAs(PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED)],
])('after %s the bundle is found among the own listings', async (_case, outcome) => {
  const { runAnswering, show } = openSending();
  show([
    { id: 'before', price: 900, listedAt: new Date(claimedAt.getTime() - 2 * TEN_MINUTES) },
    { id: 'known', price: 900, listedAt: claimedAt },
    { id: 'dearer', price: 950, listedAt: claimedAt },
    { id: 'sent otherwise', price: 900, listedAt: claimedAt, payer: 'BUYER' },
    { id: 'bundle', price: 900, listedAt: claimedAt },
  ]);
  expect(await runAnswering(outcome)).toMatchObject({
    kind: 'ACCEPTED',
    acceptedBundleListing: { externalItemId: 'bundle', price: 900 },
  });
  expect(await runAnswering(refusal)).toMatchObject({ kind: 'FAILED' });
});

test('the bundle is found also by a PC whose clock is ahead of the marketplace', async () => {
  const { clock, runAnswering, show } = openSending();
  const now = new Date(claimedAt.getTime() - 9 * 60 * 60 * 1000);
  clock.receiveServerNow(now, clock.now());
  show([{ id: 'bundle', price: 900, listedAt: now }]);
  expect(await runAnswering(unanswered)).toMatchObject({ kind: 'ACCEPTED' });
});

test('an accept without an answer stays open until the marketplace can be asked', async () => {
  const { letPass, reports, runAnswering, show } = openSending();
  show(null);
  await runAnswering(unanswered);
  letPass(TEN_MINUTES / 2);
  show([]);
  await runAnswering(refusal);
  await runAnswering(refusedAs(PlatformResponseMeaning.AUTHENTICATION));
  expect(reports).toEqual([]);
  show([{ id: 'bundle', price: 900, listedAt: claimedAt }]);
  expect(await runAnswering(refusal)).toMatchObject({ kind: 'ACCEPTED' });
});

test('after ten minutes the seller is asked, also when two listings may be the bundle', async () => {
  const { letPass, reports, runAnswering, show } = openSending();
  await runAnswering(null);
  show(['one', 'other'].map((id) => ({ id, price: 900, listedAt: claimedAt })));
  letPass(TEN_MINUTES - 1);
  await runAnswering(refusal);
  expect(reports).toEqual([]);
  letPass(1);
  expect(await runAnswering(refusal)).toEqual({ kind: 'UNCERTAIN' });
});

test('nothing is accepted for an account that is logged out, or without a port', async () => {
  const loggedOut = openSending({ loggedInAccountIds: [] });
  expect(await loggedOut.runAnswering(null)).toEqual({ kind: 'RELEASED', reason: 'LOGGED_OUT' });
  const { failures, reports, sending } = openSending();
  await sending.sendBundleAcceptOf({ platformAccountId: '3' });
  expect(reports.map(({ kind }) => kind)).toEqual(['FAILED']);
  expect(failures).toEqual([expect.stringContaining('E-BUNDLEACCEPT-001')]);
});
