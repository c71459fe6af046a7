import { afterEach, beforeEach, expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { startListing } from '../listings/startListing.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { detectSale, saleIntakesOf } from '../sales/saleIntakes.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { finishImportOfSold } from './finishImport.ts';
import { importRequestsOf } from './importRequests.ts';

let server: SelvioServer;
let get: ReturnType<typeof requestsTo>['get'];
let post: ReturnType<typeof requestsTo>['post'];

beforeEach(async () => {
  server = await startSelvioServer();
  ({ get, post } = requestsTo(server));
  server.change((state) => {
    sellerOf(state).parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: new Date().toISOString() },
    };
    for (const code of ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA', 'YAHOO_FURIMA'] as const) {
      sellOn(state, code);
    }
  });
});

afterEach(() => server.close());

const accountOn = (code: PlatformCode) =>
  accountInUseOf(sellerOf(server.state), code)?.platformAccountId ?? 0;
const products = () => sellerOf(server.state).products;

async function show(code: PlatformCode, listings: Readonly<Record<string, string>>) {
  await post('api/listing-snapshots/replace/', {
    platform_account_id: accountOn(code),
    snapshot_refresh_id: 'refresh',
    listing_snapshots: Object.entries(listings).map(([external_item_id, title]) => ({
      external_item_id,
      title,
      price: 1200,
      first_image_url: null,
      platform_listed_at: null,
      listing_state: 'OPEN',
    })),
  });
}

const requestOf = (code: PlatformCode, external_item_id: string, more: object = {}) => ({
  platform_account_id: accountOn(code),
  external_item_id,
  link_target_product_id: null,
  link_variations: [],
  assigned_external_variant_id: null,
  ...more,
});

const itemOf = (import_requests: object[], more: object = {}) => ({
  import_requests,
  source_listing: null,
  is_new_product_confirmed: false,
  zero_stock_link_answers: [],
  is_previously_linked_listing_confirmed: false,
  ...more,
});

const start = async (creating_request_id: string, ...import_items: object[]) =>
  (
    await post('api/bulk-operations/import/', {
      creating_request_id,
      import_items,
      device_id: null,
    })
  ).body;

/** As the main PC does: reads the listings that are to be imported. */
async function readOn(code: PlatformCode, details: object, outcome = 'DETAILS', state = 'OPEN') {
  const device = { device_id: 'pc', platform_account_id: accountOn(code) };
  const { claimed_import_requests } = (await post('api/import-requests/claim/', device)).body;
  for (const request of claimed_import_requests) {
    const form = new FormData();
    form.set('claim_id', request.claim_id);
    form.set('outcome', outcome);
    form.set('listing_state', state);
    const listing = {
      title: 'Mug',
      description: 'Red.',
      price: 1200,
      condition: 'NEW',
      shipping: { payer: 'SELLER', duration: null, origin_prefecture: null },
      listing_fields: { category_id: '1' },
      variations: null,
      quantity: null,
      url_id: null,
      numeric_item_id: null,
      auction_resubmit: null,
      ...details,
    };
    if (outcome === 'DETAILS') {
      form.set('listing_details', JSON.stringify(listing));
      form.append('images', new Blob([new Uint8Array([0xff, 0xd8])]), 'image-1.jpeg');
    }
    const path = `api/import-requests/${request.import_request_id}/report-details/`;
    expect(await post(path, form)).toMatchObject({ httpStatus: 200 });
  }
}

/** As time does. */
const endWaiting = () =>
  server.change((state) => {
    for (const one of importRequestsOf(sellerOf(state)).requests) one.retriedFrom = null;
  });

async function failToRead(code: PlatformCode) {
  for (let reading = 1; reading <= 5; reading += 1) {
    await readOn(code, {}, 'TRANSIENT_FAILURE');
    endWaiting();
  }
}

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
  // The seller has answered that already.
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

