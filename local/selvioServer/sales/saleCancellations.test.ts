import { expect, test } from 'vitest';
import { takePageAsSold } from '../executor/pageObservation.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { cancelSale } from './saleCancellations.ts';
import { saleIntakesOf, settleSale } from './saleIntakes.ts';
import { takeTradeState } from './takeTradeState.ts';
import {
  coat,
  endTrade,
  itemOn,
  movePageTo,
  notifiedKinds,
  openServerForEachTest,
  putCoat,
  readList,
  seeSold,
  server,
} from './testing/salesAtWork.ts';

openServerForEachTest();

/** A list that knows the item only, not its orders. */
function furimaOrderAt(minute: number, trade_state = 'IN_PROGRESS') {
  const { externalItemId } = itemOn('YAHOO_FURIMA');
  return {
    id_in_sales_list: externalItemId,
    external_item_id: externalItemId,
    trade_state,
    update_marker: { timestamp: `2026-04-01T10:0${minute}:00.000Z`, order_status: null },
  };
}

test('a page is told its quantity again after an order that was cancelled before anybody saw it', async () => {
  putCoat(['MERCARI_SHOPS']);
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  await readList(platformAccountId, [
    { external_item_id: externalItemId, external_sale_ids: ['o-1'], trade_state: 'CANCELLED' },
  ]);
  expect(coat()).toMatchObject({
    variations: [{ stock: 1 }],
    listingSettings: [{ pages: [{ lastSent: { variations: [{ quantity: null }] } }] }],
    trades: [],
  });
});

test('of two sales of one piece the seller cancels one, and no piece is sold or counted twice', async () => {
  putCoat(['RAKUMA', 'MERCARI']);
  seeSold('RAKUMA');
  seeSold('MERCARI');
  const { get, post } = requestsTo(server);
  const { notifications, sale_attention_count } = (await get('api/notifications/?offset=0&limit=9'))
    .body;
  expect(sale_attention_count).toBe(1);
  const notice = `api/notifications/${notifications[0].notification_id}`;
  const competing = (await get(`${notice}/competing-sales/`)).body;
  expect(competing).toMatchObject({
    unresolved_shortage: 1,
    competing_sales: [{ platform_code: 'RAKUMA' }, { platform_code: 'MERCARI', shortage: 1 }],
  });

  // The first buyer had the piece: the second one gets it.
  const [first] = competing.competing_sales;
  const chosen = await post(`${notice}/choose-cancelled-trade/`, { sale_id: first.sale_id });
  expect(chosen.body).toMatchObject({ question_to_user: 'NONE', returned_quantity: 0 });
  expect((await get(`${notice}/competing-sales/`)).body.is_unresolved).toBe(false);
  expect(coat()?.variations[0]?.stock).toBe(0);

  // The marketplace tells of the same cancellation later.
  const { externalItemId, platformAccountId } = itemOn('RAKUMA');
  for (const trade_state of ['IN_PROGRESS', 'CANCELLED']) {
    await readList(platformAccountId, [{ external_item_id: externalItemId, trade_state }]);
  }
  expect(coat()?.trades).toHaveLength(2);
  expect((await get('api/sales/')).body).toMatchObject({
    total_count: 2,
    sales: [{ cancellation: null }, { cancellation: { cancellation_cause: 'CANCELLED' } }],
  });
});

test('who has taken a sold piece out of the stock by hand is asked about it once its buyer cancels', async () => {
  putCoat(['RAKUMA']);
  server.change((state) =>
    Object.assign(sellerOf(state).products[0]?.variations[0] ?? {}, { stock: 0 }),
  );
  seeSold('RAKUMA');
  endTrade((...told) => takeTradeState(...told, 'CANCELLED'));
  const [notification] = (await requestsTo(server).get('api/notifications/?offset=0&limit=9')).body
    .notifications;
  expect(notification).toMatchObject({
    notification_kind: 'SALE_CANCELLED',
    is_informational: false,
  });
  expect(coat()).toMatchObject({ variations: [{ stock: 0 }], trades: [{ shortages: [] }] });
});

test('who has sold another piece since then is asked about the cancelled one, too', async () => {
  putCoat(['RAKUMA', 'MERCARI'], 0);
  seeSold('RAKUMA');
  const { post } = requestsTo(server);
  await post(`api/variations/${coat()?.variations[0]?.variationId}/change-stock/`, {
    stock_before: 0,
    stock_after: 1,
    device_id: null,
    is_page_ending_confirmed: false,
  });
  seeSold('MERCARI');
  const { externalItemId, platformAccountId } = itemOn('MERCARI');
  await readList(platformAccountId, [
    { external_item_id: externalItemId, trade_state: 'COMPLETED' },
  ]);
  endTrade((...told) => takeTradeState(...told, 'CANCELLED'));
  expect(coat()?.trades).toMatchObject([
    { cancellation: { stockReturnState: 'PENDING' } },
    { cancellation: null, shortages: [] },
  ]);
});

