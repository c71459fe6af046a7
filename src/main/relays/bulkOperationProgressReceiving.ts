import type { WindowRole } from '#shared/windowBridge/bridgeMembers.ts';
import { decideProgressReceiving } from './reportRelayPolicy.ts';

/** Whether work of a window is in progress, as that window last said. */
class WindowProgressReceiving {
  readonly #reportingWindow: WindowRole;
  readonly #warn: (line: string) => void;
  readonly #listeners: ((isInProgress: boolean) => void)[] = [];
  #isInProgress = false;

  constructor(reportingWindow: WindowRole, warn: (line: string) => void) {
    this.#reportingWindow = reportingWindow;
    this.#warn = warn;
  }

  get isInProgress(): boolean {
    return this.#isInProgress;
  }

  /** The listener hears changes only. */
  onChange(listener: (isInProgress: boolean) => void): void {
    this.#listeners.push(listener);
  }

  receive(value: unknown, isFromReportingWindow: boolean): void {
    const decision = decideProgressReceiving({
      reportingWindow: this.#reportingWindow,
      isFromReportingWindow,
      value,
    });
    if (decision.isTaken) this.#change(decision.value);
    else this.#warn(`[device] 受け取らない途中かどうかの値 (${decision.dropReason})`);
  }

  /** Nothing goes on in a page that is no longer there. */
  receiveWindowGone(): void {
    this.#change(false);
  }

  #change(isInProgress: boolean): void {
    if (isInProgress === this.#isInProgress) return;
    this.#isInProgress = isInProgress;
    for (const listener of this.#listeners) listener(isInProgress);
  }
}

/** Whether this PC's executor is sending a bulk operation. */
export class BulkOperationProgressReceiving extends WindowProgressReceiving {
  constructor(warn: (line: string) => void) {
    super('executor', warn);
  }
}

/** Whether the main window is posting photos. */
export class PhotoPostingProgressReceiving extends WindowProgressReceiving {
  constructor(warn: (line: string) => void) {
    super('main', warn);
  }
}