test('a listing may be a product that is called otherwise on marketplaces, or is being listed there', async () => {
  const long = Array.from({ length: 20 }, (_, index) => `word${index}`).join(' ');
  server.change((state) => {
    const surroundings = { seller: sellerOf(state), state, now: new Date() };
    const [setting] = putProduct(state, { name: 'Mug', listedOn: ['RAKUMA'] }).listingSettings;
    if (setting) setting.titleOverride = 'White cup';
    const product = putProduct(state, { name: long });
    const { listingFields } = addListingSetting(surroundings, product, 'MERCARI');
    Object.assign(listingFields, USUAL_LISTING_FIELDS.MERCARI);
    startListing(surroundings, product, 'MERCARI', null);
  });
  const device = { device_id: 'pc', platform_account_id: accountOn('MERCARI') };
  const { claimed_listing_task } = (await post('api/listing-tasks/claim/', device)).body;
  const { title } = claimed_listing_task.content_to_send;
  expect(title).not.toBe(long);
  await show('MERCARI', { m1: 'White cup', m2: title });
  const { declined_items } = await start(
    '1',
    ...['m1', 'm2'].map((id) => itemOf([requestOf('MERCARI', id)])),
  );
  expect(declined_items).toMatchObject(
    Array(2).fill({ declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' }),
  );
});

test.each([
  { given: 'after', title: 'Old mug', states: [] },
  { given: 'before', title: 'Mug', states: [] },
  // Another one may be there without a report.
  { given: 'before', title: 'Old mug', states: ['UNCERTAIN'] },
  // It can't be read.
  { given: 'after', title: null, states: [] },
])(
  'a product whose listing is linked gets no second one: asked for $given it, "$title"',
  async (one) => {
    const { productId, variations } = server.change((state) => {
      const surroundings = { seller: sellerOf(state), state, now: new Date() };
      const product = putProduct(state, { name: 'Mug' });
      const { listingFields } = addListingSetting(surroundings, product, 'MERCARI');
      Object.assign(listingFields, USUAL_LISTING_FIELDS.MERCARI);
      startListing(surroundings, product, 'MERCARI', null);
      return product;
    });
    const device = { device_id: 'pc', platform_account_id: accountOn('MERCARI') };
    const claimed = async () =>
      (await post('api/listing-tasks/claim/', device)).body.claimed_listing_task;
    const task = one.given === 'before' ? await claimed() : null;
    const link_variations = [
      { external_variant_id: 'm1', variation_id: variations[0]?.variationId },
    ];
    const link = { link_target_product_id: productId, link_variations };
    await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
    expect(await claimed()).toBeNull();
    if (task) {
      const path = `api/listing-tasks/${task.listing_task_id}/extend-lease/`;
      const renewed = await post(path, { claim_id: task.claim_id, device_id: 'pc' });
      expect(renewed.body).toEqual({ answer: 'SKIPPED' });
    }
    if (one.title === null) await failToRead('MERCARI');
    else await readOn('MERCARI', { title: one.title });
    const pages = one.title === null ? [] : [{ externalItemId: 'm1' }];
    const tasks = one.states.map((state) => ({ state }));
    expect(products()[0]?.listingSettings).toMatchObject([{ pages, tasks }]);
  },
);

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
  expect(rakuma).toMatchObject({
    titleOverride: 'Mug, red',
    pages: [
      {
        listedVariations: [{ variationId: red?.variationId }],
        observed: { prices: [{ price: 1500 }] },
      },
    ],
  });
});

test.each(['before', 'after'])(
  'a thing that sells on one marketplace while it is imported from two is not on sale on the other: %s it was read',
  async (sold) => {
    await show('RAKUMA', { r1: 'Mug' });
    await show('MERCARI', { m1: 'Mug' });
    const source = { platform_account_id: accountOn('MERCARI'), external_item_id: 'm1' };
    const { bulk_operation_id } = await start(
      'bundle',
      itemOf([requestOf('MERCARI', 'm1'), requestOf('RAKUMA', 'r1')], { source_listing: source }),
    );
    const seeSold = () =>
      server.change((state) =>
        detectSale(
          { seller: sellerOf(state), state, now: new Date() },
          {
            platformAccountId: accountOn('MERCARI'),
            externalItemId: 'm1',
            urlId: null,
            detectedVia: 'RECONCILE',
          },
        ),
      );
    if (sold === 'before') await readOn('MERCARI', {}, 'SOLD_OR_ENDED', 'TRADING');
    else await readOn('MERCARI', {});
    if (sold === 'after') seeSold();
    await readOn('RAKUMA', {});
    expect(products()).toMatchObject([
      { variations: [{ stock: 0 }], trades: [{ tradeState: 'IN_PROGRESS', shortages: [] }] },
    ]);
    const { body } = await get(`api/bulk-operations/${bulk_operation_id}/import-items/`);
    expect(body.import_items).toMatchObject([{ state: 'SUCCEEDED' }]);
    // The list of sales tells of it later.
    seeSold();
    expect(products()[0]?.trades).toHaveLength(1);
  },
);

