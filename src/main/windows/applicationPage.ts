import { readFile, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import {
  app,
  BrowserWindow,
  type BrowserWindowConstructorOptions,
  protocol,
  session,
} from 'electron';
import { BRIDGE_MEMBERS, type WindowRole } from '#shared/windowBridge/bridgeMembers.ts';
import {
  type WindowProcessArguments,
  windowProcessArgumentsOf,
} from '#shared/windowBridge/processArguments.ts';
import { hostLog } from '../hostLog.ts';
import { answerWindowRequest, receiveWindowReport, registerWindowPage } from '../windowChannels.ts';
import {
  APPLICATION_PAGE_SCHEME,
  applicationPageAddressOf,
  decidePageFile,
  isReloadOfApplicationPage,
} from './applicationPagePolicy.ts';
import { watchForHang } from './hangingPage.ts';

export type ApplicationPageSettings = Omit<WindowProcessArguments, 'isExecutorWindow'>;

export type ApplicationWindowEvents = {
  /** The page crashed, was loaded anew or was closed. */
  readonly onPageGone: () => void;
  readonly onWindowGone: () => void;
  readonly onLinkToNewWindow: (address: string) => void;
  /** The system waits with the end of its session when the event is prevented. */
  readonly onSessionEnd: (event: { preventDefault(): void }) => void;
};

export type OpenedApplicationWindow = {
  readonly window: BrowserWindow;
  /** Gives whether the page is there. */
  readonly loading: Promise<boolean>;
};

/** What a page may store. Chromium writes all of it anew from time to time. */
const STORAGE_BYTES = 10 * 1024 * 1024;

/** To be called before the system is ready. */
export function registerApplicationPageScheme(): void {
  protocol.registerSchemesAsPrivileged([
    {
      scheme: APPLICATION_PAGE_SCHEME,
      privileges: { standard: true, secure: true, supportFetchAPI: true, codeCache: true },
    },
  ]);
}

export function serveApplicationPage(contentPolicy: string): void {
  const folder = join(import.meta.dirname, '../page');
  protocol.handle(APPLICATION_PAGE_SCHEME, async ({ url }) => {
    const file = decidePageFile(url);
    if (!file) return new Response(null, { status: 404 });
    try {
      return new Response(await readFile(join(folder, file.relativePath)), {
        headers: {
          'content-type': file.contentType,
          'content-security-policy': contentPolicy,
          'x-content-type-options': 'nosniff',
        },
      });
    } catch (failure) {
      hostLog.error('[device] 画面のファイルを読めなかった', failure);
      return new Response(null, { status: 404 });
    }
  });
  // The update notice is the one thing that the page asks the system for by itself.
  const isNeeded = (permission: string) => permission === 'notifications';
  session.defaultSession.setPermissionRequestHandler((_page, permission, answer) =>
    answer(isNeeded(permission)),
  );
  session.defaultSession.setPermissionCheckHandler((_page, permission) => isNeeded(permission));
  receiveWindowReport(BRIDGE_MEMBERS.writeStorageDown, (_value, isFromAllowedWindow) => {
    if (isFromAllowedWindow) session.defaultSession.flushStorageData();
  });
  answerWindowRequest(BRIDGE_MEMBERS.executorWindow.hasDiskRoom, () =>
    statfs(app.getPath('userData')).then(
      ({ bavail, bsize }) => bavail * bsize >= STORAGE_BYTES,
      // A drive that doesn't tell its free room must not stop all work.
      () => true,
    ),
  );
}

/**
 * Opens one of the two windows, not shown, and loads the application's page in it. A window whose page
 * can't be loaded, crashes or hangs is closed, so that a window in hand is one that works.
 */
export function openApplicationWindow(
  role: WindowRole,
  settings: ApplicationPageSettings,
  events: ApplicationWindowEvents,
  options: BrowserWindowConstructorOptions = {},
): OpenedApplicationWindow {
  const window = new BrowserWindow({
    ...options,
    show: false,
    webPreferences: {
      preload: join(import.meta.dirname, 'preload.cjs'),
      additionalArguments: windowProcessArgumentsOf({
        ...settings,
        isExecutorWindow: role === 'executor',
      }),
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      backgroundThrottling: role !== 'executor',
    },
  });
  const page = window.webContents;
  const removePage = registerWindowPage(role, page);
  const giveUp = (reason: unknown) => {
    hostLog.error(`[device] 窓の頁が動かないので閉じる（${role}）`, reason);
    // A window must not be closed within an event of its own page.
    setImmediate(() => {
      if (!window.isDestroyed()) window.destroy();
    });
  };

  page.setWindowOpenHandler(({ url }) => {
    events.onLinkToNewWindow(url);
    return { action: 'deny' };
  });
  page.on('will-navigate', (event) => {
    if (!isReloadOfApplicationPage(role, event.url)) event.preventDefault();
  });
  page.on('render-process-gone', (_event, { reason }) => giveUp(reason));
  watchForHang(page, () => giveUp('hang'));
  let hasLoadedBefore = false;
  page.on('did-navigate', () => {
    if (hasLoadedBefore) events.onPageGone();
    hasLoadedBefore = true;
  });
  window.on('closed', () => {
    removePage();
    events.onPageGone();
    events.onWindowGone();
  });
  window.on('query-session-end', events.onSessionEnd);

  const loading = window.loadURL(applicationPageAddressOf(role)).then(
    () => true,
    (failure) => {
      if (window.isDestroyed()) return false;
      // The page has begun to load itself again.
      if (Object(failure).code === 'ERR_ABORTED') return true;
      giveUp(failure);
      return false;
    },
  );
  return { window, loading };
}
