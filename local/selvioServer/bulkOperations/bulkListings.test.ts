import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { shownHashOf } from '../listings/listingAttentions.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { changeStock } from '../stock/changeStock.ts';
import { relinkPage } from '../testing/relinkPage.ts';
import { pageIdsBehindOf } from './bulkKind.ts';
import { bulkOperationsOf } from './startBulkOperation.ts';
import {
  get,
  openServerForEachTest,
  orderOf,
  post,
  productIn,
  put,
  server,
} from './testing/bulkOrders.ts';

openServerForEachTest();

test('a marketplace that lacks a setting or a login is told as left out, and the others get the listing', async () => {
  const ids = [
    put({ name: 'Mug' }),
    put({ name: 'Cup' }),
    // Its listing was made by hand, and has all that it needs there.
    put({ name: 'Plate', listedOn: ['RAKUMA'] }),
    put({ name: 'Bowl' }),
  ];
  const codes = ['MERCARI', 'RAKUMA'] as const;
  server.change((state) => {
    const seller = sellerOf(state);
    for (const [place, id] of ids.entries()) {
      const product = productOf(seller, id);
      for (const code of codes) {
        const setting = addListingSetting({ seller, state }, product, sellOn(state, code));
        const isComplete = code === 'MERCARI' || place % 2 === 1;
        setting.listingFields = isComplete ? { ...USUAL_LISTING_FIELDS[code] } : {};
      }
    }
  });
  const schedule = {
    first_scheduled_at: '2026-04-02T11:00:00.000Z',
    products_per_scheduled_time: 1,
    scheduling_interval_minutes: 30,
  };
  const list = (creating_request_id: string, productIds: readonly number[]) =>
    post('api/bulk-operations/', {
      ...orderOf('START_LISTING', { platform_codes: codes, ...schedule }, productIds),
      creating_request_id,
    });
  const { items } = (await list('first', ids.slice(0, 3))).body.items_plan;
  expect(items).toMatchObject(Array(3).fill({ declined_reason: null }));
  const times = ids
    .slice(0, 3)
    .map((id) =>
      productIn(id).listingSettings.flatMap(
        ({ tasks }) => tasks[0]?.scheduledAt.slice(11, 16) ?? [],
      ),
    );
  expect(times).toEqual([['11:00'], ['11:30', '11:30'], ['12:00']]);
  server.change((state) => {
    const account = accountInUseOf(sellerOf(state), 'RAKUMA');
    if (account) account.externalAccountId = null;
  });
  await list('before the login', ids.slice(3));
  // The products are on sale elsewhere: that has gone well.
  const leftOut = {
    excluded_platform_counts: [
      { platform_code: 'RAKUMA', sell_refusal_reason: 'NEEDS_SETTING', item_count: 1 },
    ],
    item_count_by_state: { DECLINED: 0 },
  };
  expect((await get('api/bulk-operations/history/?offset=0&limit=9')).body).toMatchObject({
    bulk_operations: [leftOut, leftOut],
  });
});

test('a bulk listing chooses no marketplace for which the product lacks something', async () => {
  const id = put({ name: 'Mug' });
  server.change((state) => {
    const seller = sellerOf(state);
    const setting = addListingSetting(
      { seller, state },
      productOf(seller, id),
      sellOn(state, 'MERCARI'),
    );
    setting.listingFields = { ...USUAL_LISTING_FIELDS.MERCARI };
    sellOn(state, 'RAKUMA');
  });
  const parameters = {
    platform_codes: ['MERCARI', 'RAKUMA'],
    first_scheduled_at: null,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  };
  const order = orderOf('START_LISTING', parameters, [id]);
  await post('api/bulk-operations/', { ...order, creating_request_id: 'all' });
  expect(productIn(id).listingSettings).toMatchObject([{ platformCode: 'MERCARI', tasks: [{}] }]);
});