/** As a look at the page tells it. */
const sellUnlinked = (code: PlatformCode, externalItemId: string, secondsAgo = 0) =>
  server.change((state) => {
    const now = new Date(Date.now() - secondsAgo * 1000);
    const surroundings = { seller: sellerOf(state), state, now };
    const sale = { platformAccountId: accountOn(code), externalItemId, urlId: null };
    detectSale(surroundings, { ...sale, detectedVia: 'RECONCILE' });
    finishImportOfSold(surroundings, sale);
  });

test('a listing that can never be read is left to the seller, and the others of its import wait no longer', async () => {
  const requests = [requestOf('MERCARI', 'm1'), requestOf('RAKUMA', 'r1')];
  const { bulk_operation_id } = await start('1', itemOf(requests));
  const stateNow = async () =>
    (await get(`api/bulk-operations/${bulk_operation_id}/import-items/`)).body.import_items[0]
      .state;
  await readOn('RAKUMA', {});
  expect(await stateNow()).toBe('AWAITING_RESULT');
  await failToRead('MERCARI');
  expect(await stateNow()).toBe('FAILED');
  const onRakuma = { platformCode: 'RAKUMA', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [onRakuma] }]);

  const [failed] = importRequestsOf(sellerOf(server.state)).requests;
  const target = { operation_kind: 'IMPORT_REQUEST', retry_target_id: failed?.importRequestId };
  await post('api/retryable-failures/retry-one/', target);
  await readOn('MERCARI', {});
  const onMercari = { platformCode: 'MERCARI', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [onRakuma, onMercari] }]);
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

test('what sold on an account that was given up keeps no shop’s listing from its import', async () => {
  const requests = [requestOf('MERCARI', 'm1'), requestOf('MERCARI_SHOPS', 's1')];
  await start('1', itemOf(requests));
  await readOn('MERCARI', {});
  sellUnlinked('MERCARI', 'm1');
  await post('api/platform-accounts/remove/', {
    platform_account_id: accountOn('MERCARI'),
    confirmed_unsent_purchase_greeting_count: 0,
  });
  await readOn('MERCARI_SHOPS', { quantity: 1 });
  const inShop = { platformCode: 'MERCARI_SHOPS', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [inShop] }]);
});

test.each([
  { sale: 'on another marketplace', code: 'MERCARI', secondsAgo: 0, stock: 0 },
  { sale: 'that came to nothing before the import', code: 'RAKUMA', secondsAgo: 9, stock: 1 },
] as const)(
  'an import takes the sale $sale for what it is, and asks nothing',
  async ({ code, secondsAgo, stock }) => {
    if (secondsAgo > 0) sellUnlinked(code, 'one', secondsAgo);
    const codes = ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA'] as const;
    await start('bundle', itemOf(codes.map((one) => requestOf(one, 'one'))));
    await readOn('MERCARI', {});
    if (secondsAgo === 0) sellUnlinked(code, 'one');
    await readOn('MERCARI_SHOPS', { quantity: 1 });
    await readOn('RAKUMA', {});
    const { body } = await get('api/import-requests/awaiting-confirmation/');
    expect(body.awaiting_import_confirmations).toEqual([]);
    expect(products()).toMatchObject([{ variations: [{ stock }], listingSettings: [{}, {}, {}] }]);
  },
);

test('a listing that is being linked keeps its product out of the trash, unless it joins another one by a merge', async () => {
  const [absorbed, kept] = server.change((state) =>
    ['Mug', 'MUG'].map((name) => putProduct(state, { name })),
  );
  const link_variations = [
    { external_variant_id: 'm1', variation_id: absorbed?.variations[0]?.variationId },
  ];
  const link = { link_target_product_id: absorbed?.productId, link_variations };
  await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
  const trash = (merge: object) =>
    post(`api/products/${absorbed?.productId}/trash/`, {
      is_page_ending_confirmed: true,
      ...merge,
    });
  expect((await trash({})).body.refusal_reason).toBe('LINK_REQUEST_PENDING');
  await trash({ merged_into_product_id: kept?.productId });
  await readOn('MERCARI', {});
  const onMercari = { platformCode: 'MERCARI', pages: [{ externalItemId: 'm1' }] };
  expect(products()).toMatchObject([{ isTrashed: true }, { listingSettings: [onMercari] }]);
});

test('a product that is being linked to a listing is merged with none that is on sale beside it', async () => {
  const [linked] = server.change((state) => [
    putProduct(state, { name: 'Mug' }),
    putProduct(state, { name: 'MUG', listedOn: ['MERCARI'] }),
  ]);
  const link = { link_target_product_id: linked?.productId };
  await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
  const blocked = { merge_blockers: ['BOTH_ON_SALE_ON_SAME_ACCOUNT'] };
  expect((await get('api/duplicate-product-pairs/')).body).toMatchObject({
    duplicate_product_pairs: [{ merge_directions: [blocked, blocked] }],
  });
});

