import { beforeEach, expect, test } from 'vitest';
import { chooseDestination } from '../listings/addListingSetting.ts';
import { productOf } from '../products/productLookup.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { pricesAfterBulkChange } from './pricesAfterBulkChange.ts';
import {
  get,
  later,
  letMainPcWork,
  openServerForEachTest,
  orderOf,
  post,
  productIn,
  put,
  server,
  time,
} from './testing/bulkOrders.ts';

openServerForEachTest();

const GONE = { MERCARI: { kind: 'CLEAR', adjustment: null } };

let jacket: number;
let others: readonly number[];

beforeEach(() => {
  letMainPcWork();
  jacket = put({ name: 'Jacket', variations: [{ name: 'M' }], listedOn: ['MERCARI'] });
  others = ['Bag', 'Watch', 'Vase'].map((name) => put({ name, listedOn: ['MERCARI'] }));
});

const lower = async (...percentages: readonly number[]) => {
  for (const percent of percentages) await change([jacket], percentOf(percent));
};
const type = (prices: object) =>
  post(`api/products/${jacket}/edit-content/`, { ...prices, is_code_clearing_confirmed: false });
const typeOnMercari = (price: number) => {
  const [{ listingSwitchId } = { listingSwitchId: 0 }] =
    productIn(jacket).listingSettings[0]?.switches ?? [];
  return type({ platform_prices: [{ listing_switch_id: listingSwitchId, price }] });
};
const addSize = (variation_price: number | null, onMarketplaces: object = {}) =>
  post(`api/products/${jacket}/variations/`, {
    name: 'XL',
    stock: 1,
    sku_code: null,
    jan_code: null,
    chosen_listing_switches: [],
    variation_price,
    platform_prices: [],
    ...onMarketplaces,
  });

test.each<
  [
    name: string,
    inTheSale: () => Promise<unknown>,
    prices: readonly [earlier: number, next: number][],
    PlatformChanges?,
  ]
>([
  ['what was lowered like the others', () => lower(-15), []],
  ['what kept its price', () => lower(), [[1000, 1177]]],
  ['what was lowered by more', () => lower(-15, -5), [[1000, 951]]],
  ['what was lowered by more, and has that back', () => lower(-15, -5, 5.26), []],
  ['what was lowered by mistake twice', () => lower(-15, -15), [[1000, 851]]],
  ['what was lowered twice and raised once', () => lower(-15, -15, 17.65), []],
  [
    'what had been marked down for good',
    async () => {
      await lower(-10);
      later(8 * 24 * 3600);
      await lower(-15);
    },
    [],
  ],
  [
    'what has another price since',
    () => lower(-15).then(() => type({ base_price: 900 })),
    [[1000, 1059]],
  ],
  ['what costs as much there again', () => lower(-15).then(() => typeOnMercari(700)), [], GONE],
  [
    'what cost more there before the sale',
    () => typeOnMercari(1200).then(() => lower(-15)),
    [[1200, 1000]],
    GONE,
  ],
  [
    'a size that came at its full price, and what costs less on a marketplace',
    () =>
      lower(-15)
        .then(() => typeOnMercari(700))
        .then(() => addSize(1200)),
    [
      [1000, 850],
      [1200, 1412],
    ],
  ],
  ['a size that came at the price of the sale', () => lower(-15).then(() => addSize(null)), []],
])('a raise that ends a sale: %s', async (_name, inTheSale, prices, platformChanges) => {
  await inTheSale();
  await change(others, percentOf(-15));
  const [plan, ...plans] = await planOf([jacket, ...others], percentOf(17.65), platformChanges);
  expect(plan?.is_outside_sale ?? false).toBe(prices.length > 0);
  expect(plan?.prices_not_back ?? []).toMatchObject(
    prices.map(([earlier_price, price]) => ({ earlier_price, price })),
  );
  expect(plans.filter((one) => one.is_outside_sale)).toEqual([]);
});

test.each([
  ['the first of its two percentages', 25, 950],
  ['the last one', 5.26, 800],
  ['both', 31.58, null],
])('a raise that ends a sale in two steps by %s', async (_name, percent, price) => {
  await change(others, percentOf(-20));
  await change(others, percentOf(-5));
  for (const one of await planOf(others, percentOf(percent))) {
    expect(one.prices_not_back).toEqual(
      price ? [expect.objectContaining({ earlier_price: 1000, price })] : undefined,
    );
  }
  const plans = await planOf(others, percentOf(-5));
  expect(plans.filter((one) => one.is_outside_sale)).toEqual([]);
});