test('products get their first settings on a marketplace in bulk, and are listed there then', async () => {
  const id = put({ name: 'Mug', listedOn: ['MERCARI'] });
  const draftId = put({ name: 'Cup' });
  server.change((state) => sellOn(state, 'YAHOO_AUCTION'));
  const start = async (kind: string, parameters: object) => {
    const order = orderOf(kind, parameters, [id, draftId]);
    const answer = await post('api/bulk-operations/preview/', order);
    await post('api/bulk-operations/', { ...order, creating_request_id: randomUUID() });
    return answer.body.items_plan.items;
  };
  const listing = {
    platform_codes: ['MERCARI', 'YAHOO_AUCTION'],
    first_scheduled_at: null,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  };
  expect(await start('START_LISTING', listing)).toMatchObject([
    { declined_reason: 'PRODUCT_ON_SALE' },
    { declined_reason: 'NO_PLATFORM_TO_SELL' },
  ]);
  const { category_id, ship_method } = USUAL_LISTING_FIELDS.YAHOO_AUCTION;
  const platform_code = 'YAHOO_AUCTION';
  const shipping = { shipping_method_choice: 'VALUE', shipping_method: ship_method };
  // Sellers change it for all their products at once.
  expect(await start('SET_SHIPPING_METHOD', { platform_code, ...shipping })).toMatchObject([
    { declined_reason: 'NO_LISTING_SETTING_ON_PLATFORM' },
    { declined_reason: 'NO_LISTING_SETTING_ON_PLATFORM' },
  ]);
  expect(await start('SET_CATEGORY', { platform_code, category_id })).toMatchObject([
    { declined_reason: null },
    { declined_reason: null },
  ]);
  await start('SET_SHIPPING_METHOD', { platform_code, ...shipping });
  expect(productIn(id).listingSettings[1]?.switches).toMatchObject([{ isOn: false }]);
  expect(await start('START_LISTING', listing)).toMatchObject([
    { declined_reason: null },
    { declined_reason: null },
  ]);
});

test('what has sold out or was stopped there is not called on sale, though a shop keeps its page', async () => {
  const listedOn = ['MERCARI_SHOPS'] as const;
  const soldOutId = put({ listedOn, variations: [{ stock: 0 }] });
  const stoppedId = put({ listedOn });
  const importedId = put({ listedOn });
  server.change((state) => {
    const [page] = productOf(sellerOf(state), stoppedId).listingSettings[0]?.pages ?? [];
    Object.assign(page ?? {}, { state: 'PAUSED', stopCause: 'EXTERNAL' });
    // Imported, and the marketplace doesn't tell everything of its listing.
    const [setting] = productOf(sellerOf(state), importedId).listingSettings;
    Object.assign(setting ?? {}, { listingFields: {} });
  });
  const ids = [soldOutId, stoppedId, put({ listedOn }), importedId];
  const parameters = {
    platform_codes: listedOn,
    first_scheduled_at: null,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  };
  const order = orderOf('START_LISTING', parameters, ids);
  const { body } = await post('api/bulk-operations/preview/', order);
  expect(
    body.items_plan.items.map(
      ({ declined_reason }: { declined_reason: string }) => declined_reason,
    ),
  ).toEqual(['NO_PLATFORM_TO_SELL', 'NO_PLATFORM_TO_SELL', 'PRODUCT_ON_SALE', 'PRODUCT_ON_SALE']);
});

