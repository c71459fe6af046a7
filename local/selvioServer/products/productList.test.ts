import { afterEach, beforeEach, expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { startListing } from '../listings/startListing.ts';
import { recordSale } from '../sales/recordSale.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { productOf } from './productLookup.ts';

const SORTED_BY_NAME = 'sort_field=NAME&is_descending=false';

let server: SelvioServer;
let coatId: number;

beforeEach(async () => {
  server = await startSelvioServer();
  coatId = server.change((state) => {
    putProduct(state, { name: 'Mug', basePrice: 2200, variations: [{ skuCode: 'MUG-1' }] });
    putProduct(state, { name: 'Camera', listedOn: ['RAKUMA'] });
    return putProduct(state, { name: 'コート', listedOn: ['RAKUMA', 'MERCARI'] }).productId;
  });
});

afterEach(() => server.close());

test.each([
  ['tab=ALL', ['Camera', 'Mug', 'コート']],
  ['tab=UNLISTED', ['Mug']],
  ['tab=ON_SALE&not_listed_platforms=MERCARI', ['Camera']],
  ['tab=ON_SALE&listed_platforms=MERCARI%2CRAKUMA', ['コート']],
  ['tab=ALL&search=ｍｕｇ-1&search_scope=SKU_JAN', ['Mug']],
  ['tab=ALL&lowest_price=2000', ['Mug']],
])('the list with %s holds %j', async (conditions, names) => {
  expect(await listedNames(conditions)).toEqual(names);
});

test('a pinned product comes first, whatever the order', async () => {
  const { post } = requestsTo(server);
  expect(await post(`api/products/${coatId}/organize/`, { is_pinned: true })).toEqual({
    httpStatus: 200,
    body: {},
  });
  expect(await listedNames('tab=ALL')).toEqual(['コート', 'Camera', 'Mug']);
});

test('a sale is seen wherever it matters', async () => {
  server.change((state) => {
    const coat = productOf(sellerOf(state), coatId);
    recordSale(state, coat, { on: 'MERCARI', at: new Date() });
  });
  const { body: counts } = await requestsTo(server).get(
    `api/product-list/counts/?tab=ALL&${SORTED_BY_NAME}`,
  );
  expect(counts.tab_counts).toMatchObject({ ALL: 3, ON_SALE: 2, OUT_OF_STOCK: 1 });
  const { body: list } = await requestsTo(server).get(pathOf('tab=OUT_OF_STOCK'));
  expect(list.products[0].platform_listing_states).toMatchObject([
    { platform_code: 'MERCARI', listing_state: 'SOLD_OUT' },
    { platform_code: 'RAKUMA', listing_state: 'ON_SALE' },
  ]);
});

test.each([
  { isOn: true, listing_state: 'LISTING_CANDIDATE' },
  { isOn: false, listing_state: 'WITHDRAWN' },
])('a listing that has run out is called withdrawn only where it is: %j', async (listing) => {
  server.change((state) => {
    for (const { pages, switches } of productOf(sellerOf(state), coatId).listingSettings) {
      for (const page of pages) Object.assign(page, { state: 'ENDED', stopCause: 'EXPIRED' });
      for (const one of switches) one.isOn = listing.isOn;
    }
  });
  const { body } = await requestsTo(server).get(pathOf('tab=UNLISTED&search=コート'));
  const { listing_state } = listing;
  expect(body.products[0].platform_listing_states).toMatchObject([
    { listing_state },
    { listing_state },
  ]);
});

test('beside a price of its own, a marketplace shows what the others ask', async () => {
  const pricesOfCoat = async () => {
    const { body } = await requestsTo(server).get(pathOf('tab=ON_SALE&search=コート'));
    const [{ platform_prices, separate_platform_price_count }] = body.products;
    return [separate_platform_price_count, platform_prices];
  };
  expect(await pricesOfCoat()).toEqual([0, []]);
  server.change((state) => {
    const [rakuma] = productOf(sellerOf(state), coatId).listingSettings;
    for (const one of rakuma?.switches ?? []) one.platformPrice = 900;
  });
  const ofBoth = [
    1,
    [
      { platform_code: 'MERCARI', price: 1000, is_varying_by_variation: false },
      { platform_code: 'RAKUMA', price: 900, is_varying_by_variation: false },
    ],
  ];
  expect(await pricesOfCoat()).toEqual(ofBoth);
  server.change((state) => {
    const { listingSettings } = productOf(sellerOf(state), coatId);
    for (const one of listingSettings.flatMap(({ switches }) => switches)) one.isOn = false;
  });
  expect(await pricesOfCoat()).toEqual(ofBoth);
});

test('comments that a marketplace does not count are no zero', async () => {
  server.change((state) => {
    const pages = productOf(sellerOf(state), coatId).listingSettings.flatMap((one) => one.pages);
    for (const page of pages) page.reactions = { likeCount: 2, viewCount: 5, commentCount: null };
  });
  const { body } = await requestsTo(server).get(pathOf('tab=ALL&listed_platforms=MERCARI'));
  expect(body.products[0].reaction_total).toMatchObject({ like_count: 4, is_partial: true });
});

test('what a marketplace still lacks is told in the list, unless the product is sold out', async () => {
  server.change((state) => {
    const seller = sellerOf(state);
    const [mug, camera] = seller.products;
    if (!mug || !camera) throw new Error('no products');
    addListingSetting({ seller, state }, mug, 'RAKUMA');
    addListingSetting({ seller, state }, camera, 'MERCARI');
    recordSale(state, camera, { on: 'RAKUMA', at: new Date() });
  });
  const { body: list } = await requestsTo(server).get(pathOf('tab=ALL'));
  expect(
    list.products.map((one: { readonly needs_settings: readonly object[] }) => one.needs_settings),
  ).toMatchObject([[], [{ kind: 'UNLISTED_CONTENT_NOT_SENDABLE' }], []]);
});

test('products from photos are neither missed nor alike, and a template alone is no name', async () => {
  const { get, post } = requestsTo(server);
  const title_format = '【古着】{商品名}';
  const texts = { name: 'Clothes', title_format, description_prefix: '', description_suffix: '' };
  const { body } = await post('api/content-templates/add/', { ...texts, is_default: false });
  const content_template_id = String(body.content_template_id);
  const create = (creating_request_id: string, should_generate_with_ai: string) => {
    const form = new FormData();
    form.append('images', new File([new Uint8Array([0xff, 0xd8])], 'photo.jpg'));
    const fields = { name: '', description: '', base_price: '500', condition: 'NEW' };
    const request = { should_generate_with_ai, creating_request_id, content_template_id };
    for (const [name, text] of Object.entries({ ...fields, ...request })) form.append(name, text);
    return post('api/products/', form);
  };
  for (const [id, should_generate_with_ai] of ['true', 'true', 'false', 'false'].entries()) {
    const { product_id } = (await create(`${id}`, should_generate_with_ai)).body;
    await post('api/listing-settings/', { product_id, platform_code: 'MERCARI' });
  }
  expect((await get('api/duplicate-product-pairs/')).body.duplicate_product_pairs).toEqual([]);
  const { products } = (await get(pathOf('tab=UNLISTED&search=古着'))).body;
  expect(products).toMatchObject(Array(4).fill({ is_listing_missed: false }));
  const unnamed = products.filter((one: { readonly needs_settings: object }) =>
    JSON.stringify(one.needs_settings).includes('PRODUCT_NAME_EMPTY'),
  );
  expect(unnamed).toMatchObject([{ name: '【古着】' }, { name: '【古着】' }]);

  // Without its texts the listing would lack what the seller wants said.
  await post('api/content-templates/remove/', body);
  expect((await create('late', 'false')).body.refusal_reason).toBe('CONTENT_TEMPLATE_ABSENT');
});

test.each([
  ['WAITING', false],
  ['FAILED', true],
] as const)('a product whose listing is %s is missed: %s', async (state, is_listing_missed) => {
  server.change((serverState) => {
    const seller = sellerOf(serverState);
    const surroundings = { seller, state: serverState, now: new Date() };
    const product = putProduct(serverState, { name: 'Vase' });
    const setting = addListingSetting(surroundings, product, sellOn(serverState, 'MERCARI'));
    setting.listingFields = { ...USUAL_LISTING_FIELDS.MERCARI, category_id: '1' };
    startListing(surroundings, product, 'MERCARI', null);
    for (const task of setting.tasks) task.state = state;
  });
  const { body } = await requestsTo(server).get(pathOf('tab=UNLISTED&search=vase'));
  expect(body.products).toMatchObject([{ is_listing_missed }]);
});

test('a product sent twice is made once, with its photos', async () => {
  const { get, post } = requestsTo(server);
  const form = new FormData();
  form.append('images', new File([new Uint8Array([0xff, 0xd8])], 'photo.jpg'));
  const fields = { name: 'Bag', description: '', base_price: '500', condition: 'NEW' };
  const request = { should_generate_with_ai: 'false', creating_request_id: 'one' };
  for (const [name, text] of Object.entries({ ...fields, ...request })) form.append(name, text);
  const created = await post('api/products/', form);
  expect(await post('api/products/', form)).toEqual(created);

  const { body: list } = await get(pathOf('tab=ALL&search=bag&search_scope=NAME'));
  expect(list).toMatchObject({ total_count: 1, products: [created.body] });
  const photo = await fetch(list.products[0].cover_image.signed_url);
  expect(await photo.bytes()).toEqual(new Uint8Array([0xff, 0xd8]));
});

async function listedNames(conditions: string): Promise<string[]> {
  const { body } = await requestsTo(server).get(pathOf(conditions));
  return body.products.map(({ name }: { readonly name: string }) => name);
}

function pathOf(conditions: string): string {
  return `api/product-list/?${conditions}&${SORTED_BY_NAME}&offset=0&limit=20`;
}
