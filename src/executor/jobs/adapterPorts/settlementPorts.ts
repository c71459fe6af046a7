import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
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
  readonly unreadableTriages: readonly PlatformTriage[];
};

export type SettlementOrderedDateReadingPort = {
  readonly readOrderedDates: (request: {
    readonly externalSettlementIds: readonly string[];
    readonly orderedDateReadingRound: number;
  }) => Promise<PlatformCallOutcome<OrderedDatesRead>>;
};