test('a price that a further percentage leaves as it is, being rounded, remembers the one before the sale', async () => {
  server.change((state) => {
    sellerSettingsOf(sellerOf(state)).priceRoundingUnitYen = 100;
  });
  const cup = put({ name: 'Cup', basePrice: 800 });
  await change([cup, ...others], percentOf(-10));
  expect(await planOf([cup, ...others], percentOf(-5))).not.toContainEqual(
    expect.objectContaining({ is_outside_sale: true }),
  );
  await change([cup], percentOf(-5));
  const plans = await planOf([cup, ...others], percentOf(11.11));
  expect(plans.filter((one) => one.is_outside_sale)).toEqual([]);
});

test('what has been raised already is repeated, and was not left out of the sale', async () => {
  await change([jacket, ...others], percentOf(-15));
  await change([jacket], percentOf(17.65));
  expect(await planOf([jacket, ...others], percentOf(17.65))).toMatchObject([
    { is_repeated: true },
    ...others.map(() => ({})),
  ]);
});

test('what was left out of the raise is named also when the raised ones are selected with it again', async () => {
  await change([jacket, ...others], percentOf(-15));
  await lower(-8);
  await change(others, percentOf(17.65));
  const scarves = ['Red scarf', 'Blue scarf'].map((name) => put({ name }));
  expect(await planOf([jacket, ...scarves, ...others], percentOf(17.65))).toMatchObject([
    { is_outside_sale: true, prices_not_back: [{ earlier_price: 1000 }] },
    ...scarves.map(() => ({ is_outside_sale: true })),
    ...others.map(() => ({ is_repeated: true })),
  ]);
});

test('a sale in yen ends like one in percent', async () => {
  await change(others, yenOf(-200));
  const plans = await planOf([jacket, ...others], yenOf(200));
  expect(plans.map((one) => one.is_outside_sale)).toEqual([true, ...others.map(() => undefined)]);
});

test('a marketplace’s own price from before a sale is named when its last trace is cleared', async () => {
  const mercariBy = (kind: string, percent: number) => ({
    MERCARI: { kind, adjustment: percentOf(percent) },
  });
  await change(others, null, mercariBy('ADJUST_FROM_BASE', 25));
  await change(others, null, mercariBy('ADJUST_FROM_CURRENT', -20));
  for (const one of await planOf(others, null, GONE)) {
    expect(one.prices_not_back).toMatchObject([{ earlier_price: 1250, price: 1000 }]);
  }
});

test('what joins a marketplace in a sale costs there what it does elsewhere, and not less for good', async () => {
  const coat = put({ name: 'Coat' });
  await change([coat, ...others], percentOf(-20), mercariBy(-10));
  server.change((state) => {
    const seller = sellerOf(state);
    const setting = chooseDestination({ seller, state }, productOf(seller, coat), 'MERCARI');
    for (const one of setting.switches) one.isOn = true;
  });
  expect(await planOf([coat, ...others], percentOf(25), mercariBy(11.11))).toMatchObject([
    { prices_not_back: [{ platform_code: 'MERCARI', earlier_price: 1000, price: 889 }] },
    ...others.map(() => ({})),
  ]);
});

test('a size that costs what the others do on a marketplace did so before the sale', async () => {
  await change([jacket, ...others], percentOf(-15), mercariBy(-10));
  const listing_setting_id = productIn(jacket).listingSettings[0]?.listingSettingId;
  await addSize(1200, {
    chosen_listing_switches: [{ listing_setting_id, is_on: true }],
    platform_prices: [{ listing_setting_id, price: 900 }],
  });
  const [plan] = await planOf([jacket, ...others], percentOf(17.65), mercariBy(11.11));
  expect(plan?.prices_not_back).toMatchObject([{ platform_code: null, earlier_price: 1200 }]);
});

