import {
  acceptedExecutorWindowAnswerRequestIdOf,
  EXECUTOR_REQUEST_TIMEOUT_MILLISECONDS,
  type ExecutorRequestRelayResult,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { type ExecutorWindowCallPorts, ExecutorWindowCalls } from './executorWindowCalls.ts';

/** Passes requests to the executor window and its answers back. It reads neither. */
export class ExecutorRequestRelay extends ExecutorWindowCalls<unknown> {
  readonly #warn: (line: string, requestId: unknown) => void;

  constructor(
    ports: ExecutorWindowCallPorts<unknown> & {
      readonly warn: (line: string, requestId: unknown) => void;
    },
  ) {
    super(ports, EXECUTOR_REQUEST_TIMEOUT_MILLISECONDS);
    this.#warn = ports.warn;
  }

  sendExecutorRequest(request: unknown): Promise<ExecutorRequestRelayResult> {
    return this.call(request);
  }

  receiveAnswer(answer: {
    readonly isFromExecutorWindow: boolean;
    readonly requestId: unknown;
    readonly executorAnswer: unknown;
  }): void {
    const requestId = acceptedExecutorWindowAnswerRequestIdOf(answer);
    if (requestId === null) {
      this.#warn('[executor-window] 受け取らない実行器への頼みの答え', answer.requestId);
      return;
    }
    this.receiveAnswerOf(requestId, answer.executorAnswer);
  }
}
