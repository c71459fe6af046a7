import { afterEach, beforeEach, expect, test } from 'vitest';
import { takePageAsSold } from '../executor/pageObservation.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { cancellationQuestionOf } from './cancellationQuestion.ts';
import { recordSale } from './recordSale.ts';
import { cancelSale } from './saleCancellations.ts';
import { detectSale, saleIntakesOf, settleSale, settleSalesOf } from './saleIntakes.ts';
import { takeTradeState } from './takeTradeState.ts';
import type { TradePlace } from './tradeLookup.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

const coat = () => sellerOf(server.state).products[0];
const notifiedKinds = () =>
  notificationsOf(sellerOf(server.state)).notifications.map(({ kind }) => kind);

function putCoat(listedOn: readonly PlatformCode[], stock = 1): void {
  server.change((state) =>
    putProduct(state, { name: 'コート', variations: [{ stock }], listedOn }),
  );
}

function itemOn(code: PlatformCode) {
  const setting = coat()?.listingSettings.find(({ platformCode }) => platformCode === code);
  const externalItemId = setting?.pages[0]?.externalItemId ?? '';
  return { platformAccountId: setting?.platformAccountId ?? 0, externalItemId };
}

/** The executor has looked at the page itself. */
function seeSold(code: PlatformCode): void {
  const sale = { ...itemOn(code), urlId: null, detectedVia: 'RECONCILE' } as const;
  server.change((state) => detectSale({ seller: sellerOf(state), state, now: new Date() }, sale));
}

/** One whole reading of a sales list. */
async function readList(platformAccountId: number, sales: readonly object[]): Promise<void> {
  const { post } = requestsTo(server);
  const list = { platform_account_id: platformAccountId, list_kind: 'HISTORY' };
  const soldListings = sales.map((sale) => ({
    id_in_sales_list: JSON.stringify(sale),
    update_marker: null,
    external_sale_ids: [],
    external_variant_id: '',
    quantity: 1,
    sold_price: 1000,
    trade_state: 'IN_PROGRESS',
    url_id: null,
    listed_at: null,
    ...sale,
  }));
  const { body } = await post('api/sales-list-read-progresses/accept-page/', {
    ...list,
    read_started_at: null,
    next_page_position: null,
    sold_listings: soldListings,
    empty_message_shown: false,
  });
  const end = { ...list, read_started_at: body.read_started_at, stop_reason: body.stop_reason };
  const finished = await post('api/sales-list-read-progresses/finish-read/', end);
  expect(finished.httpStatus).toBe(200);
}

/** Of the coat's first sale. */
function endTrade(end: (surroundings: ListingSurroundings, place: TradePlace) => unknown): void {
  server.change((state) => {
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    const [product] = surroundings.seller.products;
    const [trade] = product?.trades ?? [];
    if (product && trade) end(surroundings, { product, trade });
  });
}

test('a page that was seen sold counts once, for what was paid, and a cancellation gives no stock back by itself', async () => {
  putCoat(['RAKUMA']);
  const { externalItemId, platformAccountId } = itemOn('RAKUMA');
  seeSold('RAKUMA');
  seeSold('RAKUMA');
  for (const trade_state of ['IN_PROGRESS', 'CANCELLED']) {
    const sale = { external_item_id: externalItemId, sold_price: 900, trade_state };
    await readList(platformAccountId, [sale]);
  }
  expect(coat()).toMatchObject({
    variations: [{ stock: 0 }],
    trades: [{ tradeState: 'CANCELLED', soldPrice: 900 }],
  });
  expect(coat()?.trades).toHaveLength(1);
  expect(notifiedKinds()).toEqual(['SOLD', 'SALE_CANCELLED']);
});

test('a trade that was paid out stays done, whatever a list goes on to say', async () => {
  putCoat(['YAHOO_AUCTION']);
  const { externalItemId, platformAccountId } = itemOn('YAHOO_AUCTION');
  seeSold('YAHOO_AUCTION');
  endTrade((...told) => takeTradeState(...told, 'COMPLETED'));
  await readList(platformAccountId, [{ external_item_id: externalItemId }]);
  expect(coat()?.trades).toMatchObject([{ tradeState: 'COMPLETED' }]);
});

test('the seller is told when the same piece was sold twice, and can write to both buyers', async () => {
  putCoat(['RAKUMA', 'MERCARI']);
  seeSold('RAKUMA');
  seeSold('MERCARI');
  expect(notifiedKinds()).toEqual(['SOLD', 'DOUBLE_SALE']);
  const { sales } = (await requestsTo(server).get('api/sales/')).body;
  const ids = (['MERCARI', 'RAKUMA'] as const).map((code) => itemOn(code).externalItemId);
  expect(sales).toMatchObject(
    ids.map((id) => ({ trade_to_message: { external_item_id: id, external_variant_id: id } })),
  );
});

