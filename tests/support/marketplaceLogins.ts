import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { vi } from 'vitest';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { certificateSwitch } from '#local/marketplaces/http2Server.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { chromiumProgramPath } from '../../scripts/chromiumProgram.ts';
import type { RunningSelvio } from './runningSelvio.ts';

/** For Selvio's start, so that the Chrome for Mercari stays on this machine. */
export function mercariChromeEnvironment(): Readonly<Record<string, string>> {
  return {
    CHROME_EXECUTABLE: chromiumProgramPath(),
    SELVIO_CHROME_SWITCHES: JSON.stringify([
      ...chromiumSwitchesOfThisMachine(),
      certificateSwitch(),
    ]),
  };
}

export const SUBMIT_LOGIN = `
  document.forms[0].elements.mailAddress.value = '${DEMO_ACCOUNT.mailAddress}';
  document.forms[0].elements.password.value = '${DEMO_ACCOUNT.password}';
  document.forms[0].submit();`;

/** In the window that Selvio opens for it. */
export async function logIn(
  selvio: RunningSelvio,
  origins: MarketplaceOrigins,
  platformKey: 'MERCARI_SHOPS' | 'RAKUMA' | 'YAHOO',
): Promise<void> {
  const loginUrl = {
    MERCARI_SHOPS: `${origins.mercariShops}/signin/seller`,
    RAKUMA: `${origins.rakumaWeb}/users/sign_in`,
    YAHOO: `${origins.yahooLogin}/config/login`,
  }[platformKey];
  const answer = await inMainWindow(selvio, 'platformSessionOpenLogin')({ platformKey, loginUrl });
  if (!answer.ok) throw new Error(`The login window of ${platformKey} did not open.`);
  const page = await selvio.pageAt(({ href }) => href === loginUrl);
  await Promise.all([page.waitForNavigation(), page.evaluate(SUBMIT_LOGIN)]);
  await inMainWindow(selvio, 'platformSessionCloseLogin')({ platformKey });
}

/** In the login window that the seller has opened in Selvio. */
export async function logInInWindow(selvio: RunningSelvio, origin: string): Promise<void> {
  const browser = (await selvio.mainPage()).browser();
  const page = await vi.waitUntil(async () => {
    const pages = await browser.pages();
    return findLoginWindow(pages.filter((one) => URL.parse(one.url())?.origin === origin));
  }, 20_000);
  if (!(await page.$('form'))) {
    await Promise.all([page.waitForNavigation(), page.locator('a').click()]);
  }
  await page.evaluate(SUBMIT_LOGIN);
}

/** The pages in which the executor works are narrower, and never shown. */
async function findLoginWindow(pages: readonly Page[]): Promise<Page | undefined> {
  const widths = await Promise.all(
    // One that is loading at this moment is asked again.
    pages.map((page) => page.evaluate(() => innerWidth).catch(() => null)),
  );
  return pages[widths.indexOf(1000)];
}

/** In the visible Chrome, which is hidden again afterwards. */
export async function logInToMercari(
  selvio: RunningSelvio,
  { mercariWeb }: MarketplaceOrigins,
): Promise<void> {
  await inMainWindow(
    selvio,
    'mercariChromeLaunch',
  )({ url: `${mercariWeb}/login`, headless: false });
  const evaluate = inMainWindow(selvio, 'mercariChromeEval');
  await evaluate(SUBMIT_LOGIN);
  const untilItem = async (name: string, isReached: (value: unknown) => boolean) => {
    // The page may be loading at this moment.
    while (!isReached(await evaluate(`localStorage.getItem('${name}')`).catch(() => null))) {
      await wait(20);
    }
  };
  await untilItem('signIn', (value) => value === 'true');
  await inMainWindow(selvio, 'mercariChromeEnsureHeadless')({ url: mercariWeb });
  await untilItem('authTokenData', (value) => value !== null);
}

/** A member of the bridge, called in the page of that window. */
export function inMainWindow<Member extends keyof WindowBridge>(
  selvio: RunningSelvio,
  member: Member,
) {
  return calling(() => selvio.mainPage(), member);
}

export function inExecutorWindow<Member extends keyof WindowBridge>(
  selvio: RunningSelvio,
  member: Member,
) {
  return calling(() => selvio.executorPage(), member);
}

function calling<Member extends keyof WindowBridge>(
  readPage: RunningSelvio['mainPage'],
  member: Member,
): NonNullable<WindowBridge[Member]> {
  const call = async (...values: unknown[]): Promise<unknown> => {
    const page = await readPage();
    return page.evaluate(`selvioBridge.${member}(...${JSON.stringify(values)})`);
  };
  return call as NonNullable<WindowBridge[Member]>; // the page's member has that type
}
