import { expect, test } from 'vitest';
import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  ContentItem,
  type ContentItemValue,
  DesiredPageAction,
  type PageSyncSendingPlan,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import { YahooAuctionLoginCheck } from '#executor/platforms/yahooAuction/yahooAuctionLoginCheck.ts';
import type { MarketplaceAnswer } from '../../../../../local/marketplaces/marketplaceRoutes.ts';
import { openMarketplaces } from '../../../../../local/marketplaces/openMarketplaces.ts';
import { auctionFormPriceRefusalOf, isFixedPriceFormOfSellingItem } from './auctionPriceForm.ts';
import { YahooAuctionClosedListingDeletion } from './yahooAuctionClosedListingDeletion.ts';
import { YahooAuctionImageSending } from './yahooAuctionImageSending.ts';
import {
  type SameTitleResend,
  YahooAuctionListingCreation,
} from './yahooAuctionListingCreation.ts';
import { YahooAuctionPageSync } from './yahooAuctionPageSync.ts';

async function openAuctions() {
  const marketplaces = await openMarketplaces();
  const endpointsAsked: string[] = [];
  const realSession = marketplaces.sessionOf('YAHOO_AUCTION');
  const session = {
    sendRequest: (request: PlatformRequest) => {
      endpointsAsked.push(request.endpoint);
      return realSession.sendRequest(request);
    },
  };
  const sentTitles: string[] = [];
  const storage = { isKept: true };
  const resends: SameTitleResend[] = [];
  const notDeleted: unknown[] = [];
  const creation = new YahooAuctionListingCreation({
    session,
    clock: { now: () => marketplaces.state.now(), serverNow: () => marketplaces.state.now() },
    sameTitleResendLog: { logSameTitleResend: (resend) => resends.push(resend) },
    firstCreationRequestTimes: {
      keepFirstSendingTime: async (_taskId, _sentAt, sentTitle) => {
        sentTitles.push(sentTitle);
        return storage.isKept ? { isKept: true } : { isKept: false, errorNumber: 'E-TEST-001' };
      },
    },
  });
  const closedListingDeletion = new YahooAuctionClosedListingDeletion({
    session,
    notDeletedLog: { logClosedListingNotDeleted: (one) => notDeleted.push(one) },
  });
  const sentImage = await new YahooAuctionImageSending(session).sendImage({
    fileBytes: new Uint8Array([0xff, 0xd8, 0xff, 0xd9]),
    contentType: 'image/jpeg',
    fileName: 'a.jpg',
    displayOrder: 0,
  });
  const listingOf = (changes: Partial<ListingToCreate> = {}): ListingToCreate => ({
    listingTaskId: '57',
    platformAccountId: '3',
    title: '白い皿',
    description: '使っていません。',
    condition: 'NEW',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    listingFields: { category_id: 2222, ship_method: 'is_jp_yupacket_official_ship' },
    variants: [variant(1)],
    sentImages: sentImage.isSucceeded ? [sentImage.succeededValue] : [],
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt: marketplaces.state.now(),
    isStillToCreate: async () => true,
    ...changes,
  });
  const pageSync = new YahooAuctionPageSync(session, closedListingDeletion);
  return {
    ...{ creation, endpointsAsked, listingOf, notDeleted, pageSync, resends, sentTitles, session },
    ...{ state: marketplaces.state, storage },
    [Symbol.asyncDispose]: () => marketplaces[Symbol.asyncDispose](),
  };
}

const variant = (quantity: number) => ({
  ...{ variationId: '1', variationName: null, price: 900, quantity, skuCode: null, janCode: null },
});

const pageOf = (externalItemId: string): PageToSync => ({
  platformAccountId: '3',
  externalItemId,
  urlId: null,
  listedVariations: [{ variationId: '1', externalVariantId: null }],
  pageSyncToSend: {
    desiredPageAction: DesiredPageAction.KEEP,
    isLowerOnly: false,
    variations: [],
    contentToSend: {
      ...{ title: null, description: null, condition: null, imagePaths: null, shipping: null },
      ...{ listingFields: null, variations: [], itemsSentToPlatform: [], itemsNotReflected: [] },
      listingFieldNamesKeptFromOpenPage: [],
    },
    isWarningAccepted: false,
    shouldAcceptPlatformWarnings: false,
    consentedWarningKindCode: null,
    shouldDeleteProduct: false,
    lastSentListingFields: {},
    tradesAppliedToStock: [],
  },
});