test.each(['left', 'put aside'])(
  'a listing sells again after the import, though the seller had %s an earlier sale',
  async (answer) => {
    sellUnlinked('RAKUMA', 'one', 9);
    const waiting = async () =>
      (await get('api/sale-intakes/awaiting-answer/')).body.sale_intakes_awaiting_answer;
    const [earlier] = await waiting();
    if (answer === 'put aside') {
      const path = `api/sale-intakes/${earlier.sale_intake_id}/ignore/`;
      expect((await post(path, { ignore_cause: 'MANUAL' })).httpStatus).toBe(200);
    }
    await start('1', itemOf([requestOf('RAKUMA', 'one')]));
    await readOn('RAKUMA', {});
    expect(await waiting()).toEqual([]);
    sellUnlinked('RAKUMA', 'one');
    expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{}] }]);
  },
);

test('what sells while it is being linked is sold on all marketplaces before it was read', async () => {
  const { productId, variations } = server.change((state) =>
    putProduct(state, { name: 'Mug', listedOn: ['MERCARI'] }),
  );
  const link_variations = [{ external_variant_id: 'r1', variation_id: variations[0]?.variationId }];
  const link = { link_target_product_id: productId, link_variations };
  await start('link', itemOf([requestOf('RAKUMA', 'r1', link)]));
  sellUnlinked('RAKUMA', 'r1');
  expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{ shortages: [] }] }]);
});

test('what sells during its import waits for no marketplace that has logged the seller out', async () => {
  const codes = ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA'] as const;
  const source = { platform_account_id: accountOn('MERCARI'), external_item_id: 'MERCARI' };
  await start(
    'bundle',
    itemOf(
      codes.map((code) => requestOf(code, code)),
      { source_listing: source },
    ),
  );
  await readOn('MERCARI', {});
  await readOn('RAKUMA', {}, 'UNAUTHENTICATED');
  await readOn('YAHOO_FURIMA', {});
  expect(products()).toEqual([]);
  sellUnlinked('MERCARI', 'MERCARI');
  const sold = { variations: [{ stock: 0 }], trades: [{ shortages: [] }] };
  const pageOn = (platformCode: PlatformCode) => ({ platformCode, pages: [{}] });
  const inReach = [pageOn('MERCARI'), pageOn('YAHOO_FURIMA')];
  expect(products()).toMatchObject([{ ...sold, listingSettings: inReach }]);

  // Logged in again.
  endWaiting();
  await readOn('RAKUMA', {});
  expect(products()).toMatchObject([{ ...sold, listingSettings: [...inReach, pageOn('RAKUMA')] }]);
});

test.each([
  ['KEEP_SELVIO_STOCK', 3],
  ['COPY_PLATFORM_QUANTITY', 5],
])('a linked listing with another quantity waits for the seller: %s', async (choice, stock) => {
  const { productId, variationId } = server.change((state) => {
    const product = putProduct(state, { name: 'Mug', variations: [{ stock: 3 }] });
    return { productId: product.productId, variationId: product.variations[0]?.variationId ?? 0 };
  });
  await show('MERCARI_SHOPS', { s1: 'Mug' });
  const candidates = (await get(`api/products/${productId}/link-candidates/`)).body;
  expect(candidates.link_candidates).toMatchObject([{ external_item_id: 's1', similarity: 1 }]);
  const link = {
    link_target_product_id: productId,
    link_variations: [{ external_variant_id: 'only', variation_id: variationId }],
  };
  await start('link', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
  await readOn('MERCARI_SHOPS', { quantity: 5 });
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  expect(question.link_quantity_mismatches).toMatchObject([
    { selvio_stock: 3, platform_quantity: 5 },
  ]);
  await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
    link_quantity_answer: choice,
    device_id: null,
  });
  const [product] = products();
  expect(product?.variations[0]?.stock).toBe(stock);
  expect(product?.listingSettings[0]?.pages).toMatchObject([
    { externalItemId: 's1', state: 'OPEN', lastSent: { variations: [{ quantity: 5 }] } },
  ]);
});