test('where a page sells several pieces, each order takes its own from the stock, and has the price of all', async () => {
  putCoat(['MERCARI_SHOPS'], 5);
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  const order = (id: string, quantity: number) => ({
    external_item_id: externalItemId,
    external_sale_ids: [id],
    quantity,
  });
  await readList(platformAccountId, [order('o-1', 2), order('o-2', 1)]);
  await readList(platformAccountId, [order('o-1', 2), order('o-2', 1)]);
  expect(coat()).toMatchObject({
    variations: [{ stock: 2 }],
    listingSettings: [{ pages: [{ state: 'OPEN' }] }],
    trades: [{ soldPrice: 2000 }, { soldPrice: 1000 }],
  });
});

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

/** The coat's page was another product's. */
async function movePageTo(productId: number): Promise<void> {
  const [page] = coat()?.listingSettings[0]?.pages ?? [];
  const moved = await requestsTo(server).post(`api/listing-pages/${page?.listingPageId}/relink/`, {
    link_target_product_id: productId,
    link_targets: page?.listedVariations.map((one) => ({
      listed_variation_id: one.listedVariationId,
      seen_variation_id: one.variationId,
      variation_id: null,
    })),
    zero_stock_choices: [],
    is_page_ending_confirmed: true,
    should_turn_off_source_listing_switches: true,
    is_duplicate_product_merge: false,
    device_id: null,
  });
  expect(moved.httpStatus).toBe(200);
}

test('a page that has moved to another product brings no second sale when an old one ends', async () => {
  putCoat(['MERCARI_SHOPS'], 2);
  const targetId = server.change((state) => putProduct(state, { name: 'マフラー' }).productId);
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  const order = { external_item_id: externalItemId, external_sale_ids: ['o-1'] };
  await readList(platformAccountId, [order]);
  await movePageTo(targetId);
  await readList(platformAccountId, [{ ...order, trade_state: 'COMPLETED' }]);
  expect(sellerOf(server.state).products).toMatchObject([
    { variations: [{ stock: 1 }], trades: [{ tradeState: 'COMPLETED' }] },
    { variations: [{ stock: 1 }], trades: [] },
  ]);
});

test('a variation that is bought before Selvio knows it on its page is no sale of another one', async () => {
  server.change((state) => {
    const variations = [{ name: 'S' }, { name: 'M' }];
    const { listingSettings } = putProduct(state, { variations, listedOn: ['MERCARI_SHOPS'] });
    const [page] = listingSettings[0]?.pages ?? [];
    page?.listedVariations.pop();
    for (const one of page?.listedVariations ?? []) one.externalVariantId = 'v-S';
  });
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  await readList(platformAccountId, [
    { external_item_id: externalItemId, external_sale_ids: ['o-1'], external_variant_id: 'v-M' },
  ]);
  expect(coat()?.variations).toMatchObject([{ stock: 1 }, { stock: 1 }]);
  const { body } = await requestsTo(server).get('api/sale-intakes/awaiting-answer/');
  expect(body.sale_intakes_awaiting_answer).toMatchObject([
    { product: { listed_variation_ids: coat()?.variations.map((one) => one.variationId) } },
  ]);

  server.change((state) => {
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    const place = findPageOfItem(surroundings.seller, platformAccountId, externalItemId);
    const [, second] = place?.product.variations ?? [];
    if (!place || !second) throw new Error('Nothing is listed.');
    const { variationId } = second;
    const listed = { externalVariantId: 'v-M', isRemoved: false, listedVariationId: newId(state) };
    place.page.listedVariations.push({ ...listed, variationId });
    settleSalesOf(surroundings, place);
  });
  expect(coat()?.variations).toMatchObject([{ stock: 1 }, { stock: 0 }]);
});

test('an order of two variations takes both from the stock', async () => {
  server.change((state) => {
    const variations = [
      { name: 'S', stock: 1 },
      { name: 'M', stock: 1 },
    ];
    const product = putProduct(state, { variations, listedOn: ['MERCARI_SHOPS'] });
    for (const listed of product.listingSettings[0]?.pages[0]?.listedVariations ?? []) {
      listed.externalVariantId = `v-${listed.variationId}`;
    }
  });
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  const lines = coat()?.variations.map(({ variationId }) => ({
    id_in_sales_list: 'o-1',
    external_sale_ids: ['order_o-1'],
    external_item_id: externalItemId,
    external_variant_id: `v-${variationId}`,
  }));
  await readList(platformAccountId, lines ?? []);
  expect(coat()?.variations).toMatchObject([{ stock: 0 }, { stock: 0 }]);
});

