import { readFileSync } from 'node:fs';
import { expect, onTestFinished, test } from 'vitest';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { type PlatformCode, platformCode } from '#local/selvioServer/listings/listing.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import type { PhotoFiles } from '#local/selvioServer/photoFiles.ts';
import { addPlatformAccount } from '#local/selvioServer/seller/platformAccounts.ts';
import {
  DEMO_SELLER,
  type ServerState,
  sellerOf,
  serverStateRecord,
} from '#local/selvioServer/sellerState.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import {
  putProduct,
  sellOn,
  USUAL_LISTING_FIELDS,
} from '#local/selvioServer/startContent/putProduct.ts';
import { logIn, logInToMercari, mercariChromeEnvironment } from './support/marketplaceLogins.ts';
import { QuickTime } from './support/quickTime.ts';
import { startSelvio } from './support/runningSelvio.ts';

const PLATFORM_CODES: readonly PlatformCode[] = platformCode.options;
const PHOTO = readFileSync(
  new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url),
);

test('what is listed on five marketplaces and sells on one is withdrawn from the others', async () => {
  const time = new QuickTime();
  const [marketplaces, server] = await Promise.all([
    startMarketplaces(),
    startSelvioServer({ newState: stateWithProductToList, now: time.now }),
  ]);
  onTestFinished(async () => {
    await Promise.all([marketplaces.close(), server.close()]);
  });
  const { origins, state } = marketplaces;
  state.now = time.now;
  await using selvio = await startSelvio({
    apiBaseUrl: server.address,
    marketplaceOrigins: origins,
    environment: mercariChromeEnvironment(),
  });
  await time.rule(await selvio.executorPage());
  await logInToMercari(selvio, origins);
  for (const platformKey of ['MERCARI_SHOPS', 'RAKUMA', 'YAHOO'] as const) {
    await logIn(selvio, origins, platformKey);
  }
  const page = await selvio.mainPage();
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();

  const statesOnMarketplaces = () =>
    PLATFORM_CODES.map((code) => state.accountOf(code).records.listings.map((one) => one.state));
  const pagesKnown = () =>
    sellerOf(server.state).products[0]?.listingSettings.flatMap(({ pages }) => pages);
  // The executor keeps its own pace, and the marketplaces'.
  const patience = { timeout: 200_000 };
  await time.leapWhile(() => expect.poll(pagesKnown, patience).toHaveLength(PLATFORM_CODES.length));
  expect(statesOnMarketplaces()).toEqual(PLATFORM_CODES.map(() => [ListingState.OPEN]));

  const account = state.accountOf('RAKUMA');
  buyListing({ account, now: new Date() }, account.records.listings[0]?.externalItemId ?? '');
  await time.leapWhile(() =>
    expect
      .poll(() => statesOnMarketplaces().flat().includes(ListingState.OPEN), patience)
      .toBe(false),
  );
  expect(statesOnMarketplaces().flat()).toHaveLength(PLATFORM_CODES.length);
  expect(
    statesOnMarketplaces()
      .flat()
      .filter((one) => one === ListingState.SOLD),
  ).toHaveLength(1);
}, 420_000);

function stateWithProductToList(photoFiles: PhotoFiles): ServerState {
  const state = serverStateRecord.parse({ sellers: [DEMO_SELLER] });
  const seller = sellerOf(state);
  const product = putProduct(state, { name: 'マグカップ', photoPath: photoFiles.add(PHOTO) });
  for (const code of PLATFORM_CODES) {
    const { accountId: externalAccountId, displayName } = DEMO_ACCOUNT;
    addPlatformAccount({ seller, state }, { platformCode: code, externalAccountId, displayName });
    const setting = addListingSetting({ seller, state }, product, sellOn(state, code));
    setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
    startListing({ now: new Date(), seller, state }, product, code, null);
  }
  return state;
}
