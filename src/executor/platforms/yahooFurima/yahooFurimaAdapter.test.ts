import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { readSellingListToEnd } from '#executor/jobs/adapterPorts/sellingListReading.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  ContentItem,
  type ContentToSendOnPage,
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { PlatformPageReopening } from '#executor/platformSessions/pages/platformPageReopening.ts';
import type {
  PlatformRequest,
  PlatformResponse,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { openMarketplaces } from '../../../../local/marketplaces/openMarketplaces.ts';
import { testMarketplaceRoad } from '../../../../local/marketplaces/testing/marketplaceRoad.ts';
import { AucpaySettlementReading } from './settlements/aucpaySettlementReading.ts';
import { yahooFurimaAdapterOf } from './yahooFurimaAdapter.ts';

testMarketplaceRoad({
  platformCode: 'YAHOO_FURIMA',
  listingFields: { category_id: 2222, ship_vendor: 'YAMATO' },
  writeRoutes: {
    create: { host: 'yahooFurimaSecure', routeKey: 'POST /api/item/v2/items' },
    edit: { host: 'yahooFurimaWeb', routeKey: 'PUT /api/item/v2/items/{itemId}' },
    end: { host: 'yahooFurimaWeb', routeKey: 'DELETE /api/v1/items/{itemId}' },
    resume: null,
    answer: { host: 'yahooFurimaSecure', routeKey: 'POST /api/v2/items/{itemId}/message' },
  },
  readingsLacking: ['the closed list'],
  login: 'yahoo',
  salesListKind: SalesListKind.HISTORY,
  portsOf: (marketplaces) => ({
    ...adapterOf(marketplaces),
    settlementSourceReading: new AucpaySettlementReading(marketplaces.sessionOf('YAHOO_FURIMA')),
  }),
});

function adapterOf({
  pageExecutionOf,
  sessionOf,
  state,
}: Awaited<ReturnType<typeof openMarketplaces>>): ReturnType<typeof yahooFurimaAdapterOf> {
  return yahooFurimaAdapterOf({
    session: sessionOf('YAHOO_FURIMA'),
    clock: { now: () => state.now() },
    listingRequestUuid: { issueListingRequestUuid: randomUUID },
    pageReopening: new PlatformPageReopening(pageExecutionOf('YAHOO_FURIMA'), 'YAHOO_FURIMA'),
  });
}

test('a listing is edited and imported', async () => {
  await using marketplaces = await openMarketplaces();
  const adapter = adapterOf(marketplaces);
  const image = {
    fileBytes: new Uint8Array([0xff, 0xd8, 0xff, 0xd9]),
    contentType: 'image/jpeg',
    fileName: 'a.jpg',
    displayOrder: 0,
  };
  const sentImage = await adapter.imageSending.sendImage(image);
  const created = await adapter.listingCreation.createListing({
    listingTaskId: '57',
    platformAccountId: '3',
    title: '白い 皿',
    description: '使っていません。',
    condition: 'NEW',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'UNDECIDED' },
    listingFields: { category_id: 2222, ship_vendor: 'YAMATO' },
    variants: [
      {
        variationId: '1',
        variationName: null,
        price: 900,
        quantity: 1,
        skuCode: null,
        janCode: null,
      },
    ],
    sentImages: sentImage.isSucceeded ? [sentImage.succeededValue] : [],
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt: marketplaces.state.now(),
    isStillToCreate: async () => true,
  });
  const externalItemId = created.kind === 'LISTING_CREATED' ? created.externalItemId : '';
  const listedPage = { ...page(), externalItemId };

  expect(await adapter.pageSync.sendPageSync(listedPage, plan({}), [])).toMatchObject({
    isSent: true,
  });
  expect(await adapter.pageSync.rereadPage(listedPage)).toMatchObject({
    observationKind: 'OPEN',
    variationReadings: [{ price: 700 }],
  });
  expect(
    await adapter.importDetailReading.readImportDetail({
      externalItemId,
      urlId: null,
      shouldReadPrice: true,
    }),
  ).toMatchObject({
    succeededValue: {
      listingDetails: {
        price: 700,
        condition: 'NEW',
        shipping: { duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
        listingFields: { category_id: 2222, ship_vendor: 'YAMATO' },
      },
    },
  });

  expect(await adapter.categoryInference.inferCategoriesFromTitle(' 皿 ')).toMatchObject({
    isSucceeded: true,
  });
  expect(await adapter.loginCheck.refreshToken('YAHOO_FURIMA')).toEqual({ isSucceeded: true });
});

type Answer = Partial<PlatformResponse> & { readonly body?: unknown };

function adapterAnswering(answerOf: (request: PlatformRequest) => Answer) {
  const requests: PlatformRequest[] = [];
  const adapter = yahooFurimaAdapterOf({
    session: {
      sendRequest: async (request) => {
        requests.push(request);
        const { body, ...answer } = answerOf(request);
        const bodyText = body === undefined ? '' : JSON.stringify(body);
        const headers = { 'x-csrf-token': 'crumb' };
        const finalUrl = request.url;
        return {
          isReceived: true,
          response: { httpStatus: 200, headers, bodyText, finalUrl, ...answer },
        };
      },
    },
    clock: { now: () => new Date('2026-04-01T00:00:00Z') },
    listingRequestUuid: { issueListingRequestUuid: () => 'uuid' },
    pageReopening: { reopenPlatformPage: async () => ({ isReopened: true }) },
  });
  return { adapter, requests };
}

const sellingPage = (count: number, total: number, first = 0) => ({
  items: Array.from({ length: count }, (_, index) => ({
    id: `z${first + index}`,
    title: '皿',
    price: 900,
    sellStatus: 'OPEN',
  })),
  totalResultsAvailable: total,
});

test.each([
  { name: 'a full page is followed by an empty one', counts: [50, 0], total: 50, isWhole: true },
  { name: 'a list that ends early', counts: [50, 0], total: 80, isWhole: false },
  { name: 'a list too long to read', counts: Array(20).fill(50), total: 2000, isWhole: false },
])('absence is proven only by the whole list: $name', async ({ counts, isWhole, total }) => {
  const { adapter, requests } = adapterAnswering(({ url }) => {
    const offset = Number(new URL(url).searchParams.get('offset'));
    return { body: sellingPage(counts[offset / 50] ?? 0, total, offset) };
  });
  expect(await adapter.ownListingReading.readOwnListingsSince()).toMatchObject({
    succeededValue: { isReadPastBoundary: isWhole },
  });
  expect(requests).toHaveLength(counts.length);
});

test('a list of 5,000 is read to its end for the import', async () => {
  const { adapter } = adapterAnswering(({ url }) => {
    const offset = Number(new URL(url).searchParams.get('offset'));
    return { body: sellingPage(offset < 5000 ? 50 : 0, 5000, offset) };
  });
  const list = await readSellingListToEnd(adapter.sellingListPageReading);
  expect(list.isReadToEnd && list.listingsSeen.length).toBe(5000);
});

test.each(['007', '-1', '1.5', ''])(
  'position %j is refused before any request',
  async (position) => {
    const { adapter, requests } = adapterAnswering(() => ({}));
    const salesListSpec = { platformCode: 'YAHOO_FURIMA', listKind: SalesListKind.HISTORY };
    for (const [reading, errorNumber] of [
      [
        adapter.salesListPageReading.readSalesListPage({ salesListSpec }, position),
        'E-ADAPTER-403',
      ],
      [
        adapter.reconcileReading.listPageReadings.SELLING?.readReconcileListPage(position),
        'E-RECONCILE-661',
      ],
      [adapter.sellingListPageReading.readSellingListPage(position), 'E-ADAPTER-460'],
      [adapter.inboxViewing.readInboxView(position), 'E-ADAPTER-480'],
    ] as const) {
      await expect(reading).rejects.toMatchObject({ errorNumber });
    }
    expect(requests).toEqual([]);
  },
);

const ITEM = {
  status: 'OPEN',
  title: '皿',
  description: '白い皿',
  images: [{ url: 'https://images.example/1.jpg' }],
  condition: { key: 'used20' },
  price: 900,
  hashtags: ['皿'],
  specs: [{ id: 7, specRefs: [{ id: 71 }] }],
  productCategory: { id: 10 },
  deliveryMethod: { id: 'YAMATO' },
  deliverySchedule: { id: 'DAYS_4_TO_7' },
  location: 'OSAKA',
};

const NEW_PRICE: ContentToSendOnPage = {
  pageItemValues: [],
  variations: [{ variationId: '1', itemValues: [{ item: ContentItem.PRICE, price: 700 }] }],
};

const plan = (change: Partial<PageSyncSendingPlan>): PageSyncSendingPlan => ({
  hasProtectingSide: false,
  pageOperationToSend: null,
  quantitiesToSend: [],
  variationIdsToRemove: [],
  variationIdsToAdd: [],
  isContentSent: true,
  contentToSendOnPage: NEW_PRICE,
  isSentAcceptingWarning: false,
  priceComparison: null,
  listingFieldComparison: null,
  keptListingFieldNamesNotObserved: [],
  contentRefusal: null,
  sendingSides: [PageSyncSendingSide.SELLING],
  ...change,
});

const page = (desiredPageAction = DesiredPageAction.KEEP): PageToSync => ({
  platformAccountId: '3',
  externalItemId: 'z1',
  urlId: null,
  listedVariations: [{ variationId: '1', externalVariantId: 'z1' }],
  pageSyncToSend: {
    desiredPageAction,
    isLowerOnly: false,
    variations: [],
    contentToSend: null,
    isWarningAccepted: false,
    shouldAcceptPlatformWarnings: false,
    consentedWarningKindCode: null,
    shouldDeleteProduct: false,
    lastSentListingFields: {},
    tradesAppliedToStock: [],
  },
});

test('a new price replaces the listing with everything else that the page has', async () => {
  const { adapter, requests } = adapterAnswering(() => ({ body: ITEM }));
  expect(await adapter.pageSync.sendPageSync(page(), plan({}), [])).toMatchObject({ isSent: true });
  const [, edit] = requests;
  expect(edit).toMatchObject({ method: 'PUT', headers: { 'x-csrf-token': 'crumb' } });
  expect(JSON.parse(edit?.body.kind === 'TEXT' ? edit.body.bodyText : '')).toEqual({
    title: '皿',
    description: '白い皿',
    images: ['https://images.example/1.jpg'],
    specs: [{ id: 7, specRefs: [71] }],
    productCategoryId: 10,
    shipVendor: 'YAMATO',
    timeToShip: 'THREE_TO_SEVEN_DAYS',
    shippingPref: 'OSAKA',
    itemStatus: 'USED20',
    price: 700,
    hashtags: ['皿'],
    lang: 'ja',
    timezoneOffset: -540,
  });
});

test('an edit answered with an error is no success', async () => {
  const { adapter } = adapterAnswering(({ method }) => ({
    body: method === 'PUT' ? { error: { message: '編集できません' } } : ITEM,
  }));
  expect(await adapter.pageSync.sendPageSync(page(), plan({}), [])).toMatchObject({
    isSent: false,
  });
});

test.each([
  ['a page without its origin', { ...ITEM, location: undefined }, 'E-ADAPTER-001'],
  [
    'a vendor of the phone app',
    { ...ITEM, deliveryMethod: { id: 'LARGE_DELIVERY_YAMATO' } },
    'E-ADAPTER-420',
  ],
])('%s is never replaced, and can still be ended', async (_, item, errorNumber) => {
  const { adapter, requests } = adapterAnswering(() => ({ body: item }));
  const { pageSync } = adapter;
  expect(await pageSync.sendPageSync(page(), plan({}), [])).toMatchObject({
    isSent: false,
    triage: { errorNumber },
    failedSendingSides: [PageSyncSendingSide.SELLING],
  });
  const ending = plan({ pageOperationToSend: DesiredPageAction.END });
  expect(await pageSync.sendPageSync(page(), ending, [])).toMatchObject({ isSent: true });
  expect(requests.map(({ method }) => method)).toEqual(['GET', 'GET', 'DELETE']);
});

test.each([
  ['OPEN', { isRead: true, observationKind: 'OPEN' }],
  ['SOLD_OUT', { isRead: true, observationKind: 'SOLD' }],
  ['NEW_STATUS', { isRead: false, triage: { errorNumber: 'E-ADAPTER-001' } }],
])('after an ending, status %s tells whether the page is gone', async (status, expected) => {
  const { adapter } = adapterAnswering(() => ({ body: { ...ITEM, status } }));
  expect(await adapter.pageSync.rereadPage(page(DesiredPageAction.END))).toMatchObject(expected);
});
