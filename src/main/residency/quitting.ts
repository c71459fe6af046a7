import {
  decideQuitStep,
  type QuitCause,
  type QuitConfirmation,
  QuitPhase,
  QuitStep,
  quitConfirmationOf,
} from './quitPolicy.ts';

type QuittingPorts = {
  readonly isBulkOperationInProgress: () => boolean;
  readonly isPhotoPostingInProgress: () => boolean;
  /** Gives whether the seller wants to quit. */
  readonly askSeller: (confirmation: QuitConfirmation) => Promise<boolean>;
  readonly showQuestion: () => void;
  readonly stopExecutor: () => Promise<void>;
  /** The last moment before the windows close. */
  readonly onQuitAllowed: () => void;
  readonly quit: () => void;
};

/** Nothing quits Selvio before the executor has sent the withdrawals that it already received. */
export class Quitting {
  readonly #ports: QuittingPorts;
  #phase = QuitPhase.NOT_BEGUN;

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
    this.#phase = QuitPhase.ASKING;
    const confirmation = quitConfirmationOf({
      isBulkOperationInProgress: this.#ports.isBulkOperationInProgress(),
      isPhotoPostingInProgress: this.#ports.isPhotoPostingInProgress(),
    });
    const shouldQuit = await this.#ports.askSeller(confirmation);
    // The session of the system may have ended while the question was open.
    if (this.#phase !== QuitPhase.ASKING) return;
    if (shouldQuit) await this.#stop();
    else this.#phase = QuitPhase.NOT_BEGUN;
  }

  async #stop(): Promise<void> {
    this.#phase = QuitPhase.STOPPING;
    await this.#ports.stopExecutor().finally(() => {
      this.#allow();
      this.#ports.quit();
    });
  }

  #allow(): void {
    if (this.isAllowed) return;
    this.#phase = QuitPhase.ALLOWED;
    this.#ports.onQuitAllowed();
  }
}
