import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import type { ReleaseUpdater } from './releaseUpdater.ts';
import {
  decideHiddenWindowInstall,
  decideUpdateRestart,
  nextUpdateCheckDelayOf,
  type UpdateEvent,
  updaterStateAfter,
  updaterStateAtStart,
  type WorkBeforeInstall,
} from './updatePolicy.ts';

const HIDDEN_WINDOW_WATCH_MILLISECONDS = 30_000;

type ApplicationUpdatesPorts = {
  /** False for a start in development. */
  readonly canUpdate: boolean;
  readonly platform: string;
  readonly now: () => number;
  /** Gives the cancel. */
  readonly runAfter: (milliseconds: number, callback: () => void) => () => void;
  readonly readWork: () => Omit<WorkBeforeInstall, 'isUpdateReady'> & {
    readonly isPhotoPostingInProgress: boolean;
    readonly hiddenSince: number | null;
  };
  readonly onState: (state: UpdaterState) => void;
  /** The next start opens no main window. */
  readonly markStartWithoutMainWindow: () => void;
};

/** Looks for new releases, and installs the one that was downloaded when it disturbs nothing. */
export class ApplicationUpdates {
  readonly #ports: ApplicationUpdatesPorts;
  #updater: ReleaseUpdater | null = null;
  #state: UpdaterState;
  #fruitlessChecks = 0;
  #cancelNextCheck = () => {};

  constructor(ports: ApplicationUpdatesPorts) {
    this.#ports = ports;
    this.#state = updaterStateAtStart(ports.canUpdate);
  }

  get state(): UpdaterState {
    return this.#state;
  }

  start(updater: ReleaseUpdater): void {
    this.#updater = updater;
    this.#check();
  }

  receive(event: UpdateEvent): void {
    this.#state = updaterStateAfter(this.#state, event);
    this.#ports.onState(this.#state);
    if (event.kind === 'NO_NEWER_RELEASE' || event.kind === 'FAILED') {
      this.#fruitlessChecks += 1;
      this.#planNextCheck();
    }
  }

  /** The server takes this version no longer. */
  require(): UpdaterState {
    this.#fruitlessChecks = 0;
    this.receive({ kind: 'REQUIRED' });
    const isUnderWay = ['checking', 'downloading', 'ready'].includes(this.#state.phase);
    if (!isUnderWay) this.#check();
    return this.#state;
  }

  /** Gives whether Selvio quits to install the update. */
  restart(): boolean {
    const work = { ...this.#ports.readWork(), isUpdateReady: this.#state.ready };
    if (!this.#updater || !decideUpdateRestart(work)) return false;
    this.#updater.install({ isSilent: false });
    return this.#state.ready;
  }

  watchHiddenWindow(): void {
    this.#ports.runAfter(HIDDEN_WINDOW_WATCH_MILLISECONDS, () => {
      this.#installWhileHidden();
      this.watchHiddenWindow();
    });
  }

  #installWhileHidden(): void {
    const { platform, now } = this.#ports;
    const work = { ...this.#ports.readWork(), isUpdateReady: this.#state.ready };
    if (!this.#updater || !decideHiddenWindowInstall({ ...work, platform, now: now() })) return;
    this.#ports.markStartWithoutMainWindow();
    this.#updater.install({ isSilent: true });
  }

  #check(): void {
    this.#cancelNextCheck();
    this.#updater?.check();
  }

  #planNextCheck(): void {
    this.#cancelNextCheck();
    const delay = nextUpdateCheckDelayOf({
      isMandatory: this.#state.mandatory,
      fruitlessChecks: this.#fruitlessChecks,
    });
    this.#cancelNextCheck = this.#ports.runAfter(delay, () => this.#check());
  }
}
