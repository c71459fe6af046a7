import type { Page } from 'puppeteer-core';
import { vi } from 'vitest';
import { DEMO_ACCOUNT, type MarketplaceOwner } from '#local/marketplaces/demoAccount.ts';
import { certificateSwitch } from '#local/marketplaces/http2Server.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { SUBMIT_LOGIN, submitLoginOf } from '#local/sellerLogins.ts';
import { inMainWindow, PAGE_TIME_LIMIT_MILLISECONDS } from '#local/selvioWindows.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { chromiumProgramPath, FEW_PROCESSES } from '../../scripts/chromiumProgram.ts';
import type { RunningSelvio } from './runningSelvio.ts';

/** For Selvio's start, so that the Chrome for Mercari stays on this machine. */
export function mercariChromeEnvironment(): Readonly<Record<string, string>> {
  return {
    CHROME_EXECUTABLE: chromiumProgramPath(),
    SELVIO_CHROME_SWITCHES: JSON.stringify([
      ...chromiumSwitchesOfThisMachine(),
      certificateSwitch(),
      ...FEW_PROCESSES,
    ]),
  };
}

/** In the window that Selvio opens for it. */
export async function logIn(
  selvio: RunningSelvio,
  origins: MarketplaceOrigins,
  platformKey: 'RAKUMA' | 'YAHOO',
  owner: MarketplaceOwner = DEMO_ACCOUNT,
): Promise<void> {
  const loginUrl = {
    RAKUMA: `${origins.rakumaWeb}/users/sign_in`,
    YAHOO: `${origins.yahooLogin}/config/login`,
  }[platformKey];
  const answer = await inMainWindow(selvio, 'platformSessionOpenLogin')({ platformKey, loginUrl });
  if (!answer.ok) throw new Error(`The login window of ${platformKey} did not open.`);
  const page = await selvio.pageAt(({ href }) => href === loginUrl);
  // A marketplace asks for the password on a page of its own.
  await Promise.all([page.waitForNavigation(), page.evaluate("location.search = 'password'")]);
  await untilExecutorHasHeard(selvio);
  await Promise.all([page.waitForNavigation(), page.evaluate(submitLoginOf(owner))]);
  await inMainWindow(selvio, 'platformSessionCloseLogin')({ platformKey });
}

/** Whoever types a password takes longer: by then the executor knows that the login may change. */
async function untilExecutorHasHeard(selvio: RunningSelvio): Promise<void> {
  const mainPage = await selvio.mainPage();
  const request = { requestKind: 'READ_SNAPSHOT_REFRESH_STATUSES', platformAccountIds: [] };
  await mainPage.evaluate(
    `selvioBridge.executorRequests.sendExecutorRequest(${JSON.stringify(request)})`,
  );
}

/** In the login window that the seller has opened in Selvio. */
export async function logInInWindow(selvio: RunningSelvio, origin: string): Promise<void> {
  const browser = (await selvio.mainPage()).browser();
  const page = await vi.waitUntil(async () => {
    // A page has no address yet while it opens.
    const targets = browser
      .targets()
      .filter((one) => one.type() === 'page' && URL.parse(one.url())?.origin === origin);
    const pages = await Promise.all(targets.map((one) => one.page()));
    return findLoginWindow(pages.filter((one) => one !== null));
  }, PAGE_TIME_LIMIT_MILLISECONDS);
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
