import { expect, test } from 'vitest';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  OWN_SHOPS,
  PRODUCT,
  pageOfNodes,
  shopsSession,
} from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { MercariShopsOrderReadings } from './mercariShopsOrderReadings.ts';
import { MercariShopsOwnListingReading } from './mercariShopsOwnListingReading.ts';
import { MercariShopsProductReadings } from './mercariShopsProductReadings.ts';

const salesList = {
  salesListSpec: { platformCode: 'MERCARI_SHOPS', listKind: SalesListKind.HISTORY },
};
const UNREAD = {
  isSucceeded: false,
  triage: { meaning: 'RESPONSE_CHANGED', errorNumber: 'E-ADAPTER-001' },
};
const order = (change: object = {}) => ({
  id: 'abc',
  displayId: 'order_abc',
  openedAt: 1700000000,
  status: 'STATUS_CANCELED',
  shippingSegments: [],
  orderProducts: [{ lineId: 1 }, { lineId: 2 }],
  ...change,
});
const soldLine = (lineId: number) => ({
  lineId,
  productId: 'P',
  variant: { id: 'V' },
  price: 1000,
  quantity: 1,
});

function ordersSession(orders: readonly unknown[], lines: readonly unknown[]) {
  return shopsSession({
    OwnShops: () => OWN_SHOPS,
    ShopOrdersPage: () => ({ orders: pageOfNodes(orders) }),
    ShopOrderPage: () => ({ order: { orderProducts: lines } }),
  });
}

test('an order is sold listings, and its lines are asked for once', async () => {
  const { endpointsAsked, session } = ordersSession([order()], [soldLine(1), soldLine(2)]);
  const readings = new MercariShopsOrderReadings(session);
  await readings.readSalesListPage(salesList, null);
  expect(await readings.readSalesListPage(salesList, null)).toEqual({
    isSucceeded: true,
    succeededValue: {
      pageContent: {
        soldListings: [
          {
            idInSalesList: 'abc',
            updateMarker: {
              timestamp: new Date(1700000000000),
              orderStatus: 'STATUS_CANCELED',
            },
            externalSaleIds: ['order_abc'],
            externalItemId: 'P',
            externalVariantId: 'V',
            quantity: 2,
            soldPrice: 1000,
            tradeState: 'CANCELLED',
            urlId: 'P',
            listedAt: null,
          },
        ],
        emptyMessageShown: false,
      },
      nextPagePosition: null,
    },
  });
  expect(endpointsAsked.filter((endpoint) => endpoint === 'ShopOrderPage')).toHaveLength(1);
});

test.each([
  [
    'a variant that is not told',
    { variant: null },
    [
      { externalVariantId: 'V', quantity: 1 },
      { externalVariantId: 'P', quantity: 1 },
    ],
  ],
  ['two prices', { price: 900 }, [{ quantity: 2, soldPrice: null }]],
  ['no price', { price: null }, [{ quantity: 2, soldPrice: null }]],
])('a sale with %s counts all the same', async (_name, change, soldListings) => {
  const { session } = ordersSession([order()], [soldLine(1), { ...soldLine(2), ...change }]);
  const readings = new MercariShopsOrderReadings(session);
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject({
    succeededValue: { pageContent: { soldListings } },
  });
});

test.each([
  ['STATUS_WAITING_PAYMENT', 'IN_PROGRESS'],
  // The buyer may still get it: the piece is not free again.
  ['STATUS_CANCELING', 'IN_PROGRESS'],
  ['STATUS_CANCELED', 'CANCELLED'],
])('an order in %s is %s', async (status, tradeState) => {
  const { session } = ordersSession([order({ status })], [soldLine(1), soldLine(2)]);
  const readings = new MercariShopsOrderReadings(session);
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject({
    succeededValue: { pageContent: { soldListings: [{ tradeState }] } },
  });
});

test('an order without its time and line ids hides no other', async () => {
  const orders = [order({ id: 'odd', openedAt: null, orderProducts: null }), order()];
  const { session } = ordersSession(orders, [soldLine(1), soldLine(2)]);
  const readings = new MercariShopsOrderReadings(session);
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject({
    succeededValue: {
      pageContent: {
        soldListings: [
          { idInSalesList: 'odd', externalItemId: 'P', quantity: 2, updateMarker: null },
          { idInSalesList: 'abc' },
        ],
      },
    },
  });
});

test('an order whose own page is odd is told as the list has it, with a marker that changes later', async () => {
  const line = { productId: 'P', variant: { id: 'V' }, quantity: 2 };
  const orders = [order({ shippingSegments: [{ orderProducts: [line] }] }), order()];
  const { session } = ordersSession(orders, [soldLine(1)]);
  const readings = new MercariShopsOrderReadings(session);
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject({
    succeededValue: {
      pageContent: {
        soldListings: [
          {
            externalItemId: 'P',
            externalVariantId: 'V',
            quantity: 2,
            soldPrice: null,
            updateMarker: { orderStatus: null },
          },
          { externalItemId: null, externalVariantId: null },
        ],
      },
    },
  });
});

