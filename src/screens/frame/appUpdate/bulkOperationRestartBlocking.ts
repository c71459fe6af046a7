import { beginAppBusy } from '#screens/session/busyWorkStores.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import { type WindowBridge, windowBridge } from '#shared/windowBridge/windowBridge.ts';

export const BULK_OPERATION_BUSY_LABEL = '一括操作';

type RestartBlockingPorts = {
  readonly appBusy: { readonly beginAppBusy: (label: string) => () => void };
  readonly failures: { readonly reportUnexpectedFailure: (failure: unknown) => void };
};

type BulkOperationProgressSource = Required<WindowBridge>['bulkOperationProgressForScreen'];

/** Holds restarts back while a bulk operation runs on this PC. */
export class BulkOperationRestartBlocking {
  readonly #ports: RestartBlockingPorts;
  #endBusy: (() => void) | null = null;

  constructor(ports: RestartBlockingPorts) {
    this.#ports = ports;
  }

  /** Gives what ends the listening, and with it the blocking. */
  startListening(source: BulkOperationProgressSource): Removal {
    // A notice of the executor is newer than the answer that was asked for before.
    let hasBeenTold = false;
    const stopListening = source.onBulkOperationProgress((isInProgress) => {
      hasBeenTold = true;
      this.#apply(isInProgress);
    });
    source.readBulkOperationProgress().then((isInProgress) => {
      if (!hasBeenTold) this.#apply(isInProgress);
    }, this.#ports.failures.reportUnexpectedFailure);
    return () => {
      hasBeenTold = true;
      stopListening();
      this.#apply(false);
    };
  }

  #apply(isInProgress: boolean): void {
    if (isInProgress === true) {
      this.#endBusy ??= this.#ports.appBusy.beginAppBusy(BULK_OPERATION_BUSY_LABEL);
    } else if (isInProgress === false) {
      this.#endBusy?.();
      this.#endBusy = null;
    }
  }
}

export function listenForBulkOperationRestartBlocking(): Removal {
  const { bulkOperationProgressForScreen } = windowBridge();
  if (!bulkOperationProgressForScreen) return () => {};
  return new BulkOperationRestartBlocking({
    appBusy: { beginAppBusy },
    failures: { reportUnexpectedFailure: logUnreadProgress },
  }).startListening(bulkOperationProgressForScreen);
}

function logUnreadProgress(failure: unknown): void {
  console.error(
    '[updateRestartBlocking] この PC の一括操作が途中かを読めなかった（更新の帯は、次の知らせを受けるまで「今すぐ再起動」を押せるまま。主のプロセスは一括の途中の再起動を断る）',
    failure,
  );
}
