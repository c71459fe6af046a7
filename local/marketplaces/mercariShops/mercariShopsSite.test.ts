import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEMO_ACCOUNT } from '../demoAccount.ts';
import {
  askQuestion,
  buyListing,
  cancelTrade,
  completeTrade,
  writeTradeMessage,
} from '../marketplaceDeeds.ts';
import { ListingState } from '../marketplaceRecords.ts';
import { type Marketplaces, startMarketplaces } from '../marketplaces.ts';

let marketplaces: Marketplaces;
let headers: Record<string, string>;
let seed = 0;

beforeEach(async () => {
  marketplaces = await startMarketplaces();
  const origin = marketplaces.origins.mercariShops;
  const login = await fetch(`${origin}/signin/seller`, {
    method: 'POST',
    headers: { origin },
    body: new URLSearchParams(DEMO_ACCOUNT),
    redirect: 'manual',
  });
  headers = { origin, cookie: login.headers.get('set-cookie')?.split(';', 1)[0] ?? '' };
});
afterEach(() => marketplaces.close());

const account = () => marketplaces.state.accountOf('MERCARI_SHOPS');
const deed = () => ({ account: account(), now: marketplaces.state.now() });
const shopId = DEMO_ACCOUNT.accountId;

test('lists from a draft, once for each seed', async () => {
  const input = await creationInput();
  const created = await write('CreateProduct', input, '{ id }', 7);
  expect(created).toEqual({ data: { createProduct: { id: expect.any(String) } } });
  expect(await write('CreateProduct', input, '{ id }', 7)).toMatchObject({
    errors: [{ message: 'ALREADY_EXISTS: idempotency key is in use' }],
  });
  await write('CreateProduct', { ...input, name: '二つ目' }, '{ id }');
  expect(account().records.listings).toHaveLength(2);

  const readPage = (cursor: string | null) =>
    ask(
      'SellerShopProductsPage',
      '{ shopProducts { pageInfo { hasNextPage endCursor } edges { node { name price } } } }',
      { shopId, cursor, first: 1, productStockCondition: 'ALL', itemStatus: ['STATUS_OPENED'] },
    );
  const { shopProducts } = (await readPage(null)).data;
  expect(shopProducts).toMatchObject({
    pageInfo: { hasNextPage: true },
    edges: [{ node: { name: '二つ目', price: 1200 } }],
  });
  expect((await readPage(shopProducts.pageInfo.endCursor)).data.shopProducts).toMatchObject({
    pageInfo: { hasNextPage: false },
    edges: [{ node: { name: 'マグカップ' } }],
  });
});

const COOL_BOX = { coolType: 'NORMAL', shippingFeeType: 'EQUAL' };
const WRONG_FIELD = 'INVALID_REQUEST_PARAMETER';
test.each([
  ['a photo that was never sent', { assetIds: ['another'] }, WRONG_FIELD],
  ['a draft that was never made', { productDraftId: 'another' }, WRONG_FIELD],
  ['another shop', { shopId: 'another' }, WRONG_FIELD],
  ['no category', { categoryIds: [] }, 'INVALID_PRODUCT_CATEGORY_MASTER'],
  ['an unknown prefecture', { shippingFromStateId: 'jp48' }, WRONG_FIELD],
  ['a cool box without its delivery', { mercariBinForBusinessSetting: COOL_BOX }, WRONG_FIELD],
  ['a missing field', { isRefurbished: undefined }, WRONG_FIELD],
  ['a field too many', { quantity: 1 }, WRONG_FIELD],
  ['an option that the category lacks', { variants: [variant({ color: 'red' })] }, WRONG_FIELD],
])('refuses %s', async (_, change, type) => {
  const input = { ...(await creationInput()), ...change };
  expect(await write('CreateProduct', input, '{ id }')).toMatchObject({
    errors: [
      {
        message: expect.stringMatching(/^FAILED_PRECONDITION: 0: /),
        extensions: { details: [{ violations: [{ type }] }] },
      },
    ],
  });
  expect(account().records.listings).toEqual([]);
});

