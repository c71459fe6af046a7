import { expect, test } from 'vitest';
import { readYahooFurimaInboxView } from '../messages/yahooFurimaInboxViewing.ts';
import {
  readTradeFormFieldTexts,
  readYahooFurimaTradeMessageThread,
} from '../messages/yahooFurimaTradePage.ts';
import {
  RECEIVE_DETAIL_CSV_HEADING_NAMES,
  readReceiveDetailCsv,
} from '../settlements/receiveDetailCsv.ts';
import {
  checkedPageStateOf,
  readCreatedItemId,
  readSentImageUrl,
  readSessionAccount,
} from './yahooFurimaAnswerReaders.ts';
import { readImportDetail, readImportSellingListPage } from './yahooFurimaImportReaders.ts';
import { readOwnSellingListPage, readSoldListPage } from './yahooFurimaListReaders.ts';
import { lookedUpPageOf, readReconcileSellingListPage } from './yahooFurimaReconcileReaders.ts';
import { inferredCategoryIdsOfRecommendedCategories } from './yahooFurimaTitleCategoryInference.ts';

const SELLING = {
  id: 'z1',
  title: '皿',
  price: 900,
  sellStatus: 'OPEN',
  openTime: '2026-04-01T09:00:00+09:00',
};
const SOLD = {
  id: 'z1',
  price: 900,
  updateTime: '2026-04-02T09:00:00+09:00',
  tradeStatusMessage: '発送してください',
};
const list = (items: readonly unknown[], totalResultsAvailable = items.length) => ({
  items,
  totalResultsAvailable,
});
const held = {
  status: 'HOLD',
  price: 900,
  bulk: { source: { purchaseItemId: 'z9', isBulkPurchaseItemSold: true } },
};
const bundle = {
  status: 'SOLD',
  price: 900,
  bulk: { purchase: { sourceItems: [{ itemId: 'z1' }, { itemId: 'z2' }] } },
};

const sold = (body: string) => readSoldListPage(body, 50);
const inbox = (body: string) => readYahooFurimaInboxView(body, 0);
const lookedUp = (body: string) => lookedUpPageOf('z1', body);
const detail = (body: string) => readImportDetail(body, true);
const categories = inferredCategoryIdsOfRecommendedCategories;

test.each<[string, (body: string) => unknown, unknown, unknown]>([
  ['an id as a number', readCreatedItemId, { item: { id: 123 } }, '123'],
  [
    'an empty nickname',
    readSessionAccount,
    { id: 'p1', nickname: '' },
    { externalAccountId: 'p1', displayName: '' },
  ],
  [
    'an ended trade',
    sold,
    list([{ ...SOLD, tradeStatus: 'TRADE_EXPIRED' }]),
    { pageContent: { soldListings: [{ tradeState: 'COMPLETED' }] } },
  ],
  [
    'an unknown trade status',
    sold,
    list([{ ...SOLD, tradeStatus: 'NEW' }]),
    { pageContent: { soldListings: [{ tradeState: 'IN_PROGRESS' }] } },
  ],
  [
    'a sold item without id and price',
    sold,
    list([{}]),
    { pageContent: { soldListings: [{ idInSalesList: null, soldPrice: null }] } },
  ],
  ['the last sales', sold, list(Array(10).fill(SOLD), 60), { nextPagePosition: null }],
  ['more sales', sold, list(Array(10).fill(SOLD), 61), { nextPagePosition: '60' }],
  ['no sales', sold, list([]), { pageContent: { emptyMessageShown: true } }],
  [
    'an empty page of a filled list',
    sold,
    list([], 5),
    { pageContent: { emptyMessageShown: false }, nextPagePosition: null },
  ],
  [
    'trades in progress alone',
    inbox,
    list([SOLD, { tradeStatus: 'COMPLETE' }], 3),
    {
      tradeMessageArrivals: [{ externalArrivalId: 'z1:2026-04-02T09:00:00+09:00' }],
      nextPagePosition: '2',
    },
  ],
  [
    'an image that is null',
    readImportSellingListPage,
    list([{ ...SELLING, image: null }]),
    { listingsSeen: [{ firstImageUrl: null, listingState: 'OPEN' }] },
  ],
  [
    'an item held for a bundle',
    lookedUp,
    held,
    {
      pageState: { bundleHold: { bundleListingExternalItemId: 'z9', isBundleListingSold: true } },
      observedPrices: [],
    },
  ],
  [
    'a sold bundle',
    lookedUp,
    bundle,
    { observedPrices: [{ price: 900 }], bundleSourceExternalItemIds: ['z1', 'z2'] },
  ],
  ['a sold item', detail, { status: 'SOLD' }, { listingState: 'SOLD' }],
  [
    'an item without photos',
    detail,
    { status: 'CLOSE', title: '皿', images: [], description: 'a\r\nb' },
    {
      listingState: 'STOPPED',
      listingDetails: { imageUrls: [], description: 'a\nb', price: null },
    },
  ],
  [
    'repeated categories',
    categories,
    { categories: [{ id: 5 }, { id: 5 }, { id: 12 }] },
    ['5', '12'],
  ],
  ['no category', categories, { categories: [] }, []],
])('%s is read', (_, read, body, expected) => {
  const value = read(JSON.stringify(body));
  if (typeof expected === 'object') expect(value).toMatchObject(expected as object);
  else expect(value).toBe(expected);
});

