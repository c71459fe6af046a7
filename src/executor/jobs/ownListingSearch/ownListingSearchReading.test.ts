import { expect, test } from 'vitest';
import { ImportedListingState } from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ResponseNotReceivedReason } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  triageOfStatus,
  triageResponseNotReceived,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { type ListingSeen, pointListedTimeOf } from '../shared/listingSearchWindow.ts';
import type { ClaimedListingTask } from '../shared/listingTaskRecords.ts';
import { ReconcileServerAnswerKind } from '../shared/reconcileRecords.ts';
import { type OpenSending, resultOfOwnListingSearch } from './ownListingSearchPolicy.ts';
import { OwnListingSearches } from './ownListingSearchReading.ts';

const sentAt = new Date('2026-04-01T00:00:00Z');
const SENT: OpenSending = {
  firstSentAt: sentAt,
  lastSentAt: sentAt,
  firstClaimedAt: sentAt,
  sentTitles: ['コート'],
  sentImageReferences: [],
};

const succeeded = async <Value>(succeededValue: Value) =>
  ({ isSucceeded: true, succeededValue }) as const;

/**
 * The server knows the listings whose ids begin with "known", and will hear of those with "created". It was told
 * of those with "told", but what is read from it may be older.
 */
function openSearches({
  detailFailure = null,
  hasTakenOver = false,
  listed = [],
  listFailure = null,
  isListMoving = false,
  openSending = SENT,
  photosOfListing = null,
  price = 1000,
  salesPages = [[]],
  sentForOther = null,
  sleepMinutes = 0,
  soldTitle = null,
}: {
  readonly detailFailure?: PlatformTriage | null;
  readonly hasTakenOver?: boolean;
  readonly listed?: readonly string[];
  readonly listFailure?: PlatformTriage | null;
  /** A listing ends while the list is read, so the ones after it move up and may be overlooked. */
  readonly isListMoving?: boolean;
  readonly openSending?: OpenSending;
  /** Null where the photos of a sold listing can't be looked at. */
  readonly photosOfListing?: readonly string[] | null;
  readonly price?: number | null;
  readonly salesPages?: readonly (readonly string[])[];
  /** The title of another task without an answer. */
  readonly sentForOther?: string | null;
  /** How long the PC sleeps while the own listings are read. */
  readonly sleepMinutes?: number;
  /** Null where the marketplace's list of sales tells none. */
  readonly soldTitle?: string | null;
}) {
  const listingDetails = { price };
  let now = sentAt.getTime() + 1000;
  let listReadingCount = 0;
  const adapter = {
    ownListingReading: {
      readOwnListingsSince: async () => {
        now += sleepMinutes * 60_000;
        listReadingCount += 1;
        return listFailure
          ? { isSucceeded: false, triage: listFailure }
          : succeeded({
              isReadPastBoundary: !isListMoving,
              listingsSeen: listed.map((externalItemId) => ({
                externalItemId,
                urlId: null,
                title: 'コート',
                listedTimeRange: pointListedTimeOf(sentAt),
                imageReferencesOnPlatform: null,
              })),
            });
      },
    },
    salesListPageReading: {
      readSalesListPage: (_list: unknown, pagePosition: string | null) => {
        const pageIndex = Number(pagePosition ?? 0);
        const soldListings = (salesPages[pageIndex] ?? []).map((externalItemId) => ({
          idInSalesList: externalItemId,
          updateMarker: null,
          externalSaleIds: [],
          externalItemId,
          externalVariantId: externalItemId,
          quantity: 1,
          soldPrice: price,
          tradeState: TradeState.IN_PROGRESS,
          urlId: null,
          listedAt: sentAt,
          title: soldTitle,
          coverImageUrl: 'cover.jpg',
        }));
        return succeeded({
          pageContent: { soldListings, emptyMessageShown: soldListings.length === 0 },
          nextPagePosition: pageIndex + 1 < salesPages.length ? String(pageIndex + 1) : null,
        });
      },
    },
    listedImageMarkReading: photosOfListing && {
      readImageMarks: async ({ coverImageUrl }: ListingSeen) =>
        coverImageUrl === 'cover.jpg'
          ? succeeded(photosOfListing)
          : { isSucceeded: false, triage: triageOfStatus(404) },
    },
    importDetailReading: {
      readImportDetail: async () =>
        detailFailure
          ? { isSucceeded: false, triage: detailFailure }
          : succeeded({ listingState: ImportedListingState.OPEN, listingDetails }),
    },
  } as unknown as PlatformAdapter; // what a search asks for
  const claimed = {
    claimedTask: { taskId: '1', platformAccountId: '3', leaseDurationSeconds: 120 },
    contentToSend: { title: 'コート', variants: [{ price: 1000 }] },
  } as unknown as ClaimedListingTask; // the search needs no more of it
  const knownIds = [...listed, ...salesPages.flat()].filter((id) => id.startsWith('known'));
  const reportsOf = (beginning: string) =>
    listed
      .filter((id) => id.startsWith(beginning))
      .map((externalItemId) => ({
        claimId: 'claim',
        claimedAt: sentAt.toISOString(),
        externalItemId,
        urlId: null,
        listedVariations: [],
        crossListingCheck: null,
      }));
  const searches = new OwnListingSearches({
    clock: { now: () => new Date(now), knownServerNow: () => null },
    operatingDeviceTakeover: { readTakeoverTime: async () => (hasTakenOver ? sentAt : null) },
    jobFailures: { reportUnexpectedJobFailure: () => {} },
    loginEvidence: { reportLoginEvidence: () => {} },
    declaredSalesLists: [],
    firstCreationRequestTimes: {
      readSentTitles: async () => [
        { listingTaskId: '1', lastSentAt: sentAt, titles: ['コート'] },
        { listingTaskId: '2', lastSentAt: sentAt, titles: sentForOther ? [sentForOther] : [] },
      ],
    },
    listingSuccessReports: {
      readQueuedReports: async () => ({
        isRead: true,
        queuedReports: reportsOf('created'),
        takenReports: reportsOf('told'),
      }),
    },
    reconcileServer: {
      readPagesToReconcile: async () =>
        ({
          kind: ReconcileServerAnswerKind.ANSWERED,
          pagesOfAccount: {
            pagesToReconcile: knownIds.map((externalItemId) => ({ externalItemId })),
          },
        }) as never, // the rest of the pages is for the reconcile rounds
    },
  });
  const target = { platformCode: 'RAKUMA', adapter };
  const search = async (sent = openSending) => {
    const reading = await searches.search({ claimed, target }, sent);
    return 'ownListingSearch' in reading
      ? resultOfOwnListingSearch(reading.ownListingSearch).kind
      : reading.kind;
  };
  const letPass = (milliseconds: number) => {
    now += milliseconds;
  };
  return { letPass, listReadingCount: () => listReadingCount, search };
}