test('a listing that is taken back or sold out before anything was listed was not made', async () => {
  const ids = ['Mug', 'Cup', 'Bag', 'Vase'].map((name) => put({ name }));
  const platform_codes = ['MERCARI', 'RAKUMA'] as const;
  server.change((state) => {
    const seller = sellerOf(state);
    for (const [id, code] of ids.flatMap((id) =>
      platform_codes.map((code) => [id, code] as const),
    )) {
      const setting = addListingSetting(
        { seller, state },
        productOf(seller, id),
        sellOn(state, code),
      );
      setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
    }
  });
  const schedule = {
    first_scheduled_at: null,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  };
  const listing = orderOf('START_LISTING', { platform_codes, ...schedule }, ids);
  await post('api/bulk-operations/', { ...listing, creating_request_id: 'listing' });
  // The mug has got to one of the marketplaces.
  server.change((state) => {
    const [setting] = productOf(sellerOf(state), ids[0] ?? 0).listingSettings;
    if (setting) setting.tasks = [];
  });
  // Whether the bag was listed, nobody knew until the seller had looked.
  const uncertainIds = server.change((state) =>
    productOf(sellerOf(state), ids[2] ?? 0).listingSettings.flatMap(({ tasks }) =>
      tasks.map((task) => {
        task.state = 'UNCERTAIN';
        return task.listingTaskId;
      }),
    ),
  );
  for (const id of uncertainIds) {
    await post(`api/listing-tasks/${id}/resolve-uncertain/`, {
      resolution_choice: 'WITHDRAW',
      is_relist_confirmed: false,
      listing_to_link: null,
    });
  }
  server.change((state) => {
    const vase = productOf(sellerOf(state), ids[3] ?? 0);
    for (const { variationId } of vase.variations) changeStock(vase, variationId, 0);
  });
  const withdrawal = orderOf('WITHDRAW', { platform_codes, listing_switch_ids: [] }, ids);
  await post('api/bulk-operations/', { ...withdrawal, creating_request_id: 'withdrawal' });
  expect((await get('api/bulk-operations/history/?offset=1&limit=1')).body).toMatchObject({
    bulk_operations: [
      {
        item_count_by_state: { SUCCEEDED: 1, SUPERSEDED: 2, DECLINED: 1 },
        declined_reason_counts: [{ reason: 'OUT_OF_STOCK', item_count: 1 }],
      },
    ],
  });
});

test.each([
  [null, { tasks: [], pages: [{ endingCause: null }] }, 'SUPERSEDED'],
  // Until the planned time the mug is not on sale.
  [
    '2026-04-02T11:00:00.000Z',
    { tasks: [{}], pages: [{ endingCause: 'WITHDRAWN' }] },
    'AWAITING_RESULT',
  ],
])('listed in bulk before its page has ended, for %s', async (first_scheduled_at, left, state) => {
  const id = put({ name: 'Mug', listedOn: ['MERCARI'] });
  const platform_codes = ['MERCARI'];
  const schedule = {
    first_scheduled_at,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  };
  for (const order of [
    orderOf('WITHDRAW', { platform_codes, listing_switch_ids: [] }, [id]),
    orderOf('START_LISTING', { platform_codes, ...schedule }, [id]),
  ]) {
    await post('api/bulk-operations/', { ...order, creating_request_id: order.operation_kind });
  }
  expect(productIn(id).listingSettings).toMatchObject([{ switches: [{ isOn: true }], ...left }]);
  // The result stays the same when the page is to end for another reason.
  server.change((serverState) => {
    for (const one of productOf(sellerOf(serverState), id).variations) one.stock = 0;
  });
  expect((await get('api/bulk-operations/history/?offset=1&limit=1')).body).toMatchObject({
    bulk_operations: [{ item_count_by_state: { [state]: 1 } }],
  });
});

test.each([
  ['WITHDRAW', { platform_codes: ['MERCARI'], listing_switch_ids: [] }],
  ['TRASH', { page_ending_confirmed: true }],
])(
  '%s in bulk is taken back where the listing is turned on by itself, and no sale runs it again',
  async (kind, parameters) => {
    const id = put({ name: 'Mug', listedOn: ['MERCARI', 'RAKUMA'] });
    const order = orderOf(kind, parameters, [id]);
    await post('api/bulk-operations/', { ...order, creating_request_id: 'order' });
    if (kind === 'TRASH') await post(`api/products/${id}/restore/`);
    for (const { switches } of productIn(id).listingSettings) {
      await post(`api/listing-switches/${switches[0]?.listingSwitchId}/turn-on/`, {});
    }
    server.change((state) => {
      recordSale(state, productOf(sellerOf(state), id), { on: 'RAKUMA', at: new Date() });
    });
    expect((await get('api/bulk-operations/history/?offset=0&limit=1')).body).toMatchObject({
      bulk_operations: [{ item_count_by_state: { SUPERSEDED: 1 } }],
    });
  },
);

