import { afterAll, beforeAll, expect, test } from 'vitest';
import { pageSyncsOf } from '../listings/pageSync.ts';
import { sendComment } from '../messages/commentTasks.ts';
import { recordSale } from '../sales/recordSale.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { releaseAccount } from '../seller/releaseAccount.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { productOf } from './productLookup.ts';

const PHOTO = new Uint8Array([0xff, 0xd8, 1]);

let server: SelvioServer;
let get: ReturnType<typeof requestsTo>['get'];
let post: ReturnType<typeof requestsTo>['post'];

beforeAll(async () => {
  server = await startSelvioServer();
  ({ get, post } = requestsTo(server));
});

afterAll(() => server.close());

test('a product names the marketplaces of the seller where it has never been, and none that she has left', async () => {
  const productId = put({ name: 'Mug', listedOn: ['MERCARI', 'RAKUMA'] });
  const { selectedPlatforms } = sellerSettingsOf(sellerOf(server.state));
  server.change((state) => {
    sellerSettingsOf(sellerOf(state)).selectedPlatforms = ['MERCARI', 'YAHOO_FURIMA'];
  });
  const { body } = await get(`api/products/${productId}/`);
  expect(body.product_view.platform_listing_states).toMatchObject([
    { platform_code: 'MERCARI', is_on: true, listing_state: 'ON_SALE' },
    { platform_code: 'YAHOO_FURIMA', is_on: false, listing_state: null },
  ]);
  server.change((state) => {
    sellerSettingsOf(sellerOf(state)).selectedPlatforms = selectedPlatforms;
  });
});

test('a price may be one that only a given-up account would not take', async () => {
  const productId = put({ name: 'Mug', listedOn: ['MERCARI', 'YAHOO_AUCTION'] });
  server.change((state) => {
    const seller = sellerOf(state);
    const account = accountInUseOf(seller, 'MERCARI');
    if (account) releaseAccount({ now: new Date(), seller, state }, account, 'RELINQUISHED');
  });
  const edit = { base_price: 200, is_code_clearing_confirmed: false };
  expect((await post(`api/products/${productId}/edit-content/`, edit)).httpStatus).toBe(200);
});

test('the seller edits texts and prices, and hears of codes and prices that have to go', async () => {
  put({ name: 'Other', variations: [{ skuCode: 'TAKEN' }] });
  const productId = put({
    name: 'Mug',
    variations: [{ name: 'red', skuCode: 'MUG-R' }, { name: 'blue' }],
    listedOn: ['MERCARI_SHOPS', 'RAKUMA'],
  });
  const rakumaSwitchId = productIn(productId).listingSettings[1]?.switches[0]?.listingSwitchId;
  server.change((state) => {
    const settings = sellerSettingsOf(sellerOf(state));
    settings.selectedPlatforms = settings.selectedPlatforms.filter((code) => code !== 'RAKUMA');
    const ownSwitch = productOf(sellerOf(state), productId).listingSettings[1]?.switches[0];
    if (ownSwitch) ownSwitch.platformPrice = 400;
  });
  const [red, blue] = productIn(productId).variations;
  const edit = (content: object, is_code_clearing_confirmed = false) =>
    post(`api/products/${productId}/edit-content/`, { ...content, is_code_clearing_confirmed });
  const editRed = (changed: object) => ({
    variations: [{ variation_id: red?.variationId, ...changed }],
  });

  expect((await edit(editRed({ name: 'Ｂlue' }))).body.refusal_reason).toBe(
    'VARIATION_NAME_DUPLICATED',
  );
  expect((await edit(editRed({ name: null }))).body.refusal_reason).toBe(
    'REQUIRED_VARIATION_NAME_REMOVED',
  );
  expect((await edit(editRed({ sku_code: 'TAKEN' }))).body.refusal_reason).toBe('SKU_CODE_IN_USE');
  expect((await edit(editRed({ sku_code: null }))).body).toMatchObject({
    refusal_reason: 'CODE_CLEARING_NOT_CONFIRMED',
    code_clearing_pages: [{ platform_code: 'MERCARI_SHOPS', cleared_code: 'MUG-R' }],
  });
  expect((await edit({ base_price: 100 })).body.refusal_reason).toBe(
    'FINAL_PRICE_OUTSIDE_PLATFORM_RANGE',
  );
  const { body: edited } = await edit(
    {
      ...editRed({ sku_code: null }),
      product: { name: 'Cup' },
      base_price: 500,
      variation_prices: [{ variation_id: blue?.variationId, price: 500 }],
    },
    true,
  );
  expect(edited.removed_platform_prices).toEqual([
    {
      listing_switch_id: rakumaSwitchId,
      platform_code: 'RAKUMA',
      difference_from_origin_price_yen: -600,
    },
  ]);
  expect(productIn(productId)).toMatchObject({
    name: 'Cup',
    basePrice: 500,
    variations: [{ skuCode: null }, { price: null }],
  });
});

