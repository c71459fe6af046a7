import { type ExecutorWindowCallPorts, ExecutorWindowCalls } from './executorWindowCalls.ts';

export const EXECUTOR_STOP_TIMEOUT_MILLISECONDS = 120_000;

/** Has the executor stop once it has sent the withdrawals that it already received. */
export class ExecutorStopRelay extends ExecutorWindowCalls<null> {
  constructor(ports: ExecutorWindowCallPorts<null>) {
    super(ports, EXECUTOR_STOP_TIMEOUT_MILLISECONDS);
  }

  /** Ends as well when the executor is gone or the time is up: nothing more can be waited for. */
  async stopExecutor(): Promise<void> {
    await this.call(null);
  }

  receiveStopped(requestId: unknown): void {
    if (typeof requestId === 'number') this.receiveAnswerOf(requestId, null);
  }
}