test('a sale of a listing that Selvio does not know waits for the seller, but not an old one', async () => {
  const platformAccountId = server.change((state) => {
    sellOn(state, 'MERCARI_SHOPS');
    return accountInUseOf(sellerOf(state), 'MERCARI_SHOPS')?.platformAccountId ?? 0;
  });
  const old = { external_item_id: 'old', id_in_sales_list: 'old' };
  await readList(platformAccountId, [old]);
  const shipped = { ...old, trade_state: 'COMPLETED' };
  await readList(platformAccountId, [{ external_item_id: 'new' }, shipped]);
  expect(saleIntakesOf(sellerOf(server.state)).intakes).toMatchObject([
    { externalItemId: 'new', state: 'UNLINKED' },
  ]);
});

test.each(['before', 'after'])(
  'a sale that is read right %s its account was given up is left to the seller',
  async (moment) => {
    putCoat(['MERCARI', 'RAKUMA']);
    const { externalItemId, platformAccountId } = itemOn('MERCARI');
    const { get, post } = requestsTo(server);
    const read = () => readList(platformAccountId, [{ external_item_id: externalItemId }]);
    if (moment === 'before') await read();
    await post('api/platform-accounts/remove/', {
      platform_account_id: platformAccountId,
      confirmed_unsent_purchase_greeting_count: 0,
    });
    if (moment === 'after') await read();
    const { body } = await get('api/sale-intakes/awaiting-answer/');
    const [{ sale_intake_id }] = body.sale_intakes_awaiting_answer;
    await post(`api/sale-intakes/${sale_intake_id}/treat-as-sold/`, { variation_id: null });
    expect(coat()?.variations[0]?.stock).toBe(0);
  },
);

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

test('a cancelled piece is in stock and on sale again once the seller says so', async () => {
  putCoat(['RAKUMA']);
  const { externalItemId, platformAccountId } = itemOn('RAKUMA');
  seeSold('RAKUMA');
  await readList(platformAccountId, [
    { external_item_id: externalItemId, trade_state: 'CANCELLED' },
  ]);
  const { get, post } = requestsTo(server);
  const [notification] = (await get('api/notifications/?offset=0&limit=9')).body.notifications;
  expect(notification).toMatchObject({
    notification_kind: 'SALE_CANCELLED',
    is_informational: false,
  });
  const switchId = coat()?.listingSettings[0]?.switches[0]?.listingSwitchId;
  const answer = () =>
    post(`api/sale-cancellations/${notification.answer_subject.subject_id}/answer-stock-return/`, {
      stock_return_choice: 'RETURN_STOCK',
      return_destination_variation_id: null,
      listing_switch_ids_to_list: [switchId],
      component_return_destinations: [],
    });
  expect((await answer()).body).toMatchObject({
    returned_quantity: 1,
    relisted_listing_switches: [{ listing_switch_id: switchId }],
  });
  expect((await answer()).body.refusal_reason).toBe('NO_QUESTION_TO_ANSWER');
  expect(coat()).toMatchObject({
    variations: [{ stock: 1 }],
    listingSettings: [{ tasks: [{ listingSwitchIds: [switchId] }] }],
  });
});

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
  // As the seller was told. It may come out of the trash again.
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

test('the seller says which product an unknown listing was, and its trade may have ended meanwhile', async () => {
  putCoat([], 2);
  const platformAccountId = server.change((state) => {
    sellOn(state, 'YAHOO_FURIMA');
    return accountInUseOf(sellerOf(state), 'YAHOO_FURIMA')?.platformAccountId ?? 0;
  });
  const sale = { externalItemId: 'r-1', platformAccountId, urlId: null } as const;
  server.change((state) =>
    detectSale(
      { seller: sellerOf(state), state, now: new Date() },
      { ...sale, detectedVia: 'RECONCILE' },
    ),
  );
  const { get, post } = requestsTo(server);
  const [intake] = (await get('api/sale-intakes/awaiting-answer/')).body
    .sale_intakes_awaiting_answer;
  expect(intake).toMatchObject({ state: 'UNLINKED', product: null });
  const path = `api/sale-intakes/${intake.sale_intake_id}`;
  const unsold = await post(`${path}/ignore/`, { ignore_cause: 'DECLARED_UNSOLD' });
  expect(unsold.body.refusal_reason).toBe('DECLARED_UNSOLD_ON_UNLINKED_SALE_INTAKE');
  const target = {
    product_id: coat()?.productId,
    variation_id: coat()?.variations[0]?.variationId,
  };
  const listed = { external_item_id: 'r-1', sold_price: 900, trade_state: 'CANCELLED' };
  await readList(platformAccountId, [listed]);
  expect((await post(`${path}/link-to-product/`, target)).httpStatus).toBe(200);
  expect(coat()).toMatchObject({
    variations: [{ stock: 1 }],
    trades: [{ quantity: 1, soldPrice: 900, cancellation: { stockReturnState: 'PENDING' } }],
  });
  expect((await get('api/sale-intakes/awaiting-answer/')).body).toEqual({
    sale_intakes_awaiting_answer: [],
  });
});
