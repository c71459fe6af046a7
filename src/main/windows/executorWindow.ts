import type { BrowserWindow } from 'electron';
import type { ExecutorStopRelay } from '../relays/executorStopRelay.ts';
import {
  type ApplicationPageSettings,
  type ApplicationWindowEvents,
  openApplicationWindow,
} from './applicationPage.ts';

const REOPENING_WAIT_MILLISECONDS = 10_000;

type ExecutorWindowPorts = Omit<ApplicationWindowEvents, 'onWindowGone'> & {
  readonly pageSettings: () => ApplicationPageSettings;
  readonly stopRelay: Pick<ExecutorStopRelay, 'stopExecutor'>;
  /** False where no executor is to run. */
  readonly mayOpen: () => boolean;
};

/** The window that is never shown and works on the marketplaces. */
export class ExecutorWindow {
  readonly #ports: ExecutorWindowPorts;
  #window: BrowserWindow | null = null;
  #isWanted = false;
  #isPaused = false;
  #closing: Promise<void> | null = null;
  #reopening: NodeJS.Timeout | undefined;

  constructor(ports: ExecutorWindowPorts) {
    this.#ports = ports;
  }

  /** Nothing happens when it is open. One that is just being closed is opened anew after that. */
  open(): void {
    this.#isWanted = true;
    clearTimeout(this.#reopening);
    const isHeld = this.#isPaused || this.#closing !== null;
    if (this.#window || isHeld || !this.#ports.mayOpen()) return;
    const { window } = openApplicationWindow('executor', this.#ports.pageSettings(), {
      ...this.#ports,
      onWindowGone: () => this.#receiveGone(window),
    });
    this.#window = window;
  }

  /** Stops the executor and closes its window, which stays closed until it is opened again. */
  stopAndClose(): Promise<void> {
    this.#isWanted = false;
    return this.#close();
  }

  /** Stops the executor before Selvio ends, which may be called off. Nothing opens it meanwhile. */
  pause(): Promise<void> {
    this.#isPaused = true;
    return this.#close();
  }

  resume(): void {
    this.#isPaused = false;
    this.openWhereWanted();
  }

  /** Called when what kept the window closed has gone. */
  openWhereWanted(): void {
    if (this.#isWanted) this.open();
  }

  #close(): Promise<void> {
    clearTimeout(this.#reopening);
    this.#closing ??= this.#ports.stopRelay.stopExecutor().then(() => {
      const window = this.#window;
      this.#window = null;
      window?.destroy();
      this.#closing = null;
      this.openWhereWanted();
    });
    return this.#closing;
  }

  #receiveGone(window: BrowserWindow): void {
    if (this.#window !== window) return;
    this.#window = null;
    if (this.#isWanted) {
      this.#reopening = setTimeout(() => this.open(), REOPENING_WAIT_MILLISECONDS);
    }
  }
}