test('what sells elsewhere while a shop’s listing is being linked leaves the shop without a question', async () => {
  const product = server.change((state) =>
    putProduct(state, { name: 'Mug', listedOn: ['MERCARI'] }),
  );
  const link_variations = [
    { external_variant_id: 'only', variation_id: product.variations[0]?.variationId },
  ];
  const link = { link_target_product_id: product.productId, link_variations };
  await start('link', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
  server.change((state) => {
    const [mug] = sellerOf(state).products;
    if (mug) recordSale(state, mug, { on: 'MERCARI', at: new Date() });
  });
  await readOn('MERCARI_SHOPS', { quantity: 1 });
  const inShop = { platformCode: 'MERCARI_SHOPS', pages: [{}] };
  expect(products()).toMatchObject([{ variations: [{ stock: 0 }], listingSettings: [{}, inShop] }]);
});

test.each([
  ['a new product has the pieces that were left', null, 'before', 2, 2],
  ['so has one that takes them over', 'COPY_PLATFORM_QUANTITY', 'before', 2, 2],
  ['unless it was sold after they were read', 'COPY_PLATFORM_QUANTITY', 'after', 2, 1],
  ['or perhaps after they were read', null, 'meanwhile', 2, 1],
  ['but none is sold that was not there', 'COPY_PLATFORM_QUANTITY', 'meanwhile', 0, 0],
  ["the seller's own stock has one piece less", 'KEEP_SELVIO_STOCK', 'before', 2, 4],
  ['also where the shop offers more than that', 'KEEP_SELVIO_STOCK', 'before', 9, 4],
])('an import settles the sale of its listing: %s', async (_, choice, sold, quantity, stock) => {
  await show('MERCARI_SHOPS', { s1: 'Mug' });
  const sell = (hours: number) =>
    server.change((state) =>
      detectSale(
        { seller: sellerOf(state), state, now: new Date() },
        {
          platformAccountId: accountOn('MERCARI_SHOPS'),
          externalItemId: 's1',
          urlId: null,
          detectedVia: 'SALES_LIST',
          externalSaleId: 'o-1',
          soldAt: new Date(Date.now() + hours * 3_600_000).toISOString(),
        },
      ),
    );
  if (sold !== 'meanwhile') sell(sold === 'before' ? -1 : 1);
  server.switches.beforeAnswer = (request) => {
    if (sold === 'meanwhile' && request.endsWith('import-requests/claim/')) sell(0);
  };
  const link = server.change((state) => {
    if (!choice) return {};
    const { productId, variations } = putProduct(state, { variations: [{ stock: 5 }] });
    return {
      link_target_product_id: productId,
      link_variations: [
        { external_variant_id: 's1', variation_id: variations[0]?.variationId ?? 0 },
      ],
    };
  });
  await start('import', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
  await readOn('MERCARI_SHOPS', { quantity });
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  if (question) {
    await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
      link_quantity_answer: choice,
      device_id: null,
    });
  }
  expect(products()).toMatchObject([
    { variations: [{ stock }], trades: [{ externalSaleId: 'o-1', quantity: 1, shortages: [] }] },
  ]);
  expect(saleIntakesOf(sellerOf(server.state)).intakes).toEqual([]);
});

test.each(['linked', 'read'])(
  'a piece that the seller enters for two listings is sold once, also if the first one sells when it is just %s',
  async (moment) => {
    const { productId, variationId } = server.change((state) => {
      const product = putProduct(state, { name: 'Mug', variations: [{ stock: 0 }] });
      return { productId: product.productId, variationId: product.variations[0]?.variationId ?? 0 };
    });
    const linkOf = (code: PlatformCode, id: string) =>
      itemOf(
        [
          requestOf(code, id, {
            link_target_product_id: productId,
            link_variations: [{ external_variant_id: id, variation_id: variationId }],
          }),
        ],
        {
          zero_stock_link_answers: [
            {
              variation_id: variationId,
              choice: 'RESTOCK_AND_KEEP_LISTING',
              restock_quantity: 1,
            },
          ],
        },
      );
    await show('MERCARI', { m1: 'Mug' });
    await show('RAKUMA', { r1: 'Mug' });
    await start('link', linkOf('MERCARI', 'm1'), linkOf('RAKUMA', 'r1'));
    if (moment === 'read') await readOn('MERCARI', {}, 'SOLD_OR_ENDED', 'TRADING');
    else {
      await readOn('MERCARI', {});
      server.change((state) => {
        const [product] = sellerOf(state).products;
        if (product) recordSale(state, product, { on: 'MERCARI', at: new Date() });
      });
    }
    await readOn('RAKUMA', {});
    expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{ shortages: [] }] }]);
  },
);

