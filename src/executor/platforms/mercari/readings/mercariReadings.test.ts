import { expect, test } from 'vitest';
import { sessionAnswering } from '#executor/platforms/mercari/testing/sessionAnswering.ts';
import { MercariImportDetailReading } from './mercariImportDetailReading.ts';
import {
  pageObservationOfMercariItem,
  readMercariItem,
  saleReadingOfMercariItem,
} from './mercariItemReading.ts';
import { MercariSaleConfirmationLookup } from './mercariListingJobReadings.ts';
import {
  readMercariSalesListPage,
  readMercariSellingListPage,
  readMercariSellingListPageForImport,
} from './mercariListPages.ts';
import { MercariSellingListPageReading } from './mercariSellingListReading.ts';

const item = (id: string, status?: string) => ({
  id,
  name: '皿',
  price: 900,
  created: 1_700_000_000,
  updated: 1_700_000_100,
  pager_id: 7,
  ...(status && { status }),
});
const page = (data: readonly unknown[], has_next = false) => ({
  result: 'OK',
  data,
  meta: { has_next },
});

test.each([
  ['sold items are left out', page([item('m1', 'on_sale'), item('m2', 'trading')], true), ['m1']],
  ['an empty last page', page([]), []],
  ['an item without status', page([item('m1')]), null],
  ['an item of an unknown status', page([item('m1', 'hidden')]), null],
  ['a next page after nothing', page([], true), null],
  [
    'a next page without pager id',
    page([{ ...item('m1', 'stop'), pager_id: undefined }], true),
    null,
  ],
  ['no list', { result: 'OK' }, null],
  ['an empty list that is not told to be one', { data: [] }, null],
])('the selling list: %s', (_name, body, ids) => {
  const read = readMercariSellingListPageForImport(body, '55');
  expect(read?.listingsSeen.map(({ externalItemId }) => externalItemId) ?? null).toEqual(ids);
});

test.each([
  ['a listing in trade', 'm1', { isRead: true, saleReading: { kind: 'SOLD' } }],
  ['any other', 'm2', { isRead: false, triage: { errorNumber: 'E-PLATFORM-006' } }],
])('while Mercari refuses single items, the sale of %s', async (_name, externalItemId, outcome) => {
  const { session } = sessionAnswering({
    'items/get': { httpStatus: 403, body: { error_code: 1010 } },
    'users/get_profile': { body: { data: { id: 55, name: '店' } } },
    'items/get_items': { body: page([item('m1', 'trading')]) },
  });
  const lookup = new MercariSaleConfirmationLookup(session);
  expect(await lookup.lookUpSale({ externalItemId })).toMatchObject(outcome);
});

test('a list is read on from the position that the page before gave', async () => {
  const { endpointsAsked, requests, session } = sessionAnswering({
    'users/get_profile': { body: { data: { id: 55, name: '店' } } },
    'items/get_items': { body: page([item('m1', 'stop')], true) },
  });
  const reading = new MercariSellingListPageReading(session);
  expect(await reading.readSellingListPage(null)).toMatchObject({
    succeededValue: { listingsSeen: [{ listingState: 'PAUSED' }], nextPagePosition: '55:7' },
  });
  await reading.readSellingListPage('55:7');
  expect(endpointsAsked()).toEqual(['users/get_profile', 'items/get_items', 'items/get_items']);
  const query = new URL(requests[2]?.url ?? '').searchParams;
  expect([query.get('seller_id'), query.get('max_pager_id'), query.get('status')]).toEqual([
    '55',
    '7',
    'on_sale,stop',
  ]);
  for (const position of ['55:', ':7', '55:x', '55:7 ', '']) {
    await expect(reading.readSellingListPage(position)).rejects.toThrow('E-ADAPTER-160');
  }
  expect(requests).toHaveLength(3);
});

test('no sale is lost for want of a value', () => {
  expect(readMercariSalesListPage(page([{}, item('m1')]), '55')).toMatchObject({
    pageContent: {
      soldListings: [
        { externalItemId: null, soldPrice: null, updateMarker: null },
        { externalItemId: 'm1', soldPrice: 900, title: '皿' },
      ],
      emptyMessageShown: false,
    },
  });
  expect(readMercariSalesListPage({ data: [] }, '55')?.pageContent.emptyMessageShown).toBe(false);
  expect(readMercariSalesListPage(page([]), '55')?.pageContent.emptyMessageShown).toBe(true);
});

test.each([
  [1_700_000_105, false],
  [1_700_000_106, true],
])('own listings since %i are read past the boundary: %s', (boundarySecond, isReadPastBoundary) => {
  const boundary = new Date(boundarySecond * 1000);
  expect(readMercariSellingListPage(page([item('m1')], true), boundary)).toMatchObject({
    isReadPastBoundary,
    nextMaxPagerId: '7',
  });
});

test.each([
  ['trading', { kind: 'SOLD', externalSaleId: '9', isTradeCancelled: false }, 'SOLD'],
  // A stopped item isn't gone: the seller may put it on sale again on Mercari.
  ['stop', { kind: 'NOT_SOLD', isListingOpen: false }, 'STOPPED'],
  ['hidden', { kind: 'UNDETERMINED' }, null],
])('an item that is %s', (status, saleReading, observationKind) => {
  const reading = readMercariItem({ data: { status, transaction_evidence: { id: 9 } } });
  expect(reading && saleReadingOfMercariItem(reading)).toEqual(saleReading);
  expect(reading && pageObservationOfMercariItem(reading)).toBe(observationKind);
});

const LISTING_DETAIL = {
  itemName: '皿',
  itemDescription: '一\r\n二\r三',
  price: '500',
  photos: [{ url: 'https://static.test/1.jpg' }],
  itemConditionId: 1,
  itemCategoryId: 22,
  shippingInfo: {
    shippingPayerId: 2,
    shippingDurationId: 1,
    shippingAreaId: 99,
    shippingMethodId: 14,
    shippingClassId: 0,
  },
};

test.each([
  ['on_sale', { succeededValue: { listingState: 'OPEN', listingDetails: { price: 900 } } }, 2],
  ['trading', { succeededValue: { listingState: 'TRADING' } }, 1],
  ['cancel', { triage: { meaning: 'ALREADY_GONE', errorNumber: 'E-PLATFORM-140' } }, 1],
  ['hidden', { triage: { meaning: 'RESPONSE_CHANGED' } }, 1],
])('the import of an item that is %s', async (status, outcome, requestCount) => {
  const { requests, session } = sessionAnswering({
    'items/get': { body: { data: { status, price: 900 } } },
    'services/listing/v1/get_listing': { body: LISTING_DETAIL },
  });
  const listing = { externalItemId: 'm1', urlId: null, shouldReadPrice: true };
  const read = await new MercariImportDetailReading(session).readImportDetail(listing);
  expect(read).toMatchObject(outcome);
  expect(requests).toHaveLength(requestCount);
  if (status !== 'on_sale') return;
  expect(read).toMatchObject({
    succeededValue: {
      listingDetails: {
        description: '一\n二\n三',
        condition: 'NEW',
        shipping: {
          payer: 'SELLER',
          duration: 'WITHIN_1_2_DAYS',
          originPrefecture: 'UNDECIDED',
        },
        listingFields: { category_id: '22', ship_method: '14' },
      },
    },
  });
});
