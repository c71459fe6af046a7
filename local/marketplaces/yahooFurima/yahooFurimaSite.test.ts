import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { DEMO_ACCOUNT } from '../demoAccount.ts';
import { buyListing, completeTrade, writeTradeMessage } from '../marketplaceDeeds.ts';
import { ListingState } from '../marketplaceRecords.ts';
import { type Marketplaces, startMarketplaces } from '../marketplaces.ts';

let marketplaces: Marketplaces;
let cookie: string;

beforeEach(async () => {
  marketplaces = await startMarketplaces();
  const login = await fetch(`${marketplaces.origins.yahooLogin}/config/login`, {
    method: 'POST',
    body: new URLSearchParams(DEMO_ACCOUNT),
    redirect: 'manual',
  });
  cookie = login.headers.get('set-cookie')?.split(';', 1)[0] ?? '';
});
afterEach(() => marketplaces.close());

const account = () => marketplaces.state.accountOf('YAHOO_FURIMA');
const deed = () => ({ account: account(), now: marketplaces.state.now() });

test('lists with a fresh crumb, once in two minutes', async () => {
  const body = await creationBody();
  const crumb = await readCrumb();
  const created = await create(body, crumb);
  expect(created).toEqual({ status: 200, body: { id: expect.any(String) } });
  expect(await create({ ...body, title: '別の商品' }, crumb)).toMatchObject({ status: 403 });
  const again = { ...body, uuid: randomUUID() };
  expect(await create(again)).toMatchObject({
    status: 400,
    body: { error: { code: 'spbfi-0214-03-1140' } },
  });
  expect(account().records.listings).toHaveLength(1);

  const later = new Date(Date.now() + 120_000);
  marketplaces.state.now = () => later;
  expect(await create(again)).toMatchObject({ status: 200 });
  expect(await readList('selling', 1)).toMatchObject({
    items: [{ id: created.body.id, title: 'マグカップ', price: 1200, sellStatus: 'OPEN' }],
    totalResultsAvailable: 2,
  });
});

test.each([
  ['a condition of another marketplace', { itemStatus: 'USED50' }, '商品状態が不正です'],
  ['a photo that was never sent', { images: ['https://example.com/1.jpg'] }, 'images'],
  ['a delivery of the app', { shipVendor: 'LARGE_DELIVERY_YAMATO' }, 'shipVendor'],
  ['an undecided prefecture', { shippingPref: 'UNDECIDED' }, 'shippingPref'],
  ['a category as text', { productCategoryId: '3' }, 'productCategoryId'],
  ['a hashtag of two words', { hashtags: ['白い マグ'] }, 'ハッシュタグに入力できない文字'],
  ['a missing field', { specs: undefined }, 'specs'],
  ['a field too many', { quantity: 1 }, '入力内容が不正です'],
])('refuses %s', async (_, change, message) => {
  expect(await create({ ...(await creationBody()), ...change })).toMatchObject({
    status: 400,
    body: { error: { message: expect.stringContaining(message) } },
  });
  expect(account().records.listings).toEqual([]);
});

test('an edit replaces the whole listing, a deletion takes it away', async () => {
  const { uuid, ...body } = await creationBody();
  const { id } = (await create({ ...body, uuid })).body;
  const path = `/api/item/v2/items/${id}`;
  const edit = async (change: object) => {
    const read = await send('yahooFurimaWeb', 'GET', `${path}?needCrumb=true`);
    const crumb = read.headers.get('x-csrf-token');
    return answerOf(await send('yahooFurimaWeb', 'PUT', path, { ...body, ...change }, crumb));
  };
  expect(await edit({ hashtags: undefined })).toMatchObject({ status: 400 });
  expect(await edit({ price: 900, itemStatus: 'USED20' })).toMatchObject({ status: 200 });
  expect((await answerOf(await send('yahooFurimaWeb', 'GET', path))).body).toMatchObject({
    status: 'OPEN',
    title: 'マグカップ',
    price: 900,
    condition: { key: 'used20' },
    specs: [{ id: 7, specRefs: [{ id: 71 }] }],
    deliverySchedule: { id: 'DAYS_4_TO_7' },
  });

  expect(await remove(id)).toBe(200);
  expect(account().listingOf(id)?.state).toBe(ListingState.ENDED);
  expect(await answerOf(await send('yahooFurimaWeb', 'GET', path))).toMatchObject({
    status: 404,
    body: { error: { code: 'spbfi-0212-03-1000' } },
  });
});

