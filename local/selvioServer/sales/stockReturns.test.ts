import { expect, test } from 'vitest';
import { sellerOf } from '../sellerState.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { cancellationQuestionOf } from './cancellationQuestion.ts';
import { recordSale } from './recordSale.ts';
import { cancelSale } from './saleCancellations.ts';
import { takeTradeState } from './takeTradeState.ts';
import {
  coat,
  endTrade,
  itemOn,
  movePageTo,
  openServerForEachTest,
  putCoat,
  readList,
  seeSold,
  server,
} from './testing/salesAtWork.ts';

openServerForEachTest();

test.each(['in the list', 'in the trash'])(
  'a cancelled piece of a product %s is in stock and on sale again once the seller says so',
  async (place) => {
    putCoat(['RAKUMA']);
    server.change((state) =>
      Object.assign(sellerOf(state).products[0]?.variations[0] ?? {}, { name: 'M' }),
    );
    const { externalItemId, platformAccountId } = itemOn('RAKUMA');
    seeSold('RAKUMA');
    await readList(platformAccountId, [
      { external_item_id: externalItemId, trade_state: 'CANCELLED' },
    ]);
    const { get, post } = requestsTo(server);
    if (place === 'in the trash') {
      await post(`api/products/${coat()?.productId}/trash/`, { is_page_ending_confirmed: true });
    }
    const [notification] = (await get('api/notifications/?offset=0&limit=9')).body.notifications;
    expect(notification).toMatchObject({
      notification_kind: 'SALE_CANCELLED',
      is_informational: false,
      product: { product_name: 'コート M' },
    });
    const switchId = coat()?.listingSettings[0]?.switches[0]?.listingSwitchId;
    const answer = () =>
      post(
        `api/sale-cancellations/${notification.answer_subject.subject_id}/answer-stock-return/`,
        {
          stock_return_choice: 'RETURN_STOCK',
          return_destination_variation_id: null,
          listing_switch_ids_to_list: [switchId],
          component_return_destinations: [],
        },
      );
    expect((await answer()).body).toMatchObject({
      returned_quantity: 1,
      relisted_listing_switches: [{ listing_switch_id: switchId }],
    });
    expect((await answer()).body.refusal_reason).toBe('NO_QUESTION_TO_ANSWER');
    expect(coat()).toMatchObject({
      isTrashed: false,
      variations: [{ stock: 1 }],
      listingSettings: [{ tasks: [{ listingSwitchIds: [switchId] }] }],
    });
  },
);

test.each(['before', 'after'])(
  'nobody asks for the stock of a product that was deleted %s its sale was cancelled',
  async (moment) => {
    putCoat(['RAKUMA']);
    const { externalItemId, platformAccountId } = itemOn('RAKUMA');
    seeSold('RAKUMA');
    const { get, post } = requestsTo(server);
    const cancel = () =>
      readList(platformAccountId, [{ external_item_id: externalItemId, trade_state: 'CANCELLED' }]);
    if (moment === 'after') await cancel();
    const path = `api/products/${coat()?.productId}`;
    await post(`${path}/trash/`, { is_page_ending_confirmed: true });
    await post(`${path}/delete/`, { confirmed_waiting_comment_task_count: 0 });
    if (moment === 'before') await cancel();
    expect((await get('api/notifications/?offset=0&limit=9')).body.sale_attention_count).toBe(0);
    expect((await get('api/sales/')).body.sales).toMatchObject([
      { cancellation: { stock_return_state: 'KEPT' } },
    ]);
  },
);

test('the piece of a cancelled sale comes back to the product that counts it now, and is sold from there', async () => {
  putCoat(['RAKUMA']);
  seeSold('RAKUMA');
  const keptId = server.change(
    (state) => putProduct(state, { name: 'コート', variations: [{ stock: 0 }] }).productId,
  );
  const { get, post } = requestsTo(server);
  const merged = { is_page_ending_confirmed: false, merged_into_product_id: keptId };
  await post(`api/products/${coat()?.productId}/trash/`, merged);
  // The seller was told that the sale stays. The product may come out of the trash again.
  expect(coat()?.trades).toHaveLength(1);
  await post(`api/products/${coat()?.productId}/delete/`, {
    confirmed_waiting_comment_task_count: 0,
  });
  const { externalItemId, platformAccountId } = itemOn('RAKUMA');
  await readList(platformAccountId, [
    { external_item_id: externalItemId, trade_state: 'CANCELLED' },
  ]);
  const [attention] = (await get(`api/products/${keptId}/`)).body.product_view.attentions;
  expect(attention.cancellation_question).toMatchObject({
    question: 'ASK_WHETHER_TO_RETURN_STOCK',
  });
  await post(`api/sale-cancellations/${attention.subject_id}/answer-stock-return/`, {
    stock_return_choice: 'RETURN_STOCK',
    return_destination_variation_id: null,
    listing_switch_ids_to_list: [],
    component_return_destinations: [],
  });
  expect(sellerOf(server.state).products).toMatchObject([
    { isTrashed: true, variations: [{ stock: 0 }] },
    { productId: keptId, variations: [{ stock: 1 }] },
  ]);
  // The page goes to its next buyer.
  seeSold('RAKUMA');
  expect(sellerOf(server.state).products).toMatchObject([
    { trades: [] },
    { variations: [{ stock: 0 }], trades: [{}, { shortages: [] }] },
  ]);
});

