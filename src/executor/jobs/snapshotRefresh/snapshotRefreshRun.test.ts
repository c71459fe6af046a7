import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { ListingSnapshotReplacementAnswerKind } from './snapshotRefreshPolicy.ts';
import { SnapshotRefreshRun } from './snapshotRefreshRun.ts';

function openRun(
  readPage: () => ReturnType<PlatformAdapter['sellingListPageReading']['readSellingListPage']>,
) {
  const sentIds: string[] = [];
  let issuedCount = 0;
  const onSent = { run: () => {} };
  const adapter: Partial<PlatformAdapter> = {
    sellingListPageReading: { pageLimit: 5, readSellingListPage: readPage },
  };
  const run = new SnapshotRefreshRun({
    accounts: {
      platformCodeOf: () => 'RAKUMA',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['RAKUMA', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => {} },
    platformFailureTexts: { registerPlatformFailureText: async () => {} },
    snapshotRefreshIds: {
      issueSnapshotRefreshId: () => {
        issuedCount += 1;
        return `round ${issuedCount}`;
      },
    },
    listingSnapshotServer: {
      replaceListingSnapshots: async ({ snapshotRefreshId }) => {
        sentIds.push(snapshotRefreshId);
        onSent.run();
        return { kind: ListingSnapshotReplacementAnswerKind.REPLACED };
      },
    },
  });
  return { onSent, run, sentIds };
}

const emptyList = {
  isSucceeded: true,
  succeededValue: { listingsSeen: [], nextPagePosition: null, totalListingCount: null },
} as const;

test('a request during the reading or the sending is read anew', async () => {
  const requestsDuringReading = [true, false, false];
  const { onSent, run, sentIds } = openRun(async () => {
    if (requestsDuringReading.shift()) run.startNewRound('3');
    return emptyList;
  });
  expect(run.readKeptStatus('3')).toBeUndefined();
  run.startNewRound('3');
  onSent.run = () => {
    if (sentIds.length === 1) run.startNewRound('3');
  };
  await run.refreshSnapshotsOf({ platformAccountId: '3' });
  expect(sentIds).toEqual(['round 2', 'round 3']);
  expect(run.readKeptStatus('3')).toEqual({ kind: 'READ' });
});

test('a list that could not be read leaves the server its copy', async () => {
  const triage = triageOfStatus(503);
  const { run, sentIds } = openRun(async () => ({ isSucceeded: false, triage }));
  await run.refreshSnapshotsOf({ platformAccountId: '3' });
  expect(sentIds).toEqual([]);
  expect(run.readKeptStatus('3')).toMatchObject({
    notReadReason: 'PAGE_NOT_READ',
    errorNumber: triage.errorNumber,
  });
});