test('a variation that was taken off the page for all is put back in bulk, once the page has it', async () => {
  const id = put({
    name: 'Mug',
    listedOn: ['MERCARI_SHOPS'],
    variations: [{ name: 'Red' }, { name: 'White' }],
  });
  server.change((state) => {
    const [setting] = productOf(sellerOf(state), id).listingSettings;
    const white = setting?.switches[1];
    for (const listed of setting?.pages.flatMap((page) => page.listedVariations) ?? []) {
      if (listed.variationId === white?.variationId) listed.isRemoved = true;
    }
    if (white) white.isOn = false;
  });
  const schedule = { products_per_scheduled_time: null, scheduling_interval_minutes: null };
  const order = (first_scheduled_at: string | null) =>
    orderOf(
      'START_LISTING',
      { platform_codes: ['MERCARI_SHOPS'], ...schedule, first_scheduled_at },
      [id],
    );
  // Nothing can be planned: the open page would take the variation in at once.
  const planned = await post('api/bulk-operations/preview/', order('2026-04-02T11:00:00.000Z'));
  expect(planned.body.items_plan.items).toMatchObject([{ declined_reason: 'PRODUCT_ON_SALE' }]);
  await post('api/bulk-operations/', { ...order(null), creating_request_id: 'white' });
  expect(productIn(id).listingSettings).toMatchObject([
    { switches: [{ isOn: true }, { isOn: true }], tasks: [], pages: [{ endingCause: null }] },
  ]);
  expect((await get('api/bulk-operations/running/')).body.bulk_operations).toMatchObject([
    { awaiting_result_item_count: 1 },
  ]);
});

test('a size that the seller has left out stays away from where the others are sold', async () => {
  const id = put({
    name: 'Shirt',
    listedOn: ['MERCARI'],
    variations: [{ name: 'S' }, { name: 'M' }],
  });
  const settingNow = () => productIn(id).listingSettings[0];
  const turnOff = (place: number) =>
    post(`api/listing-switches/${settingNow()?.switches[place]?.listingSwitchId}/turn-off/`, {
      confirmed_product_deleting_page_count: null,
    });
  await post(`api/products/${id}/variations/`, {
    name: 'L',
    stock: 1,
    sku_code: null,
    jan_code: null,
    chosen_listing_switches: [{ listing_setting_id: settingNow()?.listingSettingId, is_on: false }],
    variation_price: null,
    platform_prices: [],
  });
  await turnOff(0);
  const schedule = { products_per_scheduled_time: null, scheduling_interval_minutes: null };
  const listAll = (creating_request_id: string) =>
    post('api/bulk-operations/', {
      ...orderOf(
        'START_LISTING',
        { platform_codes: ['MERCARI'], ...schedule, first_scheduled_at: null },
        [id],
      ),
      creating_request_id,
    });
  const switchesOn = () => settingNow()?.switches.map(({ isOn }) => isOn);
  expect((await listAll('while M is sold')).body.items_plan.items).toMatchObject([
    { declined_reason: 'PRODUCT_ON_SALE' },
  ]);
  expect(switchesOn()).toEqual([false, true, false]);
  await post('api/bulk-operations/', {
    ...orderOf('WITHDRAW', { platform_codes: ['MERCARI'], listing_switch_ids: [] }, [id]),
    creating_request_id: 'withdrawal',
  });
  expect(switchesOn()).toEqual([false, false, false]);
  await listAll('after a withdrawal');
  expect(switchesOn()).toEqual([false, true, false]);
  await turnOff(1);
  await listAll('anew');
  expect(switchesOn()).toEqual([true, true, true]);

  // Whoever has withdrawn all in bulk takes that back.
  await turnOff(0);
  await post(`api/products/${id}/withdraw/`, {
    platform_codes: ['MERCARI'],
    listing_switch_ids: [],
    confirmed_product_deleting_page_count: null,
  });
  expect(switchesOn()).toEqual([false, false, false]);
  await listAll('after a holiday');
  expect(switchesOn()).toEqual([false, true, true]);
});

