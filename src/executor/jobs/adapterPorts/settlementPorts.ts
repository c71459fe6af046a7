import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { isPassingFailure } from '../shared/passingFailures.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

/** Japan dates, "YYYY-MM-DD". */
export type SettlementPeriod = { readonly periodFrom: string; readonly periodTo: string };

export type SettlementReadingRequest = {
  readonly period: SettlementPeriod;
  readonly shouldRestartSourcePreparation?: true;
};

type SourceRow = Readonly<Record<string, unknown>>;

export type SettlementSourceRead = {
  readonly sourceBodySha256: string;
  /** May begin earlier than asked. */
  readonly readPeriod: SettlementPeriod;
  readonly sourceSettlements: readonly SourceRow[];
  readonly sourcePayouts?: readonly SourceRow[];
};

export type SettlementSourceReadingPort = {
  readonly readSettlementSource: (request: SettlementReadingRequest) => Promise<
    | { readonly isSucceeded: true; readonly succeededValue: SettlementSourceRead }
    | {
        readonly isSucceeded: false;
        readonly triage: PlatformTriage;
        readonly isSourceBeingPrepared?: true;
        readonly sourcePreparationRequestedAtUnixSeconds?: number;
      }
  >;
};

export type OrderedDatesRead = {
  readonly orderedDates: readonly {
    readonly externalSettlementId: string;
    readonly orderedDateSourceValue: unknown;
  }[];
  readonly externalSettlementIdsSkipped: readonly string[];
  /** To be asked for once more: the search would have kept the account from its other jobs for too long. */
  readonly externalSettlementIdsStillSought?: readonly string[];
  readonly unreadableTriages: readonly PlatformTriage[];
};

export type SettlementOrderedDateReadingPort = {
  readonly readOrderedDates: (request: {
    readonly externalSettlementIds: readonly string[];
    readonly orderedDateReadingRound: number;
  }) => Promise<PlatformCallOutcome<OrderedDatesRead>>;
};

/** Between two sales whose pages are opened for their dates. */
export const ORDERED_DATE_READING_INTERVAL_MILLISECONDS = 1000;

export enum SettlementSourceReadFailureKind {
  LOGGED_OUT = 'LOGGED_OUT',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
  SETTLEMENT_SHAPE_CHANGED = 'SETTLEMENT_SHAPE_CHANGED',
  /** The marketplace is still making its report. */
  SOURCE_BEING_PREPARED = 'SOURCE_BEING_PREPARED',
}

export function settlementSourceReadFailureKindOf(
  triage: PlatformTriage,
): SettlementSourceReadFailureKind {
  if (triage.meaning === PlatformResponseMeaning.AUTHENTICATION) {
    return SettlementSourceReadFailureKind.LOGGED_OUT;
  }
  return isPassingFailure(triage)
    ? SettlementSourceReadFailureKind.TRANSIENT_FAILURE
    : SettlementSourceReadFailureKind.SETTLEMENT_SHAPE_CHANGED;
}

/** Further sales would fail in the same way. */
export function isOrderedDateReadingStoppedBy({
  meaning,
}: Pick<PlatformTriage, 'meaning'>): boolean {
  return (
    meaning === PlatformResponseMeaning.AUTHENTICATION ||
    meaning === PlatformResponseMeaning.RATE_LIMITED
  );
}
