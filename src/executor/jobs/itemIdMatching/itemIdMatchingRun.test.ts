import { expect, test } from 'vitest';
import type { ListingIdentifiers } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  type AwaitingUrlIdsReading,
  AwaitingUrlIdsReadingKind,
  type ItemIdMatchingAnswer,
  ItemIdMatchingAnswerKind,
} from './itemIdMatchingPolicy.ts';
import { ItemIdMatchingRun } from './itemIdMatchingRun.ts';

const listings = ['1', '2', '3'].map((urlId) => ({ urlId, externalItemId: `item ${urlId}` }));
const awaiting = (...urlIds: string[]): AwaitingUrlIdsReading => ({
  kind: AwaitingUrlIdsReadingKind.READ,
  urlIds,
});
const matched = { kind: ItemIdMatchingAnswerKind.MATCHED } as const;

test.each<{
  name: string;
  reading?: AwaitingUrlIdsReading;
  answer?: ItemIdMatchingAnswer;
  nextPagePosition?: string;
  reported: readonly (readonly ListingIdentifiers[])[];
  askedTimes: number;
}>([
  { name: 'those found are told once', reported: [listings.slice(1)], askedTimes: 1 },
  { name: 'nothing awaits an id', reading: awaiting(), reported: [], askedTimes: 1 },
  { name: 'none is on sale', reading: awaiting('9'), reported: [], askedTimes: 1 },
  {
    name: 'the account is not in use',
    reading: { kind: AwaitingUrlIdsReadingKind.ACCOUNT_NOT_IN_USE },
    reported: [],
    askedTimes: 1,
  },
  {
    name: 'the report got lost',
    answer: { kind: ItemIdMatchingAnswerKind.NOT_DELIVERED },
    reported: [listings.slice(1), listings.slice(1)],
    askedTimes: 2,
  },
  {
    name: 'the list is longer than may be read',
    nextPagePosition: '2',
    reported: [listings.slice(1)],
    askedTimes: 1,
  },
])('item ids of two rounds: $name', async (wanted) => {
  const { answer = matched, nextPagePosition = null, reading = awaiting('3', '2', '9') } = wanted;
  const reported: (readonly ListingIdentifiers[])[] = [];
  let askedTimes = 0;
  const adapter: Partial<PlatformAdapter> = {
    listingIdentifierPageReading: {
      pageLimit: 1,
      readSellingListPage: async () => ({
        isSucceeded: true,
        succeededValue: { listingsSeen: listings, nextPagePosition, totalListingCount: null },
      }),
    },
  };
  const run = new ItemIdMatchingRun({
    accounts: {
      platformCodeOf: () => 'RAKUMA',
      listLoggedInAccountIds: () => ['1'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    jobFailures: {
      reportUnexpectedJobFailure: (failure) => {
        throw failure;
      },
    },
    listingAwaitingItemIdServer: {
      readAwaitingUrlIds: async () => {
        askedTimes += 1;
        return reading;
      },
      reportListingIdentifiers: async ({ listingIdentifiers }) => {
        reported.push(listingIdentifiers);
        return answer;
      },
    },
    loginEvidence: { reportLoginEvidence: () => {} },
    platformAdapters: new Map([['RAKUMA', adapter as PlatformAdapter]]),
  });
  await run.matchItemIdsOf('1');
  await run.matchItemIdsOf('1');
  expect({ reported, askedTimes }).toEqual({
    reported: wanted.reported,
    askedTimes: wanted.askedTimes,
  });
});
