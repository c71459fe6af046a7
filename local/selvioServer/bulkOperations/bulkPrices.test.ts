import { expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { productOf } from '../products/productLookup.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { preferenceToChange, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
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

test('a price change that stops halfway asks the seller, and leaves its products out elsewhere', async () => {
  for (const name of ['Mug', 'Plate']) put({ name });
  letMainPcWork();
  const prices = {
    base_price_change: { kind: 'SET_TO', amount: 900, adjustment: null },
    platform_price_changes: {},
  };
  const order = orderOf('SET_PRICE', prices);
  const { body: started } = await post('api/bulk-operations/', {
    ...order,
    creating_request_id: 'prices',
  });
  const path = `api/bulk-operations/${started.bulk_operation_id}`;
  const { pending_items, operation_parameters } = (await get(`${path}/pending-items/`)).body;
  expect(operation_parameters).toEqual({ ...prices, price_rounding_unit_yen: 1 });
  const send = (item: { bulk_operation_item_id: number }) =>
    post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
      device_id: 'pc',
      price_change: { read_prices: pricesOf(1000), new_prices: pricesOf(900) },
    });
  expect((await send(pending_items[0])).body).toMatchObject({ answer: 'DONE' });
  expect((await post('api/bulk-operations/preview/', order)).body.items_plan).toMatchObject({
    items: [{}],
    products_waiting_in_other_bulk_operation: [{ product_name: expect.any(String) }],
  });

  const answer = (choice: string) =>
    post(`${path}/resume-answer/`, { answer: choice, answering_device_id: null });
  expect((await answer('ABORT')).body.refusal_reason).toBe('NOT_AWAITING_RESUME_ANSWER');
  later(120);
  expect((await send(pending_items[1])).body.refusal_reason).toBe('HELD_FOR_RESUME_ANSWER');
  expect((await get('api/notifications/?offset=0&limit=9')).body.notifications).toMatchObject([
    { notification_kind: 'BULK_STOPPED', body_texts: ['価格の変更（2 件）'] },
  ]);
  expect((await answer('CONTINUE_SENDING')).body).toEqual({ was_aborted: false });
  expect((await post(`${path}/abort/`)).body).toEqual({ was_already_aborted: false });
  expect((await post(`${path}/abort/`)).body).toEqual({ was_already_aborted: true });
  expect((await send(pending_items[1])).httpStatus).toBe(409);
  const items = (await get(`${path}/items/?offset=0&limit=20&only_failed=false`)).body;
  expect(items).toMatchObject({
    was_aborted: true,
    total_count: 2,
    can_resend_failed_items: false,
  });
  // What was not done stands first.
  expect(items.bulk_operation_items).toMatchObject([{ state: 'ABORTED' }, { state: 'SUCCEEDED' }]);
  expect((await get('api/bulk-operations/history/?offset=0&limit=9')).body).toMatchObject({
    bulk_operations: [{ total_item_count: 2, decided_item_count: 1 }],
  });
});

test('a price that the seller types while a bulk price change runs is left as typed', async () => {
  const ids = [put({ name: 'Mug' }), put({ name: 'Plate' })];
  const adjustment = { kind: 'PERCENT', adjustment_value: '-10' };
  const order = orderOf(
    'SET_PRICE',
    { base_price_change: { kind: 'ADJUST', amount: null, adjustment }, platform_price_changes: {} },
    ids,
  );
  const start = { ...order, creating_request_id: 'prices' };
  const { bulk_operation_id } = (await post('api/bulk-operations/', start)).body;
  const edit = (id: number | undefined, content: object) =>
    post(`api/products/${id}/edit-content/`, { ...content, is_code_clearing_confirmed: false });
  await edit(ids[0], { base_price: 900 });
  await edit(ids[1], { product: { name: 'Dish' } });
  const path = `api/bulk-operations/${bulk_operation_id}`;
  expect((await get(`${path}/pending-items/`)).body.pending_items).toMatchObject([
    { product_id: ids[1] },
  ]);
  expect((await get(`${path}/items/?offset=0&limit=9&only_failed=false`)).body).toMatchObject({
    bulk_operation_items: [{ state: 'SUPERSEDED' }, { state: 'PENDING' }],
  });
  const finished = () =>
    notificationsOf(sellerOf(server.state)).notifications.filter(
      ({ answerSubject }) => answerSubject?.subjectId === bulk_operation_id,
    );
  expect(finished()).toEqual([]);
  // Nothing is left that the main PC could tell of.
  await edit(ids[1], { base_price: 900 });
  expect(finished()).toMatchObject([{ kind: 'BULK_FINISHED' }]);
});

