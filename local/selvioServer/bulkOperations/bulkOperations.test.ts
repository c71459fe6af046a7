import { expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { commentTasksOf } from '../messages/commentTasks.ts';
import { productOf } from '../products/productLookup.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { releaseAccount } from '../seller/releaseAccount.ts';
import { sellerOf } from '../sellerState.ts';
import { sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import {
  get,
  later,
  openServerForEachTest,
  orderOf,
  post,
  productIn,
  put,
  server,
} from './testing/bulkOrders.ts';

openServerForEachTest();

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
  [
    'SET_PRICE',
    {
      base_price_change: { kind: 'UNCHANGED', amount: null, adjustment: null },
      platform_price_changes: { RAKUMA: { kind: 'CLEAR', adjustment: null } },
    },
    { listedOn: ['MERCARI'] },
    'NO_LISTING_SETTING_ON_PLATFORM',
  ],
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
    // On the account that was given up, the products are still on sale.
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
  // Comments answer buyers, and so they are sent although these prices are yet to change.
  const prices = {
    base_price_change: { kind: 'SET_TO', amount: 900, adjustment: null },
    platform_price_changes: {},
  };
  await post('api/bulk-operations/', {
    ...orderOf('SET_PRICE', prices, ids),
    creating_request_id: 'prices',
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
  const { bulk_operation_id, is_already_started } = (await send('値下げしました')).body;
  expect(is_already_started).toBe(true);
  expect(commentTasksOf(sellerOf(server.state)).tasks).toHaveLength(1);

  // The coat is bought before the comment gets there: nobody is advised to try again later.
  const pc = { device_id: 'pc' };
  const newPc = { ...pc, device_name: 'PC', should_take_over: false };
  await post('api/platform-operating-devices/', newPc);
  const platform_account_id = accountInUseOf(sellerOf(server.state), 'MERCARI')?.platformAccountId;
  const { claimed_comment_task: task } = (
    await post('api/comment-tasks/claim/', { ...pc, platform_account_id })
  ).body;
  await post(`api/comment-tasks/${task.comment_task_id}/receive-report/`, {
    claim_id: task.claim_id,
    report_kind: 'LISTING_STATE_CHANGED',
  });
  const items = `api/bulk-operations/${bulk_operation_id}/items/?offset=0&limit=9&only_failed=true`;
  expect((await get(items)).body.bulk_operation_items).toMatchObject([
    { worst_outcome_reason: 'LISTING_STATE_CHANGED', error_number: 'E-COMMENT-187' },
  ]);
});