test.each([
  { variations: [{ name: '25', stock: 0 }, { name: '26' }] },
  { variations: [{ stock: 0 }] },
])(
  'what is back in stock stays away from where the seller has not ticked it: %j',
  async (sizes) => {
    const platform_codes = ['MERCARI', 'RAKUMA'] as const;
    const id = put({ name: 'Shoes', listedOn: platform_codes, ...sizes });
    const schedule = { products_per_scheduled_time: null, scheduling_interval_minutes: null };
    const tasksAfterListing = async (stocked: readonly string[]) => {
      server.change((state) => {
        const product = productOf(sellerOf(state), id);
        changeStock(product, Number(product.variations[0]?.variationId), 0);
        for (const setting of product.listingSettings) {
          if (setting.pages[0]) setting.pages[0].state = 'ENDED';
          setting.tasks = [];
        }
      });
      const { listingSettings, variations } = productIn(id);
      await post(`api/variations/${variations[0]?.variationId}/restore-stock-from-zero/`, {
        stock_before: 0,
        stock_after: 1,
        listing_switch_ids_to_list: listingSettings
          .filter(({ platformCode }) => stocked.includes(platformCode))
          .map(({ switches }) => switches[0]?.listingSwitchId),
        device_id: null,
      });
      await post('api/bulk-operations/', {
        ...orderOf('START_LISTING', { platform_codes, ...schedule, first_scheduled_at: null }, [
          id,
        ]),
        creating_request_id: stocked.join() || 'none',
      });
      return productIn(id).listingSettings.map(({ tasks }) => tasks.length);
    };
    expect(await tasksAfterListing([])).toEqual([1, 1]);
    expect(await tasksAfterListing(['MERCARI'])).toEqual([1, 0]);
  },
);

test('a size that is back for one marketplace only stays away from the other until the seller turns it on there', async () => {
  const platform_codes = ['MERCARI', 'RAKUMA'] as const;
  const variations = [{ name: '25' }, { name: '26' }];
  const id = put({ name: 'Shoes', listedOn: platform_codes, variations });
  const setStock = (stock: number) =>
    server.change((state) => {
      const product = productOf(sellerOf(state), id);
      changeStock(product, Number(product.variations[0]?.variationId), stock);
      for (const page of product.listingSettings.flatMap(({ pages }) => pages)) {
        page.state = 'ENDED';
      }
    });
  const order = (kind: string, parameters: object) =>
    post('api/bulk-operations/', {
      ...orderOf(kind, { platform_codes, ...parameters }, [id]),
      creating_request_id: randomUUID(),
    });
  const listAll = async () => {
    await order('START_LISTING', {
      first_scheduled_at: null,
      products_per_scheduled_time: null,
      scheduling_interval_minutes: null,
    });
    return productIn(id).listingSettings.map(({ tasks }) => tasks.length);
  };
  setStock(0);
  const idsOf25 = productIn(id).listingSettings.map(({ switches: [own] }) => own?.listingSwitchId);
  await post(
    `api/variations/${productIn(id).variations[0]?.variationId}/restore-stock-from-zero/`,
    {
      stock_before: 0,
      stock_after: 1,
      listing_switch_ids_to_list: idsOf25.slice(0, 1),
      device_id: null,
    },
  );
  await order('WITHDRAW', { listing_switch_ids: [] });
  setStock(1);
  expect(await listAll()).toEqual([2, 1]);

  // Nothing is there to be listed yet.
  setStock(0);
  await post(`api/listing-switches/${idsOf25[1]}/turn-on/`);
  setStock(1);
  expect(await listAll()).toEqual([2, 2]);
});

test('a size whose listing turned out to be another thing isn’t listed with the others in bulk', async () => {
  const variations = [{ name: 'S' }, { name: 'M' }];
  const id = put({ name: 'Shirt', listedOn: ['MERCARI'], variations });
  const otherId = put({ name: 'Cap' });
  const [page] = productIn(id).listingSettings[0]?.pages ?? [];
  await relinkPage(server, page, otherId);
  const schedule = { products_per_scheduled_time: null, scheduling_interval_minutes: null };
  const parameters = { platform_codes: ['MERCARI'], ...schedule, first_scheduled_at: null };
  await post('api/bulk-operations/', {
    ...orderOf('START_LISTING', parameters, [id]),
    creating_request_id: randomUUID(),
  });
  expect(productIn(id).listingSettings).toMatchObject([
    { switches: [{ isOn: false }, { isOn: true }], tasks: [] },
  ]);
});

