import {
  isStatusAwaitingLogin,
  type SettlementImportStatus,
  SettlementImportStatusKind,
} from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type {
  AnsweredRequest,
  ExecutorRequestResult,
} from '#screens/session/executorRequests/executorRequestResult.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import { AccountingScreenErrorNumber } from '../accountingScreenErrorNumber.ts';

/** How far the executor has imported the settlements of each marketplace. */
export type SettlementImportStatuses = {
  /** Set when nothing is known of the imports. */
  readonly historyReadingErrorNumber: string | null;
  /** By marketplace code, in the executor's order. */
  readonly statusesByPlatform: ReadonlyMap<string, SettlementImportStatus>;
};

export function settlementImportUnavailableErrorNumberOf(hostKind: ScreenHostKind): string {
  const { EXECUTOR_REQUEST_SENDING_ABSENT, SETTLEMENT_IMPORT_ONLY_ON_PC } =
    AccountingScreenErrorNumber;
  switch (hostKind) {
    case ScreenHostKind.WEB_SCREEN:
      return SETTLEMENT_IMPORT_ONLY_ON_PC.number;
    case ScreenHostKind.SELVIO_APP:
      return EXECUTOR_REQUEST_SENDING_ABSENT.number;
  }
}

export function unavailableSettlementImportStatusesOf(
  errorNumber: string,
): SettlementImportStatuses {
  return { historyReadingErrorNumber: errorNumber, statusesByPlatform: new Map() };
}

export function settlementImportStatusesOfReadResult(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_SETTLEMENT_IMPORT_STATUSES>,
): SettlementImportStatuses {
  if (!result.isAnswered) {
    return unavailableSettlementImportStatusesOf(result.failureNotice.errorNumber);
  }
  const { historyReadingErrorNumber, platformStatuses } =
    result.executorAnswer.settlementImportStatuses;
  return {
    historyReadingErrorNumber,
    statusesByPlatform: new Map(
      platformStatuses.map(({ platformCode, status }) => [platformCode, withTime(status)]),
    ),
  };
}

/** True in a browser, and on a PC that isn't the main one. */
export function isSettlementImportLeftToMainPc(errorNumber: string): boolean {
  return (
    isSettlementImportImpossible(errorNumber) ||
    errorNumber === AssemblyErrorNumber.EXECUTOR_NOT_RUNNING_FOR_REQUEST.number
  );
}

/** True in a browser alone. A PC may still become the main one, or be starting as it. */
export function isSettlementImportImpossible(errorNumber: string): boolean {
  return errorNumber === AccountingScreenErrorNumber.SETTLEMENT_IMPORT_ONLY_ON_PC.number;
}

/** The executor tells of every marketplace that there is, also of those that the seller doesn't use. */
export function statusesOfColumns(
  statuses: SettlementImportStatuses,
  columns: readonly { readonly platformCode: string }[],
): SettlementImportStatuses {
  const platformCodes = new Set(columns.map(({ platformCode }) => platformCode));
  const ofSeller = [...statuses.statusesByPlatform].filter(([code]) => platformCodes.has(code));
  return { ...statuses, statusesByPlatform: new Map(ofSeller) };
}

export function isAnySettlementImporting(statuses: SettlementImportStatuses | null): boolean {
  return statusesOf(statuses).some(isImporting);
}

export function isAnySettlementAwaitingLogin(statuses: SettlementImportStatuses | null): boolean {
  return statusesOf(statuses).some(isStatusAwaitingLogin);
}

export function hasAnySettlementImportFinished(
  previous: SettlementImportStatuses | null,
  current: SettlementImportStatuses,
): boolean {
  // An import may have ended after the figures were read, but before this first look.
  if (!previous) {
    return statusesOf(current).some(({ kind }) => kind === SettlementImportStatusKind.IMPORTED);
  }
  return [...previous.statusesByPlatform].some(
    ([platformCode, status]) =>
      isImporting(status) && !isImporting(current.statusesByPlatform.get(platformCode)),
  );
}

type RelayedStatus =
  AnsweredRequest<ExecutorRequestKind.READ_SETTLEMENT_IMPORT_STATUSES>['settlementImportStatuses']['platformStatuses'][number]['status'];

/** The executor's window sends its times as texts. */
function withTime(status: RelayedStatus): SettlementImportStatus {
  switch (status.kind) {
    case SettlementImportStatusKind.IMPORTING:
    case SettlementImportStatusKind.AWAITING_LOGIN_CHECK:
      return status;
    case SettlementImportStatusKind.IMPORTED:
      return { ...status, importedUntil: timeOf(status.importedUntil) };
    case SettlementImportStatusKind.NOT_IMPORTED:
      return { ...status, importedUntil: timeOf(status.importedUntil) };
  }
}

function timeOf(text: string | null): Date | null {
  return text === null ? null : new Date(text);
}

function statusesOf(statuses: SettlementImportStatuses | null): readonly SettlementImportStatus[] {
  return [...(statuses?.statusesByPlatform.values() ?? [])];
}

function isImporting(status: SettlementImportStatus | undefined): boolean {
  return (
    status?.kind === SettlementImportStatusKind.IMPORTING ||
    status?.kind === SettlementImportStatusKind.AWAITING_LOGIN_CHECK
  );
}
