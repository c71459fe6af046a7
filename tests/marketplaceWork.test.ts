import type { Page } from 'puppeteer-core';
import { expect, test, vi } from 'vitest';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { withdraw } from '#local/selvioServer/listings/withdraw.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listAnotherOne } from './support/listAnotherOne.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const { ENDED, OPEN, SOLD } = ListingState;

test.each([
  ['right', 0],
  ['a day ahead', 24 * 60 * 60 * 1000],
])(
  'by a clock that is %s, what sells on one of five marketplaces is withdrawn from the others',
  async (_clock, pcAheadMilliseconds) => {
    await using shop = await ShopAtWork.open(platformCode.options, { pcAheadMilliseconds });
    await shop.startSelvio();
    const states = () => shop.listings().map(({ state }) => state);
    await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(5));
    expect(states()).toEqual([OPEN, OPEN, OPEN, OPEN, OPEN]);

    const account = shop.marketplaces.state.accountOf('RAKUMA');
    const externalItemId = account.records.listings[0]?.externalItemId ?? '';
    buyListing({ account, now: shop.time.now() }, externalItemId);
    await shop.time.leapWhile(() => expect.poll(states).not.toContain(OPEN));
    expect(states()).toHaveLength(5);
    expect(states().filter((state) => state === SOLD)).toHaveLength(1);
  },
);

test('what sells after a crash of the network process is withdrawn with the logins from before', async () => {
  await using shop = await ShopAtWork.open(['MERCARI', 'RAKUMA', 'YAHOO_FURIMA']);
  const { state } = shop.marketplaces;
  const logIn = state.logIn.bind(state);
  // Chromium keeps such a cookie nowhere but in the process that crashes.
  vi.spyOn(state, 'logIn').mockImplementation(
    (...login) => logIn(...login)?.replace(/; Max-Age=\d+/, '') ?? null,
  );
  const selvio = await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(3));

  await killNetworkProcess(await selvio.mainPage());
  const account = state.accountOf('MERCARI');
  const externalItemId = account.records.listings[0]?.externalItemId ?? '';
  buyListing({ account, now: shop.time.now() }, externalItemId);
  const states = () => shop.listings().map(({ state }) => state);
  await shop.time.leapWhile(() => expect.poll(states).toEqual([SOLD, ENDED, ENDED]));
});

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

test('once another PC works for the seller, this one asks the marketplaces nothing more', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  await shop.startSelvio();
  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(1));

  const deviceId = 'the-other-pc';
  const contactCount = () =>
    shop.server.receivedRequests.filter((name) => name.includes('register-contact')).length;
  shop.server.change((state) => {
    const lastContactedAt = shop.time.now().toISOString();
    mainPcOf(sellerOf(state)).device = { deviceId, deviceName: '別の PC', lastContactedAt };
  });
  const before = contactCount();
  await shop.time.leapWhile(() => expect.poll(contactCount).toBeGreaterThan(before));
  // What was under way when the answer came has ended by then.
  await letPass(shop, 60_000);
  const askedBefore = shop.marketplaces.state.receivedRequests.length;
  await letPass(shop, 30 * 60_000);
  expect(shop.marketplaces.state.receivedRequests.slice(askedBefore)).toEqual([]);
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

async function letPass({ time }: ShopAtWork, milliseconds: number): Promise<void> {
  const asOf = time.now().getTime();
  const passed = () => time.now().getTime() - asOf;
  await time.leapWhile(() => expect.poll(passed).toBeGreaterThan(milliseconds));
}

async function killNetworkProcess(page: Page): Promise<void> {
  const browser = await page.browser().target().createCDPSession();
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const networkProcess = processInfo.find(({ type }) => type === 'network.mojom.NetworkService');
  process.kill(networkProcess?.id ?? Number.NaN, 'SIGKILL');
}
