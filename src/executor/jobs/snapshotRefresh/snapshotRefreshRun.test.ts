import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { ListingSnapshotReplacementAnswerKind } from './snapshotRefreshPolicy.ts';
import { SnapshotRefreshRun } from './snapshotRefreshRun.ts';

const job = { platformAccountId: '3' };

/** A shop with a listing on each page. */
function openRun({ pageCount, failingPage }: { pageCount: number; failingPage?: number }) {
  const world = { failingPage, now: new Date('2026-04-01T00:00:00Z'), onSending: () => {} };
  const pagesRead: number[] = [];
  const sent: unknown[] = [];
  const adapter: Partial<PlatformAdapter> = {
    sellingListPageReading: {
      pageLimit: 5,
      readSellingListPage: async (position) => {
        const page = Number(position ?? 1);
        pagesRead.push(page);
        if (page === world.failingPage) return { isSucceeded: false, triage: triageOfStatus(503) };
        const listing = {
          externalItemId: `m${page}`,
          title: 'お茶',
          price: 900,
          firstImageUrl: null,
          platformListedAt: null,
          listingState: ListingStateInSellingList.OPEN,
        };
        const nextPagePosition = page === pageCount ? null : String(page + 1);
        return {
          isSucceeded: true,
          succeededValue: { listingsSeen: [listing], nextPagePosition, totalListingCount: null },
        };
      },
    },
  };
  const run = new SnapshotRefreshRun({
    accounts: {
      platformCodeOf: () => 'RAKUMA',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    clock: { now: () => world.now },
    platformAdapters: new Map([['RAKUMA', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => {} },
    platformFailureTexts: { registerPlatformFailureText: async () => {} },
    snapshotRefreshIds: { issueSnapshotRefreshId: () => 'round' },
    listingSnapshotServer: {
      replaceListingSnapshots: async ({ listingsSeen }) => {
        sent.push(listingsSeen.map(({ externalItemId }) => externalItemId));
        world.onSending();
        return { kind: ListingSnapshotReplacementAnswerKind.REPLACED };
      },
    },
  });
  return { pagesRead, run, sent, world };
}

test('a list is read one page a turn, and sent whole', async () => {
  const { pagesRead, run, sent } = openRun({ pageCount: 3 });
  expect(run.readKeptStatus('3')).toBeUndefined();
  run.startNewRound('3');
  expect(await run.refreshSnapshotsOf(job)).toBe('CONTINUE');
  expect(pagesRead).toEqual([1]);
  expect(run.readKeptStatus('3')).toEqual({ kind: 'READING' });
  await run.refreshSnapshotsOf(job);
  expect(await run.refreshSnapshotsOf(job)).toBe('FINISHED');
  expect(sent).toEqual([['m1', 'm2', 'm3']]);
  expect(run.readKeptStatus('3')).toEqual({ kind: 'READ' });
});

test('a reading that stood still for long begins anew', async () => {
  const { pagesRead, run, sent, world } = openRun({ pageCount: 2 });
  await run.refreshSnapshotsOf(job);
  world.now = new Date(world.now.getTime() + 3_600_000);
  await run.refreshSnapshotsOf(job);
  await run.refreshSnapshotsOf(job);
  expect(pagesRead).toEqual([1, 1, 2]);
  expect(sent).toEqual([['m1', 'm2']]);
});

test('a list that could not be read leaves the server its copy', async () => {
  const { run, sent } = openRun({ pageCount: 3, failingPage: 2 });
  await run.refreshSnapshotsOf(job);
  expect(await run.refreshSnapshotsOf(job)).toBe('FINISHED');
  expect(sent).toEqual([]);
  expect(run.readKeptStatus('3')).toMatchObject({
    notReadReason: 'PAGE_NOT_READ',
    errorNumber: triageOfStatus(503).errorNumber,
  });
});

test('whoever asks while the list is being read gets it read once more', async () => {
  const { pagesRead, run, sent } = openRun({ pageCount: 2 });
  await run.refreshSnapshotsOf(job);
  run.readOnceMore('3');
  expect(await run.refreshSnapshotsOf(job)).toBe('CONTINUE');
  expect(run.readKeptStatus('3')).toEqual({ kind: 'READING' });
  await run.refreshSnapshotsOf(job);
  expect(await run.refreshSnapshotsOf(job)).toBe('FINISHED');
  expect(pagesRead).toEqual([1, 2, 1, 2]);
  expect(sent).toHaveLength(2);
});

test('so does whoever asks while the server takes a list of one page', async () => {
  const { pagesRead, run, world } = openRun({ pageCount: 1 });
  world.onSending = () => run.readOnceMore('3');
  expect(await run.refreshSnapshotsOf(job)).toBe('CONTINUE');
  world.onSending = () => {};
  expect(await run.refreshSnapshotsOf(job)).toBe('FINISHED');
  expect(pagesRead).toEqual([1, 1]);
});
