import { afterEach, beforeEach, expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { shownHashOf } from '../listings/listingAttentions.ts';
import { commentTasksOf } from '../messages/commentTasks.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { productOf } from '../products/productLookup.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { releaseAccount } from '../seller/releaseAccount.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { pageIdsBehindOf } from './bulkKind.ts';
import { bulkOperationsOf } from './startBulkOperation.ts';

let server: SelvioServer;
let get: ReturnType<typeof requestsTo>['get'];
let post: ReturnType<typeof requestsTo>['post'];
let time = new Date('2026-04-01T00:00:00Z');

beforeEach(async () => {
  time = new Date('2026-04-01T00:00:00Z');
  server = await startSelvioServer({ now: () => time });
  ({ get, post } = requestsTo(server));
});

afterEach(() => server.close());

const put = (content: Parameters<typeof putProduct>[1]) =>
  server.change((state) => putProduct(state, content).productId);
const productIn = (id: number) => productOf(sellerOf(server.state), id);
const later = (seconds: number) => {
  time = new Date(time.getTime() + seconds * 1000);
};

function orderOf(
  operation_kind: string,
  operation_parameters: object,
  selected_product_ids: readonly number[] | null = null,
) {
  return {
    operation_kind,
    operation_parameters,
    selected_product_ids,
    product_list_query: { tab: selected_product_ids ? 'ALL' : 'UNLISTED' },
  };
}

test('a preview changes nothing, and the start does what it has told', async () => {
  const mugs = [1, 2, 3].map((number) => put({ name: `Mug ${number}` }));
  const soldOut = put({ name: 'Plate', variations: [{ stock: 0 }] });
  const listed = put({ name: 'Coat', listedOn: ['MERCARI'] });
  const gone = 99_999;
  server.change((state) => {
    const seller = sellerOf(state);
    for (const id of [...mugs, soldOut]) {
      const setting = addListingSetting({ seller, state }, productOf(seller, id), 'MERCARI');
      setting.listingFields = USUAL_LISTING_FIELDS.MERCARI;
    }
  });
  const order = orderOf(
    'START_LISTING',
    {
      platform_codes: ['MERCARI', 'RAKUMA'],
      first_scheduled_at: '2026-04-02T00:00:00Z',
      products_per_scheduled_time: 2,
      scheduling_interval_minutes: 30,
    },
    [...mugs, soldOut, listed, gone],
  );
  const before = server.state;
  const { items_plan } = (await post('api/bulk-operations/preview/', order)).body;
  expect(server.state).toBe(before);
  expect(items_plan).toMatchObject({ applicable_item_count: 4 });
  expect(
    items_plan.items.map((one: { declined_reason: string | null }) => one.declined_reason),
  ).toEqual([null, null, null, 'NO_PLATFORM_TO_SELL', 'PRODUCT_ON_SALE', null]);

  const start = { ...order, creating_request_id: 'listing' };
  const { body: started } = await post('api/bulk-operations/', start);
  expect(started).toMatchObject({ is_already_started: false, items_plan });
  expect((await post('api/bulk-operations/', start)).body).toEqual({
    bulk_operation_id: started.bulk_operation_id,
    is_already_started: true,
    items_plan: null,
  });
  const times = mugs.map((id) => productIn(id).listingSettings[0]?.tasks[0]?.scheduledAt);
  expect(times.map((text) => text?.slice(11, 16))).toEqual(['00:00', '00:00', '00:30']);
  // One that was left out is as it was: it is not listed as soon as there is stock.
  expect(productIn(soldOut).listingSettings[0]?.switches[0]?.isOn).toBe(false);

  // What is planned already is neither planned once more nor said to be.
  const again = { ...start, selected_product_ids: mugs, creating_request_id: 'again' };
  await post('api/bulk-operations/', again);
  const { bulk_operations } = (await get('api/bulk-operations/history/?offset=0&limit=9')).body;
  expect(bulk_operations).toMatchObject([
    { declined_reason_counts: [{ reason: 'LISTING_TASK_REMAINING', item_count: 3 }] },
    {
      total_item_count: 6,
      decided_item_count: 6,
      item_count_by_state: { SUCCEEDED: 3, DECLINED: 3 },
      excluded_platform_counts: [{ platform_code: 'RAKUMA', item_count: 3 }],
    },
  ]);
  // Nothing runs until the first time has come, and then only what is planned for it.
  const running = async () => (await get('api/bulk-operations/running/')).body.bulk_operations;
  expect(await running()).toEqual([]);
  later(24 * 3600);
  expect(await running()).toMatchObject([{ awaiting_result_item_count: 2 }]);
});

test.each<[string, object, object, string | null]>([
  [
    'SET_STOCK',
    { stock_change_method: 'DECREASE_BY', stock_quantity: 2 },
    {},
    'STOCK_WOULD_BE_NEGATIVE',
  ],
  [
    'SET_STOCK',
    { stock_change_method: 'SET_TO', stock_quantity: 1 },
    {},
    'STOCK_ALREADY_AS_REQUESTED',
  ],
  ['SET_STOCK', { stock_change_method: 'SET_TO', stock_quantity: 0 }, {}, null],
  [
    'SET_STOCK',
    { stock_change_method: 'SET_TO', stock_quantity: 5 },
    { variations: [{ name: 'red' }, { name: 'blue' }] },
    'STOCK_MULTIPLE_VARIATIONS',
  ],
  ['TRASH', {}, { isTrashed: true }, 'TRASHING_PRODUCT_ALREADY_TRASHED'],
  ['TRASH', {}, { listedOn: ['MERCARI'] }, null],
  ['WITHDRAW', { platform_codes: ['RAKUMA'] }, { listedOn: ['MERCARI'] }, 'NOTHING_TO_WITHDRAW'],
  ['WITHDRAW', { platform_codes: ['MERCARI'] }, { listedOn: ['MERCARI'] }, null],
  ['COPY_LISTING', {}, { listedOn: ['MERCARI'] }, 'PRODUCT_ON_SALE'],
  [
    'SET_AUTO_RELIST',
    { platform_code: 'MERCARI' },
    { listedOn: ['MERCARI'] },
    'AUTO_RELIST_NOT_ALLOWED_ON_PLATFORM',
  ],
  [
    'SET_CATEGORY',
    { platform_code: 'MERCARI', category_id: '3' },
    {},
    'SELLING_NOT_ALLOWED_ON_PLATFORM',
  ],
  ['SET_CATEGORY', { platform_code: 'MERCARI', category_id: '3' }, { listedOn: ['MERCARI'] }, null],
  [
    'ADOPT_SUGGESTED_CATEGORY',
    { platform_code: 'MERCARI' },
    { listedOn: ['MERCARI'] },
    'CATEGORY_ALREADY_SET',
  ],
  ['RESTORE_FROM_TRASH', {}, {}, 'RESTORING_PRODUCT_NOT_IN_TRASH'],
  ['DELETE_FROM_TRASH', {}, { isTrashed: true, listedOn: ['MERCARI'] }, 'DELETION_PAGE_NOT_ENDED'],
  ['DELETE_FROM_TRASH', {}, { isTrashed: true }, null],
])('%s with %j on %j: %s', async (kind, parameters, content, reason) => {
  const fixed = {
    SET_STOCK: { page_ending_confirmed: true },
    TRASH: { page_ending_confirmed: true },
    WITHDRAW: { listing_switch_ids: [] },
    SET_AUTO_RELIST: { auto_relist_choice: 'ENABLED' },
    DELETE_FROM_TRASH: { deletion_confirmed: true },
  }[kind];
  const id = put({ name: 'Mug', ...content });
  const order = orderOf(kind, { ...parameters, ...fixed }, [id]);
  const answer = await post('api/bulk-operations/', { ...order, creating_request_id: 'one' });
  expect(answer.body.items_plan.items).toMatchObject([{ declined_reason: reason }]);
  expect(answer.httpStatus).toBe(reason ? 409 : 200);
});

test('a listing that would take its likes along stays, and the others are withdrawn', async () => {
  const id = put({ name: 'Mug', listedOn: ['MERCARI', 'MERCARI_SHOPS'] });
  const everywhere = { platform_codes: ['MERCARI', 'MERCARI_SHOPS'], listing_switch_ids: [] };
  const order = orderOf('WITHDRAW', everywhere, [id]);
  await post('api/bulk-operations/', { ...order, creating_request_id: 'one' });
  expect(productIn(id).listingSettings.map(({ switches }) => switches[0]?.isOn)).toEqual([
    false,
    true,
  ]);
  const history = async () =>
    (await get('api/bulk-operations/history/?offset=0&limit=9')).body.bulk_operations;
  expect(await history()).toMatchObject([{ item_count_by_state: { AWAITING_RESULT: 1 } }]);
  server.change((state) => {
    const [page] = productOf(sellerOf(state), id).listingSettings[0]?.pages ?? [];
    if (page) page.state = 'ENDED';
  });
  expect(await history()).toMatchObject([
    {
      item_count_by_state: { DECLINED: 1 },
      declined_reason_counts: [{ reason: 'PRODUCT_DELETION_NOT_CONFIRMED' }],
    },
  ]);
});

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
  await list('first', ids.slice(0, 3));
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

test('a withdrawal is not done where the product was just being listed', async () => {
  const id = put({ name: 'Mug', listedOn: ['MERCARI'] });
  const platform_account_id = server.change((state) => {
    const seller = sellerOf(state);
    const code = sellOn(state, 'RAKUMA');
    const setting = addListingSetting({ seller, state }, productOf(seller, id), code);
    setting.listingFields = { ...USUAL_LISTING_FIELDS.RAKUMA };
    return setting.platformAccountId;
  });
  await post(`api/products/${id}/start-listing/`, {
    platform_codes: ['RAKUMA'],
    scheduled_at: null,
  });
  const pc = { device_id: 'pc' };
  const newPc = { ...pc, device_name: 'PC', should_take_over: false };
  await post('api/platform-operating-devices/', newPc);
  await post('api/listing-tasks/claim/', { ...pc, platform_account_id });
  const everywhere = { platform_codes: ['MERCARI', 'RAKUMA'], listing_switch_ids: [] };
  const order = { ...orderOf('WITHDRAW', everywhere, [id]), creating_request_id: 'one' };
  expect((await post('api/bulk-operations/', order)).body.items_plan).toMatchObject({
    applicable_item_count: 1,
    left_out_listing_switches: [{ platform_code: 'RAKUMA' }],
  });
  server.change((state) => {
    const [page] = productOf(sellerOf(state), id).listingSettings[0]?.pages ?? [];
    if (page) page.state = 'ENDED';
  });
  expect((await get('api/bulk-operations/history/?offset=0&limit=9')).body).toMatchObject({
    bulk_operations: [{ declined_reason_counts: [{ reason: 'LISTING_IN_PROGRESS' }] }],
  });
});

test('a listing that is taken back before anything was listed was not made', async () => {
  const ids = ['Mug', 'Cup', 'Bag'].map((name) => put({ name }));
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
  // Of the bag, nobody knew it until the seller had looked.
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
  const withdrawal = orderOf('WITHDRAW', { platform_codes, listing_switch_ids: [] }, ids);
  await post('api/bulk-operations/', { ...withdrawal, creating_request_id: 'withdrawal' });
  expect((await get('api/bulk-operations/history/?offset=1&limit=1')).body).toMatchObject({
    bulk_operations: [{ item_count_by_state: { SUCCEEDED: 1, SUPERSEDED: 2 } }],
  });
});

test.each([
  [null, { tasks: [], pages: [{ endingCause: null }] }],
  // Until then it is not on sale.
  ['2026-04-02T11:00:00.000Z', { tasks: [{}], pages: [{ endingCause: 'WITHDRAWN' }] }],
])('listed in bulk before its page has ended, for %s', async (first_scheduled_at, left) => {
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
});

test('nothing is promised for an account that was given up, and nothing waits for it', async () => {
  const id = put({ name: 'Mug', listedOn: ['MERCARI'] });
  const targets = { product_list_query: { tab: 'ALL' }, selected_product_ids: [id] };
  const sendComment = (creating_request_id: string) =>
    post('api/bulk-operations/start-comment-sending/', {
      ...targets,
      comment_body: '値下げしました',
      is_irrevocability_confirmed: true,
      creating_request_id,
    });
  const relist = (productId: number) =>
    post('api/bulk-operations/start-relisting/', {
      ...targets,
      selected_product_ids: [productId],
      platform_codes: ['MERCARI'],
      creating_request_id: `relisting ${productId}`,
    });
  expect((await relist(put({ name: 'Bowl', listedOn: ['MERCARI'] }))).httpStatus).toBe(200);
  expect((await sendComment('before')).httpStatus).toBe(200);
  const withdrawal = orderOf('WITHDRAW', { platform_codes: ['MERCARI'], listing_switch_ids: [] }, [
    put({ name: 'Plate', listedOn: ['MERCARI'] }),
  ]);
  await post('api/bulk-operations/', { ...withdrawal, creating_request_id: 'withdrawal' });
  const fewer = {
    stock_change_method: 'DECREASE_BY',
    stock_quantity: 1,
    page_ending_confirmed: true,
  };
  const stockChange = await post('api/bulk-operations/', {
    ...orderOf('SET_STOCK', fewer, [put({ name: 'Cup', listedOn: ['MERCARI'] })]),
    creating_request_id: 'stock',
  });
  server.change((state) => {
    const seller = sellerOf(state);
    const account = accountInUseOf(seller, 'MERCARI');
    if (account) releaseAccount({ now: new Date(), seller, state }, account, 'RELINQUISHED');
  });
  for (const { body } of [await sendComment('after'), await relist(id)]) {
    expect(body.refusal_reason).toBe('NO_APPLICABLE_PRODUCTS');
  }
  const copying = await post('api/bulk-operations/preview/', orderOf('COPY_LISTING', {}, [id]));
  expect(copying.body.items_plan.items).toMatchObject([{ declined_reason: null }]);
  const trashing = orderOf('TRASH', { page_ending_confirmed: true }, [id]);
  await post('api/bulk-operations/', { ...trashing, creating_request_id: 'trash' });
  const { bulk_operations } = (await get('api/bulk-operations/history/?offset=0&limit=9')).body;
  expect(bulk_operations).toMatchObject([
    { operation_kind: 'TRASH', item_count_by_state: { SUCCEEDED: 1 } },
    // They are still on sale there.
    { operation_kind: 'SET_STOCK', item_count_by_state: { FAILED: 1 } },
    { operation_kind: 'WITHDRAW', item_count_by_state: { FAILED: 1 } },
    { operation_kind: 'SEND_COMMENT', item_count_by_state: { FAILED: 1 } },
    { operation_kind: 'RELIST', item_count_by_state: { FAILED: 1 } },
  ]);
  const { bulk_operation_id } = stockChange.body;
  const items = `api/bulk-operations/${bulk_operation_id}/items/?offset=0&limit=9&only_failed=false`;
  // Sent again, the change would take away another piece.
  expect((await get(items)).body).toMatchObject({ can_resend_failed_items: false });
});

test('a price change that stops halfway asks the seller, and leaves its products out elsewhere', async () => {
  for (const name of ['Mug', 'Plate']) put({ name });
  server.change((state) => {
    sellerOf(state).parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
    };
  });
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
  const pricesOf = (base_price: number) => ({
    base_price,
    variation_prices: {},
    platform_prices: {},
  });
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
  expect(items.bulk_operation_items.map(({ state }: { state: string }) => state).sort()).toEqual([
    'ABORTED',
    'SUCCEEDED',
  ]);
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

test('a price that nobody can ask leaves its product as it is, and the other products go on', async () => {
  const names = ['Cheap', 'Listed', 'Sold and deleted', 'Dear'] as const;
  const ids = names.map((name) => put({ name, listedOn: name === 'Listed' ? ['MERCARI'] : [] }));
  server.change((state) => {
    sellerOf(state).parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
    };
  });
  const adjustment = { kind: 'YEN', adjustment_value: '-900' };
  const order = orderOf(
    'SET_PRICE',
    { base_price_change: { kind: 'ADJUST', amount: null, adjustment }, platform_price_changes: {} },
    ids,
  );
  const { body: started } = await post('api/bulk-operations/', {
    ...order,
    creating_request_id: 'prices',
  });
  server.change((state) => {
    productOf(sellerOf(state), ids[2] ?? 0).isDeleted = true;
  });
  const path = `api/bulk-operations/${started.bulk_operation_id}`;
  const { pending_items } = (await get(`${path}/pending-items/`)).body;
  const newPrices = [-400, 100, null, 100];
  for (const [place, { bulk_operation_item_id }] of pending_items.entries()) {
    const pricesOf = (base_price: number) => ({
      base_price,
      variation_prices: {},
      platform_prices: {},
    });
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
  expect(bulk_operation_items).toMatchObject([
    { state: 'DECLINED', worst_outcome_reason: reason },
    { state: 'DECLINED', worst_outcome_reason: reason },
    { state: 'FAILED' },
    { state: 'SUCCEEDED' },
  ]);
  expect(sellerOf(server.state).products.map(({ basePrice }) => basePrice)).toEqual([
    1000, 1000, 1000, 100,
  ]);
});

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
  const pricesOf = (base_price: number) => ({
    base_price,
    variation_prices: {},
    platform_prices: {},
  });
  await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
    device_id: 'pc',
    price_change: { read_prices: pricesOf(1000), new_prices: pricesOf(3000) },
  });
  expect(productIn(id).listingSettings.map(({ switches }) => switches[0]?.platformPrice)).toEqual([
    3200, 3200,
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
  // Who is told that it failed brings the pieces once more.
  expect(await itemsOf(stockChange)).toMatchObject({ failed_item_count: 0 });
});

