/** Stands for `electron` in the simulated host process that runs just now. */
import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, MessageBoxOptions, Rectangle } from 'electron';
import { preventableEvent } from '#local/electron/preventableEvent.ts';
import { hostWorld } from './hostWorld.ts';
import { type HostListener, SimulatedPage } from './simulatedPage.ts';

type MenuItem = { readonly label: string; readonly click?: () => void };

/** What Electron keeps for one run of the application. */
export class HostProcess {
  readonly events = new EventEmitter();
  readonly ready = Promise.withResolvers<void>();
  readonly listenerByChannel = new Map<string, HostListener>();
  readonly windows = new Set<BrowserWindow>();
  readonly powerSaveBlocks = new Set<number>();
  trayMenu: readonly MenuItem[] = [];
  successorCount = 0;
  isQuitting = false;

  windowsOf(role: 'main' | 'executor'): readonly BrowserWindow[] {
    return [...this.windows].filter(({ page }) => page.role === role);
  }

  /** Gives whether there is such an item. */
  clickTray(label: string): boolean {
    const item = this.trayMenu.find((one) => one.label === label);
    item?.click?.();
    return item !== undefined;
  }
}

let host = new HostProcess();

export function beginHostProcess(): HostProcess {
  host = new HostProcess();
  return host;
}

export const app = {
  isPackaged: true,
  getVersion: () => '1.0.0',
  getPath: () => '/user-data',
  setAppUserModelId: () => {},
  focus: () => {},
  getLoginItemSettings: () => ({ openAtLogin: true }),
  whenReady: () => host.ready.promise,
  on: (name: string, listener: HostListener) => host.events.on(name, listener),
  relaunch: () => {
    host.successorCount += 1;
  },
  quit: () => {
    const { events, windows } = host;
    const event = preventableEvent({});
    if (host.isQuitting) return;
    events.emit('before-quit', event);
    if (event.defaultPrevented) return;
    host.isQuitting = true;
    for (const window of [...windows]) window.close();
    if (windows.size === 0) hostWorld().receiveExit();
    else host.isQuitting = false;
  },
};

export class BrowserWindow extends EventEmitter {
  readonly page = new SimulatedPage(host.listenerByChannel);
  readonly webContents = this.page;
  area: Rectangle;
  readonly argumentsOfPage: readonly string[];
  isShown = false;
  #isDestroyed = false;

  constructor(options: BrowserWindowConstructorOptions) {
    super();
    const { x = 0, y = 0, width = 800, height = 600 } = options;
    this.area = { x, y, width, height };
    this.argumentsOfPage = options.webPreferences?.additionalArguments ?? [];
    host.windows.add(this);
  }

  static getAllWindows = () => [...host.windows];

  loadURL(address: string): Promise<void> {
    return this.page.load(address);
  }

  show(): void {
    this.isShown = true;
    this.emit('show');
  }

  hide(): void {
    this.isShown = false;
    this.emit('hide');
  }

  close(): void {
    const event = preventableEvent({});
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.page.destroy();
    host.windows.delete(this);
    this.emit('closed');
  }

  isDestroyed = () => this.#isDestroyed;
  isMinimized = () => false;
  isMaximized = () => false;
  isFullScreen = () => false;
  getNormalBounds = () => this.area;
  focus(): void {}
  maximize(): void {}
}

export const ipcMain = {
  handle: (channel: string, listener: HostListener) =>
    host.listenerByChannel.set(channel, listener),
  on: (channel: string, listener: HostListener) => host.listenerByChannel.set(channel, listener),
};

export const dialog = {
  showMessageBox: (...values: readonly unknown[]) => {
    const window = values.find((value) => value instanceof BrowserWindow) ?? null;
    const { buttons } = values.at(-1) as MessageBoxOptions; // the options stand last
    return hostWorld().askSeller(buttons?.[0] ?? '', () => window?.isDestroyed() !== true);
  },
};

export const powerSaveBlocker = {
  start: () => {
    host.powerSaveBlocks.add(1);
    return 1;
  },
  stop: (id: number) => host.powerSaveBlocks.delete(id),
};

export const powerMonitor = {
  on: (name: string, listener: HostListener) => host.events.on(name, listener),
};

export const screen = {
  getDisplayMatching: (area: Rectangle) => ({ workArea: hostWorld().nearestScreenOf(area) }),
};

export const safeStorage = {
  isAsyncEncryptionAvailable: async () => true,
  encryptStringAsync: async (text: string) => Buffer.from(text),
  decryptStringAsync: async (encrypted: Buffer) => ({ result: String(encrypted) }),
};

export const Menu = {
  buildFromTemplate: (items: readonly MenuItem[]) => items,
  setApplicationMenu: () => {},
};

export class Tray {
  setToolTip(): void {}
  on(): void {}
  setContextMenu(menu: readonly MenuItem[]): void {
    host.trayMenu = menu;
  }
}

export class Notification extends EventEmitter {
  show(): void {}
}

export const protocol = { registerSchemesAsPrivileged: () => {}, handle: () => {} };

export const session = {
  defaultSession: {
    setPermissionRequestHandler: () => {},
    setPermissionCheckHandler: () => {},
    clearCache: async () => {},
  },
};

export const shell = {};
export const net = {};
export const autoUpdater = new EventEmitter();
