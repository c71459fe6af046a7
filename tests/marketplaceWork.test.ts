import { expect, test, vi } from 'vitest';
import { buyListing, cancelTrade } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import type { ListingSurroundings } from '#local/selvioServer/listings/listSwitches.ts';
import { resumePage } from '#local/selvioServer/listings/retries.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { withdraw } from '#local/selvioServer/listings/withdraw.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import type { Trade } from '#local/selvioServer/sales/trade.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { changeStock } from '#local/selvioServer/stock/changeStock.ts';
import { listAnotherOne } from './support/listAnotherOne.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const { ENDED, OPEN, SOLD, STOPPED } = ListingState;

/** For all that the executor does meanwhile. */
const PATIENCE = { timeout: 120_000 };

test('what is listed on five marketplaces and sells on one is withdrawn from the others', async () => {
  await using shop = await ShopAtWork.open(platformCode.options);
  await shop.startSelvio();
  const states = () => shop.listings().map(({ state }) => state);
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown(), PATIENCE).toHaveLength(5));
  expect(states()).toEqual([OPEN, OPEN, OPEN, OPEN, OPEN]);

  const account = shop.marketplaces.state.accountOf('RAKUMA');
  const externalItemId = account.records.listings[0]?.externalItemId ?? '';
  buyListing({ account, now: shop.time.now() }, externalItemId);
  await shop.time.leapWhile(() => expect.poll(states, PATIENCE).not.toContain(OPEN));
  expect(states()).toHaveLength(5);
  expect(states().filter((state) => state === SOLD)).toHaveLength(1);
}, 300_000);

test('listings end without stock, are there again with it, go on where they were only stopped, and sell on each marketplace until the trade is cancelled', async () => {
  await using shop = await ShopAtWork.open(platformCode.options);
  await shop.startSelvio();
  const changeProduct = (change: (surroundings: ListingSurroundings, product: Product) => void) =>
    shop.server.change((state) => {
      const seller = sellerOf(state);
      for (const product of seller.products)
        change({ now: shop.time.now(), seller, state }, product);
    });
  const setStock = (stock: number) =>
    changeProduct((_, product) => {
      for (const { variationId } of product.variations) changeStock(product, variationId, stock);
    });
  const pricesOnSale = () =>
    shop.listings().flatMap(({ state, variants }) => (state === OPEN ? variants[0]?.price : []));
  const untilOnSale = (prices: readonly number[]) =>
    shop.time.leapWhile(() => expect.poll(pricesOnSale, PATIENCE).toEqual(prices));
  const statesKnown = () => shop.pagesKnown().map(({ state }) => state);
  await shop.time.leapWhile(() => expect.poll(statesKnown, PATIENCE).toHaveLength(5));

  setStock(0);
  await untilOnSale([]);
  await shop.time.leapWhile(() => expect.poll(statesKnown, PATIENCE).not.toContain('OPEN'));
  setStock(1);
  changeProduct((surroundings, product) => {
    for (const code of platformCode.options) startListing(surroundings, product, code, null);
  });
  await untilOnSale([1000, 1000, 1000, 1000, 1000]);

  for (const code of ['MERCARI', 'RAKUMA']) {
    const account = shop.marketplaces.state.accountOf(code);
    const [listing] = account.records.listings;
    account.changeListing(listing?.externalItemId ?? '', { state: STOPPED });
  }
  const pausedPages = () => shop.pagesKnown().filter(({ state }) => state === 'PAUSED');
  await shop.time.leapWhile(() => expect.poll(pausedPages, PATIENCE).toHaveLength(2));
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
      expect.poll(trades, PATIENCE).toMatchObject(platformCode.options.map(() => sale)),
    );
  await untilSales({ soldPrice: 1300, tradeState: 'IN_PROGRESS' });

  for (const code of platformCode.options) {
    const account = shop.marketplaces.state.accountOf(code);
    const externalSaleId = account.records.trades[0]?.externalSaleId ?? '';
    cancelTrade({ account, now: shop.time.now() }, externalSaleId);
  }
  await untilSales({ tradeState: 'CANCELLED' });
}, 300_000);

test('killed in the middle of a listing, Selvio finds it again and lists nothing twice', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  const selvio = await shop.startSelvio();
  const account = shop.marketplaces.state.accountOf('YAHOO_FURIMA');
  const killing = Promise.withResolvers<void>();
  const addListing = vi.spyOn(account, 'addListing').mockImplementationOnce((listing) => {
    account.records = { ...account.records, listings: [listing] };
    killing.resolve(selvio.kill());
  });
  await shop.time.leapWhile(() => killing.promise);
  expect(shop.pagesKnown()).toHaveLength(0);

  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown(), PATIENCE).toHaveLength(1));
  expect(shop.listings()).toMatchObject([
    { externalItemId: shop.pagesKnown()[0]?.externalItemId, state: OPEN },
  ]);
  expect(addListing).toHaveBeenCalledOnce();
}, 300_000);

test('once another PC works for the seller, this one asks the marketplaces nothing more', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown(), PATIENCE).toHaveLength(1));

  const deviceId = 'the-other-pc';
  const contactCount = () =>
    shop.server.receivedRequests.filter((name) => name.includes('register-contact')).length;
  shop.server.change((state) => {
    const lastContactedAt = shop.time.now().toISOString();
    mainPcOf(sellerOf(state)).device = { deviceId, deviceName: '別の PC', lastContactedAt };
  });
  const before = contactCount();
  await shop.time.leapWhile(() => expect.poll(contactCount, PATIENCE).toBeGreaterThan(before));
  const askedBefore = shop.marketplaces.state.receivedRequests.length;
  const asOf = shop.time.now().getTime();
  await shop.time.leapWhile(() =>
    expect.poll(() => shop.time.now().getTime() - asOf, PATIENCE).toBeGreaterThan(30 * 60_000),
  );
  expect(shop.marketplaces.state.receivedRequests.slice(askedBefore)).toEqual([]);
}, 300_000);

test('asked to quit, Selvio ends the listings that it was told to, and leaves the rest for its next start', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  const selvio = await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown(), PATIENCE).toHaveLength(1));
  for (const number of [1, 2]) listAnotherOne(shop, number);
  const { promise: quitting, resolve } = Promise.withResolvers<void>();
  // As soon as the first listing has ended.
  vi.spyOn(shop.marketplaces.state, 'onChange').mockImplementationOnce(() =>
    resolve(selvio.quit()),
  );
  shop.server.change((state) => {
    const [repriced, ...withdrawn] = sellerOf(state).products;
    if (repriced) repriced.basePrice = 1300;
    for (const product of withdrawn) {
      const switches = product.listingSettings.flatMap((setting) => setting.switches);
      const ids = switches.map(({ listingSwitchId }) => listingSwitchId);
      withdraw(product, ids);
    }
  });
  await shop.time.leapWhile(() => quitting);
  const shown = () => shop.listings().map(({ state, variants }) => [state, variants[0]?.price]);
  expect(shown()).toEqual([
    [ENDED, 1000],
    [ENDED, 1000],
    [OPEN, 1000],
  ]);
  expect(shop.pagesKnown().map(({ state }) => state)).toEqual(['OPEN', 'ENDED', 'ENDED']);

  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(shown, PATIENCE).toContainEqual([OPEN, 1300]));
}, 300_000);