const silence = triageResponseNotReceived(ResponseNotReceivedReason.TIMED_OUT);
const brokenDown = { ...triageOfStatus(500), exchangeClue: { endpoint: 'item', httpStatus: 500 } };
const soldAtOnce = { salesPages: [['known 1'], ['m1']], soldTitle: 'コート' };
const soldWithPhotos = {
  ...soldAtOnce,
  openSending: { ...SENT, sentImageReferences: ['photo 1'] },
};
const unreported = { listed: ['m1'], hasTakenOver: true };

test.each([
  ['nothing was listed or sold', {}, 'ABSENT'],
  ['all sales are known', { salesPages: [['known 1', 'known 2'], ['known 3']] }, 'ABSENT'],
  ['another product was listed under the title', { listed: ['created 1', 'told 1'] }, 'ABSENT'],
  ['newer sales fill the first page', { salesPages: [['known 1'], ['sent']] }, 'UNDECIDED'],
  ['it has sold at once', soldAtOnce, 'FOUND'],
  ['it has sold, and no photos are shown', soldWithPhotos, 'FOUND'],
  ['then another one may have sold', { ...soldWithPhotos, sentForOther: 'コート' }, 'UNDECIDED'],
  [
    'its photos have sold, also for less, after a takeover',
    { ...soldWithPhotos, photosOfListing: ['photo 1'], hasTakenOver: true, price: 900 },
    'FOUND',
  ],
  ['other photos have sold', { ...soldWithPhotos, photosOfListing: ['photo 2'] }, 'UNDECIDED'],
  ['what has sold may be another one', { ...soldAtOnce, sentForOther: 'コート' }, 'UNDECIDED'],
  ['two of the title have sold', { ...soldAtOnce, salesPages: [['m1', 'm2']] }, 'UNDECIDED'],
  ['a listing of the title is there', { listed: ['m1'], price: 900 }, 'FOUND'],
  ['another one may be meant', { listed: ['m1'], sentForOther: 'コート ' }, 'UNDECIDED'],
  ['the list moves while it is read', { isListMoving: true }, 'UNDECIDED'],
  ['the PC sleeps meanwhile', { listed: ['m1'], sleepMinutes: 30 }, 'OUT_OF_REACH'],
  // After a takeover another product may have the title.
  ['it costs as much as the product', unreported, 'FOUND'],
  ['it has sold for as much', { ...soldAtOnce, hasTakenOver: true }, 'FOUND'],
  ['it has another price', { ...unreported, price: 900 }, 'UNDECIDED'],
  ['its price is not told', { ...unreported, price: null }, 'UNDECIDED'],
  ['nobody answers', { listFailure: silence }, 'OUT_OF_REACH'],
  ['the list is not understood', { listFailure: triageOfStatus(404) }, 'NOT_READ'],
  ['nobody answers after the list', { ...unreported, detailFailure: silence }, 'OUT_OF_REACH'],
  [
    'only one listing can not be read',
    { ...unreported, detailFailure: brokenDown },
    'LISTING_DETAIL_READING_REFUSED',
  ],
])('when %s the search ends %s', async (_name, marketplace, result) => {
  expect(await openSearches(marketplace).search()).toBe(result);
});

test('one reading of the own listings serves all searches of a minute that find nothing in it', async () => {
  const { letPass, listReadingCount, search } = openSearches({ listed: ['m1'] });
  const other = { ...SENT, sentTitles: ['マグ'] };
  expect([await search(other), await search(other)]).toEqual(['ABSENT', 'ABSENT']);
  expect(listReadingCount()).toBe(1);
  // By now m1 may be known as the listing of another task, so the lists are read again.
  expect(await search()).toBe('FOUND');
  expect(listReadingCount()).toBe(2);
  const sentLater = new Date(sentAt.getTime() + 2000);
  await search({ ...other, lastSentAt: sentLater });
  expect(listReadingCount()).toBe(3);
  letPass(60_000);
  await search(other);
  expect(listReadingCount()).toBe(4);
});
