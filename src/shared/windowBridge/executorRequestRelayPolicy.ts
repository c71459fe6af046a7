import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { DeviceErrorNumber } from '../errors/deviceErrorNumber.ts';

export const EXECUTOR_REQUEST_TIMEOUT_MILLISECONDS = 30_000;

export enum ExecutorRequestRelayFailure {
  REQUESTER_NOT_MAIN_WINDOW = 'REQUESTER_NOT_MAIN_WINDOW',
  EXECUTOR_WINDOW_NOT_OPEN = 'EXECUTOR_WINDOW_NOT_OPEN',
  REQUEST_NOT_SENT = 'REQUEST_NOT_SENT',
  EXECUTOR_WINDOW_GONE = 'EXECUTOR_WINDOW_GONE',
  REQUEST_NOT_ANSWERED = 'REQUEST_NOT_ANSWERED',
}

export type ExecutorRequestRelayResult =
  | { readonly isRelayed: true; readonly executorAnswer: unknown }
  | { readonly isRelayed: false; readonly relayFailure: ExecutorRequestRelayFailure };

export const EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS: Readonly<
  Record<ExecutorRequestRelayFailure, ErrorNumberEntry>
> = {
  REQUESTER_NOT_MAIN_WINDOW: DeviceErrorNumber.EXECUTOR_REQUESTER_NOT_MAIN_WINDOW,
  EXECUTOR_WINDOW_NOT_OPEN: DeviceErrorNumber.EXECUTOR_WINDOW_NOT_OPEN_FOR_REQUEST,
  REQUEST_NOT_SENT: DeviceErrorNumber.EXECUTOR_REQUEST_NOT_SENT,
  EXECUTOR_WINDOW_GONE: DeviceErrorNumber.EXECUTOR_WINDOW_GONE_BEFORE_ANSWER,
  REQUEST_NOT_ANSWERED: DeviceErrorNumber.EXECUTOR_REQUEST_NOT_ANSWERED,
};

export function isExecutorRequestRelayFailure(
  value: unknown,
): value is ExecutorRequestRelayFailure {
  return typeof value === 'string' && Object.hasOwn(ExecutorRequestRelayFailure, value);
}

/** The id that an answer belongs to, or null when the answer is not to be taken. */
export function acceptedExecutorWindowAnswerRequestIdOf(answer: {
  readonly isFromExecutorWindow: boolean;
  readonly requestId: unknown;
}): number | null {
  const { isFromExecutorWindow, requestId } = answer;
  return isFromExecutorWindow &&
    typeof requestId === 'number' &&
    Number.isSafeInteger(requestId) &&
    requestId > 0
    ? requestId
    : null;
}
