import { expect, test, vi } from 'vitest';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { withdraw } from '#local/selvioServer/listings/withdraw.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listAnotherOne } from './support/listAnotherOne.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const { ENDED, OPEN } = ListingState;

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
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));
  expect(shop.listings()).toMatchObject([
    { externalItemId: shop.pagesKnown()[0]?.externalItemId, state: OPEN },
  ]);
  expect(addListing).toHaveBeenCalledOnce();
});

test('asked to quit, Selvio ends the listings that it was told to, and leaves the rest for its next start', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  const selvio = await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));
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
