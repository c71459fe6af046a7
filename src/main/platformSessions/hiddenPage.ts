import { BrowserWindow } from 'electron';
import { cookieSessionNameOf } from '#device/cookieSessionPolicy.ts';
import type { PlatformPageScript } from '#windowBridge/windowBridge.ts';
import { hostLog } from '../hostLog.ts';
import { marketplaceSessionOf } from './marketplaceSession.ts';

const IDLE_MILLISECONDS = 300_000;

/** A page of a marketplace that nobody sees. It closes when it has not been used for a while. */
export class HiddenPage {
  readonly webSecurity: boolean;
  /** Of the document; null until one is there. */
  httpStatus: number | null = null;
  /** Rejected when the page is no more. */
  readonly gone: Promise<never>;
  readonly #window: BrowserWindow;
  #isUsable = true;
  /** The address that was asked for, and where the marketplace led it. */
  #loaded: { readonly address: string; readonly landedAt: string } | null = null;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(platformKey: string, webSecurity: boolean) {
    this.webSecurity = webSecurity;
    marketplaceSessionOf(platformKey);
    this.#window = new BrowserWindow({
      show: false,
      webPreferences: {
        partition: cookieSessionNameOf(platformKey),
        webSecurity,
        backgroundThrottling: false,
      },
    });
    const { promise, reject } = Promise.withResolvers<never>();
    this.gone = promise;
    promise.catch(() => {}); // nobody may be waiting
    const end = (reason: string) => {
      this.#isUsable = false;
      reject(new Error(`The page is gone: ${reason}`));
    };
    this.#window.on('closed', () => end('closed'));
    const { webContents } = this.#window;
    webContents.on('render-process-gone', (_event, { reason }) => {
      hostLog.warn(`[platform-session] ${platformKey} の見えないページが落ちた（${reason}）`);
      end(reason);
    });
    webContents.on('did-navigate', (_event, _address, httpStatus) => {
      this.httpStatus = httpStatus;
    });
    webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  }

  get isUsable(): boolean {
    return this.#isUsable;
  }

  async run({ url, code, forceReload }: PlatformPageScript): Promise<unknown> {
    const { webContents } = this.#window;
    // A script may have moved the page since it was loaded.
    const isThere = this.#loaded?.address === url && this.#loaded.landedAt === webContents.getURL();
    if (forceReload || !isThere) await this.#load(url);
    return webContents.executeJavaScript(code);
  }

  closeWhenIdle(): void {
    this.keepOpen();
    this.#idleTimer = setTimeout(() => this.close(), IDLE_MILLISECONDS);
  }

  keepOpen(): void {
    clearTimeout(this.#idleTimer);
  }

  close(): void {
    this.keepOpen();
    if (!this.#window.isDestroyed()) this.#window.destroy();
  }

  async #load(address: string): Promise<void> {
    this.#loaded = null;
    this.httpStatus = null;
    await this.#window.loadURL(address).catch((failure) => {
      // The marketplace's own script went on to another page, which the script waits for.
      if (Object(failure).code !== 'ERR_ABORTED') throw failure;
    });
    const status = this.httpStatus ?? 0;
    if (status < 200 || status > 299)
      throw new Error(`The page answered with the status ${status}`);
    this.#loaded = { address, landedAt: this.#window.webContents.getURL() };
  }
}
