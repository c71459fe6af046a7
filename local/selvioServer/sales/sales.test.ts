import { expect, test } from 'vitest';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { settleSalesOf } from './saleIntakes.ts';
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

test('news of a sale on an earlier day name the day', async () => {
  putCoat(['MERCARI_SHOPS']);
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  const update_marker = { timestamp: '2026-01-05T16:00:00.000Z', order_status: null };
  await readList(platformAccountId, [{ external_item_id: externalItemId, update_marker }]);
  const { body } = await requestsTo(server).get('api/notifications/?offset=0&limit=9');
  expect(body.notifications).toMatchObject([{ title: '1月6日までに商品が売れました' }]);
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

test.each([
  { stock: 1, kinds: ['SOLD', 'CROSS_LISTING_WITHDRAWN'] },
  { stock: 2, kinds: ['SOLD'] },
  // Nobody ends the auction on an account that was given up.
  { stock: 1, releaseCause: 'RELINQUISHED' as const, kinds: ['SOLD'] },
  { stock: 1, isInBundle: true, kinds: ['SOLD', 'CROSS_LISTING_WITHDRAWN'] },
])('a sale tells of the bids that it costs elsewhere: %j', (one) => {
  const { isInBundle = false, kinds, releaseCause = null, stock } = one;
  putCoat(['RAKUMA', 'YAHOO_AUCTION'], stock);
  const pieces = coat()?.variations.map(({ variationId }) => ({ variationId, quantityPerSet: 1 }));
  server.change((state) => {
    const seller = sellerOf(state);
    const settings = seller.products[0]?.listingSettings ?? [];
    for (const { pages } of settings) for (const page of pages) page.isBegunByHand = true;
    const auctions = accountInUseOf(seller, 'YAHOO_AUCTION');
    if (auctions) auctions.releaseCause = releaseCause;
    if (!isInBundle) return;
    putProduct(state, { name: 'まとめ', listedOn: ['RAKUMA'], bundleComponents: pieces ?? null });
    seller.products.reverse(); // what is seen sold is the first one's
  });
  seeSold('RAKUMA');
  expect(notifiedKinds()).toEqual(kinds);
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

test('a page that has moved to another product brings no second sale when an old one ends', async () => {
  putCoat(['MERCARI_SHOPS'], 2);
  const targetId = server.change(
    (state) => putProduct(state, { name: 'マフラー', variations: [{ stock: 2 }] }).productId,
  );
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  const order = { external_item_id: externalItemId, external_sale_ids: ['o-1'] };
  await readList(platformAccountId, [order]);
  await movePageTo(targetId);
  await readList(platformAccountId, [{ ...order, trade_state: 'COMPLETED' }]);
  expect(sellerOf(server.state).products).toMatchObject([
    { variations: [{ stock: 2 }], trades: [] },
    { variations: [{ stock: 1 }], trades: [{ tradeState: 'COMPLETED' }] },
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
