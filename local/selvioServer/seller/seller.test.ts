import { afterEach, beforeEach, expect, test } from 'vitest';
import { importRequestsOf } from '../imports/importRequests.ts';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { productOf } from '../products/productLookup.ts';
import { sellerOf, serverStateRecord } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
import { NEW_SELLER } from '../startContent/tryOutState.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { preferenceToChange, sellerSettingsOf } from './sellerSettings.ts';

let server: SelvioServer;
let get: ReturnType<typeof requestsTo>['get'];
let post: ReturnType<typeof requestsTo>['post'];

beforeEach(async () => {
  server = await startSelvioServer({
    newState: () => {
      const state = serverStateRecord.parse({});
      state.sellers.push(...serverStateRecord.parse({ sellers: [NEW_SELLER] }).sellers);
      return state;
    },
  });
  ({ get, post } = requestsTo(server));
});

afterEach(() => server.close());

test('a marketplace is chosen, logged in to, taken over from another seller, and given up again', async () => {
  const add = { platform_codes: ['MERCARI', 'RAKUMA'] };
  expect((await post('api/selected-platforms/add/', add)).httpStatus).toBe(200);
  const unknown = await post('api/selected-platforms/add/', { platform_codes: ['EBAY'] });
  expect(unknown.body.refusal_reason).toBe('PLATFORM_NOT_LAUNCHED');
  expect(await accounts()).toMatchObject([
    { platform_code: 'MERCARI', account_state: 'AWAITING_LOGIN' },
    { platform_code: 'RAKUMA', account_state: 'AWAITING_LOGIN' },
  ]);

  server.change((state) => sellOn(state, 'MERCARI', sellerOf(state, NEW_SELLER)));
  const addAccount = (answered_question: string) =>
    post('api/platform-accounts/add/', {
      platform_code: 'MERCARI',
      external_account_id: 'mercari-2',
      reported_external_account_id: 'mercari-2',
      display_name: '新しい店',
      answered_question,
    });
  expect((await addAccount('ADDITION')).body.refusal_reason).toBe(
    'EXTERNAL_ACCOUNT_IN_USE_BY_ANOTHER_SELLER',
  );
  const { body: added } = await addAccount('TAKEOVER');
  expect(await accounts()).toMatchObject([
    { account_state: 'IN_USE', display_name: '新しい店' },
    {},
  ]);
  const { body: others } = await requestsTo(server, NEW_SELLER).get('api/platform-accounts/');
  expect(others.platform_accounts).toMatchObject([{ account_state: 'AWAITING_LOGIN' }]);

  const productId = server.change(
    (state) => putProduct(state, { listedOn: ['MERCARI'] }).productId,
  );
  const remove = (count: number | null) =>
    post('api/platform-accounts/remove/', {
      ...added,
      confirmed_unsent_purchase_greeting_count: count,
    });
  expect((await remove(null)).body).toMatchObject({
    refusal_reason: 'RELINQUISHMENT_NOT_CONFIRMED',
    unsent_purchase_greeting_count: 0,
  });
  expect((await remove(1)).body.refusal_reason).toBe('UNSENT_PURCHASE_GREETING_COUNT_CHANGED');
  expect((await remove(0)).httpStatus).toBe(200);
  expect(await isReleased(productId)).toBe(true);
  // Whoever comes back finds the listings looked after again, also where something was prepared meanwhile.
  await post(`api/products/${productId}/start-listing/`, {
    platform_codes: ['MERCARI'],
    scheduled_at: null,
  });
  expect((await addAccount('ADDITION')).body).toEqual(added);
  expect(await isReleased(productId)).toBe(false);
});

test('a listing goes on as it was prepared for the account that comes back', async () => {
  const productId = server.change(
    (state) => putProduct(state, { listedOn: ['MERCARI'] }).productId,
  );
  const product = () => productOf(sellerOf(server.state), productId);
  const [earlier] = product().listingSettings;
  const [account] = await accounts();
  await post('api/platform-accounts/remove/', {
    platform_account_id: account.platform_account_id,
    confirmed_unsent_purchase_greeting_count: 0,
  });
  server.change((state) => {
    const kept = productOf(sellerOf(state), productId);
    const { switches } = addListingSetting({ seller: sellerOf(state), state }, kept, 'MERCARI');
    for (const one of switches) Object.assign(one, { isOn: true, platformPrice: 2000 });
    for (const { allocation } of kept.variations) {
      allocation.isEnabled = true;
      allocation.priorityOrder = switches.map(({ listingSwitchId }) => ({
        listingSwitchId,
        enteredQuantity: 1,
      }));
    }
  });
  const [{ platform_account_id }] = await accounts();
  await post('api/bulk-operations/import/', {
    creating_request_id: 'import',
    device_id: null,
    import_items: [
      {
        import_requests: [
          {
            ...{ platform_account_id, external_item_id: 'm1' },
            ...{ link_target_product_id: null, link_variations: [] },
            assigned_external_variant_id: null,
          },
        ],
        source_listing: null,
        is_new_product_confirmed: true,
        zero_stock_link_answers: [],
        is_previously_linked_listing_confirmed: false,
      },
    ],
  });
  await post('api/platform-accounts/add/', {
    platform_code: 'MERCARI',
    external_account_id: account.external_account_id,
    reported_external_account_id: account.external_account_id,
    display_name: '',
    answered_question: 'ADDITION',
  });
  const listingSwitchId = earlier?.switches[0]?.listingSwitchId;
  expect(product()).toMatchObject({
    listingSettings: [{ switches: [{ listingSwitchId, platformPrice: 2000 }] }],
    variations: [{ allocation: { priorityOrder: [{ listingSwitchId }] } }],
  });
  expect(importRequestsOf(sellerOf(server.state)).requests).toMatchObject([
    { platformAccountId: account.platform_account_id },
  ]);
});

