import { setTimeout as wait } from 'node:timers/promises';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { DEMO_ACCOUNT, type MarketplaceOwner } from './marketplaces/demoAccount.ts';
import type { PlatformCode } from './selvioServer/listings/listing.ts';
import { DEMO_SELLER } from './selvioServer/sellerState.ts';
import { inExecutorWindow, inMainWindow, type SelvioWindows } from './selvioWindows.ts';

type Windows = Pick<SelvioWindows, 'executorPage' | 'mainPage'>;

const { mailAddress, password } = DEMO_ACCOUNT;

/** For the login page of a marketplace. */
export const submitLoginOf = (owner: MarketplaceOwner) => `
  document.forms[0].elements.mailAddress.value = '${owner.mailAddress}';
  document.forms[0].elements.password.value = '${owner.password}';
  document.forms[0].submit();`;

export const SUBMIT_LOGIN = submitLoginOf(DEMO_ACCOUNT);

/** Logs Selvio in to marketplaces without showing a window of them. To be done before its own login. */
export async function logInToMarketplaces(
  selvio: Windows,
  origins: MarketplaceOrigins,
  platformCodes: readonly PlatformCode[],
): Promise<void> {
  const loginUrlByKey = {
    MERCARI_SHOPS: `${origins.mercariShops}/signin/seller`,
    RAKUMA: `${origins.rakumaWeb}/users/sign_in`,
    YAHOO: `${origins.yahooLogin}/config/login`,
  };
  const keys = platformCodes.flatMap((code) =>
    code === 'MERCARI' ? [] : code === 'MERCARI_SHOPS' || code === 'RAKUMA' ? code : 'YAHOO',
  );
  await Promise.all([
    platformCodes.includes('MERCARI') && logInToMercari(selvio, origins),
    ...new Set(keys).values().map((key) => sendLogin(selvio, key, loginUrlByKey[key])),
  ]);
  // As the login button does, or an executor that runs already would look again after half an hour.
  const page = await selvio.mainPage();
  for (const platformCode of platformCodes) {
    const request = { requestKind: 'REPORT_LOGIN_OPERATION_COMPLETED', platformCode };
    await page.evaluate(
      `selvioBridge.executorRequests.sendExecutorRequest(${JSON.stringify(request)})`,
    );
  }
}

async function sendLogin(selvio: Windows, platformKey: string, url: string): Promise<void> {
  const answer = await inExecutorWindow(
    selvio,
    'platformSessionSendRequest',
  )({
    platformKey,
    method: 'POST',
    url,
    headers: {
      'content-type': 'application/x-www-form-urlencoded',
      origin: new URL(url).origin,
    },
    body: Buffer.from(`${new URLSearchParams({ mailAddress, password })}`).toString('base64'),
    hasFiles: false,
    withCookies: true,
    shouldFollowRedirects: false,
    timeoutMs: 20_000,
  });
  if (!answer.ok || answer.httpStatus !== 302) throw new Error(`${url} took no login.`);
}

/** In its Chrome, which stays hidden. */
export async function logInToMercari(
  selvio: Windows,
  { mercariWeb }: MarketplaceOrigins,
): Promise<void> {
  const url = `${mercariWeb}/login`;
  await inMainWindow(selvio, 'mercariChromeLaunch')({ url, headless: true });
  const evaluate = inMainWindow(selvio, 'mercariChromeEval');
  await evaluate(SUBMIT_LOGIN);
  const hasToken = "location.pathname === '/' && localStorage.getItem('authTokenData') !== null";
  // The page may be loading at this moment.
  while (!(await evaluate(hasToken).catch(() => false))) await wait(20);
}

/** On the login screen. */
export async function logInToSelvio(selvio: Windows): Promise<void> {
  const page = await selvio.mainPage();
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
}
