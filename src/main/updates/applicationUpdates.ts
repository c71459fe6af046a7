import {
  PHOTO_POSTING_BEFORE_UPDATE,
  type QuitConfirmation,
  UNSAVED_CHANGES_BEFORE_UPDATE,
} from '#main/residency/quitPolicy.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from '../hostLog.ts';
import type { InstallOptions, ReleaseUpdater } from './releaseUpdater.ts';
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
  /** Gives a function that cancels the callback. */
  readonly runAfter: (milliseconds: number, callback: () => void) => () => void;
  readonly readWork: () => Omit<WorkBeforeInstall, 'isUpdateReady'> & {
    readonly isPhotoPostingInProgress: boolean;
    readonly hiddenSince: number | null;
  };
  readonly onState: (state: UpdaterState) => void;
  readonly saveTypedValues: () => Promise<boolean>;
  /** Gives whether the seller wants the restart all the same. */
  readonly askSeller: (confirmation: QuitConfirmation) => Promise<boolean>;
  /** The executor first finishes what it changes at the marketplaces. */
  readonly stopExecutor: () => Promise<void>;
  /** Called after an install that didn't begin. */
  readonly resumeExecutor: () => void;
};

/** Looks for new releases, and installs the one that was downloaded when it disturbs nothing. */
export class ApplicationUpdates {
  readonly #ports: ApplicationUpdatesPorts;
  #updater: ReleaseUpdater | null = null;
  #state: UpdaterState;
  #fruitlessChecks = 0;
  #cancelNextCheck = () => {};
  #installing: Promise<boolean> | null = null;
  readonly #requirement = Promise.withResolvers<true>();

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
    this.#requirement.resolve(true);
    const isUnderWay = ['checking', 'downloading', 'ready'].includes(this.#state.phase);
    if (!isUnderWay) this.#check();
    return this.#state;
  }

  /** Gives whether Selvio quits to install the update. */
  restart(): Promise<boolean> {
    return this.#install({ isSilent: false });
  }

  watchHiddenWindow(): void {
    this.#ports.runAfter(HIDDEN_WINDOW_WATCH_MILLISECONDS, () => {
      if (this.#mayInstall({ isSilent: true })) void this.#install({ isSilent: true });
      this.watchHiddenWindow();
    });
  }

  /** One at a time: whoever asks meanwhile hears of the one that is under way. */
  #install(options: InstallOptions): Promise<boolean> {
    this.#installing ??= this.#installOnceSaved(options)
      .catch((failure) => {
        hostLog.error('[update] 更新を始められなかった', failure);
        return false;
      })
      .finally(() => {
        this.#installing = null;
      });
    return this.#installing;
  }

  async #installOnceSaved(options: InstallOptions): Promise<boolean> {
    const { readWork, saveTypedValues } = this.#ports;
    if (!this.#mayInstall(options)) return false;
    const mayEndPhotoPosting =
      !readWork().isPhotoPostingInProgress ||
      (await this.#isAgreed(PHOTO_POSTING_BEFORE_UPDATE, options));
    if (!mayEndPhotoPosting) return false;
    const isAllSaved = await saveTypedValues();
    const mayClose = isAllSaved || (await this.#isAgreed(UNSAVED_CHANGES_BEFORE_UPDATE, options));
    // Other work may have begun meanwhile.
    return mayClose && this.#mayInstall(options) && this.#installOnceStopped(options, isAllSaved);
  }

  async #installOnceStopped(options: InstallOptions, wasAllSaved: boolean): Promise<boolean> {
    const { resumeExecutor, saveTypedValues, stopExecutor } = this.#ports;
    let isInstalling = false;
    try {
      await stopExecutor();
      // The seller may have typed on, or begun something else. The next try asks about what isn't saved:
      // until a question is answered, the executor would stand still.
      const mayClose = (await saveTypedValues()) || !wasAllSaved || this.#state.mandatory;
      isInstalling =
        mayClose && this.#mayInstall(options) && (await this.#updater?.install(options)) === true;
    } finally {
      if (!isInstalling) resumeExecutor();
    }
    return isInstalling;
  }

  async #isAgreed(confirmation: QuitConfirmation, { isSilent }: InstallOptions): Promise<boolean> {
    // Until a required update is installed, what sells is not withdrawn. So it waits for no answer, not
    // even to a question that was asked before.
    if (this.#state.mandatory) return true;
    // Nobody sees a question in a hidden window, and what was typed there stays.
    return (
      !isSilent && Promise.race([this.#ports.askSeller(confirmation), this.#requirement.promise])
    );
  }

  #mayInstall({ isSilent }: InstallOptions): boolean {
    const { platform, now } = this.#ports;
    const work = { ...this.#ports.readWork(), isUpdateReady: this.#state.ready };
    return isSilent
      ? decideHiddenWindowInstall({ ...work, platform, now: now() })
      : decideUpdateRestart(work);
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
