import { expect, test } from 'vitest';
import type {
  AcceptedBundleListing,
  BundleAcceptToSend,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import type { BundleAcceptReport } from './bundleAcceptPolicy.ts';
import { BundleAcceptSending } from './bundleAcceptSending.ts';

const claimedAt = new Date('2026-04-01T00:00:00Z');

/** Each run claims the same task; a run without an answer breaks off during the call. */
function openSending({ loggedInAccountIds = ['3'] } = {}) {
  const reports: BundleAcceptReport[] = [];
  const failures: unknown[] = [];
  const adapter: { bundleAccept: PlatformAdapter['bundleAccept'] } = { bundleAccept: null };
  const claimedTask = {
    taskKind: TaskKind.BUNDLE_ACCEPT_TASK,
    taskId: '7',
    platformAccountId: '3',
    claimId: 'claim',
    leaseDurationSeconds: 120,
    leaseRequestSentAt: claimedAt,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  };
  const bundleAcceptToSend = {} as BundleAcceptToSend; // passes through
  const sending = new BundleAcceptSending({
    clock: { now: () => claimedAt },
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => loggedInAccountIds,
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => {} },
    claimRefusals: { reportTaskClaimRefused: () => {} },
    jobFailures: { reportUnexpectedJobFailure: (failure) => failures.push(String(failure)) },
    operatingDeviceTakeover: { readTakeoverTime: async () => null },
    perhapsDoneTasks: new PerhapsDoneTasks(new LocalStorageDeviceStorage(newMemoryStorage())),
    bundleAcceptTaskServer: {
      renewLease: async () => ({ isDelivered: false }),
      claimBundleAcceptTask: async () => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [{ claimedTask, bundleAcceptToSend }],
      }),
      reportBundleAcceptResult: async (_task, report) => {
        reports.push(report);
        return { isDelivered: true, isSkipped: false };
      },
    },
  });
  const runAnswering = async (outcome: PlatformCallOutcome<AcceptedBundleListing> | null) => {
    adapter.bundleAccept = {
      acceptBundleRequest: async () => {
        if (outcome) return outcome;
        throw new Error('the PC went down');
      },
    };
    await sending.sendBundleAcceptOf({ platformAccountId: '3' });
    return reports.at(-1);
  };
  return { failures, reports, runAnswering, sending };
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
  [refusedAs(PlatformResponseMeaning.NETWORK), 'UNCERTAIN'],
  [refusedAs(PlatformResponseMeaning.PLATFORM_ERROR), 'UNCERTAIN'],
  [refusedAs(PlatformResponseMeaning.UNKNOWN, 500), 'UNCERTAIN'],
  [refusedAs(PlatformResponseMeaning.UNKNOWN, 400), 'FAILED'],
  [refusedAs(PlatformResponseMeaning.AUTHENTICATION), 'RELEASED'],
  [refusedAs(PlatformResponseMeaning.RATE_LIMITED), 'RELEASED'],
  [refusedAs(PlatformResponseMeaning.CONTENT_REJECTED), 'FAILED'],
])('an accept answered with %o is %s', async (outcome, kind) => {
  expect((await openSending().runAnswering(outcome))?.kind).toBe(kind);
});

test('a refusal after an unanswered accept may mean that it went through', async () => {
  const { reports, runAnswering } = openSending();
  await runAnswering(null);
  expect(reports).toEqual([]);
  const refusal = refusedAs(PlatformResponseMeaning.CONTENT_REJECTED);
  expect(await runAnswering(refusal)).toEqual({ kind: 'UNCERTAIN' });
  expect((await runAnswering(accepted))?.kind).toBe('ACCEPTED');
  expect((await runAnswering(refusal))?.kind).toBe('FAILED');
});

test('nothing is accepted for an account that is logged out, or without a port', async () => {
  const loggedOut = openSending({ loggedInAccountIds: [] });
  expect(await loggedOut.runAnswering(null)).toEqual({ kind: 'RELEASED', reason: 'LOGGED_OUT' });
  const { failures, reports, sending } = openSending();
  await sending.sendBundleAcceptOf({ platformAccountId: '3' });
  expect(reports.map(({ kind }) => kind)).toEqual(['FAILED']);
  expect(failures).toEqual([expect.stringContaining('E-BUNDLEACCEPT-001')]);
});