test('a marketplace that was given the base price goes on following it', async () => {
  const productId = put({ basePrice: 6800, listedOn: ['MERCARI', 'RAKUMA'] });
  const [mercari, rakuma] = productIn(productId).listingSettings.map(
    ({ switches }) => switches[0]?.listingSwitchId,
  );
  const edit = () =>
    post(`api/products/${productId}/edit-content/`, {
      base_price: 7000,
      platform_prices: [
        { listing_switch_id: mercari, price: 6300 },
        { listing_switch_id: rakuma, price: 7000 },
      ],
      is_code_clearing_confirmed: false,
    });
  await edit();
  const prices = () =>
    productIn(productId).listingSettings.map(({ switches }) => switches[0]?.platformPrice);
  expect(prices()).toEqual([6300, null]);

  // On another device, while the price was being typed.
  const switchPlatformPrices = (is_platform_price_enabled: boolean) =>
    post('api/seller-settings/switch-platform-price/', { is_platform_price_enabled });
  await switchPlatformPrices(false);
  const { body } = await edit();
  await switchPlatformPrices(true);
  expect(body.refusal_reason).toBe('PLATFORM_PRICE_NOT_ENABLED');
  expect(prices()).toEqual([null, null]);
});

test.each([
  [{ base_price: 7000 }, []],
  [{ product: { name: 'Cup' } }, ['TITLE']],
])(
  'of %j, only what a marketplace refuses on an open page counts as not reflected',
  async (content, refusedOnYahooAuction) => {
    const productId = put({ basePrice: 6800, listedOn: ['RAKUMA', 'YAHOO_AUCTION'] });
    await post(`api/products/${productId}/edit-content/`, {
      ...content,
      is_code_clearing_confirmed: false,
    });
    const { body } = await get(`api/products/${productId}/`);
    expect(body.product_view.listing_settings).toMatchObject([
      { listing_pages: [{ items_not_reflected_on_open_page: [] }] },
      { listing_pages: [{ items_not_reflected_on_open_page: refusedOnYahooAuction }] },
    ]);
  },
);

test('a listing field that is emptied and chosen again is nothing that an auction lacks', async () => {
  const productId = put({ listedOn: ['YAHOO_AUCTION'] });
  const [setting] = productIn(productId).listingSettings;
  const refusedAfter = async (category_id: unknown) => {
    await post(`api/listing-settings/${setting?.listingSettingId}/edit-listing-fields/`, {
      field_values: { category_id },
    });
    const { body } = await get(`api/products/${productId}/`);
    return body.product_view.listing_settings[0].listing_pages[0].items_not_reflected_on_open_page;
  };
  expect(await refusedAfter(null)).toEqual(['LISTING_FIELDS']);
  expect(await refusedAfter(setting?.listingFields.category_id)).toEqual([]);
});

