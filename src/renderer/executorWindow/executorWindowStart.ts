import type { JobExecutor } from '#executor/jobs/executor/jobExecutor.ts';
import type { JobExecutorStartOutcome } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

type ExecutorWindowStartPorts = Pick<JobExecutorPorts, 'delayTimer' | 'updateRequirement'> & {
  readonly stopRequests: {
    readonly onStopRequest: (handler: (requestId: number) => void) => Removal;
    readonly reportStopped: (requestId: number) => Promise<void>;
  };
  readonly executorRequests: { readonly listen: () => void };
  readonly receiversPlacement: { readonly reportReceiversPlaced: () => Promise<void> };
  readonly startLogs: {
    readonly logExecutorNotAssembled: () => void;
    readonly logAssemblyFailure: (failure: unknown) => void;
    readonly logExecutorStarted: (outcome: JobExecutorStartOutcome) => void;
    readonly logStopFailure: (failure: unknown) => void;
    readonly logReceiversPlacementNotReported: (failure: unknown) => void;
  };
};

type StartedExecutor = Pick<JobExecutor, 'start' | 'stopAfterSendingReceivedWithdrawals'>;

type AssembledExecutor = { readonly executor: StartedExecutor };

export const ASSEMBLY_RETRY_WAIT_MILLISECONDS = 30_000;

/**
 * Places the executor window's receivers, so that what the host process relays finds an answer, and
 * tries to assemble the executor until it stands.
 */
export class ExecutorWindowStart {
  readonly #ports: ExecutorWindowStartPorts;
  #executor: StartedExecutor | null = null;
  #isStopRequested = false;
  #isUpdateRequired = false;
  #shouldTryAtOnce = false;
  #endAssemblyWait = () => {};
  #attempt = Promise.withResolvers<void>();

  constructor(ports: ExecutorWindowStartPorts) {
    this.#ports = ports;
    ports.updateRequirement.onUpdateRequired(() => {
      this.#isUpdateRequired = true;
      this.#endAssemblyWait();
    });
  }

  /** Requests get a refusal instead of silence, and stop requests are reported stopped at once. */
  stayWithoutExecutor(): void {
    this.#attempt.resolve();
    this.#placeReceivers();
  }

  /**
   * `build` gives null when something that the executor needs could not be read. An executor that is
   * built after a stop request is not made available: a screen could still start it.
   */
  async start<Assembled extends AssembledExecutor>(
    build: () => Promise<Assembled | null>,
    makeAvailable: (assembled: Assembled) => void,
  ): Promise<void> {
    this.#placeReceivers();
    const assembled = await this.#assemble(build);
    if (assembled) {
      this.#executor = assembled.executor;
      makeAvailable(assembled);
    }
    this.#attempt.resolve();
    if (!assembled) return;
    this.#ports.startLogs.logExecutorStarted(await assembled.executor.start());
  }

  /** Ends once the attempt that is under way has brought an executor, or none. */
  untilAttemptEnds(): Promise<void> {
    return this.#attempt.promise;
  }

  /** Called when something has changed that may have kept the executor away, such as the login. */
  tryAtOnce(): void {
    this.#shouldTryAtOnce = true;
    this.#endAssemblyWait();
  }

  async receiveStopRequest(requestId: number): Promise<void> {
    const { startLogs, stopRequests } = this.#ports;
    this.#isStopRequested = true;
    this.#endAssemblyWait();
    try {
      await this.#executor?.stopAfterSendingReceivedWithdrawals();
    } catch (failure) {
      startLogs.logStopFailure(failure);
    }
    await stopRequests.reportStopped(requestId).catch(startLogs.logStopFailure);
  }

  #placeReceivers(): void {
    const { executorRequests, receiversPlacement, startLogs, stopRequests } = this.#ports;
    stopRequests.onStopRequest((requestId) => void this.receiveStopRequest(requestId));
    executorRequests.listen();
    receiversPlacement.reportReceiversPlaced().catch(startLogs.logReceiversPlacementNotReported);
  }

  async #assemble<Assembled>(build: () => Promise<Assembled | null>): Promise<Assembled | null> {
    while (!this.#isEnded()) {
      this.#shouldTryAtOnce = false;
      const assembled = await this.#tryToBuild(build);
      if (this.#isStopRequested) return null;
      // An executor sees by itself that an update is required.
      if (assembled) return assembled;
      if (this.#isEnded()) return null;
      this.#attempt.resolve();
      await this.#waitForNextAttempt();
      this.#attempt = Promise.withResolvers();
    }
    return null;
  }

  async #tryToBuild<Assembled>(build: () => Promise<Assembled | null>): Promise<Assembled | null> {
    const { startLogs } = this.#ports;
    try {
      const assembled = await build();
      if (!assembled) startLogs.logExecutorNotAssembled();
      return assembled;
    } catch (failure) {
      startLogs.logAssemblyFailure(failure);
      return null;
    }
  }

  #waitForNextAttempt(): Promise<void> {
    return new Promise((resolve) => {
      if (this.#shouldTryAtOnce) return resolve();
      const cancel = this.#ports.delayTimer.runAfter(ASSEMBLY_RETRY_WAIT_MILLISECONDS, resolve);
      this.#endAssemblyWait = () => {
        cancel();
        resolve();
      };
    });
  }

  #isEnded(): boolean {
    return this.#isStopRequested || this.#isUpdateRequired;
  }
}