test('a marketplace is left only when nothing is on sale there any more', async () => {
  const productId = server.change(
    (state) => putProduct(state, { listedOn: ['MERCARI'] }).productId,
  );
  const remove = async () =>
    (await post('api/selected-platforms/remove/', { platform_code: 'MERCARI' })).body;
  expect((await remove()).refusal_reason).toBe('LISTING_SWITCH_ON_REMAINING');
  await post(`api/products/${productId}/withdraw/`, {
    platform_codes: ['MERCARI'],
    listing_switch_ids: [],
    confirmed_product_deleting_page_count: null,
  });
  expect((await remove()).refusal_reason).toBe('PAGE_SYNC_PENDING');
  server.change((state) => {
    const { listingSettings } = productOf(sellerOf(state), productId);
    for (const page of listingSettings.flatMap(({ pages }) => pages)) page.state = 'ENDED';
  });
  expect(await remove()).toEqual({});
  expect((await settings()).selected_platforms).toEqual([]);
  expect(await accounts()).toHaveLength(1);
});

test('settings are saved field by field, and a shipping method has to fit its payer', async () => {
  server.change((state) => sellOn(state, 'YAHOO_FURIMA'));
  server.change((state) => sellOn(state, 'MERCARI'));
  const editPreference = (platform_code: string, edit: object) =>
    post('api/seller-settings/edit/', {
      seller_platform_preferences: [{ platform_code, ...edit }],
    });
  const common = { default_shipping_payer: 'BUYER', purchase_greeting: 'ありがとうございます。' };
  await post('api/seller-settings/edit/', { seller_common_settings: common });
  await post('api/seller-settings/edit-tax-setting/', { is_taxable_business: true });
  const { selected_platforms, ...saved } = await settings();
  expect(saved).toMatchObject({
    seller_common_settings: { ...common, default_shipping_duration: 'WITHIN_2_3_DAYS' },
    business_entity_kind: 'SOLE_PROPRIETOR',
    is_taxable_business: true,
    platform_operating_device: null,
  });
  // The second one is Yahoo! Flea Market: Mercari stands before it, though it was chosen later.
  expect(selected_platforms[1].shipping_settings_by_seller_common_default.payer).toEqual({
    effective_value: 'SELLER',
    source: 'PLATFORM_FIXED_VALUE',
    skipped_values: ['BUYER'],
  });
  const refusalOf = async (code: string, edit: object) =>
    (await editPreference(code, edit)).body.refusal_reason;
  expect(await refusalOf('YAHOO_FURIMA', { default_shipping_payer: 'BUYER' })).toBe(
    'SHIPPING_VALUE_NOT_ACCEPTED',
  );
  const fields = { default_listing_fields: { ship_method: '14' } };
  expect(await refusalOf('MERCARI', fields)).toBe('SHIPPING_METHOD_NOT_USABLE_WITH_PAYER');
  expect(
    await refusalOf('MERCARI', { ...fields, default_shipping_payer: 'SELLER' }),
  ).toBeUndefined();
});

