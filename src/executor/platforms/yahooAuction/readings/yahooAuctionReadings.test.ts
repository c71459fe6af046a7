import { expect, test } from 'vitest';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { YahooAuctionInboxViewing } from '#executor/platforms/yahooAuction/messages/yahooAuctionInboxViewing.ts';
import { YahooAuctionTradeMessage } from '#executor/platforms/yahooAuction/messages/yahooAuctionTradeMessage.ts';
import { YahooAuctionTradeMessageThreadReading } from '#executor/platforms/yahooAuction/messages/yahooAuctionTradeMessageThreadReading.ts';
import { offsetOfNextPagePosition } from './myAuctionListPage.ts';
import {
  YahooAuctionImportDetailReading,
  YahooAuctionSellingListReading,
} from './yahooAuctionImportReadings.ts';
import {
  importedDescriptionOf,
  readAuctionUpdateFormForImport,
} from './yahooAuctionImportResponseReading.ts';
import {
  YahooAuctionListedTimeReading,
  YahooAuctionReconcileReading,
} from './yahooAuctionReconcileReading.ts';
import { YahooAuctionSaleLookup } from './yahooAuctionSaleLookup.ts';
import {
  YahooAuctionOwnListingReading,
  YahooAuctionSalesListPageReading,
} from './yahooAuctionSalesAndOwnListings.ts';

const answering = (
  bodyOf: string | ((request: PlatformRequest) => string),
  httpStatus = 200,
): PlatformSession => ({
  sendRequest: async (request) => {
    const bodyText = typeof bodyOf === 'string' ? bodyOf : bodyOf(request);
    const response: PlatformResponse = { httpStatus, headers: {}, bodyText, finalUrl: request.url };
    return { isReceived: true, response };
  },
});
const pageWith = (initialState: object): string =>
  `<script id="__NEXT_DATA__">${JSON.stringify({ props: { pageProps: { initialState } } })}</script>`;
const auctionPageWith = (item: object): string => pageWith({ item: { detail: { item } } });
const listOf = (items: readonly object[], totalResultsAvailable = items.length): string =>
  JSON.stringify({ items, totalResultsAvailable });

const ENDED = { status: 'closed', bids: 3, endTime: '2026-05-01T21:00:00+09:00' };
const WITHOUT_WINNER = { ...ENDED, highestBidders: { totalHighestBidders: 0 } };
const CLOCK = { serverNow: () => new Date('2026-05-01T21:10:00+09:00') };
const NO_DELETION = { deleteFromClosedList: async () => {} };
const TARGET = { externalItemId: 'x1', urlId: null };
const TRADE = { ...TARGET, urlId: 'x1', externalVariantId: 'x1', externalSaleId: null };

test.each([
  ['closed with bids', ENDED, 404, { hasBids: true, isCancelled: false }, 'SOLD'],
  ['closed, its winner cancelled', WITHOUT_WINNER, 200, { hasBids: false }, 'SOLD'],
  [
    'just closed, its winner not told yet',
    { ...WITHOUT_WINNER, endTime: '2026-05-01T21:00:01+09:00' },
    200,
    { hasBids: true },
    'SOLD',
  ],
  ['cancelled', { ...ENDED, status: 'cancelled', bids: 0 }, 404, { isCancelled: true }, 'ENDED'],
  ['open, but not found', { ...ENDED, status: 'open' }, 404, 'E-RECONCILE-681', 'E-ADAPTER-561'],
  ['open, seen by a stranger', { ...ENDED, status: 'open' }, 200, 'OPEN', 'E-ADAPTER-560'],
])('an auction page: %s', async (_case, item, httpStatus, lookedUp, imported) => {
  const session = answering(auctionPageWith(item), httpStatus);
  const page = await new YahooAuctionReconcileReading(session, NO_DELETION, CLOCK).lookUpPage(
    TARGET,
  );
  const detail = await new YahooAuctionImportDetailReading(session).readImportDetail(TARGET);
  if (typeof lookedUp === 'string') expect(JSON.stringify(page)).toContain(`"${lookedUp}"`);
  else {
    expect(page).toMatchObject({
      succeededValue: {
        pageState: { observationKind: 'ENDED_PUBLIC_PAGE', endedPublicPage: lookedUp },
      },
    });
  }
  expect(JSON.stringify(detail)).toContain(`"${imported}"`);
});

test('an absent page is gone, and one without a start time is no listed time', async () => {
  const listedTimeOf = (body: string) =>
    new YahooAuctionListedTimeReading(answering(body, 404)).readListedTime(TARGET);
  expect(await listedTimeOf('')).toMatchObject({ triage: { meaning: 'ALREADY_GONE' } });
  expect(await listedTimeOf(auctionPageWith(ENDED))).toMatchObject({
    triage: { errorNumber: 'E-RECONCILE-682' },
  });
});