test('the price that a buyer of a bundle was promised stays', async () => {
  const piece = put({ name: 'Mug' });
  const [{ variationId } = { variationId: 0 }] = productIn(piece).variations;
  const bundle = put({ name: 'Two mugs', bundleComponents: [{ variationId, quantityPerSet: 2 }] });
  const order = orderOf(
    'SET_PRICE',
    {
      base_price_change: { kind: 'SET_TO', amount: 900, adjustment: null },
      platform_price_changes: {},
    },
    [piece, bundle],
  );
  const { items_plan } = (await post('api/bulk-operations/preview/', order)).body;
  expect(items_plan.items).toMatchObject([
    { declined_reason: null },
    { declined_reason: 'PRICE_AGREED_FOR_BUNDLE' },
  ]);
});

test('a price that nobody can ask leaves its product as it is, and the other products go on', async () => {
  const names = ['Dear', 'Cheap', 'Listed', 'Sold and deleted'] as const;
  const ids = names.map((name) => put({ name, listedOn: name === 'Listed' ? ['MERCARI'] : [] }));
  letMainPcWork();
  const order = adjustmentOf(ids, { kind: 'YEN', adjustment_value: '-900' });
  const { body: started } = await post('api/bulk-operations/', {
    ...order,
    creating_request_id: 'prices',
  });
  server.change((state) => {
    productOf(sellerOf(state), ids[3] ?? 0).isDeleted = true;
  });
  const path = `api/bulk-operations/${started.bulk_operation_id}`;
  const { pending_items } = (await get(`${path}/pending-items/`)).body;
  const newPrices = [100, -400, 100, null];
  for (const [place, { bulk_operation_item_id }] of pending_items.entries()) {
    const newPrice = newPrices[place] ?? null;
    const answer = await post(`api/bulk-operations/items/${bulk_operation_item_id}/send/`, {
      device_id: 'pc',
      // The main PC can't read a product that is gone.
      ...(newPrice !== null && {
        price_change: { read_prices: pricesOf(1000), new_prices: pricesOf(newPrice) },
      }),
    });
    expect(answer.body).toMatchObject({ answer: 'DONE' });
  }
  const { bulk_operation_items } = (await get(`${path}/items/?offset=0&limit=9&only_failed=false`))
    .body;
  const reason = 'FINAL_PRICE_OUTSIDE_PLATFORM_RANGE';
  // What was left out stands first.
  expect(bulk_operation_items).toMatchObject([
    { state: 'DECLINED', worst_outcome_reason: reason },
    { state: 'DECLINED', worst_outcome_reason: reason },
    { state: 'FAILED' },
    { state: 'SUCCEEDED' },
  ]);
  expect(sellerOf(server.state).products.map(({ basePrice }) => basePrice)).toEqual([
    100, 1000, 1000, 1000,
  ]);
});

test.each(['on its screen', 'in bulk'])(
  'the first price of a draft, set %s, differs on marketplaces as the settings say',
  async (road) => {
    const platform_price_changes = { RAKUMA: { kind: 'CLEAR', adjustment: null } };
    const { productId, switchIds } = server.change((state) => {
      const seller = sellerOf(state);
      seller.parts.mainPc = {
        device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
      };
      const settings = sellerSettingsOf(seller);
      settings.isPlatformPriceEnabled = true;
      const product = putProduct(state, { name: 'Photo', basePrice: 0 });
      for (const code of ['MERCARI', 'RAKUMA'] as const) {
        const initialPriceAdjustment = { kind: 'PERCENT', adjustmentValue: '10' } as const;
        Object.assign(preferenceToChange(settings, code), { initialPriceAdjustment });
        addListingSetting({ seller, state }, product, sellOn(state, code));
      }
      const switches = product.listingSettings.flatMap((setting) => setting.switches);
      return {
        productId: product.productId,
        switchIds: switches.map(({ listingSwitchId }) => listingSwitchId),
      };
    });
    if (road === 'in bulk') {
      const base_price_change = { kind: 'SET_TO', amount: 4980, adjustment: null };
      const order = orderOf('SET_PRICE', { base_price_change, platform_price_changes }, [
        productId,
      ]);
      const { body } = await post('api/bulk-operations/', { ...order, creating_request_id: '1' });
      const path = `api/bulk-operations/${body.bulk_operation_id}/pending-items/`;
      const [item] = (await get(path)).body.pending_items;
      const pricesOf = (base_price: number) => ({
        base_price,
        variation_prices: {},
        // The main PC names every marketplace.
        platform_prices: Object.fromEntries(switchIds.map((id) => [id, null])),
      });
      await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
        device_id: 'pc',
        price_change: { read_prices: pricesOf(0), new_prices: pricesOf(4980) },
      });
    } else {
      await post(`api/products/${productId}/edit-content/`, {
        base_price: 4980,
        platform_prices: [{ listing_switch_id: switchIds[1], price: null }],
        is_code_clearing_confirmed: false,
      });
    }
    expect(
      productIn(productId).listingSettings.map(({ switches }) => switches[0]?.platformPrice),
    ).toEqual([5478, null]);
  },
);

