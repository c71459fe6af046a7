import { afterAll, beforeAll, expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { duePageSyncsOfSeller } from '../listings/duePageSyncs.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';

let server: SelvioServer;
let post: ReturnType<typeof requestsTo>['post'];

beforeAll(async () => {
  server = await startSelvioServer();
  ({ post } = requestsTo(server));
});

afterAll(() => server.close());

test('the pages follow the stock, and the seller is asked before one of them ends', async () => {
  const productId = put({ variations: [{ stock: 3 }], listedOn: ['MERCARI', 'MERCARI_SHOPS'] });
  const variationId = variationIdsOf(productId)[0];
  const change = (stock_before: number, stock_after: number, is_page_ending_confirmed = false) =>
    post(`api/variations/${variationId}/change-stock/`, {
      stock_before,
      stock_after,
      device_id: null,
      is_page_ending_confirmed,
    });

  // One piece was sold after the seller had looked.
  expect((await change(4, 3)).httpStatus).toBe(200);
  // Two windows have typed the same total over the same stock.
  expect((await change(1, 2)).body.refusal_reason).toBe('STOCK_RAISED_MEANWHILE');
  expect(syncsOf(productId)).toEqual([
    { on: 'MERCARI_SHOPS', action: 'KEEP', quantities: [2], ending: undefined },
  ]);
  expect((await change(2, 0)).body).toMatchObject({
    refusal_reason: 'PAGE_ENDING_NOT_CONFIRMED',
    ending_pages: [
      { platform_code: 'MERCARI', handling: 'END' },
      { platform_code: 'MERCARI_SHOPS', handling: 'SOLD_OUT' },
    ],
  });
  expect((await change(2, 0, true)).httpStatus).toBe(200);
  expect(syncsOf(productId)).toMatchObject([
    { on: 'MERCARI', action: 'END', ending: 'STOCK_OUT' },
    { on: 'MERCARI_SHOPS', action: 'END', ending: 'STOCK_OUT' },
  ]);
});

test('a change of stock that arrives twice counts once', async () => {
  const productId = put({ variations: [{ stock: 5 }] });
  const [variationId] = variationIdsOf(productId);
  const stockAfterChange = async (stock_before: number, stock_after: number, device_id: string) => {
    const change = { stock_before, stock_after, device_id, is_page_ending_confirmed: false };
    await post(`api/variations/${variationId}/change-stock/`, change);
    return productOf(sellerOf(server.state), productId).variations[0]?.stock;
  };
  expect(await stockAfterChange(5, 4, 'one')).toBe(4);
  expect(await stockAfterChange(5, 4, 'one')).toBe(4);
  expect(await stockAfterChange(5, 4, 'other')).toBe(3);
  expect(await stockAfterChange(3, 2, 'one')).toBe(2);
});

test('a piece that is added right when the last one sells is on sale as if it had come before', async () => {
  const productId = put({ listedOn: ['MERCARI', 'RAKUMA'] });
  server.change((state) => {
    const product = productOf(sellerOf(state), productId);
    recordSale(state, product, { on: 'MERCARI', at: new Date() });
    for (const page of product.listingSettings[1]?.pages ?? []) page.state = 'ENDED';
  });
  await post(`api/variations/${variationIdsOf(productId)[0]}/change-stock/`, {
    stock_before: 1,
    stock_after: 2,
    device_id: null,
    is_page_ending_confirmed: false,
  });
  expect(settingsOf(productId)).toMatchObject([{ tasks: [{}] }, { tasks: [{}] }]);
});

test('stock that is back is listed where the seller says so', async () => {
  const productId = put({ listedOn: ['MERCARI', 'RAKUMA'] });
  const [mercari, rakuma] = settingsOf(productId);
  server.change((state) => {
    const product = productOf(sellerOf(state), productId);
    for (const one of product.variations) one.stock = 0;
    for (const page of product.listingSettings[0]?.pages ?? []) page.state = 'ENDED';
  });
  const switchIds = [mercari, rakuma].map((setting) => setting?.switches[0]?.listingSwitchId);
  const restore = () =>
    post(`api/variations/${variationIdsOf(productId)[0]}/restore-stock-from-zero/`, {
      stock_before: 0,
      stock_after: 2,
      listing_switch_ids_to_list: switchIds,
      device_id: null,
    });
  const restored = await restore();
  // Another window asked about the same piece.
  expect((await restore()).body.refusal_reason).toBe('STOCK_RAISED_MEANWHILE');
  expect(restored.body).toEqual({
    listed_listing_switches: [
      { listing_switch_id: switchIds[0], listing_task_id: expect.any(Number) },
    ],
    excluded_listing_switches: [
      {
        listing_switch_id: switchIds[1],
        exclusion_reason: 'ALREADY_ON_SALE',
        unmet_existence_conditions: [],
      },
    ],
  });
});

test('whoever stands first in the allocation gets the pieces, and who comes in later is listed', async () => {
  const productId = put({
    variations: [{ stock: 2 }],
    listedOn: ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA'],
  });
  const path = `api/variations/${variationIdsOf(productId)[0]}`;
  const [mercari, shops, rakuma] = settingsOf(productId).map(
    ({ switches }) => switches[0]?.listingSwitchId,
  );
  const save = (is_page_ending_confirmed: boolean) =>
    post(`${path}/save-detailed-allocation/`, {
      priority_order: [
        { listing_switch_id: mercari, entered_quantity: 1 },
        { listing_switch_id: shops, entered_quantity: 5 },
      ],
      is_page_ending_confirmed,
    });
  expect((await save(false)).body.ending_pages).toMatchObject([{ platform_code: 'RAKUMA' }]);
  expect((await save(true)).httpStatus).toBe(200);
  expect(syncsOf(productId)).toEqual([
    { on: 'RAKUMA', action: 'END', quantities: [null], ending: 'EXCLUDED_BY_ALLOCATION' },
    { on: 'MERCARI_SHOPS', action: 'KEEP', quantities: [1], ending: undefined },
  ]);

  server.change((state) => {
    const [page] = productOf(sellerOf(state), productId).listingSettings[2]?.pages ?? [];
    if (page) page.state = 'ENDED';
  });
  const unconfirmed = { is_page_ending_confirmed: false };
  await post(`api/listing-switches/${rakuma}/append-to-priority-order/`, unconfirmed);
  expect(settingsOf(productId)[2]?.tasks).toEqual([]); // nothing is left for the third
  await post(`${path}/disable-detailed-allocation/`, unconfirmed);
  expect(settingsOf(productId)[2]?.tasks).toMatchObject([{ listingSwitchIds: [rakuma] }]);
  await save(true);
  expect(settingsOf(productId)[2]?.tasks).toEqual([]); // nothing is left to list
  await post(`${path}/disable-detailed-allocation/`, unconfirmed);

  await post(`${path}/change-apparent-stock/`, { apparent_stock_quantity: 1, ...unconfirmed });
  expect(syncsOf(productId)).toMatchObject([{ on: 'MERCARI_SHOPS', quantities: [1] }]);
});

test('a variation joins the page that is there, is listed elsewhere, and goes again', async () => {
  const productId = put({ variations: [{ name: 'S' }], listedOn: ['MERCARI', 'MERCARI_SHOPS'] });
  const { body: initial } = await requestsTo(server).get(
    `api/products/${productId}/added-variation-switch-initial-values/`,
  );
  expect(initial.listing_settings).toMatchObject([{ is_on: true }, { is_on: true }]);
  const add = (changed: object) =>
    post(`api/products/${productId}/variations/`, {
      name: 'M',
      stock: 2,
      sku_code: null,
      jan_code: null,
      chosen_listing_switches: initial.listing_settings.map(
        ({ platform_code: _, ...chosen }: { readonly platform_code: string }) => chosen,
      ),
      variation_price: null,
      platform_prices: [],
      ...changed,
    });
  expect((await add({ name: ' ｓ' })).body.refusal_reason).toBe('VARIATION_NAME_DUPLICATED');
  const { listing_setting_id } = initial.listing_settings[0];
  expect((await add({ variation_price: 100 })).body.final_prices_outside_platform_range).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ listing_setting_id, final_price: 100, shortage_yen: 200 }),
    ]),
  );
  const { body: added } = await add({});
  expect(variationIdsOf(productId)).toHaveLength(2);
  expect(settingsOf(productId).map(({ tasks }) => tasks.length)).toEqual([1, 0]);
  expect(syncsOf(productId)).toMatchObject([{ on: 'MERCARI_SHOPS', quantities: [1, 2] }]);

  const [firstId] = variationIdsOf(productId);
  const remove = (id: number | undefined, confirmed_product_deleting_page_count: number | null) =>
    post(`api/variations/${id}/delete/`, { confirmed_product_deleting_page_count });
  expect((await remove(added.variation_id, null)).body).toMatchObject({
    refusal_reason: 'DELETION_NOT_CONFIRMED',
    product_deleting_page_count: 0,
  });
  expect((await remove(firstId, 0)).body).toEqual({ deletion_method: 'MARK_DELETED' });
  expect(syncsOf(productId)).toMatchObject([
    { on: 'MERCARI', action: 'END', ending: 'VARIATION_DELETED' },
    { on: 'MERCARI_SHOPS', action: 'KEEP' },
  ]);
  expect((await remove(added.variation_id, 0)).body.refusal_reason).toBe('LAST_VARIATION');
});

