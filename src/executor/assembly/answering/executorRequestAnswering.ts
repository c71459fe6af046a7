import {
  EXECUTOR_REQUEST_REFUSAL_ERRORS,
  ExecutorRequestRefusal,
  executorRequestOf,
  type RefusedExecutorRequest,
} from '#executor/requests/executorRequestPolicy.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

/** Why there is no executor to answer with. */
export enum ExecutorAbsence {
  /** The window is still trying. */
  NOT_ASSEMBLED_YET = 'NOT_ASSEMBLED_YET',
  /** The window won't try. */
  NOT_STARTED_IN_WINDOW = 'NOT_STARTED_IN_WINDOW',
}

const REFUSAL_BY_ABSENCE: Readonly<Record<ExecutorAbsence, ExecutorRequestRefusal>> = {
  NOT_ASSEMBLED_YET: ExecutorRequestRefusal.EXECUTOR_NOT_ASSEMBLED,
  NOT_STARTED_IN_WINDOW: ExecutorRequestRefusal.EXECUTOR_NOT_STARTED_IN_WINDOW,
};

type ExecutorRequestAnsweringPorts = {
  readonly readExecutor: () => ExecutorAbsence;
  readonly requestReceiving: {
    readonly onExecutorRequest: (handler: (requestId: number, request: unknown) => void) => Removal;
    readonly answerExecutorRequest: (requestId: number, answer: unknown) => Promise<void>;
  };
  readonly requestLogs: { readonly logExecutorRequestFailure: (failure: unknown) => void };
};

/** The executor window's end of the requests that the host process relays to it. */
export class ExecutorRequestAnswering {
  readonly #ports: ExecutorRequestAnsweringPorts;

  constructor(ports: ExecutorRequestAnsweringPorts) {
    this.#ports = ports;
  }

  listen(): void {
    const { requestReceiving, requestLogs } = this.#ports;
    requestReceiving.onExecutorRequest((requestId, received) => {
      requestReceiving
        .answerExecutorRequest(requestId, this.answerExecutorRequest(received))
        .catch(requestLogs.logExecutorRequestFailure);
    });
  }

  answerExecutorRequest(received: unknown): RefusedExecutorRequest {
    return refusalAnswerOf(
      executorRequestOf(received)
        ? REFUSAL_BY_ABSENCE[this.#ports.readExecutor()]
        : ExecutorRequestRefusal.REQUEST_NOT_UNDERSTOOD,
    );
  }
}

function refusalAnswerOf(refusal: ExecutorRequestRefusal): RefusedExecutorRequest {
  return {
    isAnswered: false,
    refusal,
    errorNumber: EXECUTOR_REQUEST_REFUSAL_ERRORS[refusal].number,
  };
}