test.each([
  ['without a winner', 200, 0, { isRead: true, saleReading: { kind: 'UNDETERMINED' } }],
  ['without a winner', 404, 0, { isRead: false, triage: { meaning: 'ALREADY_GONE' } }],
  ['with a winner', 404, 1, { isRead: true, saleReading: { kind: 'SOLD' } }],
])('an auction that closed %s, answered with %i', async (_case, status, winners, reading) => {
  const item = { ...ENDED, highestBidders: { totalHighestBidders: winners } };
  const session = answering(auctionPageWith(item), status);
  expect(await new YahooAuctionSaleLookup(session).lookUpSale(TARGET)).toMatchObject(reading);
});

test('neither what bids have come to nor where they start is a price of the seller', async () => {
  const row = { auctionId: 'x1', title: '皿', price: 1200, buyNowPrice: 1200, bidCount: 2 };
  const open = { ...row, bidCount: 0 };
  const session = answering(
    listOf([row, { ...open, buyNowPrice: null }, { ...open, buyNowPrice: 1500 }]),
  );
  const { listPageReadings } = new YahooAuctionReconcileReading(session, NO_DELETION, CLOCK);
  expect(await listPageReadings.SELLING?.readReconcileListPage(null)).toMatchObject({
    succeededValue: {
      listingsSeen: [
        { observedPrices: [] },
        { observedPrices: [] },
        { observedPrices: [{ price: 1500, priceSetBySellerConfirmation: 'UNCONFIRMED' }] },
      ],
    },
  });
});

test('the sold list goes on where it stopped, knows an order by its form, and keeps a sale without an id', async () => {
  const sold = (oid: string) => ({
    auctionId: 'x1',
    soldInfo: { winner: { contactUrl: `https://contact.invalid/?oid=${oid}` } },
  });
  const reading = new YahooAuctionSalesListPageReading(
    answering(listOf([sold('1-22-333'), sold('abc'), {}], 250)),
  );
  const salesList = {
    salesListSpec: { platformCode: 'YAHOO_AUCTION', listKind: SalesListKind.HISTORY },
  };
  expect(await reading.readSalesListPage(salesList, '100')).toMatchObject({
    succeededValue: {
      nextPagePosition: '103',
      pageContent: {
        soldListings: [
          { externalSaleIds: ['1-22-333'] },
          { externalSaleIds: [] },
          { externalItemId: null },
        ],
        emptyMessageShown: false,
      },
    },
  });
  expect(() => offsetOfNextPagePosition('-1', 'readSalesListPage')).toThrow('E-ADAPTER-507');
});

test('own listings that moved while they were read prove no absence', async () => {
  const pages = [['x1', 'x2'], ['x2']];
  const session = answering(() =>
    listOf(
      (pages.shift() ?? []).map((auctionId) => ({ auctionId, title: '皿' })),
      3,
    ),
  );
  expect(await new YahooAuctionOwnListingReading(session).readOwnListingsSince()).toMatchObject({
    succeededValue: { isReadPastBoundary: false },
  });
});

test('an auction sells for its buy-now price, whatever its bids have come to', async () => {
  const row = { auctionId: 'x1', title: 'カメラ', price: 1100, buyNowPrice: 15000, bidCount: 0 };
  const session = answering(listOf([row]));
  const { listPageReadings } = new YahooAuctionReconcileReading(session, NO_DELETION, CLOCK);
  expect(await new YahooAuctionSellingListReading(session).readSellingListPage(null)).toMatchObject(
    { succeededValue: { listingsSeen: [{ price: 15000 }] } },
  );
  // Another price than the imported one would count as changed by the seller.
  expect(await listPageReadings.SELLING?.readReconcileListPage(null)).toMatchObject({
    succeededValue: { listingsSeen: [{ observedPrices: [{ price: 15000 }] }] },
  });
});

test.each([
  { buyNowPrice: '', canBeWithoutPrice: true, price: 0 },
  { buyNowPrice: '', canBeWithoutPrice: false, price: null },
  { buyNowPrice: '1500', canBeWithoutPrice: true, price: null },
  { buyNowPrice: null, canBeWithoutPrice: true, price: null },
])('an auction is told to be for bids alone where its form says so: %j', async (one) => {
  const fields = { md5: '1', '.crumb': '1', Title: '皿', StartPrice: '1' };
  const prices = one.buyNowPrice === null ? {} : { BidOrBuyPrice: one.buyNowPrice };
  const inputs = Object.entries({ ...fields, ...prices }).map(
    ([name, value]) => `<input name="${name}" value="${value}">`,
  );
  const open = { status: 'open', bids: 0, amISellerInfo: {}, resubmit: { numResubmit: 0 } };
  const pages = [auctionPageWith(open), `<form id="auction">${inputs.join('')}</form>`];
  const reading = new YahooAuctionImportDetailReading(answering(() => pages.shift() ?? ''));
  const { canBeWithoutPrice, price } = one;
  expect(await reading.readImportDetail({ ...TARGET, canBeWithoutPrice })).toMatchObject({
    succeededValue: { listingDetails: { price } },
  });
});

