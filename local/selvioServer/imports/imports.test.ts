import { expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { needsSettingReasonsOf, needsSettingsOf } from '../listings/needsSettings.ts';
import { pageSyncsOf } from '../listings/pageSync.ts';
import { startListing } from '../listings/startListing.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { importRequestsOf } from './importRequests.ts';
import {
  accountOn,
  failToRead,
  get,
  itemOf,
  openServerForEachTest,
  post,
  products,
  readOn,
  requestOf,
  server,
  show,
  start,
} from './testing/importsAtWork.ts';

openServerForEachTest();

test('a listing becomes a product once, unless it may be one that is there', async () => {
  server.change((state) => putProduct(state, { name: 'ＭＵＧ' }));
  await show('MERCARI', { m1: 'Mug', m2: 'Plate', m3: 'Sold plate' });
  const mug = itemOf([requestOf('MERCARI', 'm1')]);
  const first = await start('1', mug, itemOf([requestOf('MERCARI', 'm2')]));
  expect(first.declined_items).toMatchObject([
    { item_position: 0, declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' },
  ]);
  await start('2', { ...mug, is_new_product_confirmed: true });
  const twice = await start('3', { ...mug, is_new_product_confirmed: true });
  await readOn('MERCARI', {});
  expect(products().map(({ name }) => name)).toEqual(['ＭＵＧ', 'Mug', 'Mug']);
  // No pair asks about a product that the seller has told apart already.
  const { duplicate_product_pairs } = (await get('api/duplicate-product-pairs/')).body;
  const toldApart = products().find(({ isToldApart }) => isToldApart)?.productId;
  expect(toldApart).toBeDefined();
  for (const { products: pair } of duplicate_product_pairs) {
    expect(pair[1].product_id).not.toBe(toldApart);
  }

  const { body: list } = await get('api/listing-snapshots/?search=https://example.com/item/m1');
  expect(list).toMatchObject({
    search_kind: 'PAGE_URL',
    listing_snapshots: [{ external_item_id: 'm1', is_imported: true }],
  });
  const itemsOf = async (id: number) => (await get(`api/bulk-operations/${id}/import-items/`)).body;
  expect(await itemsOf(twice.bulk_operation_id)).toMatchObject({
    is_finished: true,
    import_items: [{ state: 'SUCCEEDED', listing_external_item_id: 'm1' }],
  });

  const late = await start('4', itemOf([requestOf('MERCARI', 'm3')]));
  await readOn('MERCARI', {}, 'SOLD_OR_ENDED', 'SOLD');
  expect((await itemsOf(late.bulk_operation_id)).import_items).toMatchObject([
    { state: 'DECLINED', worst_outcome_reason: 'LISTING_SOLD_OR_ENDED' },
  ]);
});

test('an auction for bids alone runs on, and its product is listed for no price that the seller has not named', async () => {
  server.change((state) => sellOn(state, 'YAHOO_AUCTION'));
  await show('YAHOO_AUCTION', { x1: 'Mug', x2: 'Cup' });
  await show('MERCARI', { m2: 'Cup' });
  const [mug, cup] = [requestOf('YAHOO_AUCTION', 'x1'), requestOf('YAHOO_AUCTION', 'x2')];
  const { external_item_id, platform_account_id } = cup;
  const source_listing = { external_item_id, platform_account_id };
  await start('1', itemOf([mug]), itemOf([cup, requestOf('MERCARI', 'm2')], { source_listing }));
  await readOn('YAHOO_AUCTION', { price: 0 });
  await readOn('MERCARI', { price: 1200 });
  expect(products().map(({ basePrice }) => basePrice)).toEqual([0, 1200]);

  const settings = sellerSettingsOf(sellerOf(server.state));
  const imported = () => {
    const [product] = products();
    const [setting] = product?.listingSettings ?? [];
    if (!product || !setting) throw new Error('nothing was imported');
    return { product, setting };
  };
  const { product, setting } = imported();
  expect(needsSettingReasonsOf(product, setting, settings)).toContain(
    'PRICE_BELOW_PLATFORM_MINIMUM',
  );
  expect(needsSettingsOf(product, settings)).toEqual([]);
  server.change((state) => {
    for (const one of sellerOf(state).products) one.basePrice = 5000;
  });
  expect(pageSyncsOf(imported().product, settings)).toEqual([]);
  const { body } = await get(`api/products/${imported().product.productId}/`);
  expect(body.product_view.listing_settings).toMatchObject([
    { listing_pages: [{ items_not_reflected_on_open_page: ['PRICE'] }] },
  ]);
});

test('an auction at another price than the listing with which it is imported asks which price holds', async () => {
  server.change((state) => sellOn(state, 'YAHOO_AUCTION'));
  await show('YAHOO_AUCTION', { x1: 'Mug' });
  await show('MERCARI', { m1: 'Mug' });
  const source_listing = { platform_account_id: accountOn('MERCARI'), external_item_id: 'm1' };
  const requests = [requestOf('YAHOO_AUCTION', 'x1'), requestOf('MERCARI', 'm1')];
  await start('1', itemOf(requests, { source_listing }));
  await readOn('YAHOO_AUCTION', { price: null });
  await readOn('MERCARI', { price: 1500 });
  expect(products()).toMatchObject([
    {
      basePrice: 1500,
      listingSettings: [
        { platformCode: 'YAHOO_AUCTION', pages: [{ observed: { prices: [{ price: 1200 }] } }] },
        { platformCode: 'MERCARI', pages: [{ observed: { prices: [] } }] },
      ],
    },
  ]);
});

test('what another window has imported meanwhile becomes no second product, nor is it told as linked', async () => {
  await show('MERCARI', { m1: 'Mug', m2: 'Cup' });
  await show('RAKUMA', { r1: 'Mug' });
  const mug = itemOf([requestOf('MERCARI', 'm1')], { is_new_product_confirmed: true });
  const both = itemOf([requestOf('MERCARI', 'm1'), requestOf('RAKUMA', 'r1')], {
    source_listing: { platform_account_id: accountOn('MERCARI'), external_item_id: 'm1' },
  });
  const linkTo = (external_item_id: string, name: string) => {
    const { productId, variations } = server.change((state) => putProduct(state, { name }));
    const variation_id = variations[0]?.variationId;
    const link_variations = [{ external_variant_id: external_item_id, variation_id }];
    const link = { link_target_product_id: productId, link_variations };
    return itemOf([requestOf('MERCARI', external_item_id, link)]);
  };
  const stateOf = async ({ bulk_operation_id }: { bulk_operation_id: number }) =>
    (await get(`api/bulk-operations/${bulk_operation_id}/import-items/`)).body.import_items[0]
      .state;

  await start('1', mug);
  expect((await start('2', both)).declined_items).toMatchObject([
    { declined_reason: 'SIMILAR_CANDIDATES_BEING_CHECKED' },
  ]);
  await readOn('MERCARI', {});
  expect((await start('3', both)).declined_items).toMatchObject([
    { declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' },
  ]);
  expect(await stateOf(await start('4', mug))).toBe('SUCCEEDED');
  expect(await stateOf(await start('5', linkTo('m1', 'Plate')))).toBe('SUPERSEDED');
  await readOn('MERCARI', {});
  await readOn('RAKUMA', {});
  expect(products().map(({ name }) => name)).toEqual(['Mug', 'Plate']);

  // Selvio has listed it itself, and hears of it while the import runs.
  const cup = await start('6', itemOf([requestOf('MERCARI', 'm2')]));
  server.change((state) => {
    const own = putProduct(state, { name: 'Own cup', listedOn: ['MERCARI'] });
    for (const page of own.listingSettings[0]?.pages ?? []) page.externalItemId = 'm2';
  });
  await readOn('MERCARI', {});
  expect(products().map(({ name }) => name)).toEqual(['Mug', 'Plate', 'Own cup']);
  expect(await stateOf(cup)).toBe('SUCCEEDED');
});

test.each([true, false])(
  'two listings of one title are a pair, a product of it: %s',
  async (has) => {
    if (has) server.change((state) => putProduct(state, { name: 'Mug', listedOn: ['RAKUMA'] }));
    await show('MERCARI', { m1: 'Mug' });
    await show('YAHOO_FURIMA', { z1: 'Mug' });
    const [one, other] = (await get('api/listing-snapshots/')).body.listing_snapshots;
    expect([one, other]).toMatchObject([
      { near_certain_same_item_listing_snapshot_id: has ? null : other.listing_snapshot_id },
      { near_certain_same_item_listing_snapshot_id: has ? null : one.listing_snapshot_id },
    ]);
  },
);

test.each([
  { endedAt: '2100-01-01T00:00:00.000Z', isOffered: false },
  { endedAt: '2020-01-01T00:00:00.000Z', isOffered: true },
])('a listing that Selvio ended in $endedAt is offered: $isOffered', async (expected) => {
  const { endedAt, isOffered } = expected;
  await show('MERCARI', { m1: 'Mug' });
  server.change((state) => {
    const { listingSettings } = putProduct(state, { name: 'Mug', listedOn: ['MERCARI'] });
    for (const page of listingSettings.flatMap(({ pages }) => pages)) {
      Object.assign(page, { externalItemId: 'm1', state: 'ENDED', endedAt });
    }
  });
  const { listing_snapshots } = (await get('api/listing-snapshots/')).body;
  expect(listing_snapshots).toHaveLength(isOffered ? 1 : 0);
});

test('a listing may be a product that is called otherwise on marketplaces, or one of its sizes', async () => {
  const long = Array.from({ length: 20 }, (_, index) => `word${index}`).join(' ');
  server.change((state) => {
    const surroundings = { seller: sellerOf(state), state, now: new Date() };
    const [setting] = putProduct(state, { name: 'Mug', listedOn: ['RAKUMA'] }).listingSettings;
    if (setting) setting.titleOverride = 'White cup';
    const product = putProduct(state, { name: long });
    const { listingFields } = addListingSetting(surroundings, product, 'MERCARI');
    Object.assign(listingFields, USUAL_LISTING_FIELDS.MERCARI);
    startListing(surroundings, product, 'MERCARI', null);
    putProduct(state, { name: 'Shirt', variations: [{ name: 'M' }, { name: 'L' }] });
  });
  const device = { device_id: 'pc', platform_account_id: accountOn('MERCARI') };
  const { claimed_listing_task } = (await post('api/listing-tasks/claim/', device)).body;
  const { title } = claimed_listing_task.content_to_send;
  expect(title).not.toBe(long);
  await show('MERCARI', { m1: 'White cup', m2: title, m3: 'Shirt L' });
  const { declined_items } = await start(
    '1',
    ...['m1', 'm2', 'm3'].map((id) => itemOf([requestOf('MERCARI', id)])),
  );
  expect(declined_items).toMatchObject(
    Array(3).fill({ declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' }),
  );
});

test('a shop listing and those of its single sizes are no products of their own before the seller has looked', async () => {
  await show('MERCARI_SHOPS', { s1: 'ウールスカート', s2: 'ウールスカート 裏地付き' });
  await show('MERCARI', {
    m: 'ウールスカート M',
    l: 'ウールスカート（Ｌ）',
    suit: 'ウールスカートスーツ M',
    other: 'ウールコート M',
  });
  expect(await similarListings()).toEqual([
    ['s1', null, 'm HEAD_SAME', 'l HEAD_SAME'],
    ['s2', null],
    ['m', null, 's1 HEAD_SAME'],
    ['l', null, 's1 HEAD_SAME'],
    ['suit', null],
    ['other', null],
  ]);
  const shop = itemOf([requestOf('MERCARI_SHOPS', 's1')]);
  const m = itemOf([requestOf('MERCARI', 'm')]);
  const l = itemOf([requestOf('MERCARI', 'l')]);
  const declined = { declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' };
  expect((await start('1', shop, m, l)).declined_items).toMatchObject(Array(3).fill(declined));

  // The size was imported first.
  await start('2', { ...m, is_new_product_confirmed: true });
  await readOn('MERCARI', { title: 'ウールスカート M' });
  await show('MERCARI', {});
  expect((await start('3', shop)).declined_items).toMatchObject([declined]);
});

test('a listing with more words in another order may be the same thing, but not on the same marketplace', async () => {
  server.change((state) =>
    putProduct(state, { name: '手作りのマグカップ 白', listedOn: ['RAKUMA'] }),
  );
  await show('MERCARI', {
    m1: '花柄ワンピース 黒 M 送料無料',
    m2: '黒 花柄ワンピース M 長袖',
    m3: 'ワンピース 黒',
  });
  await show('RAKUMA', {
    r1: '【美品】黒の花柄ワンピースM 半袖',
    r2: '白いマグカップ',
    r3: '白 マグカップ 手作り 2個',
  });
  expect(await similarListings()).toEqual([
    ['m1', null, 'r1 WORDS_CONTAINED'],
    ['m2', null],
    ['m3', null],
    ['r1', null, 'm1 WORDS_CONTAINED'],
    ['r2', null],
    ['r3', null],
  ]);
  await show('RAKUMA', {});
  await show('MERCARI', { m4: '白 マグカップ 手作り 2個' });
  const { declined_items } = await start('1', itemOf([requestOf('MERCARI', 'm4')]));
  expect(declined_items).toMatchObject([{ declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' }]);
});

test('a size that a shop has sold out has the piece that is on sale elsewhere', async () => {
  await show('RAKUMA', { r1: 'Shirt L' });
  await show('MERCARI_SHOPS', { s1: 'Shirt' });
  await start(
    'bundle',
    itemOf([
      requestOf('MERCARI_SHOPS', 's1'),
      requestOf('RAKUMA', 'r1', { assigned_external_variant_id: 'l' }),
    ]),
  );
  await readOn('RAKUMA', { title: 'Shirt L' });
  const codes = { sku_code: null, jan_code: null };
  await readOn('MERCARI_SHOPS', {
    variations: [
      { ...codes, external_variation_id: 'm', variation_name: 'M', quantity: 2 },
      { ...codes, external_variation_id: 'l', variation_name: 'L', quantity: 0 },
    ],
  });
  expect(products()).toMatchObject([{ variations: [{ stock: 2 }, { stock: 1 }] }]);
});

test('listings of one thing become one product, with the variations of the one that has them', async () => {
  await show('RAKUMA', { r1: 'Mug, red' });
  await show('MERCARI_SHOPS', { s1: 'Mug' });
  const place = { platform_account_id: accountOn('MERCARI_SHOPS'), external_item_id: 's1' };
  await start(
    'bundle',
    itemOf(
      [
        requestOf('MERCARI_SHOPS', 's1'),
        requestOf('RAKUMA', 'r1', { assigned_external_variant_id: 'red' }),
      ],
      { source_listing: place },
    ),
  );
  await readOn('RAKUMA', { title: 'Mug, red', price: 1500 });
  expect(products()).toEqual([]);
  const variation = { sku_code: null, jan_code: null };
  await readOn('MERCARI_SHOPS', {
    variations: [
      { ...variation, external_variation_id: 'blue', variation_name: 'blue', quantity: 0 },
      { ...variation, external_variation_id: 'red', variation_name: 'red', quantity: 4 },
    ],
  });
  const { awaiting_import_confirmations } = (
    await get('api/import-requests/awaiting-confirmation/')
  ).body;
  expect(awaiting_import_confirmations).toMatchObject([
    {
      confirmation_kind: 'ZERO_QUANTITY_VARIATIONS',
      zero_quantity_variations: [{ external_variation_id: 'blue' }],
    },
  ]);
  const [{ import_request_id }] = awaiting_import_confirmations;
  const answer = (zero_quantity_answers: object[]) =>
    post(`api/import-requests/${import_request_id}/answer-confirmation/`, {
      zero_quantity_answers,
      device_id: null,
    });
  expect((await answer([])).httpStatus).toBe(409);
  const answered = await answer([{ external_variation_id: 'blue', restock_quantity: 2 }]);
  const [product] = products();
  expect(answered.body).toEqual({ product_id: product?.productId });
  const [blue, red] = product?.variations ?? [];
  expect([blue?.stock, red?.stock]).toEqual([2, 4]);
  const rakuma = product?.listingSettings.find(({ platformCode }) => platformCode === 'RAKUMA');
  // Else blue would be listed there as red, too.
  expect([blue?.titleOverride, red?.titleOverride]).toEqual([null, 'Mug, red']);
  expect(rakuma).toMatchObject({
    titleOverride: null,
    pages: [
      {
        listedVariations: [{ variationId: red?.variationId }],
        observed: { prices: [{ price: 1500 }] },
      },
    ],
  });
});

test('a listing that can never be read is left to the seller, and the others of its import wait no longer', async () => {
  const requests = [requestOf('MERCARI', 'm1'), requestOf('RAKUMA', 'r1')];
  const { bulk_operation_id } = await start('1', itemOf(requests));
  const itemNow = async () =>
    (await get(`api/bulk-operations/${bulk_operation_id}/import-items/`)).body.import_items[0];
  await readOn('RAKUMA', {});
  expect(await itemNow()).toMatchObject({ state: 'AWAITING_RESULT' });
  await failToRead('MERCARI');
  expect(await itemNow()).toMatchObject({ state: 'FAILED', error_number: 'E-IMPORT-913' });
  const onRakuma = { platformCode: 'RAKUMA', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [onRakuma] }]);

  const [failed] = importRequestsOf(sellerOf(server.state)).requests;
  const target = { operation_kind: 'IMPORT_REQUEST', retry_target_id: failed?.importRequestId };
  await post('api/retryable-failures/retry-one/', target);
  await readOn('MERCARI', {});
  const onMercari = { platformCode: 'MERCARI', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [onRakuma, onMercari] }]);
});

test('an import that failed is not told as done once its listing is imported again', async () => {
  const item = itemOf([requestOf('MERCARI', 'm1')]);
  const { bulk_operation_id } = await start('1', item);
  await failToRead('MERCARI');
  await start('2', item);
  await readOn('MERCARI', {});
  const { import_items } = (await get(`api/bulk-operations/${bulk_operation_id}/import-items/`))
    .body;
  expect(import_items).toMatchObject([{ state: 'SUPERSEDED' }]);
});

test('an import waits for no account that the seller has given up', async () => {
  const requests = [requestOf('MERCARI', 'm1'), requestOf('RAKUMA', 'r1')];
  await start('1', itemOf(requests));
  await readOn('MERCARI', {});
  await readOn('RAKUMA', {}, 'UNAUTHENTICATED');
  await post('api/platform-accounts/remove/', {
    platform_account_id: accountOn('RAKUMA'),
    confirmed_unsent_purchase_greeting_count: 0,
  });
  const onMercari = { platformCode: 'MERCARI', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [onMercari] }]);
});

/** Each listing with its twin, and with those that may be the same thing. */
const similarListings = async () =>
  (await get('api/listing-snapshots/')).body.listing_snapshots.map((one: SeenListing) => [
    one.external_item_id,
    one.near_certain_same_item_listing_snapshot_id,
    ...one.similar_listing_snapshots.map(
      (other) => `${other.external_item_id} ${other.title_match}`,
    ),
  ]);

type SeenListing = {
  readonly external_item_id: string;
  readonly near_certain_same_item_listing_snapshot_id: number | null;
  readonly similar_listing_snapshots: readonly {
    readonly external_item_id: string;
    readonly title_match: string;
  }[];
};
