import { beforeEach, expect, test } from 'vitest';
import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { SalesListKind, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { ServerExchange } from '#shared/serverClient/selvioServerClient.ts';
import { SelvioBulkOperationItemSendingServer } from './bulkOperationItemSendingServer.ts';
import { SelvioBulkOperationProgressServer } from './bulkOperationProgressServer.ts';
import { SelvioCategoryInferenceServer } from './categoryInferenceServer.ts';
import { SelvioInboxReadServer } from './inboxReadServer.ts';
import { SelvioListingAwaitingItemIdServer } from './listingAwaitingItemIdServer.ts';
import { SelvioListingSnapshotServer } from './listingSnapshotServer.ts';
import { SelvioProductImageUrlsServer } from './productImageUrlsServer.ts';
import { SelvioProductPriceReadingServer } from './productPriceReadingServer.ts';
import { SelvioSalesListReadingServer } from './salesListReadingServer.ts';

const SKIPPED = { answer: 'SKIPPED' };
const refusalFor = (refusalReason: string) => ({
  answer: 'REFUSED',
  refusal_reason: refusalReason,
  error_number: 'E-X-1',
});

let exchanges: ServerExchange[];
let sent: { readonly path: string; readonly body: unknown }[];
let waits: number[];

const parts = {
  serverClient: {
    send: async (_method: string, path: string, body: unknown) => {
      sent.push({ path, body });
      return exchanges.shift() ?? { isReached: false };
    },
  },
  wait: {
    waitMilliseconds: async (milliseconds: number) => {
      waits.push(milliseconds);
    },
  },
};

beforeEach(() => {
  exchanges = [];
  sent = [];
  waits = [];
});

const answerWith = (httpStatus: number, answerBody: unknown = null) => {
  exchanges.push({ isReached: true, httpStatus, answerBody });
};

const CALLS = {
  sendBulkItem: () =>
    new SelvioBulkOperationItemSendingServer(parts).sendBulkOperationItem({
      bulkOperationItemId: '7',
      deviceId: 'pc-1',
    }),
  readPendingItems: () =>
    new SelvioBulkOperationProgressServer(parts).readPendingBulkOperationItems('7'),
  readInferenceTargets: () =>
    new SelvioCategoryInferenceServer(parts).readCategoryInferenceTargets('3', 10),
  registerInference: () =>
    new SelvioCategoryInferenceServer(parts).registerCategoryInference({
      listingSettingId: '5',
      categoryInferenceInputHash: 'h',
      inferredCategoryIds: [],
      inferredBrandId: null,
    }),
  readInboxPositions: () => new SelvioInboxReadServer(parts).readInboxReadPositions('3'),
  readAwaitingUrlIds: () => new SelvioListingAwaitingItemIdServer(parts).readAwaitingUrlIds('3'),
  matchItemIds: () =>
    new SelvioListingAwaitingItemIdServer(parts).reportListingIdentifiers({
      platformAccountId: '3',
      listingIdentifiers: [{ urlId: 'u', externalItemId: 'i' }],
    }),
  replaceSnapshots: () =>
    new SelvioListingSnapshotServer(parts).replaceListingSnapshots({
      platformAccountId: '3',
      snapshotRefreshId: 'r',
      listingsSeen: [],
    }),
  readImageUrls: () => new SelvioProductImageUrlsServer(parts).readProductImageUrls('9'),
  readPrices: () => new SelvioProductPriceReadingServer(parts).readProductPrices('9'),
} satisfies Record<string, () => Promise<unknown>>;

type CallName = keyof typeof CALLS;

test.each<[CallName, number, unknown, unknown]>([
  ['sendBulkItem', 200, { answer: 'DONE' }, { kind: 'SENT' }],
  ['sendBulkItem', 409, SKIPPED, { kind: 'SKIPPED' }],
  ['sendBulkItem', 409, refusalFor('BULK_OPERATION_FINISHED'), { kind: 'BULK_OPERATION_ENDED' }],
  ['sendBulkItem', 409, refusalFor('NEW_REASON'), { kind: 'REFUSED', errorNumber: 'E-X-1' }],
  ['sendBulkItem', 503, null, { kind: 'NOT_DELIVERED' }],
  ['readPendingItems', 404, { error_number: 'E-BULK-301' }, { kind: 'ABSENT' }],
  ['readPendingItems', 404, null, { kind: 'NOT_READ' }],
  [
    'readInferenceTargets',
    200,
    { category_inference_kind: 'NONE', category_inference_targets: [] },
    { kind: 'READ', categoryInferenceKind: null, categoryInferenceTargets: [] },
  ],
  [
    'readInferenceTargets',
    404,
    { error_number: 'E-INFERENCE-101' },
    { kind: 'PLATFORM_ACCOUNT_ABSENT' },
  ],
  ['registerInference', 409, SKIPPED, { kind: 'SKIPPED' }],
  ['registerInference', 502, null, { kind: 'NOT_DELIVERED' }],
  ['readInboxPositions', 200, { read_positions: [] }, { isRead: true, readPositions: [] }],
  ['readInboxPositions', 429, null, { isRead: false }],
  ['readInboxPositions', 404, { error_number: 'E-BUNDLE-851' }, { isRead: false }],
  ['readAwaitingUrlIds', 404, null, { kind: 'ACCOUNT_NOT_IN_USE' }],
  ['matchItemIds', 200, null, { kind: 'MATCHED' }],
  ['replaceSnapshots', 200, null, { kind: 'REPLACED' }],
  ['replaceSnapshots', 413, null, { kind: 'BODY_TOO_LARGE' }],
  ['replaceSnapshots', 401, null, { kind: 'NOT_DELIVERED' }],
  ['readImageUrls', 404, null, { isRead: false }],
  ['readPrices', 404, { error_number: 'E-PRODUCT-501' }, { kind: 'ABSENT' }],
  ['readPrices', 404, null, { kind: 'NOT_READ' }],
])('%s answered %i %j', async (callName, httpStatus, answerBody, expected) => {
  answerWith(httpStatus, answerBody);
  expect(await CALLS[callName]()).toEqual(expected);
});

test.each<[CallName, number, unknown]>([
  ['sendBulkItem', 400, null],
  ['readInferenceTargets', 404, null],
  ['readInboxPositions', 404, null],
  ['readAwaitingUrlIds', 200, { listings_awaiting_item_id: [{ url_id: null }] }],
  ['replaceSnapshots', 409, SKIPPED],
])('%s fails when answered %i %j, which nobody agreed on', async (name, status, answerBody) => {
  answerWith(status, answerBody);
  await expect(CALLS[name]()).rejects.toThrow('E-SERVERPORT-001');
});

test.each([
  ['NONE', [], null],
  ['IMAGE', ['a.jpg'], 'ワンピース'],
  ['TITLE', ['a.jpg'], 'ワンピース'],
])('a category is not inferred as %s from %j and %j', async (kind, imagePaths, title) => {
  answerWith(200, {
    category_inference_kind: kind,
    category_inference_targets: [
      {
        listing_setting_id: 5,
        product_id: 9,
        category_inference_input_hash: 'h',
        image_paths: imagePaths,
        title,
      },
    ],
  });
  await expect(CALLS.readInferenceTargets()).rejects.toThrow('E-SERVERPORT-631');
});

test('the new prices go with those that were read', async () => {
  await new SelvioBulkOperationItemSendingServer(parts).sendBulkOperationItem({
    bulkOperationItemId: '7',
    deviceId: 'pc-1',
    priceChange: {
      readPrices: {
        basePrice: 900,
        variationPrices: new Map([[4, null]]),
        platformPrices: new Map(),
      },
      newPrices: {
        basePrice: null,
        variationPrices: new Map(),
        platformPrices: new Map([[6, 800]]),
      },
    },
  });
  expect(sent).toEqual([
    {
      path: 'api/bulk-operations/items/7/send/',
      body: {
        device_id: 'pc-1',
        price_change: {
          read_prices: { base_price: 900, variation_prices: { 4: null }, platform_prices: {} },
          new_prices: { base_price: null, variation_prices: {}, platform_prices: { 6: 800 } },
        },
      },
    },
  ]);
});

const PRODUCT = {
  base_price: 1000,
  variations: [
    { variation_id: 4, state: 'ACTIVE' },
    { variation_id: 5, state: 'DELETED' },
  ],
  listing_settings: [
    {
      platform_code: 'RAKUMA',
      is_platform_account_released: false,
      listing_switches: [{ listing_switch_id: 6, variation_id: 4 }],
    },
  ],
  product_view: {
    variations: [{ variation_id: 4, price: 1200 }],
    listing_settings: [{ listing_switches: [{ listing_switch_id: 6, platform_price: null }] }],
    platforms: [{ platform_code: 'RAKUMA', is_selected: true, has_variants: true }],
  },
};

test('the prices of a product come from its detail and its view', async () => {
  answerWith(200, PRODUCT);
  expect(await CALLS.readPrices()).toEqual({
    kind: 'READ',
    productPriceFacts: {
      basePrice: 1000,
      variations: [
        { variationId: 4, price: 1200, isDeleted: false },
        { variationId: 5, price: null, isDeleted: true },
      ],
      listingSwitches: [
        {
          listingSwitchId: 6,
          variationId: 4,
          platformCode: 'RAKUMA',
          platformPrice: null,
          isPlatformSelected: true,
          isAccountReleased: false,
          hasOnePriceForAll: true,
        },
      ],
    },
  });
  answerWith(200, { ...PRODUCT, product_view: { ...PRODUCT.product_view, platforms: [] } });
  await expect(CALLS.readPrices()).rejects.toThrow('E-SERVERPORT-821');
});

const readUpToAt = new Date('2024-01-31T15:00:00+09:00');
const INBOX_READ = { listKind: InboxListKind.INBOX, readUpToAt };

test('an inbox is reported with one position for each list', async () => {
  const report = (readPositions: readonly (typeof INBOX_READ)[]) =>
    new SelvioInboxReadServer(parts).reportInboxRead({
      platformAccountId: '3',
      bundleRequests: [],
      readPositions,
    });
  await expect(report([])).rejects.toThrow('E-SERVERPORT-500');
  await expect(report([INBOX_READ, INBOX_READ])).rejects.toThrow('E-SERVERPORT-501');
  answerWith(200);
  expect(await report([INBOX_READ])).toEqual({ kind: 'ACCEPTED' });
  expect(sent.map(({ body }) => body)).toEqual([
    {
      platform_account_id: 3,
      bundle_requests: [],
      read_positions: [{ list_kind: 'INBOX', read_up_to_at: '2024-01-31T06:00:00.000Z' }],
    },
  ]);
});

const SALES_LIST = {
  platformAccountId: '3',
  salesListSpec: { platformCode: 'RAKUMA', listKind: SalesListKind.ACTIVE },
  readingIntervalSeconds: 60,
};

test.each([
  { statuses: [503, 503, 200], expectedWaits: [2000, 4000], isDelivered: true },
  { statuses: [503, 503, 503], expectedWaits: [2000, 4000], isDelivered: false },
  { statuses: [400], expectedWaits: [], isDelivered: false },
])('the end of a sales list reading answered $statuses', async (outcome) => {
  for (const status of outcome.statuses) answerWith(status);
  const end = { readStartedAt: 't', finishedAt: readUpToAt, stopReason: null };
  const sending = new SelvioSalesListReadingServer(parts).finishSalesListRead(SALES_LIST, end);
  if (outcome.isDelivered) await sending;
  else await expect(sending).rejects.toThrow('E-SERVERPORT-004');
  expect(sent).toHaveLength(outcome.statuses.length);
  expect(waits).toEqual(outcome.expectedWaits);
});

test('a page of sales is offered once', async () => {
  const server = new SelvioSalesListReadingServer(parts);
  const page = {
    salesList: SALES_LIST,
    readStartedAt: null,
    nextPagePosition: '2',
    pageContent: {
      soldListings: [
        {
          idInSalesList: 'o-1',
          updateMarker: { timestamp: readUpToAt, orderStatus: null },
          externalSaleIds: ['s-1'],
          externalItemId: 'i-1',
          externalVariantId: null,
          quantity: 1,
          soldPrice: 800,
          tradeState: TradeState.IN_PROGRESS,
          urlId: null,
          listedAt: null,
        },
      ],
      emptyMessageShown: false,
    },
  };
  answerWith(503);
  expect(await server.acceptSalesListPage(page)).toEqual({ isDelivered: false });
  answerWith(200, { should_stop_reading: true, stop_reason: null, read_started_at: null });
  expect(await server.acceptSalesListPage(page)).toEqual({
    isDelivered: true,
    isSkipped: false,
    acceptance: { shouldStopReading: true, stopReason: null, readStartedAt: null },
  });
  expect(sent).toHaveLength(2);
  expect(sent[0]?.body).toMatchObject({
    platform_account_id: 3,
    list_kind: 'ACTIVE',
    sold_listings: [
      {
        update_marker: { timestamp: '2024-01-31T06:00:00.000Z', order_status: null },
        sold_price: 800,
        trade_state: 'IN_PROGRESS',
      },
    ],
  });
});