test('a dearer size costs its own price in a shop once the others are deleted', async () => {
  const productId = put({
    basePrice: 1000,
    variations: [{ name: 'S' }],
    listedOn: ['MERCARI_SHOPS'],
  });
  const [shop] = settingsOf(productId);
  const { body: added } = await post(`api/products/${productId}/variations/`, {
    name: 'L',
    stock: 1,
    sku_code: null,
    jan_code: null,
    chosen_listing_switches: [{ listing_setting_id: shop?.listingSettingId, is_on: true }],
    variation_price: 1500,
    platform_prices: [{ listing_setting_id: shop?.listingSettingId, price: 1000 }],
  });
  const priceOfAdded = () =>
    settingsOf(productId)[0]?.switches.find((one) => one.variationId === added.variation_id)
      ?.platformPrice;
  expect(priceOfAdded()).toBe(1000);
  const [firstId] = variationIdsOf(productId);
  await post(`api/variations/${firstId}/delete/`, { confirmed_product_deleting_page_count: 0 });
  expect(priceOfAdded()).toBeNull();
});

test('a size joins a page of its product only once all have names, and the page takes prices meanwhile', async () => {
  const productId = put({ basePrice: 1500, listedOn: ['MERCARI_SHOPS'] });
  const [firstId] = variationIdsOf(productId);
  await post(`api/products/${productId}/variations/`, {
    name: 'M',
    stock: 2,
    sku_code: null,
    jan_code: null,
    chosen_listing_switches: settingsOf(productId).map((one) => ({
      listing_setting_id: one.listingSettingId,
      is_on: true,
    })),
    variation_price: null,
    platform_prices: [],
  });
  const edit = (content: object) =>
    post(`api/products/${productId}/edit-content/`, {
      is_code_clearing_confirmed: false,
      ...content,
    });
  const { body } = await requestsTo(server).get(`api/products/${productId}/`);
  expect(body.product_view.needs_settings).toMatchObject([
    { kind: 'LISTING_TASK_MISSING_REQUIRED_FIELDS', reasons: [], subject_kind: 'LISTING_SWITCH' },
  ]);
  expect(syncsOf(productId)).toEqual([]);
  await edit({ base_price: 1200 });
  expect(syncsOf(productId)).toMatchObject([{ on: 'MERCARI_SHOPS', quantities: [1] }]);
  await edit({ variations: [{ variation_id: firstId, name: 'S' }] });
  expect(syncsOf(productId)).toMatchObject([{ on: 'MERCARI_SHOPS', quantities: [1, 2] }]);
});

