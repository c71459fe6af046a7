import {
  ExecutorRequestRelayFailure,
  type ExecutorRequestRelayResult,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';

export type ExecutorWindowCallPorts<Content> = {
  readonly isExecutorWindowOpen: () => boolean;
  /** Gives whether it was sent. */
  readonly sendToExecutorWindow: (callId: number, content: Content) => boolean;
  /** Gives a function that cancels the callback. */
  readonly runAfter: (milliseconds: number, callback: () => void) => () => void;
};

/**
 * Numbered calls of the executor window that wait for their answers. They are held until the window
 * reports its receivers placed, and then sent in order.
 */
export class ExecutorWindowCalls<Content> {
  readonly #ports: ExecutorWindowCallPorts<Content>;
  readonly #timeLimitMilliseconds: number;
  readonly #endByCallId = new Map<number, (result: ExecutorRequestRelayResult) => void>();
  readonly #heldContentByCallId = new Map<number, Content>();
  #areReceiversPlaced = false;
  #lastCallId = 0;

  constructor(ports: ExecutorWindowCallPorts<Content>, timeLimitMilliseconds: number) {
    this.#ports = ports;
    this.#timeLimitMilliseconds = timeLimitMilliseconds;
  }

  receiveReceiversPlaced(): void {
    this.#areReceiversPlaced = true;
    for (const callId of [...this.#heldContentByCallId.keys()]) this.#sendHeld(callId);
  }

  /** The page that would have answered is no longer there; the next one places receivers anew. */
  receiveExecutorWindowGone(): void {
    this.#areReceiversPlaced = false;
    for (const end of [...this.#endByCallId.values()]) {
      end(notRelayed(ExecutorRequestRelayFailure.EXECUTOR_WINDOW_GONE));
    }
  }

  protected call(content: Content): Promise<ExecutorRequestRelayResult> {
    if (!this.#ports.isExecutorWindowOpen()) {
      return Promise.resolve(notRelayed(ExecutorRequestRelayFailure.EXECUTOR_WINDOW_NOT_OPEN));
    }
    this.#lastCallId += 1;
    const callId = this.#lastCallId;
    const { promise, resolve } = Promise.withResolvers<ExecutorRequestRelayResult>();
    const cancelTimeLimit = this.#ports.runAfter(this.#timeLimitMilliseconds, () =>
      this.#endByCallId.get(callId)?.(notRelayed(ExecutorRequestRelayFailure.REQUEST_NOT_ANSWERED)),
    );
    this.#endByCallId.set(callId, (result) => {
      cancelTimeLimit();
      this.#endByCallId.delete(callId);
      // Whoever was told that the call failed must not see it carried out later.
      this.#heldContentByCallId.delete(callId);
      resolve(result);
    });
    this.#heldContentByCallId.set(callId, content);
    if (this.#areReceiversPlaced) this.#sendHeld(callId);
    return promise;
  }

  /** An answer to a call that no longer waits is not used. */
  protected receiveAnswerOf(callId: number, executorAnswer: unknown): void {
    this.#endByCallId.get(callId)?.({ isRelayed: true, executorAnswer });
  }

  #sendHeld(callId: number): void {
    const content = this.#heldContentByCallId.get(callId) as Content; // only called for held calls
    this.#heldContentByCallId.delete(callId);
    if (!this.#ports.sendToExecutorWindow(callId, content)) {
      this.#endByCallId.get(callId)?.(notRelayed(ExecutorRequestRelayFailure.REQUEST_NOT_SENT));
    }
  }
}

function notRelayed(relayFailure: ExecutorRequestRelayFailure): ExecutorRequestRelayResult {
  return { isRelayed: false, relayFailure };
}
