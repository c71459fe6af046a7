import { app, type BrowserWindow, screen } from 'electron';
import type { HearingMember } from '#shared/windowBridge/bridgeMembers.ts';
import { runAfter } from '../hostTimer.ts';
import { readUserDataRecord, writeUserDataRecord } from '../userDataFiles.ts';
import { type NoticeValuesOf, sendHostNotice } from '../windowChannels.ts';
import {
  type ApplicationPageSettings,
  type ApplicationWindowEvents,
  type OpenedApplicationWindow,
  openApplicationWindow,
} from './applicationPage.ts';
import { decideMainWindowPlacement } from './mainWindowPolicy.ts';

const PLACEMENT_FILE_NAME = 'main-window-placement.json';

/** A page that keeps crashing would come and go before the seller. It is tried again after a rest, unseen. */
const LEAST_LIFE_TO_REOPEN_MILLISECONDS = 10_000;
const REST_BEFORE_RELOADING_MILLISECONDS = 60_000;

type MainWindowPorts = Omit<ApplicationWindowEvents, 'onWindowGone'> & {
  readonly pageSettings: () => ApplicationPageSettings;
  readonly isQuitAllowed: () => boolean;
  /** The seller closed the window, and Selvio goes on. */
  readonly onHiddenBySeller: () => void;
};

/** The window with the seller's screens. Closing hides it until Selvio quits. */
export class MainWindow {
  readonly #ports: MainWindowPorts;
  #opened: OpenedApplicationWindow | null = null;
  #openedAt = 0;
  /** Null while the window is shown. */
  #hiddenSince: number | null = Date.now();
  /** Maximizing would show a window that is only loaded. */
  #isMaximizedWhenShown = false;

  constructor(ports: MainWindowPorts) {
    this.#ports = ports;
  }

  get hiddenSince(): number | null {
    return this.#hiddenSince;
  }

  /** Shows the window once its page is there. It is made when there is none. */
  open(): void {
    // Otherwise the windows of the application in front cover it.
    if (process.platform === 'darwin') app.focus({ steal: true });
    const { window, loading } = this.load();
    loading.then((isLoaded) => {
      if (!isLoaded || window.isDestroyed()) return;
      if (this.#isMaximizedWhenShown) window.maximize();
      this.#isMaximizedWhenShown = false;
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
    });
  }

  /** Opens the window without showing it: its page tells of sales on the desktop. */
  load(): OpenedApplicationWindow {
    this.#opened ??= this.#create();
    return this.#opened;
  }

  /** Shows the window and tells its page, once that is loaded. */
  async openWith<Member extends HearingMember>(
    member: Member,
    ...values: NoticeValuesOf<Member>
  ): Promise<void> {
    if (await this.openWithPage()) sendHostNotice('main', member, ...values);
  }

  /** Shows the window and gives it once its page is there; null when that can't be loaded. */
  async openWithPage(): Promise<BrowserWindow | null> {
    this.open();
    const opened = this.#opened;
    return opened && (await opened.loading) ? opened.window : null;
  }

  /** Closes the window without asking its page. */
  closeForQuit(): void {
    const window = this.#opened?.window;
    if (!window) return;
    this.#keepPlacementOf(window);
    window.destroy();
  }

  #create(): OpenedApplicationWindow {
    const { bounds, isMaximized } = decideMainWindowPlacement(
      readUserDataRecord(PLACEMENT_FILE_NAME).record,
      (area) => screen.getDisplayMatching(area).workArea,
    );
    const events = { ...this.#ports, onWindowGone: () => this.#receiveWindowGone() };
    const opened = openApplicationWindow('main', this.#ports.pageSettings(), events, bounds);
    this.#openedAt = performance.now();
    const { window } = opened;
    window.on('show', () => {
      this.#hiddenSince = null;
    });
    window.on('hide', () => {
      this.#hiddenSince = Date.now();
    });
    window.on('close', (event) => {
      this.#keepPlacementOf(window);
      if (this.#ports.isQuitAllowed()) return;
      event.preventDefault();
      hide(window);
      this.#ports.onHiddenBySeller();
    });
    this.#isMaximizedWhenShown = isMaximized;
    return opened;
  }

  #receiveWindowGone(): void {
    const wasShown = this.#hiddenSince === null;
    const livedLongEnough = performance.now() - this.#openedAt >= LEAST_LIFE_TO_REOPEN_MILLISECONDS;
    this.#opened = null;
    this.#hiddenSince ??= Date.now();
    if (this.#ports.isQuitAllowed()) return;
    if (!livedLongEnough) {
      runAfter(REST_BEFORE_RELOADING_MILLISECONDS, () => {
        if (!this.#ports.isQuitAllowed()) this.load();
      });
    } else if (wasShown) this.open();
    else this.load();
  }

  #keepPlacementOf(window: BrowserWindow): void {
    writeUserDataRecord(PLACEMENT_FILE_NAME, {
      ...window.getNormalBounds(),
      isMaximized: this.#isMaximizedWhenShown || window.isMaximized(),
    });
  }
}

/** On macOS a hidden full-screen window leaves a black screen behind. */
function hide(window: BrowserWindow): void {
  if (process.platform === 'darwin' && window.isFullScreen()) {
    window.once('leave-full-screen', () => window.hide());
    window.setFullScreen(false);
  } else window.hide();
}
