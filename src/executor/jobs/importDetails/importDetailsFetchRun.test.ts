import { expect, test } from 'vitest';
import {
  type ImportDetail,
  type ImportedListingDetails,
  ImportedListingState,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { ResponseNotReceivedReason } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  triageOfStatus,
  triageResponseNotReceived,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { PlatformAnswers } from '../shared/platformAnswers.ts';
import { TaskKind } from '../shared/taskSendingJobs.ts';
import { ImportDetailsFetchRun } from './importDetailsFetchRun.ts';
import type { ImportDetailsReport } from './importDetailsPolicy.ts';

const claimedAt = new Date('2026-04-01T00:00:00Z');
const photoUrls = (count: number): string[] =>
  Array.from({ length: count }, (_, index) => `https://photos.test/${index}`);
const openListing = (
  details: Partial<ImportedListingDetails>,
): PlatformCallOutcome<ImportDetail> => ({
  isSucceeded: true,
  succeededValue: {
    listingState: ImportedListingState.OPEN,
    listingDetails: {
      description: '皿',
      imageUrls: photoUrls(2),
      ...details,
    } as ImportedListingDetails, // the other fields pass through
  },
});

/** One import request; reading its details takes the given time. */
async function importOne(
  outcome: PlatformCallOutcome<ImportDetail>,
  { claimCount = 1, isRenewed = true, loggedInAccountIds = ['3'], readingSeconds = 1 } = {},
) {
  const reports: ImportDetailsReport[] = [];
  const readUrls: string[] = [];
  let now = claimedAt;
  const adapter: Partial<PlatformAdapter> = {
    importDetailReading: {
      readImportDetail: async () => {
        now = new Date(claimedAt.getTime() + readingSeconds * 1000);
        return outcome;
      },
    },
  };
  const claimedTask = {
    taskKind: TaskKind.IMPORT_REQUEST,
    taskId: '7',
    platformAccountId: '3',
    claimId: 'claim',
    leaseDurationSeconds: 120,
    leaseRequestSentAt: claimedAt,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  };
  const listingToRead = { externalItemId: 'm1', urlId: null, shouldReadPrice: false };
  const run = new ImportDetailsFetchRun({
    clock: { now: () => now },
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => loggedInAccountIds,
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]),
    platformAnswers: new PlatformAnswers(),
    loginEvidence: { reportLoginEvidence: () => {} },
    jobFailures: {
      reportUnexpectedJobFailure: (failure) => {
        throw failure;
      },
    },
    claimRefusals: { reportTaskClaimRefused: () => {} },
    importRequestServer: {
      claimImportRequests: async () => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [{ claimedTask, listingToRead }],
      }),
      renewLease: async () =>
        isRenewed
          ? { isDelivered: true, isRenewed, leaseDurationSeconds: 120, leaseRequestSentAt: now }
          : { isDelivered: true, isRenewed },
      reportImportDetails: async (_task, report) => {
        reports.push(report);
        return { isDelivered: true, isSkipped: false };
      },
    },
    importedImageBytes: {
      readImageBytes: async (url) => {
        readUrls.push(url);
        return url.endsWith('gone')
          ? { isRead: false }
          : { isRead: true, fileBytes: new Uint8Array([1]), contentType: 'image/jpeg' };
      },
    },
  });
  for (let count = 0; count < claimCount; count += 1) {
    await run.fetchImportDetailsOf({ platformAccountId: '3', jobKind: JobKind.IMPORT_DETAILS });
  }
  return { readCount: readUrls.length, report: reports[0], reportCount: reports.length };
}

test('a listing is imported with its first 20 photos', async () => {
  const { readCount, report } = await importOne(openListing({ imageUrls: photoUrls(25) }));
  expect(report).toMatchObject({ kind: 'DETAILS', listingState: 'OPEN' });
  expect(readCount).toBe(20);
});

const transient = (errorNumber: string) => ({
  kind: 'TRANSIENT_FAILURE',
  lastFailure: { errorNumber, platformMessage: null },
});

test.each([
  [{ description: null, imageUrls: [] }, 0, transient('E-IMPORT-911')],
  [{ imageUrls: [] }, 0, transient('E-IMPORT-912')],
  [
    { imageUrls: ['https://a.test/1', 'https://a.test/gone', 'https://a.test/3'] },
    2,
    transient('E-IMPORT-913'),
  ],
  [{ imageUrls: ['file:///etc/passwd'] }, 0, transient('E-IMPORT-913')],
])('no product is made of %j', async (details, expectedReadCount, expectedReport) => {
  const { readCount, report } = await importOne(openListing(details));
  expect(report).toEqual(expectedReport);
  expect(readCount).toBe(expectedReadCount);
});

test.each([
  [PlatformResponseMeaning.AUTHENTICATION, 'UNAUTHENTICATED'],
  [PlatformResponseMeaning.ALREADY_GONE, 'LISTING_ABSENT'],
  [PlatformResponseMeaning.RATE_LIMITED, 'TRANSIENT_FAILURE'],
])('details refused as %s are reported as %s', async (meaning, kind) => {
  const triage = { ...triageOfStatus(503), meaning };
  const outcome = { isSucceeded: false, triage } as const;
  expect((await importOne(outcome)).report?.kind).toBe(kind);
});

test('an import given to another PC reads no photo, and a logged-out one nothing', async () => {
  const lost = await importOne(openListing({}), { isRenewed: false, readingSeconds: 40 });
  expect(lost).toMatchObject({ readCount: 0, report: transient('E-IMPORT-914') });
  const loggedOut = await importOne(openListing({}), { loggedInAccountIds: [] });
  expect(loggedOut).toMatchObject({ readCount: 0, report: { kind: 'UNAUTHENTICATED' } });
});

test('an outage that is met again within minutes is one failed try', async () => {
  const triage = triageResponseNotReceived(ResponseNotReceivedReason.CONNECTION_FAILED);
  const { reportCount } = await importOne({ isSucceeded: false, triage }, { claimCount: 3 });
  expect(reportCount).toBe(1);
});