test('a purchase in between is not overwritten, though the update is answered with success', async () => {
  const id = await list({
    variants: [variant({ name: 'S', quantity: 2 }), variant({ name: 'M' })],
  });
  const before = await readUpdateInput(id);
  const [small] = before.variants;
  buyListing(deed(), id, { externalVariantId: small.id });
  const change = { name: '白いマグ', variants: [{ ...small, quantity: 5 }] };
  const answer = await write('UpdateProductV2', { ...before, ...change }, '{ id }');
  expect(answer).toEqual({ data: { updateProductV2: { id } } });
  expect(account().listingOf(id)).toMatchObject({
    title: '白いマグ',
    variants: [{ name: 'S', quantity: 1 }],
  });

  expect(await write('UpdateProductV2', before, '{ id }')).toMatchObject({
    errors: [{ extensions: { details: [{ violations: [{ type: 'PRODUCT_DIFFERENCE_FOUND' }] }] } }],
  });
  const current = await readUpdateInput(id);
  const emptied = [{ ...current.variants[0], quantity: 0 }];
  await write('UpdateProductV2', { ...current, variants: emptied }, '{ id }');
  expect(account().listingOf(id)?.state).toBe(ListingState.STOPPED);
});

test.each([
  [{ name: 'あ'.repeat(131) }, 'name error: out of range product name error'],
  [{ description: 'あ'.repeat(3001) }, 'description error: out of range product description error'],
  [{ variants: [newVariant('M'), newVariant('')] }, 'empty option name'],
  [{ variants: [newVariant('')] }, 'optionTypes error: out of length product optionTypes error: 0'],
  [{ price: 1000 }, 'You cannot change the price while dual price exists'],
])('an update is refused: %o', async (change, message) => {
  const id = await list({ variants: [variant({ name: 'S' })] });
  const content = account().listingOf(id)?.content;
  account().changeListing(id, { content: { ...content, originalPrice: 1200 } });
  const input = { ...(await readUpdateInput(id)), ...change };
  expect(await write('UpdateProductV2', input, '{ id }')).toMatchObject({ errors: [{ message }] });
});

test('a deletion is for good, and waits for open orders', async () => {
  const id = await list({ variants: [variant({ quantity: 2 })] });
  const { externalSaleId } = buyListing(deed(), id);
  const remove = async () => {
    const { productSnapshotId } = await readUpdateInput(id);
    const input = { id, shopId, status: 'STATUS_DELETED', productSnapshotId };
    return write('UpdateProductStatus', input, '');
  };
  expect(await remove()).toHaveProperty('errors');
  completeTrade(deed(), externalSaleId);
  expect(await remove()).toEqual({ data: { updateProductStatus: true } });
  expect(await ask('EditProductPage', '{ shopProduct { id } }', { id })).toMatchObject({
    errors: [{ message: 'NOT_FOUND: product not found' }],
  });
});

test('questions and the messages of orders are inquiries, answered once for each seed', async () => {
  const id = await list({});
  askQuestion(deed(), id, '割れ物ですか');
  const { externalSaleId } = buyListing(deed(), id);
  writeTradeMessage(deed(), externalSaleId, 'よろしく');
  const { data } = await ask(
    'ListShopInquiries',
    `{ listShopInquiries { edges { node { id lastMessage { body }
      target { ... on Product { productId } ... on Order { order { id } } } } } } }`,
    { shopId, first: 50, filter: { statuses: ['STATUS_AWAITING_SELLER'] } },
  );
  const nodes = data.listShopInquiries.edges.map(({ node }: { node: object }) => node);
  expect(nodes).toHaveLength(2);
  expect(nodes).toContainEqual({
    id: expect.any(String),
    lastMessage: { body: '割れ物ですか' },
    target: { productId: id },
  });
  for (const { id: inquiryId } of nodes) {
    const input = { inquiryId, body: 'はい' };
    const selection = '{ inquiryMessage { inquiryId from } }';
    const reply = () => write('CreateInquiryMessage', input, selection, inquiryId.length);
    expect(await reply()).toEqual({
      data: {
        createInquiryMessage: { inquiryMessage: { inquiryId, from: 'MESSAGE_FROM_SELLER' } },
      },
    });
    expect(await reply()).toHaveProperty('errors');
  }
  expect(account().listingOf(id)?.comments).toHaveLength(2);
  expect(account().records.trades[0]?.messages).toHaveLength(2);
});

