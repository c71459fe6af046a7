import { expect, test } from 'vitest';
import { sellNewestProduct } from '#local/firstSale.ts';
import { logInToMarketplaces, logInToSelvio } from '#local/sellerLogins.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { startTryOut } from '#local/tryOut.ts';
import { mercariChromeEnvironment } from './support/marketplaceLogins.ts';
import { QuickTime } from './support/quickTime.ts';
import { newUserDataFolder, startSelvio } from './support/runningSelvio.ts';

test('a new try-out opens with a shop at work: what sells on Rakuma leaves the other four', async () => {
  await using folder = await newUserDataFolder();
  const time = new QuickTime();
  const tryOut = await startTryOut(folder.path, time.now);
  await using servers = new AsyncDisposableStack();
  servers.defer(tryOut.server.close);
  servers.defer(tryOut.marketplaces.close);
  await using selvio = await startSelvio({
    apiBaseUrl: tryOut.server.address,
    marketplaceOrigins: tryOut.marketplaces.origins,
    environment: mercariChromeEnvironment(),
  });
  await time.rule(await selvio.executorPage());
  await logInToMarketplaces(selvio, tryOut.marketplaces.origins, platformCode.options);
  await logInToSelvio(selvio);

  const page = await selvio.mainPage();
  await page.locator('::-p-text(推理小説の文庫本)').wait();
  const events: string[] = [];
  sellNewestProduct(tryOut, (event) => events.push(event));
  const others = ['Mercari', 'Yahoo! Flea Market', 'Yahoo! Auctions', 'Mercari Shops'];
  const expected = [
    'Somebody buys the books on Rakuma.',
    ...others.map((name) => `Selvio withdraws them from ${name}.`),
  ];
  await time.leapWhile(() => expect.poll(() => events.toSorted()).toEqual(expected.toSorted()));
});