test.each([
  { choice: 'KEEP_STOCK', countedStock: null, stocks: [1, 0] },
  { choice: 'KEEP_STOCK', countedStock: 1, stocks: [1, 1] },
  { choice: 'RETURN_STOCK', countedStock: null, stocks: [1, 1] },
])(
  'a piece that came back from a buyer ($choice, counted: $countedStock) lacks where its page belongs, and not where it was linked by mistake',
  async ({ choice, countedStock, stocks }) => {
    putCoat(['RAKUMA']);
    seeSold('RAKUMA');
    endTrade((surroundings, place) => takeTradeState(surroundings, place, 'COMPLETED'));
    const targetId = server.change((state) => putProduct(state, { name: 'マフラー' }).productId);
    const { post } = requestsTo(server);
    const { body } = await post(`api/sales/${coat()?.trades[0]?.saleId}/register-return/`, {});
    await post(`api/sale-cancellations/${body.sale_cancellation_id}/answer-stock-return/`, {
      stock_return_choice: choice,
      return_destination_variation_id: null,
      listing_switch_ids_to_list: [],
      component_return_destinations: [],
    });
    if (countedStock !== null) {
      await post(`api/variations/${coat()?.variations[0]?.variationId}/change-stock/`, {
        stock_before: 0,
        stock_after: countedStock,
        device_id: null,
        is_page_ending_confirmed: false,
      });
    }
    await movePageTo(targetId);
    const { products } = sellerOf(server.state);
    expect(products.map(({ variations }) => variations[0]?.stock)).toEqual(stocks);
    expect(products.flatMap(({ trades }) => trades)).toMatchObject([{ shortages: [] }]);
  },
);

test('what was sold beyond the stock, and called valid, comes back to no product with its page', async () => {
  putCoat(['RAKUMA'], 0);
  seeSold('RAKUMA');
  const targetId = server.change((state) => putProduct(state, { name: 'マフラー' }).productId);
  const { get, post } = requestsTo(server);
  const { notifications } = (await get('api/notifications/?offset=0&limit=9')).body;
  await post(`api/notifications/${notifications[0].notification_id}/acknowledge-double-sale/`, {
    unresolved_shortage_seen_by_seller: 1,
  });
  endTrade((surroundings, place) => takeTradeState(surroundings, place, 'CANCELLED'));
  const { cancellation } = coat()?.trades[0] ?? {};
  await post(`api/sale-cancellations/${cancellation?.saleCancellationId}/answer-stock-return/`, {
    stock_return_choice: 'KEEP_STOCK',
    return_destination_variation_id: null,
    listing_switch_ids_to_list: [],
    component_return_destinations: [],
  });
  await movePageTo(targetId);
  const { products } = sellerOf(server.state);
  expect(products.map(({ variations }) => variations[0]?.stock)).toEqual([0, 1]);
});

test('the question about a cancelled bundle tells the stock of its pieces, also of those on sale', async () => {
  putCoat(['RAKUMA'], 2);
  const [piece] = coat()?.variations ?? [];
  const question = server.change((state) => {
    const bundle = putProduct(state, {
      name: 'まとめ売り',
      listedOn: ['MERCARI'],
      bundleComponents: [{ variationId: piece?.variationId ?? 0, quantityPerSet: 1 }],
    });
    const trade = recordSale(state, bundle, { on: 'MERCARI', at: new Date() });
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    cancelSale(surroundings, { product: bundle, trade }, 'CANCELLED');
    return cancellationQuestionOf(surroundings.seller, { product: bundle, trade });
  });
  expect(question).toMatchObject({
    listing_switch_choices: [],
    return_destinations: [{ variation_id: piece?.variationId, stock: 1 }],
  });
});

