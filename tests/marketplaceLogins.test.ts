import { expect, onTestFinished, test } from 'vitest';
import { startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { SUBMIT_LOGIN } from '#local/sellerLogins.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { platformAccountsOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { sellerOf, serverStateRecord } from '#local/selvioServer/sellerState.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { NEW_SELLER } from '#local/selvioServer/startContent/tryOutState.ts';
import { inMainWindow } from '#local/selvioWindows.ts';
import { logInInWindow, mercariChromeEnvironment } from './support/marketplaceLogins.ts';
import { type RunningSelvio, startSelvio } from './support/runningSelvio.ts';

test('a new seller logs in to every marketplace and adds the accounts', async () => {
  const marketplaces = await startMarketplaces();
  onTestFinished(marketplaces.close);
  const server = await startSelvioServer({
    newState: () => serverStateRecord.parse({ sellers: [NEW_SELLER] }),
  });
  onTestFinished(server.close);
  await using selvio = await startSelvio({
    apiBaseUrl: server.address,
    marketplaceOrigins: marketplaces.origins,
    environment: mercariChromeEnvironment(),
  });
  const page = await selvio.mainPage();
  await page.locator('input[type=email]').fill(NEW_SELLER.username);
  await page.locator('input[type=password]').fill(NEW_SELLER.password);
  await page.locator('button').click();

  const { mercariShops, rakumaWeb, yahooAuction } = marketplaces.origins;
  const logInByName: Readonly<Record<string, (() => Promise<void>) | null>> = {
    // The first login comes before the executor's next periodic confirmation. Its window has to close all the same.
    メルカリShops: () => logInInWindow(selvio, mercariShops),
    メルカリ: () => logInInVisibleChrome(selvio),
    ラクマ: () => logInInWindow(selvio, rakumaWeb),
    'Yahoo!オークション': () => logInInWindow(selvio, yahooAuction),
    // The login to Yahoo! Auctions serves both.
    'Yahoo!フリマ': null,
  };
  for (const name of Object.keys(logInByName)) {
    await page.locator(`[role=checkbox][aria-label="${name}"]`).click();
  }
  await page.locator('::-p-aria(次へ[role="button"])').click();
  await page.locator('li[aria-label="メルカリ"]').wait();

  for (const [name, logIn] of Object.entries(logInByName)) {
    const line = `li[aria-label="${name}"] >>>`;
    if (logIn) {
      await page.locator(`${line} ::-p-aria(ログイン[role="button"])`).click();
      await logIn();
    }
    await page.locator(`${line} ::-p-text(このアカウントを追加)`).click();
    // The line grows shorter then, which moves the buttons below it.
    await page.locator(`${line} ::-p-text(ログイン済み)`).wait();
  }
  // The window of the first login, left open, would stand in front of Selvio.
  const addresses = async () => (await page.browser().pages()).map((one) => one.url());
  await expect.poll(addresses).not.toContainEqual(expect.stringContaining(mercariShops));
  const addedCodes = () =>
    platformAccountsOf(sellerOf(server.state, NEW_SELLER)).accounts.map((one) => one.platformCode);
  await expect.poll(() => addedCodes().sort()).toEqual([...platformCode.options].sort());

  await page.locator('::-p-aria(次へ[role="button"])').click();
  await page.locator('::-p-text(Selvio を開く)').click();
  // The product list was read before any marketplace was chosen, and has to be read again.
  const text = () => page.evaluate(() => document.body.textContent);
  await expect.poll(text).toContain('まだ商品がありません');
  await expect.poll(text).not.toContain('出品するフリマが選ばれていません。');
});

async function logInInVisibleChrome(selvio: RunningSelvio): Promise<void> {
  await expect
    .poll(inMainWindow(selvio, 'mercariChromeIsHeadless'))
    .toMatchObject({ running: true, headless: false });
  const evaluate = inMainWindow(selvio, 'mercariChromeEval');
  const openForm = "document.querySelector('a')?.click(); document.forms.length";
  // The page may be loading at this moment.
  await expect.poll(() => evaluate(openForm).catch(() => 0)).toBe(1);
  await evaluate(SUBMIT_LOGIN);
}
