import { readFileSync } from 'node:fs';
import { expect, onTestFinished, test } from 'vitest';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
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
import { type RunningSelvio, startSelvio } from './support/runningSelvio.ts';

const PLATFORM_CODE = 'YAHOO_FURIMA';
const PHOTO = readFileSync(
  new URL('../local/selvioServer/startContent/photos/mug.jpg', import.meta.url),
);

test('what the seller has asked to list comes on sale, and the server learns of it', async () => {
  const [marketplaces, server] = await Promise.all([
    startMarketplaces(),
    startSelvioServer({ newState: stateWithProductToList }),
  ]);
  onTestFinished(async () => {
    await Promise.all([marketplaces.close(), server.close()]);
  });
  await using selvio = await startSelvio({
    apiBaseUrl: server.address,
    marketplaceOrigins: marketplaces.origins,
  });
  await logInToYahoo(selvio, `${marketplaces.origins.yahooLogin}/config/login`);
  const page = await selvio.mainPage();
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();

  const pagesKnown = () => sellerOf(server.state).products[0]?.listingSettings[0]?.pages;
  // The executor keeps its own pace, and the marketplace's.
  await expect.poll(pagesKnown, { timeout: 200_000 }).toHaveLength(1);
  expect(marketplaces.state.accountOf(PLATFORM_CODE).records.listings).toMatchObject([
    { title: 'マグカップ', externalItemId: pagesKnown()?.[0]?.externalItemId },
  ]);
}, 240_000);

function stateWithProductToList(photoFiles: PhotoFiles): ServerState {
  const state = serverStateRecord.parse({ sellers: [DEMO_SELLER] });
  const seller = sellerOf(state);
  const { accountId: externalAccountId, displayName } = DEMO_ACCOUNT;
  const account = { platformCode: PLATFORM_CODE, externalAccountId, displayName } as const;
  addPlatformAccount({ seller, state }, account);
  const product = putProduct(state, { name: 'マグカップ', photoPath: photoFiles.add(PHOTO) });
  const setting = addListingSetting({ seller, state }, product, sellOn(state, PLATFORM_CODE));
  setting.listingFields = { ...USUAL_LISTING_FIELDS[PLATFORM_CODE] };
  startListing({ now: new Date(), seller, state }, product, PLATFORM_CODE, null);
  return state;
}

async function logInToYahoo(selvio: RunningSelvio, loginUrl: string): Promise<void> {
  const page = await selvio.mainPage();
  const login = JSON.stringify({ platformKey: 'YAHOO', loginUrl });
  await page.evaluate(`selvioBridge.platformSessionOpenLogin(${login})`);
  const loginPage = await selvio.pageAt(({ href }) => href === loginUrl);
  const submitLogin = `
    document.forms[0].elements.mailAddress.value = '${DEMO_ACCOUNT.mailAddress}';
    document.forms[0].elements.password.value = '${DEMO_ACCOUNT.password}';
    document.forms[0].submit();`;
  await Promise.all([loginPage.waitForNavigation(), loginPage.evaluate(submitLogin)]);
  await page.evaluate(`selvioBridge.platformSessionCloseLogin(${login})`);
}