test('nobody is asked about the piece of a cancelled double sale once the other buyer has got it', async () => {
  putCoat(['RAKUMA', 'MERCARI']);
  seeSold('RAKUMA');
  seeSold('MERCARI');
  const { externalItemId, platformAccountId } = itemOn('RAKUMA');
  await readList(platformAccountId, [
    { external_item_id: externalItemId, trade_state: 'COMPLETED' },
  ]);
  const { get, post } = requestsTo(server);
  const { notifications } = (await get('api/notifications/?offset=0&limit=9')).body;
  const notice = `api/notifications/${notifications[0].notification_id}`;
  const { competing_sales } = (await get(`${notice}/competing-sales/`)).body;
  expect(competing_sales).toMatchObject([{ platform_code: 'MERCARI', shortage: 1 }]);
  const sale = { sale_id: competing_sales[0].sale_id };
  const { body } = await post(`${notice}/choose-cancelled-trade/`, sale);
  expect(body).toMatchObject({ question_to_user: 'NONE', stock_return_state: 'KEPT' });
});

test('of two valid sales of one piece, one that was another product brings no piece back', async () => {
  putCoat(['RAKUMA', 'MERCARI']);
  seeSold('RAKUMA');
  seeSold('MERCARI');
  const { get, post } = requestsTo(server);
  const [{ notification_id }] = (await get('api/notifications/?offset=0&limit=9')).body
    .notifications;
  await post(`api/notifications/${notification_id}/acknowledge-double-sale/`, {
    unresolved_shortage_seen_by_seller: 1,
  });
  await movePageTo(server.change((state) => putProduct(state, {}).productId));
  expect(sellerOf(server.state).products).toMatchObject([
    { variations: [{ stock: 0 }], trades: [{ shortages: [] }] },
    { variations: [{ stock: 0 }], trades: [{ shortages: [] }] },
  ]);
});

test.each([
  ['latest first', 3],
  ['earliest first', 3],
  ['earliest first', 2],
])(
  'a piece that was bought again after a cancelled order stays sold, with the list read %s (%i)',
  async (order, boughtAgainAt) => {
    putCoat(['YAHOO_FURIMA']);
    const { platformAccountId } = itemOn('YAHOO_FURIMA');
    seeSold('YAHOO_FURIMA');
    await readList(platformAccountId, [furimaOrderAt(1)]);
    const orders = [furimaOrderAt(boughtAgainAt), furimaOrderAt(2, 'CANCELLED')];
    const shown = order === 'latest first' ? orders : orders.toReversed();
    await readList(platformAccountId, shown);
    await readList(platformAccountId, shown);
    expect(coat()).toMatchObject({
      variations: [{ stock: 0 }],
      trades: [{ tradeState: 'IN_PROGRESS', cancellation: null }],
    });
    expect(saleIntakesOf(sellerOf(server.state)).intakes).toEqual([]);
    expect(notifiedKinds()).toEqual(['SOLD']);

    await readList(platformAccountId, [
      furimaOrderAt(4, 'CANCELLED'),
      furimaOrderAt(2, 'CANCELLED'),
    ]);
    expect(coat()?.trades).toMatchObject([{ tradeState: 'CANCELLED' }]);
  },
);

test('who buys a piece again after the seller has told of a cancellation is another buyer', async () => {
  putCoat(['YAHOO_FURIMA']);
  const { platformAccountId } = itemOn('YAHOO_FURIMA');
  await readList(platformAccountId, []);
  await readList(platformAccountId, [furimaOrderAt(1)]);
  seeSold('YAHOO_FURIMA');
  endTrade((...told) => cancelSale(...told, 'CANCELLED'));
  const intakes = () => saleIntakesOf(sellerOf(server.state)).intakes;
  // The cancellation is on its way.
  await readList(platformAccountId, [furimaOrderAt(2)]);
  expect(intakes()).toEqual([]);
  await readList(platformAccountId, [furimaOrderAt(4), furimaOrderAt(3, 'CANCELLED')]);
  expect(intakes()).toMatchObject([{ state: 'WAITING', soldAt: '2026-04-01T10:04:00.000Z' }]);
  expect(coat()?.trades).toMatchObject([{ tradeState: 'CANCELLED' }]);
});