/** As the list of sales tells them. */
const tellOrders = async (...sold_listings: object[]) => {
  const list = { platform_account_id: accountOn('MERCARI_SHOPS'), list_kind: 'ACTIVE' };
  const page = { read_started_at: null, next_page_position: null, empty_message_shown: false };
  const path = 'api/sales-list-read-progresses';
  const { read_started_at } = (
    await post(`${path}/accept-page/`, { ...list, ...page, sold_listings })
  ).body;
  await post(`${path}/finish-read/`, { ...list, read_started_at, stop_reason: null });
};

const orderOf = (
  external_item_id: string,
  external_variant_id: string,
  { soldAt = new Date(), order_status = null as string | null } = {},
) => ({
  id_in_sales_list: 'o-1',
  update_marker: { timestamp: soldAt.toISOString(), order_status },
  external_sale_ids: ['o-1'],
  external_item_id,
  external_variant_id,
  quantity: 1,
  sold_price: 1200,
  trade_state: 'IN_PROGRESS',
  url_id: null,
  listed_at: null,
});

const tellSale = async (external_item_id: string, external_variant_id: string) => {
  await tellOrders();
  await tellOrders(orderOf(external_item_id, external_variant_id));
};

async function answerZeroQuantity(...zero_quantity_answers: object[]) {
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
    zero_quantity_answers,
    device_id: null,
  });
}

async function answerLinkQuantity(link_quantity_answer: string) {
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
    link_quantity_answer,
    device_id: null,
  });
}

test.each([
  ['takes the piece that the seller has entered', { quantity: 0, entered: 1, left: 0 }],
  ['is no double sale where there was none to enter', { quantity: 0, entered: 0, left: 0 }],
  ['takes none of those that it had left', { quantity: 2, entered: 2, left: 2 }],
])(
  'an order from just before an import that is told only later %s',
  async (_, { entered, left, quantity }) => {
    const soldAt = new Date(Date.now() - 60_000);
    await tellOrders();
    await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
    const only = { external_variation_id: 'only', variation_name: null, quantity };
    await readOn('MERCARI_SHOPS', { variations: [{ ...only, sku_code: null, jan_code: null }] });
    if (quantity === 0) {
      await answerZeroQuantity({ external_variation_id: 'only', restock_quantity: entered });
    }
    const offered = { pages: [{ lastSent: { variations: [{ quantity }] } }] };
    expect(products()).toMatchObject([
      { variations: [{ stock: entered }], listingSettings: [offered] },
    ]);
    await tellOrders(orderOf('s1', 'only', { soldAt }));
    expect(products()).toMatchObject([
      { variations: [{ stock: left }], trades: [{ shortages: [] }] },
    ]);
  },
);

test('an order that the seller has put aside keeps no piece back that is entered for its listing', async () => {
  await tellSale('s1', 'only');
  const [intake] = saleIntakesOf(sellerOf(server.state)).intakes;
  await post(`api/sale-intakes/${intake?.saleIntakeId}/ignore/`, { ignore_cause: 'MANUAL' });
  await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
  const only = { external_variation_id: 'only', variation_name: null, quantity: 0 };
  await readOn('MERCARI_SHOPS', { variations: [{ ...only, sku_code: null, jan_code: null }] });
  await answerZeroQuantity({ external_variation_id: 'only', restock_quantity: 3 });
  const { claimed_page_sync_tasks } = (
    await post('api/page-sync-tasks/claim/', {
      platform_account_id: accountOn('MERCARI_SHOPS'),
      job_kind: 'PAGE_SYNC_TASKS_SELL',
      logged_in_platform_account_ids: [],
      device_id: 'pc',
    })
  ).body;
  expect(claimed_page_sync_tasks).toMatchObject([
    {
      page_sync_to_send: {
        variations: [{ desired_quantity: 3 }],
        trades_applied_to_stock: [{ external_sale_id: 'o-1', external_variant_id: 'only' }],
      },
    },
  ]);
});

test('what sells while a shop’s listing is being imported counts, though the orders are first read just then', async () => {
  await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
  const variation = { sku_code: null, jan_code: null };
  await readOn('MERCARI_SHOPS', {
    variations: [
      { ...variation, external_variation_id: 'red', variation_name: 'red', quantity: 2 },
      { ...variation, external_variation_id: 'blue', variation_name: 'blue', quantity: 0 },
    ],
  });
  const order = orderOf('s1', 'red');
  await tellOrders(order);
  await answerZeroQuantity({ external_variation_id: 'blue', restock_quantity: 0 });
  await tellOrders(order);
  expect(products()).toMatchObject([{ variations: [{ stock: 1 }, { stock: 0 }], trades: [{}] }]);
});

