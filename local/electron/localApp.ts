import { EventEmitter } from 'node:events';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { LoginItemSettings, Settings } from 'electron';
import { isRunning } from '#local/isRunning.ts';
import { localProtocol } from './applicationSchemes.ts';
import { localChromium, NETWORK_SERVICE } from './chromium.ts';
import { areWindowsShown } from './display.ts';
import { releaseInstanceLock, takeInstanceLock } from './instanceLock.ts';
import { localDesktop } from './localDesktop.ts';
import { localPaths, PROJECT_FOLDER } from './localPaths.ts';
import { localPowerMonitor } from './localPower.ts';
import { flushSessions } from './localSessions.ts';
import { LocalBrowserWindow, openWindows } from './localWindows.ts';
import { preventableEvent } from './preventableEvent.ts';
import { runSuccessors } from './successors.ts';

/** As often as Chromium writes its own cookies. */
const SESSION_WRITING_MILLISECONDS = 30_000;
const NETWORK_PROCESS_LOOK_MILLISECONDS = 100;
const LONGEST_END_MILLISECONDS = 10_000;

const packageTexts: { readonly productName: string; readonly version: string } = JSON.parse(
  readFileSync(join(PROJECT_FOLDER, 'package.json'), 'utf8'),
);

export class LocalApp extends EventEmitter {
  readonly isPackaged = false;
  name = packageTexts.productName;
  readonly commandLine = {
    appendSwitch: (name: string, value?: string): void => {
      this.#switches.set(name, value ?? '');
    },
    hasSwitch: (name: string): boolean => this.#switches.has(name),
    appendArgument: (argument: string): void => {
      this.#switches.set(argument, '');
    },
    removeSwitch: (name: string): void => {
      this.#switches.delete(name);
    },
    getSwitchValue: (name: string): string => this.#switches.get(name) ?? '',
  };
  readonly #switches = new Map(process.argv.flatMap(switchOf));
  readonly #ready = Promise.withResolvers<void>();
  #isReady = false;
  #isQuitting = false;
  #isExiting = false;
  #isFirstInstance = false;
  #successorCount = 0;