test('photos come, change places and go, and a page never loses its last chosen one', async () => {
  const productId = put({ listedOn: ['MERCARI'] });
  const form = new FormData();
  form.append('image', new File([PHOTO], 'photo.jpg'));
  const { body: added } = await post(`api/products/${productId}/images/`, form);
  const [firstId] = productIn(productId).photos.map(({ productImageId }) => productImageId);
  const { content_base64 } = (await get(`api/product-images/${added.product_image_id}/file/`)).body;
  expect(Buffer.from(content_base64, 'base64')).toEqual(Buffer.from(PHOTO));

  const reorder = (product_image_ids: readonly unknown[]) =>
    post(`api/products/${productId}/images/reorder/`, { product_image_ids });
  expect((await reorder([firstId])).body.refusal_reason).toBe('IMAGES_CHANGED');
  expect((await reorder([added.product_image_id, firstId])).httpStatus).toBe(200);
  expect(productIn(productId).photos[0]).toMatchObject({ path: added.path });

  const variationId = productIn(productId).variations[0]?.variationId;
  await post(`api/variations/${variationId}/select-images/`, { product_image_ids: [firstId] });
  expect((await post(`api/product-images/${firstId}/delete/`)).httpStatus).toBe(200);
  expect(productIn(productId).variations[0]?.selectedProductImageIds).toEqual([]);
  const deletion = await post(`api/product-images/${added.product_image_id}/delete/`);
  expect(deletion.body.refusal_reason).toBe('LAST_IMAGE');
});

test('a copy sells another item the same way, and is made once', async () => {
  const sourceId = put({
    name: 'Poster '.repeat(10).trim(),
    variations: [{ stock: 4, skuCode: 'POSTER' }],
    listedOn: ['MERCARI'],
  });
  server.change((state) => {
    const [setting] = productOf(sellerOf(state), sourceId).listingSettings;
    if (setting) setting.titleOverride = 'Poster of a cat';
  });
  const request = { source_product_id: sourceId, creating_request_id: 'copy' };
  const { body: copied } = await post('api/products/copy-listing/', request);
  expect((await post('api/products/copy-listing/', request)).body).toEqual(copied);
  const [source, copy] = [productIn(sourceId), productIn(copied.product_id)];
  expect(copy).toMatchObject({
    name: source.name,
    variations: [{ stock: 1, skuCode: null }],
    listingSettings: [
      {
        titleOverride: null,
        listingFields: source.listingSettings[0]?.listingFields,
        switches: [{ isOn: false }],
      },
    ],
  });
  expect(copy.listingSettings[0]?.pages).toEqual([]);

  // Mercari takes 40 characters.
  const shorten = { source_title: copy.name, title_override_at_press: null };
  await post(`api/variations/${copy.variations[0]?.variationId}/shorten-title-with-ai/`, shorten);
  expect(productIn(copied.product_id).variations[0]?.titleOverride).toBe(
    'Poster Poster Poster Poster Poster',
  );
});

test('a product leaves for the trash with its pages, and for good when nothing is left of it', async () => {
  const productId = put({ listedOn: ['MERCARI', 'RAKUMA'] });
  const path = `api/products/${productId}`;
  const trash = (is_page_ending_confirmed: boolean) =>
    post(`${path}/trash/`, { is_page_ending_confirmed });
  const remove = (confirmed_waiting_comment_task_count: number | null) =>
    post(`${path}/delete/`, { confirmed_waiting_comment_task_count });
  server.change((state) => {
    const seller = sellerOf(state);
    const [setting] = productOf(seller, productId).listingSettings;
    const [page] = setting?.pages ?? [];
    if (page && setting) sendComment({ seller, state }, { page, setting }, 'まだあります。');
  });

  expect((await trash(false)).body.ending_pages).toHaveLength(2);
  expect((await trash(true)).httpStatus).toBe(200);
  expect((await trash(true)).body.refusal_reason).toBe('PRODUCT_ALREADY_TRASHED');
  expect((await post(`${path}/restore/`)).httpStatus).toBe(200);
  expect(productIn(productId).listingSettings[0]?.switches[0]?.isOn).toBe(false);
  await trash(true);
  expect((await remove(null)).body.refusal_reason).toBe('PAGE_NOT_ENDED');

  server.change((state) => {
    const { listingSettings } = productOf(sellerOf(state), productId);
    for (const page of listingSettings.flatMap(({ pages }) => pages)) page.state = 'ENDED';
  });
  expect((await remove(null)).body).toMatchObject({
    refusal_reason: 'DELETION_NOT_CONFIRMED',
    waiting_comment_task_count: 1,
  });
  expect((await remove(1)).body).toEqual({ deletion_method: 'PURGE' });
  expect((await get(`${path}/`)).httpStatus).toBe(404);
});

