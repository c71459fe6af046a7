import {
  type SettlementReadingRequest,
  type SettlementSourceRead,
  SettlementSourceReadFailureKind,
  type SettlementSourceReadingPort,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import type { Wait } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { SettlementImportErrorNumber } from './settlementImportErrorNumber.ts';
import type { SettlementImportHistory, SettlementImportRunPlan } from './settlementImportPlan.ts';
import {
  notImportedStatusOf,
  SETTLEMENT_AWAITING_LOGIN_CHECK,
  SettlementImportGuidance,
  type SettlementImportReportAnswer,
  SettlementImportReportAnswerKind,
  type SettlementImportStatus,
  SettlementImportStatusKind,
  statusOfFailedReading,
  statusOfReportAnswer,
} from './settlementImportStatus.ts';
import {
  reportSettlementReadingFailure,
  type SettlementOrderedDateReadingPorts,
} from './settlementOrderedDateReading.ts';
import {
  type SettlementSourceReading,
  settlementSourceReadingOf,
  TRANSIENT_FAILURE_REREAD_WAIT_MILLISECONDS,
} from './settlementSourceReading.ts';

export type SettlementSourceImportPorts = Pick<
  SettlementOrderedDateReadingPorts,
  'loginEvidence' | 'platformAdapters' | 'platformFailureTexts'
> & {
  readonly settlementImportServer: {
    readonly reportSettlementImport: (report: {
      readonly platformCode: string;
      readonly platformAccountId: string;
      readonly sourceRead: SettlementSourceRead;
    }) => Promise<SettlementImportReportAnswer>;
  };
  readonly settlementImportWait: Wait;
};

export type PlannedSettlementImport = Omit<SettlementImportRunPlan, 'kind'> & {
  readonly importHistory: SettlementImportHistory;
};

/**
 * Reads one source and gives it to the server. What was read while the seller changed the login may be
 * somebody else's, and is dropped.
 */
export async function importSettlementSource(
  ports: SettlementSourceImportPorts,
  planned: PlannedSettlementImport,
  isLoggedIn: () => boolean,
): Promise<{ readonly isAccepted: boolean; readonly status: SettlementImportStatus }> {
  const { importHistory, platformAccountId, readingRequest, unreachableBefore } = planned;
  const { platformCode } = importHistory;
  const port = ports.platformAdapters.get(platformCode)?.settlementSourceReading;
  if (!port) {
    const { number } = SettlementImportErrorNumber.SETTLEMENT_READING_ABSENT;
    const status = notImportedStatusOf(importHistory, SettlementImportGuidance.BEING_FIXED, number);
    return { isAccepted: false, status };
  }
  const reading = await readSource(port, readingRequest, ports.settlementImportWait, isLoggedIn);
  if (!reading) return { isAccepted: false, status: SETTLEMENT_AWAITING_LOGIN_CHECK };
  if (!reading.isRead) {
    reportSettlementReadingFailure(ports, platformCode, reading.triage);
    return { isAccepted: false, status: statusOfFailedReading(reading, importHistory) };
  }
  const { sourceRead } = reading;
  const report = { platformCode, platformAccountId, sourceRead };
  const answer = await ports.settlementImportServer.reportSettlementImport(report);
  const status = statusOfReportAnswer(answer, importHistory, unreachableBefore);
  const { period, shouldRestartSourcePreparation } = readingRequest;
  const lacksLastDays = sourceRead.readPeriod.periodTo < period.periodTo;
  if (
    lacksLastDays &&
    !shouldRestartSourcePreparation &&
    status.kind === SettlementImportStatusKind.IMPORTED
  ) {
    // A report that was ordered on an earlier day lacks the last days. Told as imported, the books
    // would only look whole.
    const newReport = { period, shouldRestartSourcePreparation: true } as const;
    const newImport = { ...planned, readingRequest: newReport };
    const later = await importSettlementSource(ports, newImport, isLoggedIn);
    if (later.isAccepted || later.status.kind !== SettlementImportStatusKind.NOT_IMPORTED) {
      return later;
    }
    return { isAccepted: true, status: { ...later.status, tally: status.tally } };
  }
  return { isAccepted: answer.kind === SettlementImportReportAnswerKind.ACCEPTED, status };
}

/** Once more after a failure that may pass. Null when the login didn't last. */
async function readSource(
  port: SettlementSourceReadingPort,
  readingRequest: SettlementReadingRequest,
  wait: Wait,
  isLoggedIn: () => boolean,
): Promise<SettlementSourceReading | null> {
  const read = async () => {
    if (!isLoggedIn()) return null;
    const outcome = await port.readSettlementSource(readingRequest);
    return isLoggedIn() ? settlementSourceReadingOf(outcome) : null;
  };
  const reading = await read();
  if (
    !reading ||
    reading.isRead ||
    reading.failureKind !== SettlementSourceReadFailureKind.TRANSIENT_FAILURE
  ) {
    return reading;
  }
  await wait.waitMilliseconds(TRANSIENT_FAILURE_REREAD_WAIT_MILLISECONDS);
  return read();
}