  constructor() {
    super();
    mkdirSync(this.getPath('userData'), { recursive: true });
    // The main script has run by then, with its switches, schemes and lock.
    setImmediate(() => {
      this.#start().catch((failure) => {
        console.error('[local-electron] Chromium did not start.', failure);
        process.exit(1);
      });
    });
    openWindows.on('all-closed', () => this.#receiveAllWindowsClosed());
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
      // Whoever asks twice does not want to wait.
      process.once(signal, () => {
        process.once(signal, () => this.exit(1));
        // Before it has started, the application does not hear of the session's end.
        if (this.#isReady) this.#endSession();
        else this.exit();
      });
    }
    localDesktop.handle({
      activate: () => this.emit('activate', {}, LocalBrowserWindow.getAllWindows().length > 0),
      quit: () => this.quit(),
      exit: () => this.exit(),
      'end-session': ({ system }) => this.#endSession(system),
      'close-window': () => {
        const window = LocalBrowserWindow.getFocusedWindow();
        if (!window) throw new Error('No window is in front.');
        window.close();
      },
    });
  }

  whenReady(): Promise<void> {
    return this.#ready.promise;
  }

  getVersion(): string {
    return packageTexts.version;
  }

  getAppPath(): string {
    return PROJECT_FOLDER;
  }

  getPath(name: string): string {
    const path = localPaths[name];
    if (!path) throw new Error(`Failed to get '${name}' path`);
    return path;
  }

  setPath(name: string, path: string): void {
    localPaths[name] = path;
  }

  setAppUserModelId(): void {}

  /** Each window comes to the front by itself. */
  focus(): void {}

  getLoginItemSettings(): LoginItemSettings {
    const { opensAtLogin } = localDesktop.state;
    return {
      openAtLogin: opensAtLogin,
      executableWillLaunchAtLogin: opensAtLogin,
      wasOpenedAtLogin: false,
      status: opensAtLogin ? 'enabled' : 'not-registered',
      launchItems: [],
    };
  }

  setLoginItemSettings({ openAtLogin }: Settings): void {
    localDesktop.change({ opensAtLogin: openAtLogin ?? false });
  }

  requestSingleInstanceLock(additionalData?: unknown): boolean {
    const self = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
    this.#isFirstInstance ||= takeInstanceLock(this.getPath('userData'), self, (second) =>
      this.emit('second-instance', {}, second.argv, second.workingDirectory, second.additionalData),
    );
    return this.#isFirstInstance;
  }

  /** With each call, one more process starts once this one has ended. */
  relaunch(): void {
    this.#successorCount += 1;
  }

  quit(): void {
    if (this.#isQuitting || !this.#isAllowed('before-quit')) return;
    this.#isQuitting = true;
    for (const window of LocalBrowserWindow.getAllWindows()) {
      if (!window.isDestroyed()) window.close();
    }
    const isAnyLeft = LocalBrowserWindow.getAllWindows().length > 0;
    if (isAnyLeft || !this.#isAllowed('will-quit')) this.#isQuitting = false;
    else this.exit();
  }

  exit(exitCode = 0): void {
    if (this.#isExiting) return;
    this.#isQuitting = true;
    this.#isExiting = true;
    for (const window of LocalBrowserWindow.getAllWindows()) window.destroy();
    this.emit('quit', {}, exitCode);
    void this.#end(exitCode);
  }

  async #start(): Promise<void> {
    if (this.#isExiting) return;
    const hostSwitches = await localProtocol.serve();
    await localChromium.start({
      folder: join(this.getPath('sessionData'), 'chromium'),
      isVisible: areWindowsShown(),
      switches: [
        ...hostSwitches,
        ...this.#switches
          .entries()
          .map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
      ],
    });
    setInterval(() => flushSessions().catch(() => {}), SESSION_WRITING_MILLISECONDS).unref();
    this.#watchNetworkProcess().catch(() => {}); // Chromium has ended
    this.#isReady = true;
    localDesktop.change({ isReady: true });
    this.emit('ready', {}, {});
    this.#ready.resolve();
  }

  /** Chromium tells nobody of its crash, and begins another one at once. */
  async #watchNetworkProcess(): Promise<void> {
    let processId = await localChromium.networkProcessId();
    while (!this.#isExiting) {
      if (!isRunning(processId)) {
        processId = await localChromium.networkProcessId();
        this.emit('child-process-gone', {}, { type: 'Utility', serviceName: NETWORK_SERVICE });
      }
      await wait(NETWORK_PROCESS_LOOK_MILLISECONDS, null, { ref: false });
    }
  }

  async #end(exitCode: number): Promise<void> {
    const limit = setTimeout(() => process.exit(exitCode), LONGEST_END_MILLISECONDS);
    if (this.#isReady) {
      await flushSessions().catch(() => {}); // Chromium may have died
      await localChromium.stop();
    }
    if (this.#successorCount === 0) process.exit(exitCode);
    clearTimeout(limit);
    await releaseInstanceLock();
    process.exit(await runSuccessors(this.#successorCount));
  }

  #isAllowed(eventName: 'before-quit' | 'will-quit'): boolean {
    const event = preventableEvent({});
    this.emit(eventName, event);
    return !event.defaultPrevented;
  }

  #receiveAllWindowsClosed(): void {
    if (this.#isQuitting) return;
    if (this.listenerCount('window-all-closed') > 0) this.emit('window-all-closed');
    else this.quit();
  }

  /** Windows asks each window, the other systems the application. */
  #endSession(system: 'windows' | 'other' = 'other'): void {
    const event = preventableEvent({ reasons: ['shutdown'] });
    if (system === 'other') localPowerMonitor.emit('shutdown', event);
    else {
      for (const window of LocalBrowserWindow.getAllWindows()) {
        window.emit('query-session-end', event);
      }
    }
    if (!event.defaultPrevented) this.quit();
  }
}

function switchOf(argument: string): readonly (readonly [name: string, value: string])[] {
  const [, name, value = ''] = /^--([^=]+)(?:=(.*))?$/.exec(argument) ?? [];
  return name ? [[name, value]] : [];
}

export const localApp = new LocalApp();