test('prices of single marketplaces begin as the settings say, and go when they are given up', async () => {
  server.change((state) => sellOn(state, 'MERCARI'));
  await post('api/seller-settings/edit/', {
    seller_platform_preferences: [
      {
        platform_code: 'MERCARI',
        initial_price_adjustment: { kind: 'PERCENT', adjustment_value: '12.5' },
      },
    ],
  });
  const chooseMercariFor = async (basePrice: number) => {
    const productId = server.change((state) => putProduct(state, { basePrice }).productId);
    await post('api/listing-settings/', { product_id: productId, platform_code: 'MERCARI' });
    return productId;
  };
  const productId = await chooseMercariFor(200);
  const pricesOf = (id = productId) =>
    productOf(sellerOf(server.state), id).listingSettings.flatMap(({ switches }) =>
      switches.map(({ platformPrice }) => platformPrice),
    );
  expect(pricesOf()).toEqual([225]);
  const preview = await post('api/seller-settings/preview-initial-price-application/', {
    platform_code: 'MERCARI',
    previous_initial_price_adjustment: { kind: 'YEN', adjustment_value: '10' },
  });
  expect(preview.body.products).toEqual([
    {
      product_id: productId,
      has_price_not_following_previous_initial: true,
      is_final_price_changed: false,
    },
  ]);
  expect(pricesOf(await chooseMercariFor(0))).toEqual([null]);

  const turnSwitch = (isOn: boolean) =>
    server.change((state) => {
      for (const { switches } of productOf(sellerOf(state), productId).listingSettings) {
        for (const one of switches) one.isOn = isOn;
      }
    });
  const stop = () =>
    post('api/seller-settings/switch-platform-price/', { is_platform_price_enabled: false });
  turnSwitch(true);
  expect((await stop()).body).toMatchObject({
    refusal_reason: 'PRICE_OUTSIDE_PLATFORM_RANGE_AFTER_DISABLING',
    prices_outside_platform_range: [{ product_id: productId, final_price: 200, shortage_yen: 100 }],
  });
  turnSwitch(false);
  expect((await settings()).platform_price_disabling_confirmation.product_count).toBe(1);
  expect((await stop()).httpStatus).toBe(200);
  expect(pricesOf()).toEqual([null]);
  const [mercari] = (await settings()).selected_platforms;
  expect(mercari.seller_platform_preference.initial_price_adjustment).toBeNull();

  // A bulk price change that still ran has entered a marketplace's own price since.
  server.change((state) => {
    for (const { switches } of productOf(sellerOf(state), productId).listingSettings) {
      for (const one of switches) one.platformPrice = 500;
    }
  });
  await post('api/seller-settings/switch-platform-price/', { is_platform_price_enabled: true });
  expect(pricesOf()).toEqual([null]);
});

test.each([null, 1500])(
  'a variation joins at the price of the others, %s',
  async (platformPrice) => {
    const productId = server.change((state) => {
      const product = putProduct(state, {
        variations: [{ name: 'M' }],
        listedOn: ['MERCARI_SHOPS'],
      });
      for (const one of product.listingSettings[0]?.switches ?? [])
        one.platformPrice = platformPrice;
      preferenceToChange(
        sellerSettingsOf(sellerOf(state)),
        'MERCARI_SHOPS',
      ).initialPriceAdjustment = { kind: 'PERCENT', adjustmentValue: '10' };
      return product.productId;
    });
    await post(`api/products/${productId}/variations/`, {
      name: 'L',
      stock: 1,
      sku_code: null,
      jan_code: null,
      chosen_listing_switches: [],
      variation_price: null,
      platform_prices: [],
    });
    const [setting] = productOf(sellerOf(server.state), productId).listingSettings;
    expect(setting?.switches).toMatchObject([{ platformPrice }, { platformPrice }]);
  },
);

test('one template is the default, and one that is gone is told', async () => {
  const content = { name: '古着', description_prefix: '', description_suffix: 'よろしく' };
  const addTemplate = (title_format: string) =>
    post('api/content-templates/add/', { ...content, title_format, is_default: true });
  const { body: first } = await addTemplate('【古着】{商品名}');
  const { body: second } = await addTemplate('{商品名} 美品');
  expect((await addTemplate('名前なし')).body.error_number).toBe('E-SELLER-711');
  await post('api/content-templates/set-default/', first);
  await post('api/content-templates/remove/', second);
  expect((await post('api/content-templates/set-default/', second)).body.refusal_reason).toBe(
    'CONTENT_TEMPLATE_ABSENT',
  );
  expect((await get('api/content-templates/')).body.content_templates).toEqual([
    { ...content, ...first, title_format: '【古着】{商品名}', is_default: true },
  ]);
});

test('an inquiry is kept, and too many in a row are not', async () => {
  const { body: defaults } = await get('api/contact/defaults/');
  const inquiry = { ...defaults, name: '店', subject: '質問', message: '使い方を教えてください。' };
  const send = async () =>
    (await post('api/contact/inquiries/', { ...inquiry, website: '' })).httpStatus;
  for (let count = 0; count < 5; count += 1) expect(await send()).toBe(200);
  expect(await send()).toBe(429);
});

async function accounts() {
  return (await get('api/platform-accounts/')).body.platform_accounts;
}

async function settings() {
  return (await get('api/seller-settings/')).body;
}

async function isReleased(productId: number): Promise<boolean> {
  const { body } = await get(`api/products/${productId}/`);
  return body.listing_settings[0].is_platform_account_released;
}
