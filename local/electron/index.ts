import { EventEmitter } from 'node:events';
import type * as Electron from 'electron';
import { localProtocol } from './applicationSchemes.ts';
import { localApp } from './localApp.ts';
import { localIpcMain } from './localChannels.ts';
import { LocalMenu, LocalTray } from './localMenus.ts';
import { localNativeImage } from './localNativeImage.ts';
import { localNet } from './localNet.ts';
import { LocalNotification, localDialog, localShell } from './localNotices.ts';
import { localPowerMonitor, localPowerSaveBlocker } from './localPower.ts';
import { localSafeStorage } from './localSafeStorage.ts';
import { localScreen } from './localScreen.ts';
import { type LocalSession, localSession } from './localSessions.ts';
import type { LocalWebContents } from './localWebContents.ts';
import { LocalBrowserWindow } from './localWindows.ts';

/**
 * Whatever stands here under a name of Electron's must fit Electron's own declaration of it. `Partly` names
 * members that are left out: they take or give objects of which only a piece is made here.
 */
type Alike<Local, Theirs, Partly extends keyof Theirs = never> = Pick<
  Theirs,
  Exclude<Extract<keyof Local, keyof Theirs>, Partly | keyof EventEmitter>
>;

/** Electron's interface as far as Selvio uses it, over an installed Chromium. */
export const app = localApp satisfies Alike<typeof localApp, Electron.App>;

type PageAlike = Alike<LocalWebContents, Electron.WebContents, 'mainFrame' | 'session'> & {
  readonly mainFrame: Alike<LocalWebContents['mainFrame'], Electron.WebFrameMain>;
};

export const BrowserWindow = LocalBrowserWindow satisfies new (
  options?: Electron.BrowserWindowConstructorOptions,
) => Alike<LocalBrowserWindow, Electron.BrowserWindow, 'webContents'> & {
  readonly webContents: PageAlike;
};

export const ipcMain = localIpcMain satisfies Alike<typeof localIpcMain, Electron.IpcMain>;

export const protocol = localProtocol satisfies Alike<typeof localProtocol, Electron.Protocol>;

type SessionAlike = Alike<LocalSession, Electron.Session, 'cookies' | 'webRequest'> & {
  readonly cookies: Alike<LocalSession['cookies'], Electron.Cookies>;
};

export const session = localSession satisfies {
  readonly defaultSession: SessionAlike;
  readonly fromPartition: (partition: string) => SessionAlike;
};

export const net = localNet satisfies Alike<typeof localNet, Electron.Net, 'request'>;

export const Menu = LocalMenu;

export const Tray = LocalTray satisfies new (
  image: string,
) => Alike<LocalTray, Electron.Tray, 'setContextMenu'>;

export const Notification = LocalNotification satisfies new (
  options?: Electron.NotificationConstructorOptions,
) => Alike<LocalNotification, Electron.Notification>;

export const nativeImage = localNativeImage satisfies Alike<
  typeof localNativeImage,
  typeof Electron.nativeImage
>;

export const dialog = localDialog satisfies Alike<
  typeof localDialog,
  Electron.Dialog,
  'showMessageBox'
>;

export const shell = localShell satisfies Alike<typeof localShell, Electron.Shell>;

export const safeStorage = localSafeStorage satisfies Alike<
  typeof localSafeStorage,
  Electron.SafeStorage
>;

export const powerSaveBlocker = localPowerSaveBlocker satisfies Alike<
  typeof localPowerSaveBlocker,
  Electron.PowerSaveBlocker
>;

export const powerMonitor = localPowerMonitor satisfies Alike<
  typeof localPowerMonitor,
  Electron.PowerMonitor
>;

export const screen = localScreen satisfies Alike<typeof localScreen, Electron.Screen>;

/** Silent: only an installed application is updated. */
export const autoUpdater = new EventEmitter();
