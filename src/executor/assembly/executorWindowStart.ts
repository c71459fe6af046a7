import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

type ExecutorWindowStartPorts = {
  readonly stopRequests: {
    readonly onStopRequest: (handler: (requestId: number) => void) => Removal;
    readonly reportStopped: (requestId: number) => Promise<void>;
  };
  readonly executorRequests: { readonly listen: () => void };
  readonly receiversPlacement: { readonly reportReceiversPlaced: () => Promise<void> };
  readonly startLogs: {
    readonly logStopFailure: (failure: unknown) => void;
    readonly logReceiversPlacementNotReported: (failure: unknown) => void;
  };
};

/** Places the executor window's receivers, so that what the host process relays finds an answer. */
export class ExecutorWindowStart {
  readonly #ports: ExecutorWindowStartPorts;

  constructor(ports: ExecutorWindowStartPorts) {
    this.#ports = ports;
  }

  /** Requests get a refusal instead of silence, and stop requests are reported stopped at once. */
  stayWithoutExecutor(): void {
    const { executorRequests, receiversPlacement, startLogs, stopRequests } = this.#ports;
    stopRequests.onStopRequest((requestId) => {
      stopRequests.reportStopped(requestId).catch(startLogs.logStopFailure);
    });
    executorRequests.listen();
    receiversPlacement.reportReceiversPlaced().catch(startLogs.logReceiversPlacementNotReported);
  }
}
