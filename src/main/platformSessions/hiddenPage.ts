import {
  BrowserWindow,
  type Cookie,
  type DownloadItem,
  type Event,
  type Session,
  type WebContents,
} from 'electron';
import type { PlatformPageScript } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from '../hostLog.ts';
import type { KeptCookies } from './keptCookies.ts';
import { marketplaceCookiesOf } from './marketplaceCookies.ts';
import { allowLeaving } from './marketplaceSession.ts';

const IDLE_MILLISECONDS = 300_000;

const READ_STATUS_IN_PAGE = `performance.getEntriesByType('navigation')[0].responseStatus`;

/** A page of a marketplace that nobody sees. It closes when it has not been used for a while. */
export class HiddenPage {
  /** The document's status; null until there is a document. */
  httpStatus: number | null = null;
  /** Rejected when the page is no more. */
  readonly gone: Promise<never>;
  readonly #window: BrowserWindow;
  readonly #cookies: Pick<KeptCookies<Cookie>, 'secure'>;
  #isUsable = true;
  /** The address that was asked for, and where the marketplace led it. */
  #loaded: { readonly address: string; readonly landedAt: string } | null = null;
  #idleTimer: NodeJS.Timeout | undefined;

  constructor(platformKey: string, session: Session) {
    this.#cookies = marketplaceCookiesOf(platformKey);
    this.#window = new BrowserWindow({
      show: false,
      webPreferences: {
        session,
        backgroundThrottling: false,
        // Nobody would answer a dialog, and the page would wait.
        disableDialogs: true,
      },
    });
    const { promise, reject } = Promise.withResolvers<never>();
    this.gone = promise;
    promise.catch(() => {}); // nobody may be waiting
    const end = (reason: string) => {
      this.#isUsable = false;
      reject(new Error(`The page is gone: ${reason}`));
    };
    const { webContents } = this.#window;
    // An advertisement would be heard, and a file would ask the seller where it should go.
    webContents.setAudioMuted(true);
    const refuseDownload = (event: Event, _file: DownloadItem, page: WebContents) => {
      if (page === webContents) event.preventDefault();
    };
    session.on('will-download', refuseDownload);
    this.#window.on('closed', () => {
      session.off('will-download', refuseDownload);
      end('closed');
    });
    webContents.on('render-process-gone', (_event, { reason }) => {
      hostLog.warn(`[platform-session] ${platformKey} の見えないページが落ちた（${reason}）`);
      end(reason);
    });
    webContents.on('did-navigate', (_event, _address, httpStatus) => {
      this.httpStatus = httpStatus;
    });
    webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
    allowLeaving(webContents);
  }

  get isUsable(): boolean {
    return this.#isUsable;
  }

  async open({ url, forceReload }: PlatformPageScript): Promise<void> {
    await this.#cookies.secure();
    if (!forceReload && this.#isAt(url)) return;
    await this.#load(url);
    // The script's requests need the cookies that the page has just got.
    await this.#cookies.secure();
  }

  async run({ code }: PlatformPageScript): Promise<unknown> {
    try {
      return await this.#window.webContents.executeJavaScript(code);
    } finally {
      void this.#cookies.secure();
    }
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

  /** A script may have moved the page since it was loaded, or had it loaded again. */
  #isAt(address: string): boolean {
    return (
      this.#loaded?.address === address &&
      this.#loaded.landedAt === this.#window.webContents.getURL() &&
      this.#isAnsweredWithSuccess()
    );
  }

  async #load(address: string): Promise<void> {
    const { webContents } = this.#window;
    this.#loaded = null;
    this.httpStatus = null;
    try {
      await this.#window.loadURL(address);
    } catch (failure) {
      const { code }: { code?: unknown } = Object(failure);
      if (code === 'ERR_HTTP_RESPONSE_CODE_FAILURE') {
        // A refusal without a body: Electron tells no status, but the page that Chromium shows in its
        // place knows it.
        this.httpStatus = Number(await webContents.executeJavaScript(READ_STATUS_IN_PAGE)) || null;
      } else if (code !== 'ERR_ABORTED') {
        throw failure;
      }
      // Aborted: the marketplace went on to another page by itself, which the script waits for.
    }
    if (!this.#isAnsweredWithSuccess()) {
      throw new Error(`The page answered with the status ${this.httpStatus}`);
    }
    const landedAt = webContents.getURL();
    // Led to another site, a login for instance, the page is asked for anew the next time.
    if (new URL(landedAt).origin === new URL(address).origin) this.#loaded = { address, landedAt };
  }

  #isAnsweredWithSuccess(): boolean {
    return this.httpStatus !== null && this.httpStatus >= 200 && this.httpStatus <= 299;
  }
}