const planOf = (
  changes: Partial<PageSyncSendingPlan>,
  itemValue: ContentItemValue = { item: ContentItem.PRICE, price: 1500 },
): PageSyncSendingPlan => ({
  hasProtectingSide: false,
  pageOperationToSend: null,
  ...{ quantitiesToSend: [], variationIdsToRemove: [], variationIdsToAdd: [] },
  isContentSent: true,
  contentToSendOnPage: {
    pageItemValues: [],
    variations: [{ variationId: '1', itemValues: [itemValue] }],
  },
  isSentAcceptingWarning: false,
  ...{ priceComparison: null, listingFieldComparison: null, contentRefusal: null },
  ...{ keptListingFieldNamesNotObserved: [], sendingSides: [] },
  ...changes,
});
const END = planOf({
  pageOperationToSend: DesiredPageAction.END,
  isContentSent: false,
  contentToSendOnPage: null,
});

test('an auction is listed, gets another price and is ended', async () => {
  await using auctions = await openAuctions();
  const { creation, listingOf, notDeleted, pageSync, session } = auctions;
  const reopening = { reopenPlatformPage: () => Promise.reject(new Error('not asked')) };
  expect(
    await new YahooAuctionLoginCheck(session, reopening).checkLogin('YAHOO_AUCTION'),
  ).toMatchObject({ kind: 'CONFIRMED' });
  const created = await creation.createListing(listingOf());
  expect(created).toMatchObject({ kind: 'LISTING_CREATED' });
  const page = pageOf(created.kind === 'LISTING_CREATED' ? created.externalItemId : '');

  expect(await pageSync.sendPageSync(page, planOf({}))).toMatchObject({ isSent: true });
  expect(await pageSync.readPageBeforeSending(page)).toMatchObject({
    succeededValue: { variationReadings: [{ price: 1500 }] },
  });
  expect(await pageSync.checkPage(page)).toEqual({ isRead: true, observationKind: 'OPEN' });
  expect(await pageSync.rereadPage(page)).toMatchObject({ observationKind: 'OPEN' });
  expect(await pageSync.sendPageSync(page, END)).toMatchObject({ isSent: true });
  expect(notDeleted).toEqual([]);
  expect(await pageSync.rereadPage(page)).toMatchObject({ triage: { meaning: 'ALREADY_GONE' } });
  expect(await pageSync.sendPageSync(page, END)).toMatchObject({
    triage: { meaning: 'ALREADY_GONE' },
    failedSendingSides: ['PROTECTING'],
  });
});

test.each([
  ['closed', 0, { observationKind: 'ABSENT' }],
  // With a relisting left, the auction isn't gone: it is on sale again within minutes.
  ['closed', 1, { isRead: false }],
  ['a word of tomorrow', 0, { isRead: false }],
])('an auction to be ended without a bid, %s, with %i relistings left', async (...auction) => {
  const [status, numResubmit, check] = auction;
  await using auctions = await openAuctions();
  const { creation, listingOf, pageSync, state } = auctions;
  const created = await creation.createListing(listingOf());
  const page = pageOf(created.kind === 'LISTING_CREATED' ? created.externalItemId : '');
  const change = (answer: MarketplaceAnswer) => ({
    ...answer,
    body: String(answer.body)
      .replace('"status":"open"', `"status":"${status}"`)
      .replace('"numResubmit":0', `"numResubmit":${numResubmit}`),
  });
  state.setTrouble('yahooAuction', { kind: 'CHANGED', change }, 'GET /jp/auction/{auctionId}');
  const { END: desiredPageAction } = DesiredPageAction;
  const ending = { ...page, pageSyncToSend: { ...page.pageSyncToSend, desiredPageAction } };
  expect(await pageSync.checkPage(ending)).toMatchObject(check);
});

