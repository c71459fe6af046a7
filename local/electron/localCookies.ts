import type { Cookie, CookiesGetFilter, CookiesSetDetails } from 'electron';
import type { Protocol } from 'puppeteer-core';
import { localChromium } from './chromium.ts';
import { CookieFile } from './cookieFile.ts';
import { cookieOf, cookieParametersOf, isCookieFor } from './cookieRules.ts';
import { localPaths } from './localPaths.ts';

/** The cookies of a browser context; those of a persistent partition outlive the run. */
export class LocalCookies {
  /** Settles when the cookies of the earlier run are there. */
  readonly restored: Promise<void>;
  readonly #contextId: Promise<string | undefined>;
  readonly #file: CookieFile | null;

  constructor(contextId: Promise<string | undefined>, persistentName: string | null) {
    this.#contextId = contextId;
    this.#file =
      persistentName === null ? null : new CookieFile(localPaths.userData ?? '', persistentName);
    this.restored = this.#restore();
  }

  async get(filter: CookiesGetFilter): Promise<Cookie[]> {
    const { url, ...fields } = filter;
    const domain = fields.domain?.replace(/^\./, '');
    return (await this.all())
      .filter((cookie) => !url || isCookieFor(cookie, new URL(url)))
      .map(cookieOf)
      .filter(
        (cookie) =>
          (domain === undefined || `.${cookie.domain}`.endsWith(`.${domain}`)) &&
          (['name', 'path', 'secure', 'session', 'httpOnly'] as const).every(
            (field) => fields[field] === undefined || fields[field] === cookie[field],
          ),
      );
  }

  async set(details: CookiesSetDetails): Promise<void> {
    await this.put([cookieParametersOf(details)]);
  }

  async remove(url: string, name: string): Promise<void> {
    const address = new URL(url);
    const removed = (await this.all()).filter(
      (cookie) => cookie.name === name && isCookieFor(cookie, address),
    );
    // Chromium drops a cookie that is over at once.
    await this.put(removed.map((cookie) => ({ ...cookie, value: '', expires: 1 })));
  }

  /** Writes them to the disk now. The default session's are Chromium's own matter. */
  async flushStore(): Promise<void> {
    await this.#file?.write(await this.all());
  }

  async all(): Promise<Protocol.Network.Cookie[]> {
    await this.restored;
    const browser = await localChromium.session;
    const browserContextId = await this.#contextId;
    return (await browser.send('Storage.getCookies', { browserContextId })).cookies;
  }

  async put(cookies: Protocol.Network.CookieParam[]): Promise<void> {
    await this.restored;
    await this.#put(cookies);
  }

  async #put(cookies: Protocol.Network.CookieParam[]): Promise<void> {
    const browser = await localChromium.session;
    const browserContextId = await this.#contextId;
    await browser.send('Storage.setCookies', { browserContextId, cookies });
  }

  async #restore(): Promise<void> {
    // One by one: a cookie that Chromium refuses must not take the others along.
    await Promise.allSettled((this.#file?.read() ?? []).map((cookie) => this.#put([cookie])));
  }
}