test.each<[string, (body: string) => unknown, unknown]>([
  ['two images', readSentImageUrl, { images: [{ url: 'a' }, { url: 'b' }] }],
  ['an empty item id', readCreatedItemId, { id: '' }],
  ['an account id as a number', readSessionAccount, { id: 1, nickname: 'a' }],
  ['a hold without its bundle', checkedPageStateOf, { status: 'HOLD' }],
  ['a list without items', sold, { totalResultsAvailable: 0 }],
  ['a list without total', readOwnSellingListPage, { items: [] }],
  ['one listing without title', readOwnSellingListPage, list([SELLING, { id: 'z2' }])],
  [
    'one listing of unknown state',
    readReconcileSellingListPage,
    list([SELLING, { ...SELLING, sellStatus: 'SOLD' }]),
  ],
  ['an image without address', readImportSellingListPage, list([{ ...SELLING, image: {} }])],
  ['a trade without message', inbox, list([{ ...SOLD, tradeStatusMessage: '' }])],
  ['a held item to import', detail, held],
  ['a category id as text', categories, { categories: [{ id: '5' }] }],
])('%s is no answer', (_, read, body) => {
  expect(read(JSON.stringify(body))).toBeNull();
  expect(read('<html>メンテナンス中</html>')).toBeNull();
});

const tradePage = (
  thread: readonly unknown[],
  buyer: unknown = { id: 'b', nickname: '買い手' },
) => {
  const tradeSeller = { seller: { id: 's' }, buyer, order: { id: 'o' }, messages: { thread } };
  const trade = { tradeCrumb: 'crumb', tradeSeller };
  const state = JSON.stringify({ props: { initialState: { tradeState: { trade } } } });
  return `<script src="a.js"></script><SCRIPT ID="__next_data__" type="application/json">${state}</SCRIPT>`;
};

test('a trade page gives its messages, oldest first, and what a new one needs', () => {
  const later = { text: '', date: '2026-04-02T10:00:00Z', userId: 's' };
  const earlier = { text: 'よろしく\r\nお願いします', date: '2026-04-01T10:00:00Z', userId: 'b' };
  const page = tradePage([later, earlier, earlier]);
  expect(readYahooFurimaTradeMessageThread(page, 's')?.messages).toMatchObject([
    {
      externalMessageId: '1:2026-04-01T10:00:00Z:b',
      body: 'よろしく\nお願いします',
      senderName: '買い手',
    },
    { externalMessageId: '2:2026-04-01T10:00:00Z:b' },
    { externalMessageId: '0:2026-04-02T10:00:00Z:s', isSentBySeller: true, body: '' },
  ]);
  expect(readTradeFormFieldTexts({ bodyText: page })).toEqual({
    tradeCrumb: 'crumb',
    sellerId: 's',
    buyerId: 'b',
    orderId: 'o',
    itemName: '',
    itemImageUrl: '',
  });
  expect(readYahooFurimaTradeMessageThread(tradePage([earlier, {}]), 's')).toBeNull();
  expect(readTradeFormFieldTexts({ bodyText: tradePage([], {}) })).toBeNull();
});

const HEADINGS = RECEIVE_DETAIL_CSV_HEADING_NAMES.join(',');
const row = (date: string, others = '1,2,3,"皿, ""白""\n大",5,"1,200",7,8,9,10,11') =>
  `${date},${others}`;

test.each<[string, string, unknown]>([
  [
    'a month',
    `${HEADINGS}\r\n${row('2025年01月03日')}\r\n`,
    [{ 取扱日: '2025年01月03日', 商品名: '皿, "白"\n大', 受取金額: '1,200' }],
  ],
  ['a month without sales', `${HEADINGS}\n`, []],
  [
    'a row of another month',
    `${HEADINGS}\n${row('2025年01月03日')}\n${row('2024年12月31日')}`,
    null,
  ],
  ['a short row', `${HEADINGS}\n${row('2025年01月03日', '1,2')}`, null],
  ['one more heading', `${HEADINGS},備考\n`, null],
  ['a quote that never ends', `${HEADINGS}\n"2025年01月`, null],
  ['a page in its place', '<html></html>', null],
])('the receive details: %s', (_, csvText, expected) => {
  const read = readReceiveDetailCsv(csvText, { year: 2025, month: 1 });
  if (expected === null) expect(read).toBeNull();
  else expect(read).toMatchObject(expected as object);
});
