import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { withdraw } from '#local/selvioServer/listings/withdraw.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listAnotherOne } from './support/listAnotherOne.ts';
import type { RunningSelvio } from './support/runningSelvio.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const { ENDED, OPEN } = ListingState;

let shop: ShopAtWork;
let selvio: RunningSelvio;

// One shop's road: each test goes on where the one before has ended.
beforeAll(async () => {
  shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  selvio = await shop.startSelvio();
});

afterAll(() => shop?.[Symbol.asyncDispose]());

test('killed in the middle of a listing, Selvio finds it again and lists nothing twice', async () => {
  const account = shop.marketplaces.state.accountOf('YAHOO_FURIMA');
  const killing = Promise.withResolvers<void>();
  const addListing = vi.spyOn(account, 'addListing').mockImplementationOnce((listing) => {
    account.records = { ...account.records, listings: [listing] };
    killing.resolve(selvio.kill());
  });
  onTestFinished(() => void addListing.mockRestore());
  await shop.time.leapWhile(() => killing.promise);
  expect(shop.pagesKnown()).toHaveLength(0);

  selvio = await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));
  expect(shop.listings()).toMatchObject([
    { externalItemId: shop.pagesKnown()[0]?.externalItemId, state: OPEN },
  ]);
  expect(addListing).toHaveBeenCalledOnce();
});

test('asked to quit, Selvio ends the listings that it was told to, and leaves the rest for its next start', async () => {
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
  // The new price may have been on its way already.
  expect(shop.listings().map(({ state }) => state)).toEqual([ENDED, ENDED, OPEN]);
  expect(shop.pagesKnown().map(({ state }) => state)).toEqual(['OPEN', 'ENDED', 'ENDED']);

  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(shown).toContainEqual([OPEN, 1300]));
});

test('once another PC works for the seller, this one asks the marketplaces nothing more', async () => {
  shop.server.change((state) => {
    const lastContactedAt = shop.time.now().toISOString();
    mainPcOf(sellerOf(state)).device = {
      deviceId: 'the-other-pc',
      deviceName: '別の PC',
      lastContactedAt,
    };
  });
  // This PC hears of the other one within half a minute, and ends what is under way.
  await letPass(2 * 60_000);
  const askedBefore = shop.marketplaces.state.receivedRequests.length;
  await letPass(30 * 60_000);
  expect(shop.marketplaces.state.receivedRequests.slice(askedBefore)).toEqual([]);
});

async function letPass(milliseconds: number): Promise<void> {
  const { time } = shop;
  const asOf = time.now().getTime();
  const passed = () => time.now().getTime() - asOf;
  await time.leapWhile(() => expect.poll(passed).toBeGreaterThan(milliseconds));
}