test('failed listings are sent again once, and a price change that a marketplace refuses is not', async () => {
  const variations = [{ name: 'Red' }, { name: 'Blue' }];
  const ids = [put({ name: 'Mug', variations }), put({ name: 'Cup', variations })];
  const listedId = put({ name: 'Plate', listedOn: ['YAHOO_FURIMA'] });
  const codes = ['YAHOO_FURIMA', 'MERCARI'] as const;
  server.change((state) => {
    const seller = sellerOf(state);
    for (const [id, code] of ids.flatMap((id) => codes.map((code) => [id, code] as const))) {
      const product = productOf(seller, id);
      const setting = addListingSetting({ seller, state }, product, sellOn(state, code));
      setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
    }
  });
  const orders = {
    START_LISTING: {
      platform_codes: codes,
      first_scheduled_at: null,
      products_per_scheduled_time: null,
      scheduling_interval_minutes: null,
    },
    SET_STOCK: {
      stock_change_method: 'INCREASE_BY',
      stock_quantity: 5,
      page_ending_confirmed: true,
    },
    SET_PRICE: {
      base_price_change: { kind: 'SET_TO', amount: 900, adjustment: null },
      platform_price_changes: {},
    },
  };
  const start = async (
    kind: keyof typeof orders,
    productIds: readonly number[],
    creating_request_id: string,
    parameters: object = orders[kind],
  ) =>
    (
      await post('api/bulk-operations/', {
        ...orderOf(kind, parameters, productIds),
        creating_request_id,
      })
    ).body.bulk_operation_id;
  const itemsOf = async (operationId: number) =>
    (await get(`api/bulk-operations/${operationId}/items/?offset=0&limit=9&only_failed=false`))
      .body;

  const first = await start('START_LISTING', ids, 'first');
  // One variation of each has failed on one marketplace. All else was listed, and has ended since.
  server.change((state) => {
    for (const [place, id] of ids.entries()) {
      for (const setting of productOf(sellerOf(state), id).listingSettings) {
        setting.tasks = setting.platformCode === codes[place] ? setting.tasks.slice(1) : [];
        for (const task of setting.tasks) task.state = 'FAILED';
      }
    }
  });
  const { can_resend_failed_items, operation_parameters } = await itemsOf(first);
  expect(can_resend_failed_items).toBe(true);
  const second = await start('START_LISTING', ids, 'again', operation_parameters);
  expect(ids.map((id) => productIn(id).listingSettings.map(({ tasks }) => tasks.length))).toEqual([
    [1, 0],
    [0, 1],
  ]);
  expect(await itemsOf(first)).toMatchObject({
    bulk_operation_items: [{ state: 'SUPERSEDED' }, { state: 'SUPERSEDED' }],
    can_resend_failed_items: false,
  });
  expect((await itemsOf(second)).bulk_operation_items).toMatchObject([
    { state: 'AWAITING_RESULT' },
    { state: 'AWAITING_RESULT' },
  ]);

  // Whoever lists one of them from its own screen has yet to see whether it works.
  server.change((state) => {
    for (const { tasks } of productOf(sellerOf(state), ids[0] ?? 0).listingSettings) {
      for (const task of tasks) task.state = 'FAILED';
    }
  });
  await post(`api/products/${ids[0]}/start-listing/`, {
    platform_codes: codes,
    scheduled_at: null,
  });
  expect((await itemsOf(second)).bulk_operation_items).toMatchObject([
    { state: 'SUPERSEDED' },
    { state: 'AWAITING_RESULT' },
  ]);

  const stockChange = await start('SET_STOCK', [listedId], 'stock');
  const priceChange = await start('SET_PRICE', [listedId], 'price');
  server.change((state) => {
    const seller = sellerOf(state);
    const product = productOf(seller, listedId);
    product.basePrice = 900;
    for (const item of bulkOperationsOf(seller).operations.at(-1)?.items ?? []) {
      Object.assign(item, { outcome: 'DONE', taskIds: pageIdsBehindOf(seller, product) });
    }
    const [setting] = product.listingSettings;
    for (const page of setting?.pages ?? []) {
      page.contentIssue = {
        state: 'REJECTED_BY_PLATFORM',
        errorNumber: 'E-PLATFORM-001',
        platformErrorCode: null,
        platformMessage: null,
        contentHash: setting ? shownHashOf(product, setting, page, sellerSettingsOf(seller)) : '',
      };
    }
  });
  expect(await itemsOf(priceChange)).toMatchObject({
    failed_item_count: 1,
    can_resend_failed_items: false,
  });
  // The stock itself has changed. A seller who is told of a failure would add the pieces once more.
  expect(await itemsOf(stockChange)).toMatchObject({ failed_item_count: 0 });
});

