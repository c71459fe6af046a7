import { expect, test } from 'vitest';
import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { CreationRequestSendingHistoryKind } from '../shared/listingTaskRecords.ts';
import { PcClock } from '../shared/pcClock.ts';
import {
  decideSalesSearchStep,
  type OpenSending,
  openSendingOf,
  SALES_PAGES_PER_SEARCH_LIMIT,
} from './ownListingSearchPolicy.ts';

const sentAt = new Date('2026-04-01T09:00:00.400Z');
const openSending: OpenSending = {
  firstSentAt: sentAt,
  lastSentAt: sentAt,
  firstClaimedAt: sentAt,
  sentTitles: ['デニム ジャケット'],
  sentImageReferences: [],
};
const sale = (externalItemId: string, changes: Partial<SoldListing> = {}): SoldListing => ({
  idInSalesList: externalItemId,
  updateMarker: null,
  externalSaleIds: [],
  externalItemId,
  externalVariantId: externalItemId,
  quantity: 1,
  soldPrice: 900,
  tradeState: TradeState.IN_PROGRESS,
  urlId: null,
  listedAt: null,
  ...changes,
});
const soldAt = (time: string) => ({
  updateMarker: { timestamp: new Date(time), orderStatus: null },
});
const READ_ON = { isFinished: false, nextPagePosition: 'next' };
const MAY_BE_SOLD = { isFinished: true, hasUnknownSale: true };
const NOT_SOLD = { isFinished: true, hasUnknownSale: false };

test.each<[string, readonly SoldListing[], object, object?]>([
  ['a list that says it is empty', [], NOT_SOLD, { emptyMessageShown: true }],
  ['a list that shows nothing, and says nothing', [], MAY_BE_SOLD],
  ['an empty page after others', [], NOT_SOLD, { pageNumber: 2 }],
  ['a sale that the server knows', [sale('known')], NOT_SOLD],
  ['a sale of an unknown time', [sale('m1')], MAY_BE_SOLD],
  ['one listed the day before', [sale('m1', { listedAt: new Date('2026-03-31') })], NOT_SOLD],
  // Marketplaces tell whole seconds, and no PC's clock is right to the second.
  [
    'one listed in the same second',
    [sale('m1', { listedAt: new Date('2026-04-01T09:00:00Z') })],
    MAY_BE_SOLD,
  ],
  ['one of another title', [sale('m1', { title: '帽子' })], NOT_SOLD],
  ['one of the sent title', [sale('m1', { title: ' デニム　ジャケット' })], MAY_BE_SOLD],
  ['a page with others behind it', [sale('known')], READ_ON, { nextPagePosition: 'next' }],
  [
    'the last page that is read',
    [sale('known')],
    MAY_BE_SOLD,
    { nextPagePosition: 'next', pageNumber: SALES_PAGES_PER_SEARCH_LIMIT },
  ],
  [
    'a page that ends long before',
    [sale('known', soldAt('2026-04-01T07:59:00Z'))],
    NOT_SOLD,
    { nextPagePosition: 'next' },
  ],
  [
    'a page that ends just before',
    [sale('known', soldAt('2026-04-01T08:59:00Z'))],
    READ_ON,
    { nextPagePosition: 'next' },
  ],
])('%s: may the sent listing be sold already?', (_, soldListings, expected, changes = {}) => {
  const { emptyMessageShown = false, ...page } = changes as { emptyMessageShown?: boolean };
  const step = decideSalesSearchStep(
    {
      pageContent: { soldListings, emptyMessageShown },
      nextPagePosition: null,
      pageNumber: 1,
      ...page,
    },
    openSending,
    new Set(['known']),
  );
  expect(step).toMatchObject(expected);
});

test('what a slow clock has noted came after the takeover, once the clock is set right', () => {
  const minute = 60_000;
  const pc = { uptime: 0, slowBy: 24 * 60 * minute };
  const clock = new PcClock({ clock: () => pc.uptime - pc.slowBy, uptime: () => pc.uptime });
  pc.uptime += 15 * minute;
  const lastSentAt = clock.now();
  pc.slowBy = 0;
  pc.uptime += 3 * minute;
  const takeover = {
    tookOverAt: new Date(clock.now().getTime() - 18 * minute),
    claimed: {
      claimedAt: clock.now().toISOString(),
      contentToSend: { title: 'デニム ジャケット' },
    },
    clock,
  };
  const history = { ...openSending, lastSentAt, sentTitle: 'デニム ジャケット' };
  const kind = CreationRequestSendingHistoryKind.SENT;
  expect(
    openSendingOf({ kind, refusedAsOwnSubmissionAt: null, ...history }, takeover)?.lastSentAt,
  ).toEqual(lastSentAt);
});