test('what is sold stays as it is, and its trade is answered from its page', async () => {
  const { id } = (await create(await creationBody())).body;
  const { externalSaleId } = buyListing(deed(), id);
  writeTradeMessage(deed(), externalSaleId, '</script>よろしく');
  expect(await remove(id)).toBe(400);
  expect(await readList('selling')).toEqual({ items: [], totalResultsAvailable: 0 });
  expect(await readList('sold')).toMatchObject({
    items: [{ id, price: 1200, tradeStatus: 'WAIT_FOR_SELLER_SHIP' }],
  });

  const page = await (await send('yahooFurimaSecure', 'GET', `/item/${id}/trade/seller`)).text();
  const pageState = JSON.parse(
    /<script id="__NEXT_DATA__".*?>(.*?)<\/script>/.exec(page)?.[1] ?? '',
  );
  const { tradeCrumb, tradeSeller } = pageState.props.initialState.tradeState.trade;
  expect(tradeSeller.messages.thread).toMatchObject([{ text: '</script>よろしく' }]);
  const message = {
    sellerId: tradeSeller.seller.id,
    buyerId: tradeSeller.buyer.id,
    text: '明日発送します',
    itemName: tradeSeller.item.title,
    itemImageUrl: tradeSeller.item.thumbnailImageUrl,
    orderId: tradeSeller.order.id,
  };
  const post = (crumb: string | null) =>
    send('yahooFurimaSecure', 'POST', `/api/v2/items/${id}/message`, message, crumb);
  expect((await post(await readCrumb())).status).toBe(403);
  expect((await answerOf(await post(tradeCrumb))).body.thread).toHaveLength(2);
  expect((await post(tradeCrumb)).status).toBe(403);
  expect(account().records.trades[0]?.messages).toMatchObject([
    { isSentBySeller: false },
    { isSentBySeller: true, body: '明日発送します' },
  ]);
});

test('the settlements of a month of Japan come as a Shift_JIS file', async () => {
  const { id } = (await create({ ...(await creationBody()), title: '髙級マグ, "白"' })).body;
  const { externalSaleId } = buyListing(deed(), id);
  // The first of February in Japan.
  completeTrade({ account: account(), now: new Date('2025-01-31T15:00:00Z') }, externalSaleId);
  const readMonth = async (month: string) => {
    const answer = await fetch(
      `${marketplaces.origins.yahooAucpay}/detail-front/ReceiveDetailListDownload`,
      { method: 'POST', headers: { cookie }, body: new URLSearchParams({ _indication: month }) },
    );
    const text = new TextDecoder('shift_jis', { fatal: true }).decode(await answer.bytes());
    return text.split('\r\n').slice(1, -1);
  };
  expect(await readMonth('202501')).toEqual([]);
  expect(await readMonth('202502')).toEqual([
    expect.stringMatching(
      /^2025年02月01日,\d+,Yahoo!フリマ,z\d+,"髙級マグ, ""白""",売上,870,"1,200",,120,210,受取済み$/,
    ),
  ]);
});

test('without the login nothing is read or written', async () => {
  const body = await creationBody();
  const crumb = await readCrumb();
  marketplaces.state.endSessions('yahoo');
  expect(await create(body, crumb)).toMatchObject({
    status: 401,
    body: { error: { name: 'UnauthorizedError' } },
  });
  expect(await answerOf(await sendPhoto())).toMatchObject({
    status: 400,
    body: { Error: { Code: 'IMG_140001' } },
  });
});

async function creationBody() {
  const { body } = await answerOf(await sendPhoto());
  return {
    title: 'マグカップ',
    description: '',
    images: [body.images[0].url],
    productCategoryId: 3,
    price: 1200,
    hashtags: ['マグカップ'],
    specs: [{ id: 7, specRefs: [71] }],
    shipVendor: 'YAMATO',
    timeToShip: 'THREE_TO_SEVEN_DAYS',
    shippingPref: 'TOKYO',
    itemStatus: 'NEW',
    uuid: randomUUID(),
    lang: 'ja',
    timezoneOffset: -540,
  };
}

function sendPhoto(): Promise<Response> {
  const form = new FormData();
  form.append('files[0]', new File(['photo'], '1.jpg', { type: 'image/jpeg' }));
  const url = `${marketplaces.origins.yahooFurimaSecure}/api/images`;
  return fetch(url, { method: 'POST', headers: { cookie }, body: form });
}

async function create(body: object, crumb?: string | null) {
  const sentCrumb = crumb ?? (await readCrumb());
  return answerOf(await send('yahooFurimaSecure', 'POST', '/api/item/v2/items', body, sentCrumb));
}

async function remove(id: string): Promise<number> {
  const crumb = await readCrumb();
  return (await send('yahooFurimaWeb', 'DELETE', `/api/v1/items/${id}`, undefined, crumb)).status;
}

async function readCrumb(): Promise<string | null> {
  const answer = await send('yahooFurimaSecure', 'GET', '/api/v1/crumb?type=item');
  return answer.headers.get('x-csrf-token');
}

async function readList(name: 'selling' | 'sold', offset = 0) {
  const path = `/api/v1/users/self/items/${name}?offset=${offset}&limit=50`;
  return (await answerOf(await send('yahooFurimaWeb', 'GET', path))).body;
}

function send(
  host: keyof MarketplaceOrigins,
  method: string,
  path: string,
  body?: object,
  crumb?: string | null,
): Promise<Response> {
  return fetch(marketplaces.origins[host] + path, {
    method,
    headers: {
      cookie,
      ...(crumb && { 'x-csrf-token': crumb }),
      ...(body && { 'content-type': 'application/json' }),
    },
    body: body ? JSON.stringify(body) : null,
  });
}

async function answerOf(answer: Response) {
  return { status: answer.status, body: await answer.json() };
}
