import { setTimeout as wait } from 'node:timers/promises';
import puppeteer, { type Browser, type Page, type Target } from 'puppeteer-core';
import { UTILITY_WORLD_NAME } from 'puppeteer-core/internal/common/util.js';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** Ends what hangs, on a busy machine too. */
export const PAGE_TIME_LIMIT_MILLISECONDS = 120_000;

const LOOK_MILLISECONDS = 40;

/** The windows of a running Selvio, reached through its debugging port. */
export class SelvioWindows {
  readonly #browser: Browser;
  readonly #knownPages = new WeakSet<Page>();

  private constructor(browser: Browser) {
    this.#browser = browser;
  }

  /**
   * Waits for a Selvio that is starting. To hear of each request takes much time, so it is only for
   * those who answer or await them.
   */
  static async connect(
    debuggingPort: number,
    { hearsRequests = false } = {},
  ): Promise<SelvioWindows> {
    const latest = Date.now() + PAGE_TIME_LIMIT_MILLISECONDS;
    for (;;) {
      try {
        const browserURL = `http://127.0.0.1:${debuggingPort}`;
        const browser = await puppeteer.connect({
          browserURL,
          defaultViewport: null,
          networkEnabled: hearsRequests,
          issuesEnabled: false,
        });
        return new SelvioWindows(browser);
      } catch (failure) {
        if (Date.now() > latest) throw failure;
        await wait(20);
      }
    }
  }

  /** Waits until it is open. */
  mainPage(): Promise<Page> {
    return this.pageAt((address) => isApplicationPage(address) && !address.search);
  }

  executorPage(): Promise<Page> {
    return this.pageAt((address) => isApplicationPage(address) && address.search !== '');
  }

  /** Also finds the marketplaces' pages. */
  async pageAt(isSought: (address: URL) => boolean): Promise<Page> {
    const isPageSought = (one: Target) => {
      const address = URL.parse(one.url());
      return one.type() === 'page' && address !== null && isSought(address);
    };
    const target = await this.#browser.waitForTarget(isPageSought, {
      timeout: PAGE_TIME_LIMIT_MILLISECONDS,
    });
    const page = await target.page();
    if (!page) throw new Error('The page has closed.');
    if (this.#knownPages.has(page)) return page;
    this.#knownPages.add(page);
    page.setDefaultTimeout(PAGE_TIME_LIMIT_MILLISECONDS);
    await lookLessOften(page);
    return page;
  }

  disconnect(): Promise<void> {
    return this.#browser.disconnect();
  }
}

/**
 * Puppeteer looks for what it waits for at each frame, which takes the page more time than its own work.
 * What it runs in a page has a world of its own, with its own idea of a frame.
 */
async function lookLessOften(page: Page): Promise<void> {
  const session = await page.createCDPSession();
  await session.send('Page.addScriptToEvaluateOnNewDocument', {
    source: `globalThis.requestAnimationFrame = (run) => setTimeout(run, ${LOOK_MILLISECONDS});`,
    worldName: UTILITY_WORLD_NAME,
    runImmediately: true,
  });
}

/** "selvio://application/index.html", for which the installed Chromium has a name of its own. */
function isApplicationPage({ host, pathname }: URL): boolean {
  return /^application(\.selvio\.localhost)?$/.test(host) && pathname === '/index.html';
}

/** A member of the bridge, called in the page of that window. */
export function inMainWindow<Member extends keyof WindowBridge>(
  selvio: Pick<SelvioWindows, 'mainPage'>,
  member: Member,
) {
  return calling(() => selvio.mainPage(), member);
}

export function inExecutorWindow<Member extends keyof WindowBridge>(
  selvio: Pick<SelvioWindows, 'executorPage'>,
  member: Member,
) {
  return calling(() => selvio.executorPage(), member);
}

function calling<Member extends keyof WindowBridge>(
  readPage: () => Promise<Page>,
  member: Member,
): NonNullable<WindowBridge[Member]> {
  const call = async (...values: unknown[]): Promise<unknown> => {
    const page = await readPage();
    return page.evaluate(`selvioBridge.${member}(...${JSON.stringify(values)})`);
  };
  return call as NonNullable<WindowBridge[Member]>; // the page's member has that type
}