test.each(['before', 'after'])(
  'an order from before Selvio knew the shop takes no piece as it is shipped: the list was first read %s the import',
  async (firstRead) => {
    const soldAt = new Date(Date.now() - 3_600_000);
    const tell = (order_status: string) =>
      tellOrders(orderOf('s1', 'only', { soldAt, order_status }));
    if (firstRead === 'before') await tell('STATUS_WAITING_SHIPPING');
    await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
    const only = { external_variation_id: 'only', variation_name: null, quantity: 4 };
    await readOn('MERCARI_SHOPS', { variations: [{ ...only, sku_code: null, jan_code: null }] });
    await tell('STATUS_COMPLETING');
    expect(products()).toMatchObject([{ variations: [{ stock: 4 }], trades: [] }]);

    // Nor does the executor keep back a piece for it.
    server.change((state) => {
      const [variation] = sellerOf(state).products.flatMap(({ variations }) => variations);
      if (variation) variation.stock = 3;
    });
    const { claimed_page_sync_tasks } = (
      await post('api/page-sync-tasks/claim/', {
        platform_account_id: accountOn('MERCARI_SHOPS'),
        job_kind: 'PAGE_SYNC_TASKS_PROTECT',
        logged_in_platform_account_ids: [],
        device_id: 'pc',
      })
    ).body;
    expect(claimed_page_sync_tasks[0]?.page_sync_to_send.trades_applied_to_stock).toContainEqual({
      external_sale_id: 'o-1',
      external_variant_id: 'only',
    });
  },
);