test('listings that are on sale or ran out are made anew, and no others', async () => {
  const [auction, sold, shop] = [
    put({ name: 'Radio', listedOn: ['YAHOO_AUCTION', 'RAKUMA'] }),
    put({ name: 'Lamp', listedOn: ['YAHOO_AUCTION'] }),
    put({ name: 'Mug', listedOn: ['MERCARI_SHOPS'] }),
  ];
  server.change((state) => {
    for (const [id, stopCause] of [
      [auction, 'EXPIRED'],
      [sold, 'SOLD'],
    ] as const) {
      const page = productOf(sellerOf(state), id).listingSettings[0]?.pages[0];
      if (page) Object.assign(page, { state: 'ENDED', stopCause });
    }
  });
  const order = {
    product_list_query: { tab: 'ALL' },
    selected_product_ids: [auction, sold, shop],
    platform_codes: ['YAHOO_AUCTION', 'RAKUMA', 'MERCARI_SHOPS'],
  };
  const { relisting_plan } = (await post('api/bulk-operations/preview-relisting/', order)).body;
  expect(relisting_plan).toMatchObject({
    relisted_page_count: 2,
    items: [
      { declined_reason: null },
      { declined_reason: 'PAGE_NOT_ON_SALE_NOR_EXPIRED' },
      { declined_reason: 'PLATFORM_HAS_QUANTITY' },
    ],
  });
  expect(productIn(auction).listingSettings[0]?.tasks).toEqual([]);
  const start = { ...order, creating_request_id: 'relisting' };
  expect((await post('api/bulk-operations/start-relisting/', start)).body).toMatchObject({
    relisting_plan,
  });
  const tasks = productIn(auction).listingSettings.map((one) => one.tasks.length);
  expect(tasks).toEqual([1, 1]);

  const running = async () => (await get('api/bulk-operations/running/')).body.bulk_operations;
  expect(await running()).toHaveLength(1);
  // Until the seller has filled in what a new listing needs, nothing is under way.
  server.change((state) => {
    for (const setting of productOf(sellerOf(state), auction).listingSettings) {
      setting.listingFields = {};
    }
  });
  expect(await running()).toEqual([]);
});

test('a size without pieces is not listed anew with the others, nor later by itself', async () => {
  const id = put({
    name: 'Coat',
    listedOn: ['YAHOO_AUCTION'],
    variations: [{ name: 'S', stock: 0 }, { name: 'M' }],
  });
  const [small] = productIn(id).variations;
  const { body } = await post('api/bulk-operations/start-relisting/', {
    product_list_query: { tab: 'ALL' },
    selected_product_ids: [id],
    platform_codes: ['YAHOO_AUCTION'],
    creating_request_id: 'relisting',
  });
  expect(body.relisting_plan).toMatchObject({
    relisted_page_count: 1,
    items: [
      {
        relist_targets: [
          { is_relisted: false, unmet_existence_conditions: ['OUT_OF_STOCK'] },
          { is_relisted: true },
        ],
      },
    ],
  });
  server.change((state) => changeStock(productOf(sellerOf(state), id), small?.variationId ?? 0, 1));
  expect(productIn(id).listingSettings).toMatchObject([{ tasks: [{}] }]);
});
