import { setTimeout as wait } from 'node:timers/promises';
import { CERTIFICATE_FILE, certificateSwitch } from '#local/marketplaces/http2Server.ts';
import type { MarketplaceLogin } from '#local/marketplaces/marketplaceState.ts';
import { logInToMarketplaces, logInToSelvio } from '#local/sellerLogins.ts';
import { mercariChromeEnvironment } from '../../tests/support/marketplaceLogins.ts';
import {
  newUserDataFolder,
  type RunningSelvio,
  startSelvio,
  type UserDataFolder,
} from '../../tests/support/runningSelvio.ts';
import type { LivingShop } from './livingShop.ts';

export const LOGINS: readonly MarketplaceLogin[] = ['mercari', 'mercariShops', 'rakuma', 'yahoo'];

const PLATFORM_CODES_OF_LOGIN = {
  mercari: ['MERCARI'],
  mercariShops: ['MERCARI_SHOPS'],
  rakuma: ['RAKUMA'],
  yahoo: ['YAHOO_AUCTION', 'YAHOO_FURIMA'],
} as const;

/** With a data folder of its own, which outlives kills. */
export class SellersPc implements AsyncDisposable {
  readonly #shop: Pick<LivingShop, 'marketplaces' | 'server' | 'time'>;
  readonly #folder: UserDataFolder;
  #selvio: RunningSelvio | null = null;
  #isLoggedIn = false;
  /** Of all starts so far. */
  log = '';

  private constructor(shop: LivingShop, folder: UserDataFolder) {
    this.#shop = shop;
    this.#folder = folder;
  }

  static async of(shop: LivingShop): Promise<SellersPc> {
    return new SellersPc(shop, await newUserDataFolder());
  }

  get isOn(): boolean {
    return this.#selvio !== null;
  }

  /** Time leaps by what the PC that leads is waiting for; the others' clocks follow. */
  async start({ isLeading = true } = {}): Promise<void> {
    const { marketplaces, server, time } = this.#shop;
    // Without logins the executor has nothing to do, and hours would pass.
    await time.leapWhile(async () => {});
    const selvio = await startSelvio({
      userDataFolder: this.#folder.path,
      apiBaseUrl: server.address,
      marketplaceOrigins: marketplaces.origins,
      environment: { ...mercariChromeEnvironment(), NODE_EXTRA_CA_CERTS: CERTIFICATE_FILE },
      switches: [certificateSwitch()],
      hasProcessForEachPage: true,
    });
    this.#selvio = selvio;
    const executor = await selvio.executorPage();
    await time.rule(executor);
    if (!isLeading) await this.follow();
    executor.on('console', (message) => {
      this.log += `${time.now().toISOString()} ${message.text()}\n`;
    });
    // The executor waits for Selvio's login, and leaves Mercari's Chrome alone until then.
    await this.logInTo(LOGINS);
    if (!this.#isLoggedIn) {
      const page = await selvio.mainPage();
      await page.setViewport({ width: 1280, height: 800 });
      await logInToSelvio(selvio);
      // Chromium writes the login down seconds later. Selvio has that done at once, which `local/electron` can't.
      await wait(10_000);
      this.#isLoggedIn = true;
    }
    void time.leapWhile(() => new Promise(() => {}));
  }

  /** The marketplaces have to be reachable. */
  async logInTo(logins: readonly MarketplaceLogin[]): Promise<void> {
    if (!this.#selvio) return;
    const { origins } = this.#shop.marketplaces;
    for (const login of logins) {
      const selvio = this.#selvio;
      const logIn = () => logInToMarketplaces(selvio, origins, PLATFORM_CODES_OF_LOGIN[login]);
      // The executor may have closed Mercari's Chrome a moment ago: a seller would try again.
      await logIn().catch(logIn);
    }
  }

  async lead(): Promise<void> {
    const executor = await this.#selvio?.executorPage();
    await executor?.evaluate(() => {
      const page = window as unknown as LeapingPage;
      page.leapInTime = page.ownLeap ?? page.leapInTime;
    });
  }

  async follow(): Promise<void> {
    const executor = await this.#selvio?.executorPage();
    await executor?.evaluate(() => {
      const page = window as unknown as LeapingPage;
      const leap = page.ownLeap ?? page.leapInTime;
      page.ownLeap = leap;
      page.leapInTime = () => leap(0, 0);
    });
  }

  async becomeMainPc(): Promise<void> {
    const page = await this.#selvio?.mainPage();
    const line = (text: string) => `nav[aria-label="設定"] a ::-p-text(${text})`;
    // A window opens by itself when an account was given up, and lies over the rest.
    await page?.keyboard.press('Escape');
    await page?.locator('::-p-aria(設定[role="link"])').click();
    await page?.locator(line('メイン PC')).click();
    await page?.locator('::-p-aria(この PC をメイン PC にする)').click();
    await page?.locator('::-p-aria(メイン PC にする[role="button"])').click();
    await page?.locator(line('この PC・')).wait();
  }

  async kill(): Promise<void> {
    await this.#end((selvio) => selvio.kill());
    // Chromium's own processes write for a moment longer.
    await wait(300);
  }

  async quit(): Promise<void> {
    await this.#end((selvio) => selvio.quit());
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#end((selvio) => selvio.stop());
    await this.#folder[Symbol.asyncDispose]();
  }

  async #end(end: (selvio: RunningSelvio) => Promise<unknown>): Promise<void> {
    const selvio = this.#selvio;
    this.#selvio = null;
    if (!selvio) return;
    await end(selvio);
    this.log += selvio.log;
  }
}

/** As `QuickTime` makes it. */
type LeapingPage = {
  leapInTime: (from: number, until: number) => Promise<number>;
  ownLeap?: (from: number, until: number) => Promise<number>;
};