test('a comment is sent once, where buyers can read it, and to a confirmed seller only', async () => {
  const ids = [
    put({ name: 'Coat', listedOn: ['MERCARI', 'RAKUMA'] }),
    put({ name: 'Plate', listedOn: ['RAKUMA'] }),
    put({ name: 'Mug' }),
  ];
  const send = (comment_body: string, is_irrevocability_confirmed = true) =>
    post('api/bulk-operations/start-comment-sending/', {
      product_list_query: { tab: 'ALL' },
      selected_product_ids: ids,
      comment_body,
      is_irrevocability_confirmed,
      creating_request_id: 'comment',
    });
  expect((await send(' ')).body.refusal_reason).toBe('COMMENT_BODY_BLANK');
  expect((await send('長'.repeat(1001))).body).toMatchObject({
    refusal_reason: 'COMMENT_BODY_TOO_LONG',
    comment_sending_plan: { exceeded_comment_limits: [{ max_comment_length: 1000 }] },
  });
  expect((await send('値下げしました', false)).body).toMatchObject({
    refusal_reason: 'IRREVOCABILITY_NOT_CONFIRMED',
    comment_sending_plan: {
      target_page_count: 1,
      items: [
        { declined_reason: null, platform_codes: ['MERCARI'] },
        { declined_reason: 'NO_PAGE_ON_PLATFORM_WITH_PUBLIC_COMMENTS' },
        { declined_reason: 'NO_LISTED_VARIATION_ON_PAGE' },
      ],
    },
  });
  await send('値下げしました');
  expect((await send('値下げしました')).body).toMatchObject({ is_already_started: true });
  expect(commentTasksOf(sellerOf(server.state)).tasks).toHaveLength(1);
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
