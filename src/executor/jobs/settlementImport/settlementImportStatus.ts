import { SettlementSourceReadFailureKind } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { SettlementImportErrorNumber } from './settlementImportErrorNumber.ts';
import {
  type SettlementImportHistory,
  type SettlementImportNotRunPlan,
  SettlementImportNotRunReason,
} from './settlementImportPlan.ts';
import type { FailedSettlementSourceReading } from './settlementSourceReading.ts';

export enum SettlementImportStatusKind {
  IMPORTING = 'IMPORTING',
  IMPORTED = 'IMPORTED',
  NOT_IMPORTED = 'NOT_IMPORTED',
  AWAITING_LOGIN_CHECK = 'AWAITING_LOGIN_CHECK',
}

export enum SettlementImportGuidance {
  IMPORT_AGAIN = 'IMPORT_AGAIN',
  LOG_IN_AGAIN = 'LOG_IN_AGAIN',
  BEING_FIXED = 'BEING_FIXED',
  NOT_AVAILABLE = 'NOT_AVAILABLE',
  REFUSED_BY_SERVER = 'REFUSED_BY_SERVER',
  SOURCE_BEING_PREPARED = 'SOURCE_BEING_PREPARED',
}

/** What the server did with the settlements of one import. */
export type SettlementImportTally = {
  readonly savedCount: number;
  readonly alreadySavedCount: number;
  readonly excludedCount: number;
  readonly rejectedCount: number;
  readonly conflictingSettlementCount: number;
};

type NotImportedStatus = {
  readonly kind: SettlementImportStatusKind.NOT_IMPORTED;
  readonly guidance: SettlementImportGuidance;
  readonly errorNumber: string;
  readonly platformMessage: string | null;
  /** The end of the last import that the server took as a whole. */
  readonly importedUntil: Date | null;
  readonly tally: SettlementImportTally | null;
  readonly sourcePreparationRequestedAtUnixSeconds?: number;
};

export type ImportedStatus = {
  readonly kind: SettlementImportStatusKind.IMPORTED;
  readonly importedUntil: Date | null;
  readonly tally: SettlementImportTally | null;
  readonly unreachableBefore: string | null;
};

export type SettlementImportStatus =
  | {
      readonly kind: SettlementImportStatusKind.IMPORTING;
      readonly orderedDatesLeftCount: number | null;
    }
  | ImportedStatus
  | NotImportedStatus
  | { readonly kind: SettlementImportStatusKind.AWAITING_LOGIN_CHECK };