test('a sale that went on with the next buyer is no second one once it is returned', async () => {
  putCoat(['YAHOO_FURIMA']);
  const { platformAccountId } = itemOn('YAHOO_FURIMA');
  await readList(platformAccountId, []);
  await readList(platformAccountId, [furimaOrderAt(1)]);
  const inCatalogue = (step: (surroundings: ListingSurroundings) => void) =>
    server.change((state) => step({ now: new Date(), seller: sellerOf(state), state }));
  inCatalogue((surroundings) => {
    for (const one of saleIntakesOf(surroundings.seller).intakes) settleSale(surroundings, one);
  });
  const firstEnd = furimaOrderAt(2, 'CANCELLED');
  await readList(platformAccountId, [furimaOrderAt(3, 'COMPLETED'), firstEnd]);
  inCatalogue((surroundings) => {
    const [product] = surroundings.seller.products;
    const [trade] = product?.trades ?? [];
    if (product && trade) cancelSale(surroundings, { product, trade }, 'RETURNED');
  });
  // A message changes the row, too.
  await readList(platformAccountId, [furimaOrderAt(4, 'COMPLETED'), firstEnd]);
  expect(saleIntakesOf(sellerOf(server.state)).intakes).toEqual([]);
  expect(coat()?.trades).toMatchObject([{ tradeState: 'COMPLETED' }]);
});

test.each([
  ['marketplace', takeTradeState],
  ['seller', cancelSale],
])(
  'an auction that goes to its next bidder is sold again after the %s has told of a cancellation',
  async (_, cancel) => {
    putCoat(['YAHOO_AUCTION']);
    const { externalItemId, platformAccountId } = itemOn('YAHOO_AUCTION');
    const listed = { id_in_sales_list: externalItemId, external_item_id: externalItemId };
    seeSold('YAHOO_AUCTION');
    await readList(platformAccountId, [{ ...listed, external_sale_ids: ['o-1'] }]);
    endTrade((...told) => cancel(...told, 'CANCELLED'));
    await readList(platformAccountId, [listed]);
    expect(saleIntakesOf(sellerOf(server.state)).intakes).toEqual([]);
    await readList(platformAccountId, [{ ...listed, external_sale_ids: ['o-2'] }]);
    expect(saleIntakesOf(sellerOf(server.state)).intakes).toMatchObject([
      { externalSaleId: 'o-2' },
    ]);
    expect(coat()?.trades).toMatchObject([{ tradeState: 'CANCELLED' }]);
  },
);

test('where nobody has told of the cancellation, the sale goes on with the next bidder', async () => {
  putCoat(['YAHOO_AUCTION']);
  const { externalItemId, platformAccountId } = itemOn('YAHOO_AUCTION');
  const listed = { id_in_sales_list: externalItemId, external_item_id: externalItemId };
  seeSold('YAHOO_AUCTION');
  for (const id of ['o-1', 'o-2']) {
    await readList(platformAccountId, [{ ...listed, external_sale_ids: [id] }]);
  }
  expect(coat()).toMatchObject({ variations: [{ stock: 0 }], trades: [{ externalSaleId: 'o-2' }] });
});

test.each([
  ['saw it', []],
  ['looked at its page', [0]],
])(
  'an order that was cancelled before anybody %s is no sale, though its page says sold',
  async (_, listedAt) => {
    putCoat(['YAHOO_FURIMA']);
    const { externalItemId, platformAccountId } = itemOn('YAHOO_FURIMA');
    await readList(
      platformAccountId,
      listedAt.map((minute) => furimaOrderAt(minute)),
    );
    await readList(platformAccountId, [furimaOrderAt(1, 'CANCELLED')]);
    expect(saleIntakesOf(sellerOf(server.state)).intakes).toEqual([]);
    server.change((state) => {
      const surroundings = { now: new Date(), seller: sellerOf(state), state };
      const place = findPageOfItem(surroundings.seller, platformAccountId, externalItemId);
      if (place) takePageAsSold(surroundings, place, 'RECONCILE');
    });
    expect(coat()).toMatchObject({
      variations: [{ stock: 1 }],
      trades: [],
      listingSettings: [{ pages: [{ state: 'ENDED', stopCause: 'EXTERNAL' }] }],
    });
    await readList(platformAccountId, [furimaOrderAt(3), furimaOrderAt(1, 'CANCELLED')]);
    expect(saleIntakesOf(sellerOf(server.state)).intakes).toMatchObject([{ state: 'WAITING' }]);
  },
);