test('where the seller does not sell now, a price of its own goes along with a bulk price change', async () => {
  const id = put({ name: 'Mug', listedOn: ['RAKUMA', 'MERCARI'] });
  server.change((state) => {
    const seller = sellerOf(state);
    seller.parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
    };
    sellerSettingsOf(seller).selectedPlatforms = ['MERCARI'];
    const mercari = accountInUseOf(seller, 'MERCARI');
    if (mercari) mercari.releaseCause = 'RELINQUISHED';
    for (const { switches } of productOf(seller, id).listingSettings) {
      for (const one of switches) one.platformPrice = 1200;
    }
  });
  const { body: started } = await post('api/bulk-operations/', {
    ...orderOf(
      'SET_PRICE',
      {
        base_price_change: { kind: 'SET_TO', amount: 3000, adjustment: null },
        platform_price_changes: {},
      },
      [id],
    ),
    creating_request_id: 'prices',
  });
  const path = `api/bulk-operations/${started.bulk_operation_id}/pending-items/`;
  const [item] = (await get(path)).body.pending_items;
  await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
    device_id: 'pc',
    price_change: { read_prices: pricesOf(1000), new_prices: pricesOf(3000) },
  });
  expect(productIn(id).listingSettings.map(({ switches }) => switches[0]?.platformPrice)).toEqual([
    3200, 3200,
  ]);
});

test('a bulk price change clears a price of a marketplace’s own that comes to the base price', async () => {
  const id = put({ name: 'Mug', listedOn: ['MERCARI_SHOPS'] });
  const switchId = server.change((state) => {
    const seller = sellerOf(state);
    seller.parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
    };
    const own = productOf(seller, id).listingSettings[0]?.switches[0];
    if (own) own.platformPrice = 1200;
    return own?.listingSwitchId ?? 0;
  });
  const base_price_change = { kind: 'SET_TO', amount: 2500, adjustment: null };
  const order = orderOf('SET_PRICE', { base_price_change, platform_price_changes: {} }, [id]);
  const { body } = await post('api/bulk-operations/', { ...order, creating_request_id: 'prices' });
  const path = `api/bulk-operations/${body.bulk_operation_id}/pending-items/`;
  const [item] = (await get(path)).body.pending_items;
  const pricesOf = (base_price: number, platformPrice: number | null) => ({
    base_price,
    variation_prices: {},
    platform_prices: { [switchId]: platformPrice },
  });
  await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
    device_id: 'pc',
    price_change: { read_prices: pricesOf(1000, 1200), new_prices: pricesOf(2500, null) },
  });
  expect(productIn(id).listingSettings[0]?.switches[0]?.platformPrice).toBeNull();
});

test('one price for all sizes stays that of each, also where one of them costs the same', async () => {
  const id = put({ variations: [{ name: 'S' }, { name: 'M' }], listedOn: ['MERCARI_SHOPS'] });
  const platform_prices = server.change((state) => {
    const { listingSettings, variations } = productOf(sellerOf(state), id);
    Object.assign(variations[1] ?? {}, { price: 1200 });
    const switches = listingSettings.flatMap((setting) => setting.switches);
    return switches.map((one) => ({ listing_switch_id: one.listingSwitchId, price: 1200 }));
  });
  const typed = { platform_prices, is_code_clearing_confirmed: false };
  await post(`api/products/${id}/edit-content/`, typed);
  const [setting] = productIn(id).listingSettings;
  expect(setting?.switches.map(({ platformPrice }) => platformPrice)).toEqual([1200, 1200]);
});