export enum SettlementImportReportAnswerKind {
  ACCEPTED = 'ACCEPTED',
  REFUSED = 'REFUSED',
  BODY_TOO_LARGE = 'BODY_TOO_LARGE',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type SettlementImportReportAnswer =
  | {
      readonly kind: SettlementImportReportAnswerKind.ACCEPTED;
      readonly tally: SettlementImportTally;
      readonly fetchedAt: Date;
    }
  | {
      readonly kind:
        | SettlementImportReportAnswerKind.REFUSED
        | SettlementImportReportAnswerKind.BODY_TOO_LARGE;
      readonly errorNumber: string;
    }
  | { readonly kind: SettlementImportReportAnswerKind.NOT_DELIVERED };

export const SETTLEMENT_IMPORTING: SettlementImportStatus = {
  kind: SettlementImportStatusKind.IMPORTING,
  orderedDatesLeftCount: null,
};

export const SETTLEMENT_AWAITING_LOGIN_CHECK: SettlementImportStatus = {
  kind: SettlementImportStatusKind.AWAITING_LOGIN_CHECK,
};

type LastCleanImport = Pick<SettlementImportHistory, 'lastCleanImport'>;

export function notImportedStatusOf(
  { lastCleanImport }: LastCleanImport,
  guidance: SettlementImportGuidance,
  errorNumber: string,
): NotImportedStatus {
  return {
    kind: SettlementImportStatusKind.NOT_IMPORTED,
    guidance,
    errorNumber,
    platformMessage: null,
    importedUntil: lastCleanImport?.fetchedAt ?? null,
    tally: null,
  };
}

const GUIDANCE_BY_NOT_RUN_REASON: Readonly<
  Record<SettlementImportNotRunReason, SettlementImportGuidance>
> = {
  [SettlementImportNotRunReason.NO_SETTLEMENT_SOURCE]: SettlementImportGuidance.NOT_AVAILABLE,
  [SettlementImportNotRunReason.NO_ACTIVE_ACCOUNT]: SettlementImportGuidance.LOG_IN_AGAIN,
  [SettlementImportNotRunReason.LOGGED_OUT]: SettlementImportGuidance.LOG_IN_AGAIN,
  [SettlementImportNotRunReason.REACHABLE_RANGE_UNMEASURED]: SettlementImportGuidance.BEING_FIXED,
};

export function statusOfNotRunPlan(
  { errorNumber, notRunReason }: SettlementImportNotRunPlan,
  history: LastCleanImport,
): SettlementImportStatus {
  return notImportedStatusOf(history, GUIDANCE_BY_NOT_RUN_REASON[notRunReason], errorNumber);
}

/** What the latest import lacks is told until the next one. The server doesn't tell it again. */
export function statusWithinInterval(
  history: Pick<SettlementImportHistory, 'lastCleanImport' | 'lastImport'>,
  latest: ImportedStatus | null,
): SettlementImportStatus {
  if ((history.lastImport?.rejectedSettlementCount ?? 0) > 0) return rowsRejectedStatusOf(history);
  const { IMPORTED } = SettlementImportStatusKind;
  const importedUntil = history.lastCleanImport?.fetchedAt ?? null;
  return latest && latest.importedUntil?.getTime() === importedUntil?.getTime()
    ? latest
    : { kind: IMPORTED, importedUntil, tally: null, unreachableBefore: null };
}

const GUIDANCE_BY_READ_FAILURE: Readonly<
  Record<SettlementSourceReadFailureKind, SettlementImportGuidance>
> = {
  [SettlementSourceReadFailureKind.TRANSIENT_FAILURE]: SettlementImportGuidance.IMPORT_AGAIN,
  [SettlementSourceReadFailureKind.LOGGED_OUT]: SettlementImportGuidance.LOG_IN_AGAIN,
  [SettlementSourceReadFailureKind.SETTLEMENT_SHAPE_CHANGED]: SettlementImportGuidance.BEING_FIXED,
  [SettlementSourceReadFailureKind.SOURCE_BEING_PREPARED]:
    SettlementImportGuidance.SOURCE_BEING_PREPARED,
};

export function statusOfFailedReading(
  { failureKind, sourcePreparationRequestedAtUnixSeconds, triage }: FailedSettlementSourceReading,
  history: LastCleanImport,
): SettlementImportStatus {
  const guidance = GUIDANCE_BY_READ_FAILURE[failureKind];
  return {
    ...notImportedStatusOf(history, guidance, triage.errorNumber),
    platformMessage: triage.platformMessage,
    ...(sourcePreparationRequestedAtUnixSeconds !== undefined && {
      sourcePreparationRequestedAtUnixSeconds,
    }),
  };
}

export function statusOfReportAnswer(
  answer: SettlementImportReportAnswer,
  history: LastCleanImport,
  unreachableBefore: string | null,
): SettlementImportStatus {
  const { BEING_FIXED, IMPORT_AGAIN, REFUSED_BY_SERVER } = SettlementImportGuidance;
  switch (answer.kind) {
    case SettlementImportReportAnswerKind.ACCEPTED: {
      const { fetchedAt, tally } = answer;
      return tally.rejectedCount > 0
        ? { ...rowsRejectedStatusOf(history), tally }
        : {
            kind: SettlementImportStatusKind.IMPORTED,
            importedUntil: fetchedAt,
            tally,
            unreachableBefore,
          };
    }
    case SettlementImportReportAnswerKind.REFUSED:
      return notImportedStatusOf(history, REFUSED_BY_SERVER, answer.errorNumber);
    case SettlementImportReportAnswerKind.BODY_TOO_LARGE:
      return notImportedStatusOf(history, BEING_FIXED, answer.errorNumber);
    case SettlementImportReportAnswerKind.NOT_DELIVERED: {
      const { number } = SettlementImportErrorNumber.SETTLEMENT_REPORT_NOT_DELIVERED;
      return notImportedStatusOf(history, IMPORT_AGAIN, number);
    }
  }
}

export function statusWithOrderedDatesLeft(
  status: SettlementImportStatus,
  orderedDatesLeftCount: number | undefined,
): SettlementImportStatus {
  return status.kind === SettlementImportStatusKind.IMPORTING && orderedDatesLeftCount !== undefined
    ? { ...status, orderedDatesLeftCount }
    : status;
}

export function isStatusAwaitingLogin(status: SettlementImportStatus | null): boolean {
  return (
    status?.kind === SettlementImportStatusKind.AWAITING_LOGIN_CHECK ||
    (status?.kind === SettlementImportStatusKind.NOT_IMPORTED &&
      status.guidance === SettlementImportGuidance.LOG_IN_AGAIN)
  );
}

function rowsRejectedStatusOf(history: LastCleanImport): NotImportedStatus {
  return notImportedStatusOf(
    history,
    SettlementImportGuidance.BEING_FIXED,
    SettlementImportErrorNumber.SETTLEMENT_ROWS_REJECTED.number,
  );
}
