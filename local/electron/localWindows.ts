import { EventEmitter } from 'node:events';
import type {
  BrowserWindowConstructorOptions,
  LoadURLOptions,
  Rectangle,
  WebContents,
  WindowOpenHandlerResponse,
} from 'electron';
import type { CDPSession } from 'puppeteer-core';
import { localChromium } from './chromium.ts';
import { LocalWebContents } from './localWebContents.ts';
import { preventableEvent } from './preventableEvent.ts';
import { changeWindowState, placeWindow, readWindowArea } from './windowPlacement.ts';

/** Tells of the end of the last window. */
export const openWindows = new EventEmitter<{ 'all-closed': [] }>();

const windows = new Set<LocalBrowserWindow>();

/** A window of Chromium. Without a display the hidden and the shown ones differ for the host only. */
export class LocalBrowserWindow extends EventEmitter {
  readonly webContents: LocalWebContents;
  readonly #options: BrowserWindowConstructorOptions;
  #isDestroyed = false;
  #isVisible = false;
  #isFocused = false;
  #state: 'normal' | 'minimized' | 'maximized' | 'fullscreen' = 'normal';
  #bounds: Rectangle;
  #placing: Promise<unknown> = Promise.resolve();

  constructor(options: BrowserWindowConstructorOptions = {}, existingTargetId?: string) {
    super();
    const { width = 800, height = 600, x, y, show = true } = options;
    this.#options = options;
    this.#bounds = { x: x ?? 0, y: y ?? 0, width, height };
    this.webContents = new LocalWebContents({
      preferences: options.webPreferences ?? {},
      windowSize: {
        width,
        height,
        ...(x === undefined || y === undefined ? {} : { left: x, top: y }),
        // Chromium opens a window minimised only in the background.
        ...(show || !localChromium.isVisible ? {} : { windowState: 'minimized', background: true }),
      },
      existingTargetId,
      adoptWindow: (targetId, response) => this.#adoptWindow(targetId, response),
      onTargetClosed: () => this.#receiveClosedBySeller(),
    });
    windows.add(this);
    this.webContents.on('-frame-resized', () => {
      this.#readBounds().catch(() => {}); // the page may be gone meanwhile
    });
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
    this.#placeArea();
    if (show) this.show();
  }

  static getAllWindows(): LocalBrowserWindow[] {
    return [...windows];
  }

  static getFocusedWindow(): LocalBrowserWindow | null {
    return windows.values().find((window) => window.#isFocused) ?? null;
  }

  static fromWebContents(page: WebContents): LocalBrowserWindow | null {
    const sought: unknown = page;
    return windows.values().find((window) => window.webContents === sought) ?? null;
  }

  get id(): number {
    return this.webContents.id;
  }

  loadURL(url: string, options?: LoadURLOptions): Promise<void> {
    this.#living();
    return this.webContents.loadURL(url, options);
  }

  show(): void {
    this.showInactive();
    this.focus();
  }

  showInactive(): void {
    this.#living();
    if (this.#isVisible) return;
    this.#isVisible = true;
    if (this.#state === 'minimized') this.#state = 'normal';
    this.#placeState();
    if (this.#state === 'normal') this.#placeArea();
    this.emit('show');
  }

  hide(): void {
    this.#living();
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.#placeState();
    this.blur();
    this.emit('hide');
  }

  focus(): void {
    this.#living();
    if (this.#isFocused || !this.#isVisible) return;
    for (const window of windows) window.blur();
    this.#isFocused = true;
    void this.webContents.page.then((page) => page.send('Page.bringToFront')).catch(() => {});
    this.emit('focus');
  }

  blur(): void {
    if (!this.#isFocused) return;
    this.#isFocused = false;
    this.emit('blur');
  }

  isVisible(): boolean {
    this.#living();
    return this.#isVisible;
  }

  isMinimized(): boolean {
    this.#living();
    return this.#state === 'minimized';
  }

  isMaximized(): boolean {
    this.#living();
    return this.#state === 'maximized';
  }

  isFullScreen(): boolean {
    this.#living();
    return this.#state === 'fullscreen';
  }

  minimize(): void {
    this.#changeState('minimized', 'minimize');
  }

  maximize(): void {
    this.#changeState('maximized', 'maximize');
  }

  restore(): void {
    if (this.isMinimized()) this.#changeState('normal', 'restore');
  }

  setFullScreen(isFullScreen: boolean): void {
    if (isFullScreen === this.isFullScreen()) return;
    if (isFullScreen) this.#changeState('fullscreen', 'enter-full-screen');
    else this.#changeState('normal', 'leave-full-screen');
  }

  getBounds(): Rectangle {
    this.#living();
    return { ...this.#bounds };
  }

  getNormalBounds(): Rectangle {
    return this.getBounds();
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#living();
    this.#bounds = { ...this.#bounds, ...bounds };
    this.#placeArea();
    this.emit('resize');
  }

  /** Chromium's windows have no menu. */
  setMenu(): void {}

  /** Chromium shows the page's own. */
  setTitle(): void {}

  close(): void {
    this.#living();
    const event = preventableEvent({});
    this.emit('close', event);
    if (!event.defaultPrevented) this.destroy();
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#isFocused = false;
    windows.delete(this);
    this.webContents.destroy();
    this.emit('closed');
    if (windows.size === 0) openWindows.emit('all-closed');
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  #changeState(
    state: 'normal' | 'minimized' | 'maximized' | 'fullscreen',
    eventName: string,
  ): void {
    this.#living();
    if (state === this.#state) return;
    this.#state = state;
    if (this.#isVisible) this.#placeState();
    this.emit(eventName);
  }

  /** Changes are made one after the other, and none before the page is there. */
  #place(change: (page: CDPSession) => Promise<void>): void {
    this.#placing = this.#placing
      .then(async () => change(await this.webContents.page))
      .catch(() => {}); // the window may be gone meanwhile
  }

  #placeState(): void {
    const state = this.#isVisible ? this.#state : 'minimized';
    this.#place((page) => changeWindowState(page, state));
  }

  #placeArea(): void {
    // A hidden window is a minimised one, which this would bring up.
    if (localChromium.isVisible && !this.#isVisible) return;
    this.#place((page) => placeWindow(page, this.#bounds));
  }

  /** The seller may change the window as well. */
  async #readBounds(): Promise<void> {
    const area = await readWindowArea(await this.webContents.page);
    if (area && this.#isVisible) this.#bounds = area;
  }

  #receiveClosedBySeller(): void {
    if (this.#isDestroyed) return;
    const event = preventableEvent({});
    this.emit('close', event);
    if (!event.defaultPrevented) {
      this.destroy();
      return;
    }
    this.webContents.openAgain();
    this.#placeArea();
    this.#placeState();
  }

  async #adoptWindow(targetId: string, response: WindowOpenHandlerResponse): Promise<void> {
    if (response.action === 'deny') return;
    const window = new LocalBrowserWindow(
      {
        ...response.overrideBrowserWindowOptions,
        webPreferences: {
          ...this.#options.webPreferences,
          ...response.overrideBrowserWindowOptions?.webPreferences,
        },
      },
      targetId,
    );
    await window.webContents.listening;
    this.webContents.emit('did-create-window', window, {});
  }

  #living(): void {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
  }
}
