import type { Page } from 'puppeteer-core';
import { expect, test, vi } from 'vitest';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const { ENDED, OPEN, SOLD } = ListingState;

test('by a clock that is a day ahead, what sells on one of five marketplaces is withdrawn from the others', async () => {
  const pcAheadMilliseconds = 24 * 60 * 60 * 1000;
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
});

test('what sells after a crash of the network process is withdrawn with the logins from before', async () => {
  await using shop = await ShopAtWork.open(['MERCARI', 'RAKUMA', 'YAHOO_FURIMA']);
  const { state } = shop.marketplaces;
  const logIn = state.logIn.bind(state);
  // Chromium keeps a cookie without an end date nowhere but in the process that crashes.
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

async function killNetworkProcess(page: Page): Promise<void> {
  const browser = await page.browser().target().createCDPSession();
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const networkProcess = processInfo.find(({ type }) => type === 'network.mojom.NetworkService');
  process.kill(networkProcess?.id ?? Number.NaN, 'SIGKILL');
}