test('a variation that is added to a draft is listed with the others, and not before', async () => {
  const productId = put({ variations: [{ name: 'S' }] });
  const listing_setting_id = server.change((state) => {
    const seller = sellerOf(state);
    const product = productOf(seller, productId);
    const setting = addListingSetting({ seller, state }, product, sellOn(state, 'MERCARI'));
    setting.listingFields = USUAL_LISTING_FIELDS.MERCARI;
    return setting.listingSettingId;
  });
  const path = `api/products/${productId}/added-variation-switch-initial-values/`;
  expect((await requestsTo(server).get(path)).body.listing_settings).toEqual([]);
  const add = (name: string) =>
    post(`api/products/${productId}/variations/`, {
      name,
      stock: 2,
      sku_code: null,
      jan_code: null,
      variation_price: null,
      platform_prices: [],
      chosen_listing_switches: [{ listing_setting_id, is_on: true }],
    });
  await add('M');
  expect(settingsOf(productId)).toMatchObject([{ tasks: [] }]);
  const scheduled_at = '2099-01-01T00:00:00.000Z';
  const start = { platform_codes: ['MERCARI'], scheduled_at };
  await post(`api/products/${productId}/start-listing/`, start);
  await add('L');
  const planned = { isPlanned: true, scheduledAt: scheduled_at };
  expect(settingsOf(productId)).toMatchObject([{ tasks: [planned, planned, planned] }]);
});

