import { afterAll, beforeAll, expect, test } from 'vitest';
import { buyListing, cancelTrade } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import type { ListingSurroundings } from '#local/selvioServer/listings/listSwitches.ts';
import { resumePage } from '#local/selvioServer/listings/retries.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import type { Trade } from '#local/selvioServer/sales/trade.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { changeStock } from '#local/selvioServer/stock/changeStock.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const { OPEN, SOLD, STOPPED } = ListingState;

let shop: ShopAtWork;

// One shop's road: the second test goes on where the first has ended.
beforeAll(async () => {
  shop = await ShopAtWork.open(platformCode.options);
  await shop.startSelvio();
});

afterAll(() => shop?.[Symbol.asyncDispose]());

function changeProduct(change: (surroundings: ListingSurroundings, product: Product) => void) {
  shop.server.change((state) => {
    const seller = sellerOf(state);
    for (const product of seller.products) change({ now: shop.time.now(), seller, state }, product);
  });
}

function setStock(stock: number): void {
  changeProduct((_, product) => {
    for (const { variationId } of product.variations) changeStock(product, variationId, stock);
  });
}

/** Puts one piece in stock, and lists the product on all marketplaces. */
function listAgain(): void {
  setStock(1);
  changeProduct((surroundings, product) => {
    for (const code of platformCode.options) startListing(surroundings, product, code, null);
  });
}

test('listings end without stock, are there again with it, go on where they were only stopped, and sell on each marketplace until the trade is cancelled', async () => {
  const pricesOnSale = () =>
    shop.listings().flatMap(({ state, variants }) => (state === OPEN ? variants[0]?.price : []));
  const untilOnSale = (prices: readonly number[]) =>
    shop.time.leapWhile(() => expect.poll(pricesOnSale).toEqual(prices));
  const statesKnown = () => shop.pagesKnown().map(({ state }) => state);
  await shop.time.leapWhile(() => expect.poll(statesKnown).toHaveLength(5));

  setStock(0);
  await untilOnSale([]);
  await shop.time.leapWhile(() => expect.poll(statesKnown).not.toContain('OPEN'));
  listAgain();
  await untilOnSale([1000, 1000, 1000, 1000, 1000]);
  const openPagesKnown = () => shop.pagesKnown().filter(({ state }) => state === 'OPEN');
  await shop.time.leapWhile(() => expect.poll(openPagesKnown).toHaveLength(5));

  for (const code of ['MERCARI', 'RAKUMA']) {
    const account = shop.marketplaces.state.accountOf(code);
    const [listing] = account.records.listings;
    account.changeListing(listing?.externalItemId ?? '', { state: STOPPED });
  }
  const pausedPages = () => shop.pagesKnown().filter(({ state }) => state === 'PAUSED');
  await shop.time.leapWhile(() => expect.poll(pausedPages).toHaveLength(2));
  changeProduct((_, product) => {
    product.basePrice = 1300;
    const pages = product.listingSettings.flatMap((setting) => setting.pages);
    for (const page of pages) if (page.state === 'PAUSED') resumePage(page);
  });
  await untilOnSale([1300, 1300, 1300, 1300, 1300]);

  setStock(5);
  for (const code of platformCode.options) {
    const account = shop.marketplaces.state.accountOf(code);
    const listing = account.records.listings.find(({ state }) => state === OPEN);
    buyListing({ account, now: shop.time.now() }, listing?.externalItemId ?? '');
  }
  const trades = () => sellerOf(shop.server.state).products.flatMap((product) => product.trades);
  const untilSales = (sale: Partial<Trade>) =>
    shop.time.leapWhile(() =>
      expect.poll(trades).toMatchObject(platformCode.options.map(() => sale)),
    );
  await untilSales({ soldPrice: 1300, tradeState: 'IN_PROGRESS' });

  for (const code of platformCode.options) {
    const account = shop.marketplaces.state.accountOf(code);
    const externalSaleId = account.records.trades[0]?.externalSaleId ?? '';
    cancelTrade({ account, now: shop.time.now() }, externalSaleId);
  }
  await untilSales({ tradeState: 'CANCELLED' });
});

test('by a clock that is right, what sells on one of five marketplaces is withdrawn from the others', async () => {
  listAgain();
  const idsOnSale = () =>
    shop.listings().flatMap(({ externalItemId, state }) => (state === OPEN ? externalItemId : []));
  const openPagesKnown = () => shop.pagesKnown().filter(({ state }) => state === 'OPEN');
  await shop.time.leapWhile(() => expect.poll(openPagesKnown).toHaveLength(5));
  const ids = idsOnSale();
  expect(ids).toHaveLength(5);

  const account = shop.marketplaces.state.accountOf('RAKUMA');
  const listing = account.records.listings.find(({ state }) => state === OPEN);
  buyListing({ account, now: shop.time.now() }, listing?.externalItemId ?? '');
  await shop.time.leapWhile(() => expect.poll(idsOnSale).toEqual([]));
  const sold = shop
    .listings()
    .filter(({ externalItemId, state }) => ids.includes(externalItemId) && state === SOLD);
  expect(sold).toHaveLength(1);
});