test.each([
  { endingCause: null, resumed: 1, relisted: 0 },
  // Another page was on sale in its place when it came back, and has sold since.
  { endingCause: 'DUPLICATE', resumed: 0, relisted: 1 },
] as const)(
  'a page that the marketplace has kept goes on, unless it is to end: $endingCause',
  async (one) => {
    const { endingCause, relisted, resumed } = one;
    putCoat(['RAKUMA']);
    seeSold('RAKUMA');
    server.change((state) => {
      const surroundings = { now: new Date(), seller: sellerOf(state), state };
      const [product] = surroundings.seller.products;
      const [trade] = product?.trades ?? [];
      const [page] = product?.listingSettings[0]?.pages ?? [];
      if (!product || !trade || !page) throw new Error('Nothing was sold.');
      takeTradeState(surroundings, { product, trade }, 'CANCELLED');
      Object.assign(page, { endingCause, state: 'PAUSED', stopCause: 'TRADE_CANCELLED' });
    });
    const { get, post } = requestsTo(server);
    const [attention] = (await get(`api/products/${coat()?.productId}/`)).body.product_view
      .attentions;
    const { listing_switch_choices } = attention.cancellation_question;
    const switchIds = listing_switch_choices.map(
      ({ listing_switch_id }: { listing_switch_id: number }) => listing_switch_id,
    );
    const answered = await post(
      `api/sale-cancellations/${attention.subject_id}/answer-stock-return/`,
      {
        stock_return_choice: 'RETURN_STOCK',
        return_destination_variation_id: null,
        listing_switch_ids_to_list: switchIds,
        component_return_destinations: [],
      },
    );
    expect(answered.body.resumed_listing_switches).toHaveLength(resumed);
    expect(coat()?.listingSettings[0]).toMatchObject({
      tasks: Array(relisted).fill({}),
      pages: [{ state: 'PAUSED', stopCause: resumed ? 'AWAITING_STOCK' : 'EXTERNAL' }],
    });
  },
);

test('a page that was kept for the answer makes room for the listing that already waits', async () => {
  putCoat(['RAKUMA'], 2);
  seeSold('RAKUMA');
  endTrade((surroundings, { product, trade }) => {
    takeTradeState(surroundings, { product, trade }, 'CANCELLED');
    const [page] = product.listingSettings[0]?.pages ?? [];
    Object.assign(page ?? {}, { state: 'PAUSED', stopCause: 'TRADE_CANCELLED' });
  });
  const { post } = requestsTo(server);
  const id = coat()?.trades[0]?.cancellation?.saleCancellationId;
  await post(`api/sale-cancellations/${id}/answer-stock-return/`, {
    stock_return_choice: 'RETURN_STOCK',
    return_destination_variation_id: null,
    listing_switch_ids_to_list: [],
    component_return_destinations: [],
  });
  expect(coat()?.listingSettings).toMatchObject([
    { tasks: [{ origin: 'RELIST_AFTER_SALE' }], pages: [{ endingCause: 'RELIST' }] },
  ]);
});

test('a page that belongs to another product by the time of the answer sells that one', async () => {
  putCoat(['RAKUMA']);
  const targetId = server.change((state) => putProduct(state, { name: 'マフラー' }).productId);
  seeSold('RAKUMA');
  endTrade((surroundings, { product, trade }) => {
    takeTradeState(surroundings, { product, trade }, 'CANCELLED');
    const [page] = product.listingSettings[0]?.pages ?? [];
    Object.assign(page ?? {}, { state: 'PAUSED', stopCause: 'TRADE_CANCELLED' });
  });
  await movePageTo(targetId);
  const id = coat()?.trades[0]?.cancellation?.saleCancellationId;
  await requestsTo(server).post(`api/sale-cancellations/${id}/answer-stock-return/`, {
    stock_return_choice: 'KEEP_STOCK',
    return_destination_variation_id: null,
    listing_switch_ids_to_list: [],
    component_return_destinations: [],
  });
  expect(sellerOf(server.state).products[1]?.listingSettings).toMatchObject([
    { switches: [{ isOn: true }], pages: [{ stopCause: 'AWAITING_STOCK' }] },
  ]);
});

test('a page that goes on after a cancellation stays the only one, though the next one fails to end', async () => {
  putCoat(['RAKUMA']);
  seeSold('RAKUMA');
  endTrade((surroundings, { product, trade }) => {
    takeTradeState(surroundings, { product, trade }, 'CANCELLED');
    const [setting] = product.listingSettings;
    const [page] = setting?.pages ?? [];
    if (!setting || !page) throw new Error('Nothing was sold.');
    const claimedEnding = { cause: 'STOCK_OUT', isForGood: true } as const;
    setting.pages.push({ ...page, listingPageId: 1, state: 'OPEN', claimedEnding });
    Object.assign(page, { state: 'PAUSED', stopCause: 'TRADE_CANCELLED' });
  });
  const { post } = requestsTo(server);
  const id = coat()?.trades[0]?.cancellation?.saleCancellationId;
  await post(`api/sale-cancellations/${id}/answer-stock-return/`, {
    stock_return_choice: 'RETURN_STOCK',
    return_destination_variation_id: null,
    listing_switch_ids_to_list: [coat()?.listingSettings[0]?.switches[0]?.listingSwitchId],
    component_return_destinations: [],
  });
  expect(coat()?.listingSettings).toMatchObject([
    { pages: [{ stopCause: 'AWAITING_STOCK', endingCause: null }, { endingCause: 'DUPLICATE' }] },
  ]);
});
