import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { runAfter } from '../hostTimer.ts';
import { answerWindowRequest, sendHostNotice } from '../windowChannels.ts';

const SAVING_LIMIT_MILLISECONDS = 5_000;

const { typedValues } = BRIDGE_MEMBERS;

/** Has the main window save what the seller has typed before it closes. */
export class TypedValuesSaving {
  readonly #endByRequestId = new Map<number, (isAllSaved: boolean) => void>();
  #lastRequestId = 0;
  #isReceiverPlaced = false;

  register(): void {
    answerWindowRequest(typedValues.reportReceiverPlaced, () => {
      this.#isReceiverPlaced = true;
    });
    answerWindowRequest(typedValues.reportSaved, (requestId, isAllSaved) => {
      if (typeof requestId === 'number') this.#endByRequestId.get(requestId)?.(isAllSaved === true);
    });
  }

  /** Gives whether everything typed is saved. A page that does not answer in time may still hold some of it. */
  save(): Promise<boolean> {
    if (!this.#isReceiverPlaced) return Promise.resolve(true);
    const requestId = ++this.#lastRequestId;
    const { promise, resolve } = Promise.withResolvers<boolean>();
    const cancelLimit = runAfter(SAVING_LIMIT_MILLISECONDS, () => resolve(false));
    this.#endByRequestId.set(requestId, resolve);
    sendHostNotice('main', typedValues.onSavingRequest, requestId);
    return promise.finally(() => {
      cancelLimit();
      this.#endByRequestId.delete(requestId);
    });
  }

  /** Whatever was typed there is gone. */
  receivePageGone(): void {
    this.#isReceiverPlaced = false;
    for (const end of [...this.#endByRequestId.values()]) end(true);
  }
}
