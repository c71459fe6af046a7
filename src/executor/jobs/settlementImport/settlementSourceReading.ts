import {
  type OrderedDatesRead,
  type SettlementPeriod,
  type SettlementSourceRead,
  SettlementSourceReadFailureKind,
  type SettlementSourceReadingPort,
  settlementSourceReadFailureKindOf,
} from '#executor/jobs/adapterPorts/settlementPorts.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { isCalendarDay } from '#shared/japanDay.ts';
import { SettlementImportErrorNumber } from './settlementImportErrorNumber.ts';

/** Before the one new attempt. */
export const TRANSIENT_FAILURE_REREAD_WAIT_MILLISECONDS = 3000;
export const ORDERED_DATE_READING_SLICE_SIZE = 5;

export type FailedSettlementSourceReading = {
  readonly isRead: false;
  readonly failureKind: SettlementSourceReadFailureKind;
  readonly triage: PlatformTriage;
  readonly sourcePreparationRequestedAtUnixSeconds?: number;
};

export type SettlementSourceReading =
  | { readonly isRead: true; readonly sourceRead: SettlementSourceRead }
  | FailedSettlementSourceReading;

type SourceReadingOutcome = Awaited<
  ReturnType<SettlementSourceReadingPort['readSettlementSource']>
>;

export function settlementSourceReadingOf(outcome: SourceReadingOutcome): SettlementSourceReading {
  if (outcome.isSucceeded) {
    checkSourceRead(outcome.succeededValue);
    return { isRead: true, sourceRead: outcome.succeededValue };
  }
  const { sourcePreparationRequestedAtUnixSeconds, triage } = outcome;
  if (!outcome.isSourceBeingPrepared) {
    return { isRead: false, failureKind: settlementSourceReadFailureKindOf(triage), triage };
  }
  return {
    isRead: false,
    failureKind: SettlementSourceReadFailureKind.SOURCE_BEING_PREPARED,
    triage,
    ...(sourcePreparationRequestedAtUnixSeconds !== undefined && {
      sourcePreparationRequestedAtUnixSeconds,
    }),
  };
}

export function orderedDateReadingSliceOf(externalSettlementIds: readonly string[]): {
  readonly externalSettlementIdsToRead: readonly string[];
  readonly externalSettlementIdsLeftAfterSlice: readonly string[];
} {
  return {
    externalSettlementIdsToRead: externalSettlementIds.slice(0, ORDERED_DATE_READING_SLICE_SIZE),
    externalSettlementIdsLeftAfterSlice: externalSettlementIds.slice(
      ORDERED_DATE_READING_SLICE_SIZE,
    ),
  };
}

/** Nothing was learnt, not even that a date can't be read. */
export function isOrderedDateSliceUnreachable({
  externalSettlementIdsStillSought = [],
  orderedDates,
  unreadableTriages,
}: OrderedDatesRead): boolean {
  return (
    externalSettlementIdsStillSought.length === 0 &&
    orderedDates.length === 0 &&
    unreadableTriages.length > 0 &&
    unreadableTriages.every(isTransient)
  );
}

/** None while some of them may still be read later. */
export function unreadExternalSettlementIdsToReportOf({
  externalSettlementIdsSkipped,
  unreadableTriages,
}: OrderedDatesRead): readonly string[] {
  return unreadableTriages.some(isTransient) ? [] : externalSettlementIdsSkipped;
}

const isTransient = (triage: PlatformTriage): boolean =>
  settlementSourceReadFailureKindOf(triage) === SettlementSourceReadFailureKind.TRANSIENT_FAILURE;

function checkSourceRead({
  readPeriod,
  sourceBodySha256,
  sourceSettlements,
}: SettlementSourceRead): void {
  if (!/^[0-9a-f]{64}$/.test(sourceBodySha256)) {
    throw new CallerMistakeError(SettlementImportErrorNumber.SOURCE_BODY_SHA256_MALFORMED, {
      sourceBodySha256,
    });
  }
  if (!isPeriod(readPeriod)) {
    throw new CallerMistakeError(SettlementImportErrorNumber.READ_PERIOD_MALFORMED, readPeriod);
  }
  for (const [settlementPosition, settlement] of sourceSettlements.entries()) {
    const settlementShape = shapeOf(settlement);
    if (settlementShape === 'object') continue;
    throw new CallerMistakeError(SettlementImportErrorNumber.SOURCE_SETTLEMENT_NOT_COLUMNS, {
      settlementPosition,
      settlementShape,
    });
  }
}

const isPeriod = ({ periodFrom, periodTo }: SettlementPeriod): boolean =>
  isCalendarDay(periodFrom) && isCalendarDay(periodTo) && periodFrom <= periodTo;

function shapeOf(value: unknown): string {
  if (Array.isArray(value)) return '配列';
  return value === null ? 'null' : typeof value;
}
