import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { SettlementImportStatusKind } from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '#screens/session/executorRequests/sendExecutorRequest.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import {
  isAnySettlementImporting,
  type SettlementImportStatuses,
  settlementImportStatusesOfReadResult,
  settlementImportUnavailableErrorNumberOf,
  unavailableSettlementImportStatusesOf,
} from './settlementImportStatuses.ts';

/** Asks the executor, which alone imports. Nothing here rejects. */
export type SettlementImportScreenPort = {
  /** Ends when the executor has taken the request, or refused it. */
  readonly requestSettlementImportNow: (trigger: SettlementImportTrigger) => Promise<void>;
  readonly readSettlementImportStatuses: () => Promise<SettlementImportStatuses>;
};

export type SettlementImportPorts = {
  readonly importPort: SettlementImportScreenPort;
  readonly statusRereading: { readonly waitBeforeRereading: () => Promise<void> };
};

/** Reads the statuses until nothing is being imported, however long that takes, and gives the last ones. */
export async function followSettlementImport(
  { importPort, statusRereading }: SettlementImportPorts,
  onRead: (statuses: SettlementImportStatuses) => void,
  isNeeded: (statuses: SettlementImportStatuses) => boolean,
): Promise<SettlementImportStatuses> {
  for (;;) {
    const statuses = await importPort.readSettlementImportStatuses();
    if (!isNeeded(statuses)) return statuses;
    onRead(statuses);
    if (!isAnySettlementImporting(statuses)) return statuses;
    await statusRereading.waitBeforeRereading();
  }
}

/** About a minute. */
const MAX_READINGS_WITH_LOGIN_CHECKS_ONLY = 30;

/** Waits for every import, but only about a minute for logins that can't be checked. */
export async function importAllBeforeTaxExport(
  ports: SettlementImportPorts,
  onRead: (statuses: SettlementImportStatuses) => void,
): Promise<SettlementImportStatuses> {
  await ports.importPort.requestSettlementImportNow(SettlementImportTrigger.BEFORE_TAX_EXPORT);
  let checkReadingCount = 0;
  return followSettlementImport(ports, onRead, ({ statusesByPlatform }) => {
    const isReadingSettlements = [...statusesByPlatform.values()].some(
      ({ kind }) => kind === SettlementImportStatusKind.IMPORTING,
    );
    if (!isReadingSettlements) checkReadingCount += 1;
    return isReadingSettlements || checkReadingCount <= MAX_READINGS_WITH_LOGIN_CHECKS_ONLY;
  });
}

export function createAccountingScreenImportPort({
  executorRequestSending,
  hostKind,
}: Pick<ScreenHost, 'executorRequestSending' | 'hostKind'>): SettlementImportScreenPort {
  return executorRequestSending
    ? new ExecutorSettlementImportScreenPort(executorRequestSending)
    : unavailableSettlementImportPortOf(settlementImportUnavailableErrorNumberOf(hostKind));
}

export function unavailableSettlementImportPortOf(errorNumber: string): SettlementImportScreenPort {
  return {
    requestSettlementImportNow: async () => {},
    readSettlementImportStatuses: async () => unavailableSettlementImportStatusesOf(errorNumber),
  };
}

export class ExecutorSettlementImportScreenPort implements SettlementImportScreenPort {
  readonly #requestSending: ExecutorRequestSending;
  #requestCount = 0;
  /** Why the last request was refused. Until one is taken, the executor's statuses say nothing. */
  #refusalErrorNumber: string | null = null;

  constructor(requestSending: ExecutorRequestSending) {
    this.#requestSending = requestSending;
  }

  readonly requestSettlementImportNow = async (trigger: SettlementImportTrigger): Promise<void> => {
    this.#requestCount += 1;
    const requestNumber = this.#requestCount;
    const result = await sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.REQUEST_SETTLEMENT_IMPORT,
      trigger,
    });
    if (requestNumber !== this.#requestCount) return;
    this.#refusalErrorNumber = result.isAnswered ? null : result.failureNotice.errorNumber;
  };

  readonly readSettlementImportStatuses = async (): Promise<SettlementImportStatuses> =>
    this.#refusalErrorNumber === null
      ? settlementImportStatusesOfReadResult(
          await sendExecutorRequestAndReadResult(this.#requestSending, {
            requestKind: ExecutorRequestKind.READ_SETTLEMENT_IMPORT_STATUSES,
          }),
        )
      : unavailableSettlementImportStatusesOf(this.#refusalErrorNumber);
}