test.each([
  ['that alone breaks down', 500, { isSucceeded: true }],
  ['while the marketplace is down', 502, { isSucceeded: false }],
  ['while the marketplace has closed', 503, { isSucceeded: false }],
])('a page of an order %s', async (_name, httpStatus, outcome) => {
  const { session } = ordersSession([order()], []);
  const readings = new MercariShopsOrderReadings({
    sendRequest: async (request) =>
      request.endpoint === 'ShopOrderPage'
        ? { isReceived: true, response: { httpStatus, headers: {}, bodyText: '', finalUrl: '' } }
        : session.sendRequest(request),
  });
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject(outcome);
});

test('a sales list page is unread with a state that is not known', async () => {
  const { session } = ordersSession([order({ status: 'STATUS_NEW' })], [soldLine(1), soldLine(2)]);
  const readings = new MercariShopsOrderReadings(session);
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject(UNREAD);
});

test('a shop without orders says so', async () => {
  const readings = new MercariShopsOrderReadings(ordersSession([], []).session);
  expect(await readings.readSalesListPage(salesList, null)).toMatchObject({
    succeededValue: { pageContent: { soldListings: [], emptyMessageShown: true } },
  });
});

test('trades in progress are read up to a limit', async () => {
  let pageCount = 0;
  const { session } = shopsSession({
    OwnShops: () => OWN_SHOPS,
    ShopOrdersPage: () => {
      pageCount += 1;
      const displayId = `order_${pageCount}`;
      const one = order({ displayId, status: 'STATUS_COMPLETING' });
      return { orders: pageOfNodes([one], displayId) };
    },
  });
  const trades = await new MercariShopsOrderReadings(session).readTradesInProgress();
  if (!trades.isSucceeded) throw new Error('not read');
  expect(trades.succeededValue.size).toBe(40);
  expect(trades.succeededValue.get('order_40')).toBe('IN_PROGRESS');
});

test.each([
  ['order_abc', { isSucceeded: true, succeededValue: 'CANCELLED' }, 1],
  ['order_other', UNREAD, 1],
  ['order_', { isSucceeded: false, triage: { errorNumber: 'E-RECONCILE-621' } }, 0],
])('the state of the trade %j', async (externalSaleId, expected, requestCount) => {
  const { endpointsAsked, session } = shopsSession({ ShopOrderPage: () => ({ order: order() }) });
  const readings = new MercariShopsOrderReadings(session);
  expect(await readings.readTradeState(externalSaleId)).toMatchObject(expected);
  expect(endpointsAsked).toHaveLength(requestCount);
});

test('lists hold the products in the states that were asked for', async () => {
  const { session } = shopsSession({
    OwnShops: () => OWN_SHOPS,
    SellerShopProductsPage: ({ itemStatus }) => ({
      shopProducts: pageOfNodes(
        (itemStatus as readonly string[]).map((id) => ({ ...PRODUCT, id, status: { id } })),
      ),
    }),
  });
  const readings = new MercariShopsProductReadings(session);
  const reconcileList = await readings.readReconcileListPage(null);
  expect(reconcileList).toMatchObject({
    succeededValue: {
      listingsSeen: [
        {
          externalItemId: 'STATUS_OPENED',
          observationKind: 'OPEN',
          observedPrices: [{ externalVariantId: 'variant-1', price: 1000 }],
          listedTimeRange: null,
        },
      ],
    },
  });
  expect(await readings.readSellingListPage(null)).toMatchObject({
    succeededValue: { listingsSeen: [{ listingState: 'OPEN' }, { listingState: 'PAUSED' }] },
  });
});

test.each([
  ['STATUS_UNOPENED', { succeededValue: { pageState: { observationKind: 'STOPPED' } } }],
  ['STATUS_DELETED', UNREAD],
])('a page that is looked up as %s', async (id, expected) => {
  const shopProduct = { ...PRODUCT, status: { id } };
  const { session } = shopsSession({ EditProductPage: () => ({ shopProduct }) });
  const readings = new MercariShopsProductReadings(session);
  const page = { externalItemId: 'product-1', urlId: null };
  expect(await readings.lookUpPage(page)).toMatchObject(expected);
});

test.each([
  ['the boundary', 994, 1, true],
  ['the limit of pages', 995, 10, false],
])('own listings are read up to %s', async (_name, createdAt, pageCount, isReadPastBoundary) => {
  const { endpointsAsked, session } = shopsSession({
    OwnShops: () => OWN_SHOPS,
    SellerShopProductsPage: () => ({
      shopProducts: pageOfNodes([{ id: 'P', name: '皿', createdAt }], 'next'),
    }),
  });
  const reading = new MercariShopsOwnListingReading(session);
  expect(await reading.readOwnListingsSince(new Date(1000_000))).toMatchObject({
    succeededValue: { isReadPastBoundary },
  });
  expect(endpointsAsked).toHaveLength(1 + pageCount);
});