test('one unreadable auction makes the page for the import unreadable', async () => {
  const row = { auctionId: 'x1', title: '皿', price: 900 };
  const session = answering(listOf([row, { ...row, price: 0 }]));
  expect(await new YahooAuctionSellingListReading(session).readSellingListPage(null)).toMatchObject(
    { triage: { meaning: 'RESPONSE_CHANGED' } },
  );
});

test('imported texts keep their lines, and written tags stay', () => {
  const text = '<p>a &amp; b</p>c<br>d\r\ne';
  expect(importedDescriptionOf(text, null)).toBe('a & b\nc\nd\ne');
  expect(importedDescriptionOf(text, false)).toBe('<p>a &amp; b</p>c<br>d\ne');
  expect(importedDescriptionOf('<b>幅</b> <cm 未満', null)).toBe('幅 <cm 未満');
});

test('the form for changing an auction gives its images in order', () => {
  const fields = { md5: '1', '.crumb': '1', Title: '皿', category: '0' };
  const images = { ImageFullPath2: 'b', ImageFullPath1: 'a', ImageFullPath3: '' };
  const inputs = Object.entries({ ...fields, ...images }).map(
    ([name, value]) => `<input name="${name}" value="${value}">`,
  );
  expect(readAuctionUpdateFormForImport(`<form id="auction">${inputs.join('')}</form>`)).toEqual({
    title: '皿',
    imageUrls: ['a', 'b'],
    categoryId: null,
    isForBidsAlone: false,
  });
});

test('the inbox leaves out finished trades and tells of several winners', async () => {
  const sold = (progress: string, hasSeveralWinners: boolean, day: number) => ({
    auctionId: `x${day}`,
    endTime: `2026-05-0${day}T21:00:00+09:00`,
    soldInfo: { hasSeveralWinners, trade: { progress, message: '発送をしてください' } },
  });
  const items = [sold('SHIPPING', false, 1), sold('PAID', false, 2), sold('PAID', true, 3)];
  const finished = { soldInfo: { trade: { progress: 'COMPLETE' } } };
  const read = (list: readonly object[]) =>
    new YahooAuctionInboxViewing(answering(listOf(list))).readInboxView(null);
  expect(await read([...items, finished])).toMatchObject({
    succeededValue: {
      tradeMessageArrivals: [
        { externalArrivalId: 'x2:PAID', isTimedBySale: true },
        { externalArrivalId: 'x1:SHIPPING' },
      ],
      platformNotices: [
        { externalNoticeId: 'x3:SEVERAL_WINNERS', bodyText: expect.stringMatching(/^どの取引か/) },
      ],
    },
  });
  expect(await read([{ auctionId: 'x1' }])).toMatchObject({ isSucceeded: false });
});

test('messages get the latest year that fits', async () => {
  const day = (date: string, time: string) => ({
    date,
    dailyMessages: [{ time, body: 'a\r\nb\rc', isOwn: true }],
  });
  const messages = [day('12月31日', '23:50'), day('1月2日', '9:05')];
  const page = pageWith({ top: { type: 'seller', auctionId: 'x1', message: { messages } } });
  const clock = { now: () => new Date('2027-01-02T12:00:00+09:00') };
  const reading = new YahooAuctionTradeMessageThreadReading(answering(page), clock);
  expect(await reading.readTradeMessageThread(TRADE)).toMatchObject({
    succeededValue: {
      messages: [
        { sentAt: new Date('2026-12-31T23:50:00+09:00'), body: 'a\nb\nc' },
        { sentAt: new Date('2027-01-02T09:05:00+09:00') },
      ],
    },
  });
  await expect(reading.readTradeMessageThread({ ...TRADE, externalItemId: '' })).rejects.toThrow(
    'E-ADAPTER-510',
  );
});

test.each([
  [201, true],
  [200, false],
])('a message answered with %i is sent: %s', async (httpStatus, isSucceeded) => {
  const body = JSON.stringify({ messages: [{ dailyMessages: [{ isOwn: true }] }] });
  const sending = new YahooAuctionTradeMessage(answering(body, httpStatus));
  expect(
    await sending.sendTradeMessage({ trade: TRADE, formFieldTexts: {} }, '発送しました'),
  ).toMatchObject({ isSucceeded });
});
