import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import type { Browser, Cookie, Dialog, HTTPResponse, Page } from 'puppeteer-core';
import { KeptCookies } from '#main/platformSessions/keptCookies.ts';
import { linuxChromeArgumentsOf } from './mercariChromePolicy.ts';
import { runScript } from './scriptSession.ts';

const NAVIGATION_LIMIT_MILLISECONDS = 30_000;
/** Above the longest request that a page sends, a photo upload. */
const ANSWER_LIMIT_MILLISECONDS = 90_000;
/** For a script that only reads something, on a slow PC whose page is still starting. */
const SCRIPT_LIMIT_MILLISECONDS = 10_000;

export type ChromeSettings = {
  readonly program: string;
  readonly profileFolder: string;
  readonly isHeadless: boolean;
  /** Uses the key under which earlier versions stored Mercari's login. */
  readonly hasFormerKey?: boolean;
  readonly moreSwitches: readonly string[];
};

/** One run of the seller's Chrome, and the page in it that Selvio works with. */
export class RunningChrome {
  readonly isHeadless: boolean;
  readonly #browser: Browser;
  readonly #cookies: KeptCookies<Cookie>;
  #page: Page | null = null;
  #onTooManyRequests: (address: string) => void = () => {};
  readonly #receiveResponse = (response: HTTPResponse): void => {
    if (response.status() === 429) this.#onTooManyRequests(response.url());
  };
  /** Rejected when the page crashes; whoever waits for an answer of it would wait in vain. */
  #crash: Promise<never> | null = null;

  private constructor(browser: Browser, isHeadless: boolean) {
    this.#browser = browser;
    this.#cookies = new KeptCookies({
      read: () => browser.cookies(),
      write: (cookie) => browser.setCookie(cookie),
      endOf: ({ expires }) => expires,
    });
    this.isHeadless = isHeadless;
  }

  static async launch(settings: ChromeSettings): Promise<RunningChrome> {
    // Loaded late, because Selvio starts faster without it.
    const { launch } = await import('puppeteer-core');
    const exitListeners = process.listeners('exit');
    const browser = await launch({
      executablePath: settings.program,
      userDataDir: settings.profileFolder,
      headless: settings.isHeadless,
      pipe: true,
      defaultViewport: null,
      protocolTimeout: ANSWER_LIMIT_MILLISECONDS,
      // Selvio itself decides when it ends.
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      // By default the library has Chrome encrypt Mercari's login with a key that anybody knows.
      ignoreDefaultArgs: settings.hasFormerKey
        ? false
        : ['--use-mock-keychain', '--password-store=basic'],
      args: [
        ...linuxChromeArgumentsOf({
          platform: process.platform,
          isSuperuser: process.getuid?.() === 0,
          hasDisplay: !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY),
        }),
        ...settings.moreSwitches,
      ],
    });
    // The library kills Chrome when Selvio exits, for an update for instance, and Mercari's latest login
    // with it. Left alone, Chrome writes it and ends by itself.
    for (const listener of process.listeners('exit')) {
      if (!exitListeners.includes(listener)) process.off('exit', listener);
    }
    const chrome = new RunningChrome(browser, settings.isHeadless);
    chrome.#adoptPage((await browser.pages())[0] ?? null);
    browser.on('targetdestroyed', (target) => {
      if (target.type() === 'page') chrome.#receivePageClosed().catch(() => {});
    });
    return chrome;
  }

  get processId(): number | null {
    return this.#browser.process()?.pid ?? null;
  }

  /** Null without a page. */
  get pageAddress(): string | null {
    return this.#page?.url() ?? null;
  }

  onEnded(listener: () => void): void {
    this.#browser.once('disconnected', listener);
  }

  /** Hears of every address that answers the page, or a script of it, with "too many requests". */
  onTooManyRequests(listener: (address: string) => void): void {
    this.#onTooManyRequests = listener;
  }

  /** Gives the document's HTTP status; null for another place on the same page. */
  async goTo(address: string): Promise<number | null> {
    await this.#cookies.secure();
    const page = this.#page ?? (await this.#openPage());
    const document = await page.goto(address, {
      waitUntil: 'domcontentloaded',
      timeout: NAVIGATION_LIMIT_MILLISECONDS,
    });
    return document?.status() ?? null;
  }

  /** A page that takes longer is given up, or whoever comes next would wait for it as well. */
  async evaluate(
    expression: string,
    limitMilliseconds = SCRIPT_LIMIT_MILLISECONDS,
  ): Promise<unknown> {
    await this.#cookies.secure();
    const page = this.#page;
    if (!page) throw new Error('page is not available');
    const limit = Promise.withResolvers<never>();
    const timer = setTimeout(
      () => limit.reject(new Error(`The script timed out after ${limitMilliseconds} ms`)),
      limitMilliseconds,
    );
    try {
      return await Promise.race([runScript(page, expression), this.#crash, limit.promise]);
    } catch (failure) {
      if (isTimeOut(failure)) this.#giveUpPage(page);
      throw failure;
    } finally {
      clearTimeout(timer);
      void this.#cookies.secure();
    }
  }

  async readCookies(): Promise<Cookie[]> {
    await this.#cookies.secure();
    return this.#browser.cookies();
  }

  async writeCookies(cookies: readonly Cookie[]): Promise<void> {
    await this.#browser.setCookie(...cookies);
  }

  /** Gives whether it had to be killed, because it did not end within the limit. */
  async close(limitMilliseconds: number): Promise<boolean> {
    const browserProcess = this.#browser.process();
    if (!browserProcess) return false;
    const hasEnded = () => browserProcess.exitCode !== null || browserProcess.signalCode !== null;
    const end = hasEnded() ? Promise.resolve() : once(browserProcess, 'exit');
    this.#askToEnd().catch(() => {});
    await Promise.race([end, wait(limitMilliseconds, null, { ref: false })]);
    if (!hasEnded()) browserProcess.kill('SIGKILL');
    await end;
    return browserProcess.exitCode !== 0;
  }

  /**
   * The library's own closing kills Chrome after 5 seconds, and at once when Chrome is ending already.
   * Either loses the cookies that Chrome has not written yet.
   */
  async #askToEnd(): Promise<void> {
    const session = await this.#browser.target().createCDPSession();
    await session.send('Browser.close');
  }

  async #openPage(): Promise<Page> {
    try {
      const page = await this.#browser.newPage();
      this.#adoptPage(page);
      return page;
    } catch (failure) {
      // Chrome as a whole hangs. Without it, the next use starts another one.
      if (isTimeOut(failure)) this.#browser.process()?.kill('SIGKILL');
      throw failure;
    }
  }

  #adoptPage(page: Page | null): void {
    this.#page = page;
    const { promise, reject } = Promise.withResolvers<never>();
    promise.catch(() => {}); // nobody may be waiting
    this.#crash = promise;
    page?.once('error', (failure) => {
      reject(failure);
      this.#giveUpPage(page);
    });
    // The seller's own page is adopted again after it was given up, and must not be listened to twice.
    page?.off('response', this.#receiveResponse).on('response', this.#receiveResponse);
    if (this.isHeadless) page?.on('dialog', answerUnseenDialog);
  }

  /** A hidden page makes room for a new one. The seller's own is left to the seller. */
  #giveUpPage(page: Page): void {
    if (this.#page !== page) return;
    this.#adoptPage(this.isHeadless ? null : page);
    if (this.isHeadless) page.close().catch(() => {});
  }

  async #receivePageClosed(): Promise<void> {
    const pages = await this.#browser.pages();
    if (!this.#page || pages.includes(this.#page)) return;
    this.#adoptPage(pages.at(-1) ?? null);
    // On macOS Chrome goes on without a window when the seller closes the last one.
    if (!this.#page && !this.isHeadless) await this.#askToEnd();
  }
}

/** The page would wait for the answer. It may always be left, and gets a yes to nothing else. */
function answerUnseenDialog(dialog: Dialog): void {
  const answer = dialog.type() === 'beforeunload' ? dialog.accept() : dialog.dismiss();
  answer.catch(() => {});
}

function isTimeOut(failure: unknown): boolean {
  return failure instanceof Error && failure.message.includes('timed out');
}