test('a sales report takes a while, and comes in Shift_JIS', async () => {
  const { externalSaleId } = buyListing(deed(), await list({}));
  // The first of February in Japan.
  completeTrade({ account: account(), now: new Date('2025-01-31T15:00:00Z') }, externalSaleId);
  cancelTrade({ account: account(), now: new Date('2025-02-01T15:00:00Z') }, externalSaleId);
  const shops = await ask('OwnShops', '{ ownShops { business { id } } }', {});
  const report = await ask('CreateBusinessSalesReport', '{ createBusinessSalesReport { id } }', {
    businessId: shops.data.ownShops[0].business.id,
    shopIds: [],
    fromDate: '20250201',
    toDate: '20250201',
  });
  const variables = { id: report.data.createBusinessSalesReport.id, encoding: 'ENCODING_SJIS' };
  const read = () => ask('EncodedSalesreport', '{ encodedSalesreport }', variables);
  expect(await read()).toMatchObject({
    errors: [{ message: expect.stringContaining('GetSalesReportUrl failed') }],
  });
  const bytes = Buffer.from((await read()).data.encodedSalesreport, 'base64');
  const [headings, row] = new TextDecoder('shift_jis', { fatal: true }).decode(bytes).split('\r\n');
  expect(headings).toMatch(/^明細番号,注文番号,/);
  expect(row).toMatch(`,order_${externalSaleId},売上,1200,120,210,0,870,`);
  expect(row).toMatch(/,2025\/02\/02,1$/);
});

test('only what is asked for is answered, and what is not there is refused', async () => {
  const fragment = 'fragment Brand on ProductBrand { id name: nameJa }';
  const { data } = await ask('Brands', `{ productBrands { ...Brand __typename } } ${fragment}`, {});
  expect(data.productBrands[0]).toEqual({
    id: 'brand-1',
    name: 'ナミノネ',
    __typename: expect.any(String),
  });
  const input = await creationInput();
  expect(await write('CreateProduct', input, '{ id colour }')).toMatchObject({
    errors: [{ message: 'Cannot query field "colour" on "createProduct".' }],
  });
  expect(account().records.listings).toEqual([]);
});

test('photos need their preflight, and everything the login', async () => {
  expect((await sendPhoto({})).status).toBe(400);
  marketplaces.state.endSessions('mercariShops');
  expect(await ask('OwnShops', '{ ownShops { id } }', {})).toMatchObject({
    errors: [{ message: 'anonymous PAT not allowed', extensions: { code: 'UNAUTHENTICATED' } }],
  });
});

function variant({ color = 'white', name = '', quantity = 1 }) {
  const options = [{ id: `color_${color}`, title: color, legacyId: 1 }];
  const attribute = { id: 'attribute_color', title: 'カラー', required: false, inputValue: '' };
  const attributes = [{ ...attribute, type: 'TYPE_SELECT', flags: ['FLAG_SEARCHABLE'], options }];
  return { name, quantity, attributes, maxQuantityPerOrder: null };
}

function newVariant(name: string) {
  const codes = { skuCode: '', janCode: '', catalogSkuId: null };
  return { ...variant({ name }), ...codes, optionId: null, optionTypeId: null };
}