test('a price change is held where the page shows a price that somebody else has set, also if the new one was sent before', async () => {
  const ids = [put({ name: 'Hat' }), put({ name: 'Shoes', listedOn: ['RAKUMA'] })] as const;
  server.change((state) => {
    const seller = sellerOf(state);
    seller.parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
    };
    const { listingSettings, variations } = productOf(seller, ids[1]);
    const variationId = variations[0]?.variationId ?? 0;
    listingSettings[0]?.pages[0]?.observed.prices.push({
      variationId,
      price: 1200,
      changedAt: time.toISOString(),
    });
  });
  const base_price_change = { kind: 'SET_TO', amount: 1000, adjustment: null };
  const order = orderOf('SET_PRICE', { base_price_change, platform_price_changes: {} }, ids);
  const { body } = await post('api/bulk-operations/', { ...order, creating_request_id: 'prices' });
  const path = `api/bulk-operations/${body.bulk_operation_id}`;
  const prices = { base_price: 1000, variation_prices: {}, platform_prices: {} };
  for (const item of (await get(`${path}/pending-items/`)).body.pending_items) {
    await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
      device_id: 'pc',
      price_change: { read_prices: prices, new_prices: prices },
    });
  }
  expect((await get(`${path}/items/?offset=0&limit=9&only_failed=false`)).body).toMatchObject({
    bulk_operation_items: [{ state: 'WARNING_HELD' }, { state: 'SUCCEEDED' }],
  });
});

test('a price change that was taken back before its page heard of it does not run again with a later one', async () => {
  const id = put({ listedOn: ['RAKUMA'] });
  letMainPcWork();
  const sale = await changePrice(id, 1000, 900);
  expect(await runningIds()).toEqual([sale]);
  await changePrice(id, 900, 1000);
  expect(await runningIds()).toEqual([]);
  const raise = await changePrice(id, 1000, 1200);
  expect(await runningIds()).toEqual([raise]);
});

test('a price change runs until a page that waits to be listed anew has the new price', async () => {
  const id = put({ listedOn: ['RAKUMA'] });
  letMainPcWork();
  await post('api/bulk-operations/start-relisting/', {
    product_list_query: { tab: 'ALL' },
    selected_product_ids: [id],
    platform_codes: ['RAKUMA'],
    creating_request_id: 'relisting',
  });
  const raise = await changePrice(id, 1000, 1200);
  expect(await runningIds()).toContain(raise);
  server.change((state) => {
    const page = productOf(sellerOf(state), id).listingSettings[0]?.pages[0];
    for (const shown of page?.lastSent?.variations ?? []) shown.price = 1200;
  });
  expect(await runningIds()).not.toContain(raise);
});

async function changePrice(id: number, price: number, newPrice: number): Promise<number> {
  later(1);
  const base_price_change = { kind: 'SET_TO', amount: newPrice, adjustment: null };
  const order = orderOf('SET_PRICE', { base_price_change, platform_price_changes: {} }, [id]);
  const creating_request_id = String(newPrice);
  const { body } = await post('api/bulk-operations/', { ...order, creating_request_id });
  const path = `api/bulk-operations/${body.bulk_operation_id}/pending-items/`;
  const [item] = (await get(path)).body.pending_items;
  await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
    device_id: 'pc',
    price_change: { read_prices: pricesOf(price), new_prices: pricesOf(newPrice) },
  });
  return body.bulk_operation_id;
}

async function runningIds(): Promise<readonly number[]> {
  return (await get('api/bulk-operations/running/')).body.bulk_operations.map(
    (one: { readonly bulk_operation_id: number }) => one.bulk_operation_id,
  );
}

function adjustmentOf(
  productIds: readonly number[],
  adjustment: { readonly kind: string; readonly adjustment_value: string },
  platform_price_changes: object = {},
) {
  const base_price_change = { kind: 'ADJUST', amount: null, adjustment };
  return orderOf('SET_PRICE', { base_price_change, platform_price_changes }, productIds);
}

const pricesOf = (base_price: number) => ({
  base_price,
  variation_prices: {},
  platform_prices: {},
});
