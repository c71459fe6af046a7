import { expect, test } from 'vitest';
import { OwnListingSearches } from '#executor/jobs/ownListingSearch/ownListingSearchReading.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { PcClock } from '../shared/pcClock.ts';
import { ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import {
  DelayedListingSearches,
  type DelayedListingSearchPorts,
} from './delayedListingSearches.ts';
import type { ListingTaskInSending } from './listingCreationRequest.ts';

test('a listing waits until the lists show the last sending, and not for a clock that was ahead', async () => {
  const sentAt = new Date('2026-04-01T09:00:00Z');
  let now = new Date('2026-04-01T00:00:00Z');
  const jobFailures = {
    reportUnexpectedJobFailure: (failure: unknown) => {
      throw failure;
    },
  };
  const jobs: QueuedJob[] = [];
  const reports: string[] = [];
  const succeeded = async (succeededValue: unknown) => ({ isSucceeded: true, succeededValue });
  const soldNothing = { soldListings: [], emptyMessageShown: true };
  const claimedTask = {
    taskId: '7',
    platformAccountId: '3',
    claimId: 'claim',
    leaseDurationSeconds: 3600,
  };
  const ports = {
    accounts: { listLoggedInAccountIds: () => ['3'] },
    clock: new PcClock({ clock: () => now.getTime(), uptime: () => now.getTime() }),
    declaredSalesLists: [],
    firstCreationRequestTimes: { readSentTitles: async () => [] },
    delayTimer: {
      runAfter: (milliseconds: number, run: () => void) => {
        now = new Date(now.getTime() + milliseconds);
        run();
      },
    },
    jobFailures,
    operatingDeviceTakeover: { readTakeoverTime: async () => null },
    listingSuccessReports: {
      readQueuedReports: async () => ({ isRead: true, queuedReports: [], takenReports: [] }),
    },
    taskServer: { renewLease: async () => ({ isDelivered: false }) },
    queuedJobs: { addQueuedJobs: (added: readonly QueuedJob[]) => jobs.push(...added) },
    reconcileServer: {
      readPagesToReconcile: async () => ({
        kind: ReconcileServerAnswerKind.ANSWERED,
        pagesOfAccount: { pagesToReconcile: [] },
      }),
    },
  } as unknown as DelayedListingSearchPorts; // what a search that finds nothing asks for
  const searches = new DelayedListingSearches(
    ports,
    new OwnListingSearches(ports),
    async (_task, { kind }) => reports.push(kind),
  );
  searches.takeInHand(
    {
      claimed: { claimedTask, contentToSend: { title: 'cup', variants: [] } },
      claimedTask: { ...claimedTask, leaseRequestSentAt: now },
      target: {
        platformCode: 'RAKUMA',
        adapter: {
          ownListingReading: {
            readOwnListingsSince: () => succeeded({ isReadPastBoundary: true, listingsSeen: [] }),
          },
          salesListPageReading: {
            readSalesListPage: () =>
              succeeded({ pageContent: soldNothing, nextPagePosition: null }),
          },
        },
      },
    } as unknown as ListingTaskInSending, // what a search that finds nothing asks for
    {
      firstSentAt: new Date('2026-03-31T12:00:00Z'),
      lastSentAt: sentAt,
      firstClaimedAt: now,
      sentTitles: ['cup'],
      sentImageReferences: [],
    },
  );
  const isSettledAt = new Date('2026-04-01T00:12:00Z');
  for (let job = jobs.shift(); job && now < isSettledAt; job = jobs.shift()) {
    await searches.runJob(job);
  }
  expect(reports).toEqual(['RELEASED']);
  expect(now.getTime()).toBeGreaterThan(new Date('2026-04-01T00:10:00Z').getTime());
});
