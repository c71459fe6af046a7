import { EventEmitter } from 'node:events';
import type {
  ClearStorageDataOptions,
  PermissionCheckHandlerHandlerDetails,
  Session,
} from 'electron';
import type { CDPSession } from 'puppeteer-core';
import { localChromium } from './chromium.ts';
import { LocalCookies } from './localCookies.ts';
import { localPaths } from './localPaths.ts';
import { LocalWebRequest } from './localWebRequest.ts';

type PermissionRequestHandler = Parameters<Session['setPermissionRequestHandler']>[0];
type PermissionCheckHandler = Parameters<Session['setPermissionCheckHandler']>[0];

/** Electron's names of what Chromium asks for, with Chromium's own. */
const PERMISSIONS = [
  ['notifications', 'notifications'],
  ['geolocation', 'geolocation'],
  ['media', 'camera'],
  ['media', 'microphone'],
  ['clipboard-read', 'clipboard-read'],
  ['clipboard-sanitized-write', 'clipboard-write'],
  ['midi', 'midi'],
  ['idle-detection', 'idle-detection'],
] as const;

/** Electron's names of what pages store, with Chromium's own. */
const STORAGES = {
  cookies: 'cookies',
  filesystem: 'file_systems',
  indexdb: 'indexeddb',
  localstorage: 'local_storage',
  shadercache: 'shader_cache',
  serviceworkers: 'service_workers',
  cachestorage: 'cache_storage',
} as const;

export class LocalSession extends EventEmitter {
  readonly webRequest = new LocalWebRequest();
  readonly cookies: LocalCookies;
  readonly #contextId: Promise<string | undefined>;
  #settings: Promise<unknown>;
  #requestHandler: PermissionRequestHandler = null;
  #checkHandler: PermissionCheckHandler = null;
  readonly #settingByPermission = new Map<string, string>();

  /** Without a partition it is the default session, whose storage is Chromium's own. */
  constructor(partition: string | null) {
    super();
    this.#contextId = partition === null ? Promise.resolve(undefined) : createContext();
    this.cookies = new LocalCookies(
      this.#contextId,
      partition?.startsWith('persist:') ? partition.slice('persist:'.length) : null,
    );
    this.#settings = this.#keepDownloads();
  }

  /** The browser context, once all that was set before holds there. */
  async readyContextId(): Promise<string | undefined> {
    await this.cookies.restored;
    await this.#settings;
    return this.#contextId;
  }

  /** Chromium can't be asked for it from outside. */
  flushStorageData(): void {}

  async clearStorageData({ origin = '*', storages }: ClearStorageDataOptions = {}): Promise<void> {
    const names = storages?.map((storage) => STORAGES[storage]) ?? ['all'];
    await this.#withPage((page) =>
      page.send('Storage.clearDataForOrigin', { origin, storageTypes: names.join(',') }),
    );
  }

  async clearCache(): Promise<void> {
    await this.#withPage((page) => page.send('Network.clearBrowserCache'));
  }

  /** Only from a page can Chromium be told to forget something. */
  async #withPage(work: (page: CDPSession) => Promise<unknown>): Promise<void> {
    const browser = await localChromium.session;
    const { targetId } = await browser.send('Target.createTarget', {
      url: 'about:blank',
      background: true,
      browserContextId: await this.#contextId,
    });
    try {
      await work(await localChromium.attach(targetId));
    } finally {
      await browser.send('Target.closeTarget', { targetId });
    }
  }

  setPermissionRequestHandler(handler: PermissionRequestHandler): void {
    this.#requestHandler = handler;
    this.#settlePermissions();
  }

  setPermissionCheckHandler(handler: PermissionCheckHandler): void {
    this.#checkHandler = handler;
    this.#settlePermissions();
  }

  /** Chromium doesn't ask while a page runs, so the handlers decide beforehand, for every page. */
  #settlePermissions(): void {
    for (const [permission, name] of PERMISSIONS) {
      const setting = this.#isGranted(permission) ? 'granted' : 'denied';
      if (this.#settingByPermission.get(name) === setting) continue;
      this.#settingByPermission.set(name, setting);
      this.#settings = Promise.all([this.#settings, this.#setPermission(name, setting)]);
    }
  }

  #isGranted(permission: (typeof PERMISSIONS)[number][0]): boolean {
    let isGranted = true;
    const details = { isMainFrame: true, requestingUrl: '' };
    this.#requestHandler?.(
      null as never, // no page has asked yet
      permission,
      (isAllowed) => {
        isGranted = isAllowed;
      },
      details,
    );
    const checkDetails: PermissionCheckHandlerHandlerDetails = { isMainFrame: true };
    return isGranted && (this.#checkHandler?.(null, permission, '', checkDetails) ?? true);
  }

  async cancelDownload(downloadId: string): Promise<void> {
    const browser = await localChromium.session;
    const browserContextId = await this.#contextId;
    await browser
      .send('Browser.cancelDownload', { guid: downloadId, browserContextId })
      .catch(() => {}); // it may be over
  }

  /** Saves all downloads in one folder. Electron would ask for the place of each file. */
  async #keepDownloads(): Promise<void> {
    const browser = await localChromium.session;
    await browser.send('Browser.setDownloadBehavior', {
      behavior: 'allow',
      downloadPath: localPaths.downloads,
      eventsEnabled: true,
      browserContextId: await this.#contextId,
    });
  }

  async #setPermission(name: string, setting: 'granted' | 'denied'): Promise<void> {
    const browser = await localChromium.session;
    await browser.send('Browser.setPermission', {
      permission: { name },
      setting,
      browserContextId: await this.#contextId,
    });
  }
}

const sessionByPartition = new Map<string, LocalSession>();
let defaultSession: LocalSession | undefined;

export const localSession = {
  get defaultSession(): LocalSession {
    defaultSession ??= new LocalSession(null);
    return defaultSession;
  },
  fromPartition(partition: string): LocalSession {
    if (!partition) return localSession.defaultSession;
    const session = sessionByPartition.get(partition) ?? new LocalSession(partition);
    sessionByPartition.set(partition, session);
    return session;
  },
};

export async function flushSessions(): Promise<void> {
  await Promise.all(sessionByPartition.values().map((session) => session.cookies.flushStore()));
}

async function createContext(): Promise<string> {
  const browser = await localChromium.session;
  const { browserContextId } = await browser.send('Target.createBrowserContext', {});
  return browserContextId;
}