test('a copy and a listing that becomes a product of its own know their price from before a sale', async () => {
  await change([jacket, ...others], percentOf(-15), mercariBy(-10));
  const copying = { source_product_id: jacket, creating_request_id: 'copy' };
  const { product_id: copy } = (await post('api/products/copy-listing/', copying)).body;
  const [page] = productIn(others[0] ?? 0).listingSettings.flatMap(({ pages }) => pages);
  const splitting = {
    seen_product_id: others[0],
    creating_request_id: 'split',
    is_source_stock_page_ending_confirmed: true,
  };
  const path = `api/listing-pages/${page?.listingPageId}/split/`;
  const { product_id: splitOff } = (await post(path, splitting)).body;
  const plans = await planOf([splitOff, copy, jacket, ...others], percentOf(17.65), GONE);
  expect(plans.map((one) => one.prices_not_back)).toEqual([
    [expect.objectContaining({ earlier_price: 1000, price: 1059 })],
    ...Array(5).fill(undefined),
  ]);
});

test('a raise that ends a sale names what keeps its price, on sale or not', async () => {
  const isSold = { variations: [{ stock: 0 }] };
  const sold = put({ name: 'Bowl', ...isSold });
  const trashed = put({ name: 'Cup', ...isSold, isTrashed: true });
  await change([...others, sold, trashed], percentOf(-15));
  put({ name: 'Sold at its full price', ...isSold });
  await lower(-15);
  await type({ base_price: 999 }); // back by hand, without a yen that rounding had added
  const order = orderOf('SET_PRICE', parametersOf(percentOf(17.65)), others.slice(0, 1));
  const { items_plan } = (await post('api/bulk-operations/preview/', order)).body;
  expect(items_plan).toMatchObject({
    products_on_sale_left_in_sale: [{ product_name: 'Watch' }, { product_name: 'Vase' }],
    products_left_in_sale: [{ product_name: 'Bowl' }],
  });
});

test('what another price change has yet to reach is not named as left in the sale', async () => {
  await change(others, percentOf(-15));
  const [bag, watch] = others.map((one) =>
    orderOf('SET_PRICE', parametersOf(percentOf(17.65)), [one]),
  );
  await post('api/bulk-operations/', { ...bag, creating_request_id: 'bag' });
  const { items_plan } = (await post('api/bulk-operations/preview/', watch)).body;
  expect(items_plan.products_on_sale_left_in_sale).toMatchObject([{ product_name: 'Vase' }]);
});

type Adjustment = { readonly kind: 'PERCENT' | 'YEN'; readonly adjustment_value: string };

type PlatformChanges = Record<
  string,
  { readonly kind: string; readonly adjustment: Adjustment | null }
>;

function percentOf(percent: number): Adjustment {
  return { kind: 'PERCENT', adjustment_value: String(percent) };
}

function mercariBy(percent: number): PlatformChanges {
  return { MERCARI: { kind: 'ADJUST_FROM_CURRENT', adjustment: percentOf(percent) } };
}

function yenOf(yen: number): Adjustment {
  return { kind: 'YEN', adjustment_value: String(yen) };
}

function parametersOf(adjustment: Adjustment | null, platform_price_changes: PlatformChanges = {}) {
  return {
    base_price_change: { kind: adjustment ? 'ADJUST' : 'UNCHANGED', amount: null, adjustment },
    platform_price_changes,
  };
}

type ItemPlan = { readonly is_outside_sale?: true; readonly prices_not_back?: readonly object[] };

async function planOf(
  ids: readonly number[],
  adjustment: Adjustment | null,
  platformChanges?: PlatformChanges,
): Promise<readonly ItemPlan[]> {
  later(1);
  const order = orderOf('SET_PRICE', parametersOf(adjustment, platformChanges), ids);
  return (await post('api/bulk-operations/preview/', order)).body.items_plan.items;
}

/** Up to the prices that the main PC asks for. */
async function change(
  ids: readonly number[],
  adjustment: Adjustment | null,
  platformChanges?: PlatformChanges,
) {
  later(1);
  const parameters = parametersOf(adjustment, platformChanges);
  const order = orderOf('SET_PRICE', parameters, ids);
  const request = { ...order, creating_request_id: time.toISOString() };
  const { bulk_operation_id } = (await post('api/bulk-operations/', request)).body;
  const path = `api/bulk-operations/${bulk_operation_id}/pending-items/`;
  for (const item of (await get(path)).body.pending_items) {
    const product = productIn(item.product_id);
    await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
      device_id: 'pc',
      price_change: {
        read_prices: { base_price: product.basePrice, variation_prices: {}, platform_prices: {} },
        new_prices: pricesAfterBulkChange(sellerOf(server.state), product, { parameters }),
      },
    });
  }
}