const COMMON_INPUT = {
  name: 'マグカップ',
  shopId,
  description: '',
  condition: 'CONDITION_CLEAN',
  shippingFromStateId: 'jp13',
  shippingDurationType: 'DURATION_TYPE_ONE_TO_TWO_DAYS',
  shippingMethodType: '1',
  shippingPayerType: 'PAYER_TYPE_SELLER',
  countryRestrictionTemplateId: '',
  isRefurbished: false,
  channelListingScope: 'CHANNEL_LISTING_SCOPE_ALL_CHANNELS',
};

async function creationInput() {
  const photo = await (await sendPhoto({ 'apollo-require-preflight': 'true' })).json();
  const variants = [variant({})];
  const absent = { price: null, assetIds: null, categoryIds: null, brandIds: null };
  const draft = { ...COMMON_INPUT, ...absent, variants };
  const { data } = await write('CreateProductDraft', draft, '{ id }');
  return {
    ...COMMON_INPUT,
    status: 'STATUS_OPENED',
    price: 1200,
    assetIds: [photo.data.createImageAsset.id],
    categoryIds: ['1'],
    brandIds: [],
    productDraftId: data.createProductDraft.id,
    variants,
  };
}

async function list(change: object): Promise<string> {
  const input = { ...(await creationInput()), ...change };
  return (await write('CreateProduct', input, '{ id }')).data.createProduct.id;
}

type VariantRead = { readonly optionTypes: { id: string; options: { id: string }[] }[] };

/** The whole product as it is. */
async function readUpdateInput(id: string) {
  const { data } = await ask(
    'EditProductPage',
    `{ shopProduct { snapshotId name description thumbnails { id } variants { id name quantity
      stockSnapshotId skuCode janCode optionTypes { id options { id } }
      attributes { id title required type flags options { id title legacyId } inputValue } } } }`,
    { id },
  );
  const { snapshotId, thumbnails, variants, ...product } = data.shopProduct;
  return {
    ...COMMON_INPUT,
    ...product,
    id,
    status: 'STATUS_OPENED',
    productSnapshotId: snapshotId,
    price: 1200,
    assetIds: thumbnails.map((thumbnail: { id: string }) => thumbnail.id),
    categoryIds: ['1'],
    brandIds: [],
    variants: variants.map(({ optionTypes: [optionType], ...one }: VariantRead) => ({
      ...one,
      optionId: optionType?.options[0]?.id ?? null,
      optionTypeId: optionType?.id ?? null,
      catalogSkuId: null,
      maxQuantityPerOrder: null,
    })),
  };
}

function sendPhoto(more: object): Promise<Response> {
  const form = new FormData();
  const input = { file: null, protectionKind: 'none', public: true };
  const query = `mutation CreateImageAsset($input: CreateAssetInput!) {
    createImageAsset(input: $input) { id contentType __typename } }`;
  const operation = { operationName: 'CreateImageAsset', variables: { input }, query };
  form.append('operations', JSON.stringify(operation));
  form.append('map', '{"1":["variables.input.file"]}');
  form.append('1', new File(['photo'], 'blob', { type: 'image/jpeg' }));
  return fetch(`${headers.origin}/graphql`, {
    method: 'POST',
    headers: { ...headers, ...more },
    body: form,
  });
}

function write(name: string, input: object, selection: string, idempotencyKeySeed = ++seed + 1000) {
  const field = `${name[0]?.toLowerCase()}${name.slice(1)}`;
  return ask(name, `{ ${field}(input: $input) ${selection} }`, { input, idempotencyKeySeed });
}

async function ask(operationName: string, selection: string, variables: object) {
  const answer = await fetch(`${headers.origin}/graphql`, {
    method: 'POST',
    headers: { ...headers, 'content-type': 'application/json' },
    body: JSON.stringify({
      operationName,
      variables,
      query: `query ${operationName} ${selection}`,
    }),
  });
  return answer.json();
}
