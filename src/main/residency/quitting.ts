import { hostLog } from '../hostLog.ts';
import {
  decideQuitStep,
  type QuitCause,
  type QuitConfirmation,
  QuitPhase,
  QuitStep,
  quitConfirmationOf,
  UNSAVED_CHANGES_BEFORE_QUIT,
} from './quitPolicy.ts';

type QuittingPorts = {
  readonly isBulkOperationInProgress: () => boolean;
  readonly isPhotoPostingInProgress: () => boolean;
  /** Gives whether the seller wants to quit. */
  readonly askSeller: (confirmation: QuitConfirmation) => Promise<boolean>;
  readonly showQuestion: () => void;
  /** Gives whether everything that the seller has typed is saved. */
  readonly saveTypedValues: () => Promise<boolean>;
  readonly stopExecutor: () => Promise<void>;
  /** The last moment before the windows close. */
  readonly onQuitAllowed: () => void;
  readonly quit: () => void;
  /** Starts Selvio once this one has ended. */
  readonly startNext: () => void;
};

/** Nothing quits Selvio before the executor has sent the withdrawals that it already received. */
export class Quitting {
  readonly #ports: QuittingPorts;
  #phase = QuitPhase.NOT_BEGUN;
  #isNextAwaited = false;

  constructor(ports: QuittingPorts) {
    this.#ports = ports;
  }

  get hasBegun(): boolean {
    return this.#phase !== QuitPhase.NOT_BEGUN;
  }

  get isExecutorStopping(): boolean {
    return this.#phase === QuitPhase.STOPPING || this.isAllowed;
  }

  get isAllowed(): boolean {
    return this.#phase === QuitPhase.ALLOWED;
  }

  /**
   * Somebody starts Selvio, which runs already. Gives whether it can be shown: when it is about to end,
   * the next one starts after that.
   */
  receiveStart(): boolean {
    const isAboutToEnd = [QuitPhase.SAVING, QuitPhase.STOPPING].includes(this.#phase);
    this.#isNextAwaited ||= isAboutToEnd;
    return !isAboutToEnd && !this.isAllowed;
  }

  /** The event of the system is prevented until Selvio may quit. */
  receiveQuitRequest(cause: QuitCause, event: { preventDefault(): void }): void {
    const step = decideQuitStep(this.#phase, cause);
    if (step === QuitStep.QUIT) {
      this.#allow();
      return;
    }
    event.preventDefault();
    if (step === QuitStep.ASK_SELLER) this.#ask();
    if (step === QuitStep.SHOW_QUESTION) this.#ports.showQuestion();
    if (step === QuitStep.STOP_EXECUTOR) this.#stop();
  }

  async #ask(): Promise<void> {
    const shouldQuit = await this.#isConfirmed().catch((failure) => {
      hostLog.error('[device] 終了してよいかを尋ねられなかった', failure);
      return false;
    });
    // The session of the system may have ended meanwhile.
    if (this.isExecutorStopping) return;
    if (shouldQuit) await this.#stop();
    else this.#phase = QuitPhase.NOT_BEGUN;
  }

  async #isConfirmed(): Promise<boolean> {
    const { isBulkOperationInProgress, isPhotoPostingInProgress, saveTypedValues } = this.#ports;
    const confirmation = quitConfirmationOf({
      isBulkOperationInProgress: isBulkOperationInProgress(),
      isPhotoPostingInProgress: isPhotoPostingInProgress(),
    });
    if (!(await this.#askSeller(confirmation)) || this.isExecutorStopping) return false;
    this.#phase = QuitPhase.SAVING;
    if (await saveTypedValues()) return true;
    return !this.isExecutorStopping && this.#askSeller(UNSAVED_CHANGES_BEFORE_QUIT);
  }

  #askSeller(confirmation: QuitConfirmation): Promise<boolean> {
    this.#phase = QuitPhase.ASKING;
    // A start from before this question doesn't count any more: the seller decides again.
    this.#isNextAwaited = false;
    return this.#ports.askSeller(confirmation);
  }

  async #stop(): Promise<void> {
    this.#phase = QuitPhase.STOPPING;
    const { stopExecutor, saveTypedValues, startNext, quit } = this.#ports;
    await Promise.allSettled([stopExecutor(), saveTypedValues()]);
    // The seller may have typed on while the executor sent its last withdrawals.
    await saveTypedValues();
    this.#allow();
    if (this.#isNextAwaited) startNext();
    quit();
  }

  #allow(): void {
    if (this.isAllowed) return;
    this.#phase = QuitPhase.ALLOWED;
    this.#ports.onQuitAllowed();
  }
}