test.each(['before', 'after'])(
  'of a stock that the seller keeps, open orders take what the shop lacked, first read %s the import',
  async (firstRead) => {
    const product = server.change((state) =>
      putProduct(state, { variations: [{ name: 'red', stock: 4 }, { name: 'blue' }] }),
    );
    const tell = (id: string, variant: string, trade_state: string) => ({
      ...orderOf('s1', variant, { soldAt: new Date(Date.now() - 3_600_000) }),
      ...{ id_in_sales_list: id, external_sale_ids: [id], trade_state },
    });
    const orders = [
      tell('o-1', 'red', 'IN_PROGRESS'),
      tell('o-2', 'red', 'COMPLETED'),
      tell('o-3', 'red', 'IN_PROGRESS'),
      tell('o-4', 'blue', 'IN_PROGRESS'),
    ];
    if (firstRead === 'before') {
      await tellOrders(...orders);
      orders[0] = tell('o-1', 'red', 'COMPLETED');
    }
    const link = {
      link_target_product_id: product.productId,
      link_variations: product.variations.map(({ name, variationId }) => ({
        external_variant_id: name,
        variation_id: variationId,
      })),
    };
    await start('link', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
    const variations = Object.entries({ red: 3, blue: 1 }).map(([name, quantity]) => ({
      ...{ external_variation_id: name, variation_name: name, quantity },
      ...{ sku_code: null, jan_code: null },
    }));
    await readOn('MERCARI_SHOPS', { variations });
    await answerLinkQuantity('KEEP_SELVIO_STOCK');
    await tellOrders(...orders);
    expect(products()).toMatchObject([
      { variations: [{ stock: 3 }, { stock: 1 }], trades: [{ externalSaleId: 'o-1' }] },
    ]);
  },
);

test.each(['before', 'after'])(
  'a shop’s listing that the seller links because its report got lost sells its own variations, bought %s that',
  async (moment) => {
    const productId = server.change((state) => {
      const coat = putProduct(state, { variations: [{ name: 'S', stock: 2 }, { name: 'M' }] });
      const shop = sellOn(state, 'MERCARI_SHOPS');
      const setting = addListingSetting({ seller: sellerOf(state), state }, coat, shop);
      setting.listingFields = { ...USUAL_LISTING_FIELDS.MERCARI_SHOPS };
      return coat.productId;
    });
    await post(`api/products/${productId}/start-listing/`, {
      platform_codes: ['MERCARI_SHOPS'],
      scheduled_at: null,
    });
    const [task, listingSwitch] = server.change((state) => {
      const [setting] = productOf(sellerOf(state), productId).listingSettings;
      for (const one of setting?.tasks ?? []) one.state = 'UNCERTAIN';
      return [setting?.tasks[0], setting?.switches[0]];
    });
    await tellOrders();
    const buy = () => tellOrders(orderOf('s1', 'v-M'));
    if (moment === 'before') await buy();
    const listed = { listing_switch_id: listingSwitch?.listingSwitchId, external_variant_id: null };
    const link = () =>
      post(`api/listing-tasks/${task?.listingTaskId}/resolve-uncertain/`, {
        resolution_choice: 'LINK_LISTING',
        is_relist_confirmed: false,
        listing_to_link: { external_item_id: 's1', url_id: null, listed_variations: [listed] },
      });
    // What could not be read is linked once more.
    await link();
    await failToRead('MERCARI_SHOPS');
    expect((await link()).httpStatus).toBe(200);
    const { body } = await get(`api/products/${productId}/`);
    expect(body.product_view.attentions).toEqual([]);
    const variations = Object.entries({ S: 2, M: moment === 'before' ? 0 : 1 }).map(
      ([name, quantity]) => ({
        ...{ external_variation_id: `v-${name}`, variation_name: name, quantity },
        ...{ sku_code: null, jan_code: null },
      }),
    );
    await readOn('MERCARI_SHOPS', { variations });
    expect(importRequestsOf(sellerOf(server.state)).requests).toEqual([]);
    if (moment === 'after') await buy();
    expect(products()).toMatchObject([
      {
        variations: [{ stock: 2 }, { stock: 0 }],
        trades: [{ shortages: [] }],
        listingSettings: [{ tasks: [], pages: [{ listedVariations: [{}, {}] }] }],
      },
    ]);
  },
);

test('whoever takes over the quantity of a shop’s listing gets it, whatever was entered before', async () => {
  const { productId, variations } = server.change((state) =>
    putProduct(state, { variations: [{ stock: 0 }] }),
  );
  const variation_id = variations[0]?.variationId ?? 0;
  const link = {
    link_target_product_id: productId,
    link_variations: [{ external_variant_id: 's1', variation_id }],
  };
  const zero_stock_link_answers = [
    { variation_id, choice: 'RESTOCK_AND_KEEP_LISTING', restock_quantity: 2 },
  ];
  await start(
    'link',
    itemOf([requestOf('MERCARI_SHOPS', 's1', link)], { zero_stock_link_answers }),
  );
  await readOn('MERCARI_SHOPS', { quantity: 0 });
  await answerLinkQuantity('COPY_PLATFORM_QUANTITY');
  expect(products()).toMatchObject([
    { variations: [{ stock: 0 }], listingSettings: [{ pages: [{ externalItemId: 's1' }] }] },
  ]);
});

test.each(['before', 'after'])(
  'the last piece sells while it is imported: the sale told %s the reading leaves nothing to ask',
  async (told) => {
    await show('RAKUMA', { r1: 'Mug, red' });
    await show('MERCARI_SHOPS', { s1: 'Mug', s2: 'Cup' });
    const cup = server.change((state) => putProduct(state, { name: 'Cup', listedOn: ['RAKUMA'] }));
    const link = {
      link_target_product_id: cup.productId,
      link_variations: [
        { external_variant_id: 's2', variation_id: cup.variations[0]?.variationId ?? 0 },
      ],
    };
    await start(
      'import',
      itemOf(
        [
          requestOf('MERCARI_SHOPS', 's1'),
          requestOf('RAKUMA', 'r1', { assigned_external_variant_id: 'red' }),
        ],
        {
          source_listing: {
            platform_account_id: accountOn('MERCARI_SHOPS'),
            external_item_id: 's1',
          },
        },
      ),
    );
    if (told === 'before') await tellSale('s1', 'red');
    await readOn('RAKUMA', { title: 'Mug, red' });
    const variation = { sku_code: null, jan_code: null };
    await readOn('MERCARI_SHOPS', {
      variations: [
        { ...variation, external_variation_id: 'red', variation_name: 'red', quantity: 0 },
        { ...variation, external_variation_id: 'blue', variation_name: 'blue', quantity: 2 },
      ],
    });
    if (told === 'after') await tellSale('s1', 'red');
    expect(
      (await get('api/import-requests/awaiting-confirmation/')).body.awaiting_import_confirmations,
    ).toEqual([]);
    expect(products()).toMatchObject([
      { name: 'Cup' },
      { variations: [{ stock: 0 }, { stock: 2 }], trades: [{ shortages: [] }] },
    ]);

    await start('link', itemOf([requestOf('MERCARI_SHOPS', 's2', link)]));
    if (told === 'before') await tellSale('s2', 's2');
    await readOn('MERCARI_SHOPS', { quantity: 0 });
    if (told === 'after') await tellSale('s2', 's2');
    expect(products()[0]).toMatchObject({
      variations: [{ stock: 0 }],
      trades: [{ shortages: [] }],
    });
  },
);