test('a deleted product leaves its sales', async () => {
  const productId = put({ name: 'Sold', listedOn: ['MERCARI'] });
  server.change((state) => {
    const product = productOf(sellerOf(state), productId);
    recordSale(state, product, { on: 'MERCARI', at: new Date() });
  });
  await post(`api/products/${productId}/trash/`, { is_page_ending_confirmed: true });
  const deletion = await post(`api/products/${productId}/delete/`, {
    confirmed_waiting_comment_task_count: 0,
  });
  expect(deletion.body).toEqual({ deletion_method: 'MARK_DELETED' });
  expect((await get(`api/products/${productId}/`)).httpStatus).toBe(404);
  const { products } = sellerOf(server.state);
  expect(products.find((one) => one.productId === productId)?.trades).toHaveLength(1);
});

test('two products that are one item become one, and the page gets the price that it was to have', async () => {
  const keptId = put({ name: 'Ｃｏａｔ M', basePrice: 2000 });
  const absorbedId = put({ name: 'coatM', basePrice: 2400, listedOn: ['MERCARI'] });
  const bundleId = put({ name: 'Coat M' });
  server.change((state) => {
    productOf(sellerOf(state), bundleId).bundleComponents = [];
  });
  const edit = { base_price: 2500, is_code_clearing_confirmed: false };
  await post(`api/products/${absorbedId}/edit-content/`, edit);
  const added = await post('api/listing-settings/', {
    product_id: absorbedId,
    platform_code: 'RAKUMA',
  });
  expect(added.httpStatus).toBe(200);
  server.change((state) => {
    const settings = productOf(sellerOf(state), absorbedId).listingSettings;
    for (const one of settings.flatMap(({ switches }) => switches)) one.isOn = true;
  });
  const { body } = await get(`api/duplicate-product-pairs/?after_product_id=${keptId - 1}`);
  expect(body.next_after_product_id).toBeNull();
  const [pair, ...others] = body.duplicate_product_pairs;
  expect(others).toEqual([]);
  const [direction] = pair.merge_directions;
  expect(direction).toMatchObject({
    kept_product_id: keptId,
    absorbed_product_id: absorbedId,
    merge_blockers: [],
  });
  const [page] = direction.listing_pages_to_move;
  const relinked = await post(`api/listing-pages/${page.listing_page_id}/relink/`, {
    link_target_product_id: keptId,
    link_targets: page.listed_variations.map(
      (one: { readonly listed_variation_id: number; readonly variation_id: number }) => ({
        listed_variation_id: one.listed_variation_id,
        seen_variation_id: one.variation_id,
        variation_id: null,
      }),
    ),
    zero_stock_choices: [],
    is_page_ending_confirmed: false,
    should_turn_off_source_listing_switches: true,
    is_duplicate_product_merge: true,
    device_id: null,
  });
  expect(relinked.httpStatus).toBe(200);
  // The switches are off already, in case the merge stops here.
  const offSwitch = { switches: [{ isOn: false }] };
  expect(productIn(absorbedId).listingSettings).toMatchObject([offSwitch, offSwitch]);
  const trashed = await post(`api/products/${absorbedId}/trash/`, {
    is_page_ending_confirmed: false,
    merged_into_product_id: keptId,
  });
  expect(trashed.httpStatus).toBe(200);
  expect(productIn(keptId).listingSettings).toMatchObject([
    { titleOverride: 'coatM', switches: [{ platformPrice: 2500 }], pages: [{ state: 'OPEN' }] },
  ]);
  const settings = sellerSettingsOf(sellerOf(server.state));
  expect(pageSyncsOf(productIn(keptId), settings)).toMatchObject([
    { content: { variations: [{ price: 2500 }] } },
  ]);
});

function put(product: Parameters<typeof putProduct>[1]): number {
  return server.change((state) => putProduct(state, product).productId);
}

function productIn(productId: number) {
  return productOf(sellerOf(server.state), productId);
}