test('a new size is listed where the seller says so, also where the others were withdrawn', async () => {
  const productId = put({ variations: [{ name: 'S' }], listedOn: ['MERCARI', 'RAKUMA'] });
  const withdrawal = { platform_codes: ['RAKUMA'], listing_switch_ids: [] };
  const unconfirmed = { confirmed_product_deleting_page_count: null };
  await post(`api/products/${productId}/withdraw/`, { ...withdrawal, ...unconfirmed });
  await post(`api/products/${productId}/variations/`, {
    name: 'M',
    stock: 1,
    sku_code: null,
    jan_code: null,
    variation_price: null,
    platform_prices: [],
    chosen_listing_switches: settingsOf(productId).map((setting) => ({
      listing_setting_id: setting.listingSettingId,
      is_on: setting.platformCode === 'RAKUMA',
    })),
  });
  expect(settingsOf(productId)).toMatchObject([{ tasks: [] }, { tasks: [{}] }]);
});

function put(product: Parameters<typeof putProduct>[1]): number {
  return server.change((state) => putProduct(state, product).productId);
}

function settingsOf(productId: number) {
  return productOf(sellerOf(server.state), productId).listingSettings;
}

function variationIdsOf(productId: number): number[] {
  const { variations } = productOf(sellerOf(server.state), productId);
  return variations.map(({ variationId }) => variationId);
}

/** What the executor is to do on the marketplaces. */
function syncsOf(productId: number) {
  const seller = sellerOf(server.state);
  const product = productOf(seller, productId);
  const pages = product.listingSettings.flatMap((setting) => setting.pages);
  const { due } = duePageSyncsOfSeller(seller, new Date());
  return due
    .filter(({ page }) => pages.includes(page))
    .map((sync) => ({
      on: product.listingSettings.find((one) => one.platformAccountId === sync.platformAccountId)
        ?.platformCode,
      action: sync.action,
      quantities: sync.variations.map(({ quantity }) => quantity),
      ending: sync.ending?.cause,
    }));
}
