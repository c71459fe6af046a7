import { createHash, randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  MultipartFilePlacement,
  type PlatformRequestBody,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { askQuestion, buyListing, completeTrade, writeTradeMessage } from '../marketplaceDeeds.ts';
import { ListingState } from '../marketplaceRecords.ts';
import { openMarketplaces } from '../openMarketplaces.ts';
import { MUG_PHOTO } from '../testing/mugPhoto.ts';
import { askForBundle } from './mercariBundles.ts';

let marketplaces: Awaited<ReturnType<typeof openMarketplaces>>;

beforeEach(async () => {
  marketplaces = await openMarketplaces();
});
afterEach(() => marketplaces.close());

const account = () => marketplaces.state.accountOf('MERCARI');
const deed = () => ({ account: account(), now: marketplaces.state.now() });

test('lists a thing once, whatever else is sent with the same token', async () => {
  const form = await creationForm();
  const created = await sendForm('sellers/sell', form);
  expect(created).toMatchObject({ status: 200, body: { result: 'OK' } });
  const again = { ...form, name: '別の商品' };
  expect(await sendForm('sellers/sell', again)).toMatchObject({
    status: 409,
    body: { errors: [{ code: 'ExhibitDuplicateException' }] },
  });
  expect(account().records.listings).toHaveLength(1);
  const later = new Date(Date.now() + 1_800_000);
  marketplaces.state.now = () => later;
  expect(await sendForm('sellers/sell', again)).toMatchObject({ status: 200 });
});

const COLLECTED = {
  shipping_method: '16',
  shipping_class: '3',
  address_id: '70010002',
  price: '2000',
  sales_fee: '30',
};

test.each([
  ['a photo that was never sent', { photo_1: '/photos/1' }, 'photo_1'],
  ['no photo', { photo_1: undefined }, 'photos'],
  ['a sales fee of another price', { sales_fee: '121' }, 'sales_fee'],
  ['a prefecture by its name', { shipping_from_area: 'TOKYO' }, 'shipping_from_area'],
  ['options in one pair', { attributes: 'a=1%2C2' }, 'attributes'],
  ['a field too many', { quantity: '1' }, 'quantity'],
  ['a collected parcel without a size', { ...COLLECTED, shipping_class: '0' }, 'shipping_class'],
  ['a collected parcel from nowhere', { ...COLLECTED, address_id: undefined }, '住所'],
  ['a price that the collection eats up', { ...COLLECTED, sales_fee: '29' }, 'price'],
])('refuses %s', async (_, change, message) => {
  const refused = await sendForm('sellers/sell', { ...(await creationForm()), ...change });
  expect(refused.status).toBeGreaterThanOrEqual(400);
  expect(refused.body.errors[0].message).toContain(message);
  expect(account().records.listings).toEqual([]);
});

test('a warning in a 200 lists nothing until the seller accepts it', async () => {
  const form = { ...(await creationForm()), name: 'チョコレート' };
  const warned = await sendForm('sellers/sell', form);
  expect(warned).toMatchObject({
    status: 200,
    body: { result: 'error', errors: [{ code: 'ItemCreationWarningException' }] },
  });
  const { guide_links: links } = JSON.parse(warned.body.errors[0].message);
  expect(links[0].link).toMatch(/\/guide\/articles\/911\/$/);
  expect(account().records.listings).toEqual([]);
  expect(await sendForm('sellers/sell', { ...form, _ignore_warning: 'true' })).toMatchObject({
    body: { result: 'OK' },
  });
});

test('an edit replaces the whole listing, whose form shows the price without the collection', async () => {
  const { exhibit_token: _, ...form } = await creationForm();
  const id = await list();
  const edit = (change: object) =>
    sendForm('items/edit', { ...form, id, brand_name: '0', exhibit_token: newToken(), ...change });
  expect(await edit({ description: undefined })).toMatchObject({ status: 400 });
  expect(await edit({ ...COLLECTED, attributes: 'a=1%2C2&b=3' })).toMatchObject({
    status: 200,
    body: { result: 'OK' },
  });
  const detail = await sendJson('services/listing/v1/get_listing', { itemId: id, variants: {} });
  expect(detail.body).toMatchObject({
    price: '300',
    itemAttributeData: [
      { id: 'a', values: ['1', '2'] },
      { id: 'b', values: ['3'] },
    ],
    shippingInfo: { shippingClassId: '3', shippingFromAddress: { prefecture: '東京都' } },
  });
  expect((await get(`items/get?id=${id}`)).body.data).toMatchObject({ price: 2000 });
});

test('what is sold can be neither ended nor edited, and stands in the list of trades', async () => {
  const [kept, sold] = [await list(), await list()];
  const { externalSaleId } = buyListing(deed(), sold);
  const end = (id: string) => sendForm('items/update_status', { item_id: id, status: 'cancel' });
  expect(await end(sold)).toMatchObject({
    status: 400,
    body: { errors: [{ code: 'Bad Request', message: expect.stringContaining('購入されている') }] },
  });
  expect(await end(kept)).toMatchObject({ status: 200, body: [] });
  expect(account().listingOf(kept)?.state).toBe(ListingState.ENDED);
  expect((await get(`items/get?id=${kept}`)).body.data.status).toBe('cancel');
  expect((await get('items/get?id=m1')).body.meta.sub_error_code).toBe('404');
  expect(await readList('on_sale,stop')).toMatchObject({ data: [] });
  expect(await readList('trading')).toMatchObject({ data: [{ id: sold, status: 'trading' }] });

  writeTradeMessage(deed(), externalSaleId, 'よろしく');
  const form = { item_id: sold, body: '明日発送します', media_ids: '[]' };
  expect(await sendForm('transaction_messages/post', form)).toMatchObject({ status: 200 });
  const thread = await get(`transaction_messages/get_messages?item_id=${sold}`);
  expect(thread.body.data).toMatchObject([{ body: 'よろしく' }, { user_id: 100200300 }]);
  const todos = await sendJson('services/todolist/v1/list', { pageSize: 60 });
  expect(todos.body.data).toHaveLength(2);

  completeTrade(deed(), externalSaleId);
  expect(await readList('sold_out')).toMatchObject({ data: [{ id: sold }] });
  const histories = await get('sold_histories/list?limit=100&offset=0');
  expect(histories.body.data).toMatchObject({
    total_count: 1,
    sold_histories: [{ item: { item_id: sold } }],
  });
});

test('the pages of a list hold every listing once', async () => {
  const [first, second, third] = [await list(), await list(), await list()];
  const newest = await readList('on_sale,stop', '&limit=2');
  expect(newest).toMatchObject({ meta: { has_next: true }, data: [{ id: third }, { id: second }] });
  const after = `&limit=2&max_pager_id=${newest.data[1].pager_id}`;
  expect(await readList('on_sale,stop', after)).toMatchObject({
    meta: { has_next: false },
    data: [{ id: first }],
  });
});

test('comments have ids too long for a number, and a deleted one stays as such', async () => {
  const id = await list();
  askQuestion(deed(), id, '値下げできますか');
  const form = { item_id: id, message: 'できます' };
  const { bodyText } = await sendForm('comments/add', form);
  const commentId = /"id":(\d{19})\b/.exec(bodyText)?.[1];
  await sendForm('comments/seller_delete', { comment_id: commentId });
  expect((await get(`items/get?id=${id}`)).body.data.comments).toMatchObject([
    { message: '値下げできますか', user: { status: 'alive' } },
    { message: 'できます', user: { status: 'dead' } },
  ]);
  buyListing(deed(), id);
  expect(await sendForm('comments/add', form)).toMatchObject({
    body: { errors: [{ code: 'CommentInvalidItemStatusException' }] },
  });
});

test('a bundle that a buyer asked for is listed once, at the price asked', async () => {
  const bundleId = askForBundle(deed(), [await list(), await list()], 2000);
  const notices = await sendJson('services/notification/v1/list', { pageSize: 60 });
  expect(JSON.parse(notices.body.data[0].intent)).toEqual({ extra: { bundle_id: bundleId } });
  expect((await get(`v1/bundlePurchases/${bundleId}`)).body).toMatchObject({ name: bundleId });
  const accept = (price: string) =>
    sendJson('v2/listings:bundle', {
      bundlePurchaseId: bundleId,
      price,
      shippingPayerId: '2',
      shippingMethodId: '14',
      shippingFromAreaId: '99',
      shippingDurationId: '1',
      exhibitToken: createHash('md5').update(bundleId).digest('hex'),
      enableNonAnonymousShippingEkycValidation: true,
    });
  expect(await accept('1900')).toMatchObject({ status: 400 });
  expect((await accept('2000')).body).toMatchObject({
    name: expect.stringMatching(/^listings\/m\d+$/),
    item: { price: { units: '2000' } },
  });
  expect(await accept('2000')).toMatchObject({ status: 409 });
  expect(account().records.listings).toHaveLength(3);
});

test('photos are shown to everybody, and tell a category and what others sold', async () => {
  const { photo_1: path } = await creationForm();
  const thumbnail = `/thumb/item/jpeg/${await list()}_1.jpg`;
  for (const address of [path, thumbnail]) {
    const photo = await fetch(marketplaces.origins.mercariStaticContent + address);
    expect(await photo.bytes()).toEqual(MUG_PHOTO);
  }

  const metadata = {
    source: 'SOURCE_USER_FILLED',
    isLastModified: false,
    suggestionSourceId: '',
  };
  const unset = ['itemName', 'description', 'categoryId', 'brandId', 'conditionId', 'sizeId'];
  const suggest = (uri: string) =>
    sendJson('v2/listing-suggestions:fetch', {
      suggestionInput: {
        ...Object.fromEntries(
          [...unset, 'price', 'skuId'].map((name) => [name, { value: null, metadata }]),
        ),
        photos: {
          values: [{ uri, thumbnailUri: uri }],
          metadata: { ...metadata, isLastModified: true },
        },
        attributes: {},
      },
      listingSessionId: randomUUID(),
    });
  expect(await suggest('/photos/1')).toMatchObject({ status: 400 });
  expect((await suggest(path)).body.suggestionOutput.categoryId.values).not.toEqual([]);

  const search = async (itemConditionId: readonly number[]) => {
    const nothing = ['sizeId', 'categoryId', 'brandId', 'sellerId', 'shippingPayerId', 'skuIds'];
    const more = ['shippingFromArea', 'shippingMethod', 'colorId', 'attributes', 'shopIds'];
    const { body } = await sendJson('v2/entities:imageSearch', {
      searchSessionId: newToken(),
      pageSize: 30,
      config: { responseToggles: ['WITH_FILTERING', 'WITH_CATEGORY_FACETS_SUGGEST'] },
      imageSearchCondition: {
        photoBinary: Buffer.from(MUG_PHOTO).toString('base64'),
        searchCondition: {
          ...Object.fromEntries([...nothing, ...more].map((name) => [name, []])),
          excludeShippingMethodIds: [],
          keyword: '',
          excludeKeyword: '',
          sort: 'SORT_SIMILARITY',
          order: 'ORDER_DESC',
          status: ['STATUS_SOLD_OUT', 'STATUS_TRADING'],
          priceMin: 0,
          priceMax: 0,
          itemConditionId,
          hasCoupon: false,
          itemTypes: ['ITEM_TYPE_MERCARI'],
        },
      },
      pageToken: '',
    });
    return body;
  };
  expect((await search([])).items).toHaveLength(3);
  expect(await search([6])).toEqual({});
});

const newToken = () => randomUUID().replaceAll('-', '');

async function creationForm() {
  const photo = await send('services/photo/v1/upload', {
    ...FORM,
    formFields: [],
    files: [
      {
        fieldName: 'photo',
        fileName: 'image.jpg',
        contentType: 'image/jpeg',
        fileBytes: MUG_PHOTO,
      },
    ],
  });
  return {
    name: 'マグカップ',
    category_id: '1',
    item_condition: '3',
    description: '',
    shipping_method: '14',
    shipping_duration: '1',
    shipping_payer: '2',
    shipping_from_area: '13',
    size: '0',
    attributes: '',
    uploaded_by_photo_service: 'true',
    price: '1200',
    sales_fee: '120',
    exhibit_token: newToken(),
    photo_1: photo.body.path,
  };
}

async function list(): Promise<string> {
  return (await sendForm('sellers/sell', await creationForm())).body.data.id;
}

async function readList(status: string, more = '&limit=150') {
  const query = `sort_type=updated&order_by=desc&seller_id=${account().accountId}${more}`;
  const metrics = 'with_item_metrics=false&with_auction=false&with_total_item_count=false';
  return (await get(`items/get_items?${query}&${metrics}&status=${status}`)).body;
}

const FORM = {
  kind: PlatformRequestBodyKind.MULTIPART,
  filePlacement: MultipartFilePlacement.AFTER_FORM_FIELDS,
} as const;

const get = (path: string) => send(path, { kind: PlatformRequestBodyKind.NONE });

const sendJson = (path: string, body: object) =>
  send(path, {
    kind: PlatformRequestBodyKind.TEXT,
    contentType: 'application/json',
    bodyText: JSON.stringify(body),
  });

const sendForm = (path: string, fields: Readonly<Record<string, string | undefined>>) =>
  send(path, {
    ...FORM,
    formFields: Object.entries(fields).flatMap(([fieldName, fieldText]) =>
      fieldText === undefined ? [] : [{ fieldName, fieldText }],
    ),
    files: [],
  });

/** From the marketplace's page, with the proofs that the application makes there. */
async function send(path: string, body: PlatformRequestBody) {
  const { GET, POST } = PlatformRequestMethod;
  const exchange = await marketplaces.sessionOf('MERCARI').sendRequest({
    ...SAMPLE_REQUEST,
    platformCode: 'MERCARI',
    method: body.kind === PlatformRequestBodyKind.NONE ? GET : POST,
    url: `${marketplaces.origins.mercariInterface}/${path}`,
    headers: { 'x-platform': 'web' },
    body,
    sendingContext: SendingContext.PLATFORM_PAGE,
  });
  if (!exchange.isReceived) throw new Error(exchange.notReceivedReason);
  const { bodyText, httpStatus } = exchange.response;
  return { status: httpStatus, body: JSON.parse(bodyText), bodyText };
}
