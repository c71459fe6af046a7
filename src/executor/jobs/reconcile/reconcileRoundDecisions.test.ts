import { expect, test } from 'vitest';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import type { ReconcileListingSeen } from '../shared/reconcileRecords.ts';
import {
  decideClosedListCleanup,
  decideUncertainListingSearchReports,
} from './reconcileRoundDecisions.ts';

const candidateEnd = new Date('2026-04-10T00:00:00Z');
const ended = (externalItemId: string, minutesBefore: number) => ({
  externalItemId,
  endedAt: new Date(candidateEnd.getTime() - minutesBefore * 60_000),
});

test.each([
  { seen: [ended('other', 60)], nextPagePosition: '2', shouldReadNextPage: true },
  { seen: [ended('other', 61)], nextPagePosition: '2', shouldReadNextPage: false },
  { seen: [ended('other', 0)], nextPagePosition: null, shouldReadNextPage: false },
  { seen: [], nextPagePosition: '2', shouldReadNextPage: false },
])('closed listings are read until an hour before the candidates: %o', (wanted) => {
  const candidates = [ended('candidate', 0)];
  expect(decideClosedListCleanup(wanted.seen, wanted.nextPagePosition, candidates)).toEqual({
    externalItemIdsToDelete: [],
    shouldReadNextPage: wanted.shouldReadNextPage,
  });
});

test('a listing settles an uncertain task only when it can be no other', () => {
  const listedAt = new Date('2026-04-10T00:00:00Z');
  const listing: ReconcileListingSeen = {
    externalItemId: 'm1',
    title: 'cup',
    observationKind: PageObservationKind.OPEN,
    observedPrices: [],
    reactionIndicators: null,
    expiryTimeClue: null,
    listedTimeRange: { earliestListedAt: listedAt, latestListedAt: listedAt },
    imageReferencesOnPlatform: null,
  };
  const task = { listingTaskId: '7', claimedAt: listedAt, sentTitle: 'cup' };
  const reportsOf = (
    listingsSeen: readonly ReconcileListingSeen[],
    tasks = [task],
    noted = { listingTaskId: '7', lastSentAt: listedAt },
  ) =>
    decideUncertainListingSearchReports(listingsSeen, tasks, [{ ...noted, titles: ['cup'] }], false)
      .searchReports;
  expect(reportsOf([listing])).toMatchObject([{ shouldLeaveCandidatesToSeller: false }]);
  // Nobody but the seller knows which of two products of one title it is.
  expect(reportsOf([listing], [task, { ...task, listingTaskId: '8' }])).toMatchObject([
    { shouldLeaveCandidatesToSeller: true },
    { shouldLeaveCandidatesToSeller: true },
  ]);
  const other = { listingTaskId: '8', lastSentAt: listedAt };
  expect(reportsOf([listing], [task], other)).toMatchObject([
    { shouldLeaveCandidatesToSeller: true },
  ]);
  const longAgo = { ...other, lastSentAt: new Date('2026-04-01T00:00:00Z') };
  expect(reportsOf([listing], [task], longAgo)).toMatchObject([
    { shouldLeaveCandidatesToSeller: false },
  ]);
  expect(reportsOf([listing, { ...listing, externalItemId: 'm2', listedTimeRange: null }])).toEqual(
    [],
  );
});