test('the title of the last listing is sent again with a blank, once and only at first', async () => {
  await using auctions = await openAuctions();
  const { creation, listingOf, resends, sentTitles } = auctions;
  await creation.createListing(listingOf());
  expect(await creation.createListing(listingOf({ listingTaskId: '58' }))).toMatchObject({
    kind: 'LISTING_CREATED',
  });
  expect(sentTitles).toEqual(['白い皿', '白い皿 ']);
  expect(resends).toEqual([{ listingTaskId: '58', isPassed: true }]);
  const sentBefore = listingOf({ listingTaskId: '58', previouslySentTitle: '白い皿 ' });
  expect(await creation.createListing(sentBefore)).toMatchObject({
    kind: 'CREATION_REQUEST_NOT_SUCCEEDED',
    responseTriage: { meaning: 'DUPLICATE_SUBMISSION_REFUSED', errorNumber: 'E-PLATFORM-503' },
  });
});

test('nothing is submitted unnoted, and what passed the preview is kept for two minutes', async () => {
  await using auctions = await openAuctions();
  const { creation, endpointsAsked, listingOf, state, storage } = auctions;
  const startedAt = state.now();
  state.now = () => startedAt;
  storage.isKept = false;
  const askedAfter = async (seconds: number) => {
    endpointsAsked.length = 0;
    state.now = () => new Date(startedAt.getTime() + seconds * 1000);
    const { kind } = await creation.createListing(listingOf());
    return [kind, ...endpointsAsked];
  };
  const preview = ['GET sell/jp/show/submit', 'POST sell/jp/show/preview'];
  expect(await askedAfter(0)).toEqual(['NOT_KEPT_BEFORE_CREATION_REQUEST', ...preview]);
  expect(await askedAfter(121)).toEqual(['NOT_KEPT_BEFORE_CREATION_REQUEST', ...preview]);
  storage.isKept = true;
  expect(await askedAfter(211)).toEqual(['LISTING_CREATED', 'POST sell/jp/config/submit']);
});

test.each([
  [{ bidCount: 0, price: 1500, buyNowPrice: 1500 }, true],
  [{ bidCount: 1, price: 1500, buyNowPrice: 1500 }, false],
  [{ bidCount: 0, price: 1000, buyNowPrice: 2000 }, false],
  [{ bidCount: 0, price: 1000, buyNowPrice: null }, false],
])('the price of %o can be changed: %s', (item, isFixedPriceForm) => {
  expect(isFixedPriceFormOfSellingItem(item)).toBe(isFixedPriceForm);
  const refusal = auctionFormPriceRefusalOf({ isFixedPriceForm });
  expect(refusal?.errorNumber).toBe(isFixedPriceForm ? undefined : 'E-ADAPTER-511');
});

test.each([
  [1500, true],
  [1600, false],
])(
  'an auction with bids that sells at once for 1500 yen can have the price %i: %s',
  async (price, isSent) => {
    await using auctions = await openAuctions();
    const { endpointsAsked, pageSync } = auctions;
    endpointsAsked.length = 0;
    const plan = planOf(
      {
        contentRefusal: auctionFormPriceRefusalOf({ isFixedPriceForm: false }),
        priceComparison: {
          pricesReadBeforeSending: [{ variationId: '1', price: 1500 }],
          hasPriceMismatch: false,
        },
      },
      { item: ContentItem.PRICE, price },
    );
    expect(await pageSync.sendPageSync(pageOf('a1'), plan)).toMatchObject({ isSent });
    expect(endpointsAsked).toEqual([]);
  },
);

test('what an auction cannot do is refused before any request', async () => {
  await using auctions = await openAuctions();
  const { creation, endpointsAsked, listingOf, pageSync } = auctions;
  endpointsAsked.length = 0;
  const image = { imageReferenceOnPlatform: 'of another marketplace', displayOrder: 0 };
  const title: ContentItemValue = { item: ContentItem.TITLE, title: '皿' };
  const page = pageOf('a1');
  const calls: readonly (readonly [string, () => Promise<unknown>])[] = [
    ['E-ADAPTER-503', () => creation.createListing(listingOf({ variants: [variant(2)] }))],
    ['E-ADAPTER-504', () => creation.createListing(listingOf({ sentImages: [] }))],
    ['E-ADAPTER-505', () => creation.createListing(listingOf({ sentImages: [image] }))],
    ['E-ADAPTER-506', () => pageSync.sendPageSync(page, { ...END, isContentSent: true })],
    ['E-ADAPTER-508', () => pageSync.sendPageSync(page, planOf({}, title))],
  ];
  for (const [number, call] of calls) await expect(call()).rejects.toThrow(number);
  expect(endpointsAsked).toEqual([]);
});
