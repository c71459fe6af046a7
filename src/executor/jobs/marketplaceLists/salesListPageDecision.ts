import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  isBreakdown,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { SoldListing } from './salesListRecords.ts';

export enum SalesListReadFailureKind {
  AUTHENTICATION = 'AUTHENTICATION',
  RATE_LIMITED = 'RATE_LIMITED',
  PLATFORM_ERROR = 'PLATFORM_ERROR',
  RESPONSE_CHANGED = 'RESPONSE_CHANGED',
  NETWORK = 'NETWORK',
  UNKNOWN = 'UNKNOWN',
}

export function salesListReadFailureKindOf(triage: PlatformTriage): SalesListReadFailureKind {
  // Few triage tables name a marketplace's maintenance, which answers every request.
  if (isBreakdown(triage)) return SalesListReadFailureKind.PLATFORM_ERROR;
  switch (triage.meaning) {
    case PlatformResponseMeaning.AUTHENTICATION:
      return SalesListReadFailureKind.AUTHENTICATION;
    case PlatformResponseMeaning.RATE_LIMITED:
      return SalesListReadFailureKind.RATE_LIMITED;
    case PlatformResponseMeaning.RESPONSE_CHANGED:
      return SalesListReadFailureKind.RESPONSE_CHANGED;
    case PlatformResponseMeaning.NETWORK:
      return SalesListReadFailureKind.NETWORK;
    default:
      return SalesListReadFailureKind.UNKNOWN;
  }
}

export enum StopReason {
  REACHED_BOUNDARY = 'REACHED_BOUNDARY',
  IRREGULAR_PAGE_LIMIT = 'IRREGULAR_PAGE_LIMIT',
  FIRST_PAGE_ONLY = 'FIRST_PAGE_ONLY',
}

export enum SalesListPageOutcomeKind {
  NOT_READ_FROM_PLATFORM = 'NOT_READ_FROM_PLATFORM',
  NOT_DELIVERED_TO_SERVER = 'NOT_DELIVERED_TO_SERVER',
  ACCEPTED_BY_SERVER = 'ACCEPTED_BY_SERVER',
  SKIPPED_BY_SERVER = 'SKIPPED_BY_SERVER',
}

export type SalesListPageAcceptance = {
  readonly shouldStopReading: boolean;
  readonly stopReason: StopReason | null;
  /** The server's own text, which names the reading. */
  readonly readStartedAt: string | null;
};

export type SalesListPageOutcome =
  | {
      readonly kind: SalesListPageOutcomeKind.NOT_READ_FROM_PLATFORM;
      readonly failureKind: SalesListReadFailureKind;
    }
  | {
      readonly kind:
        | SalesListPageOutcomeKind.NOT_DELIVERED_TO_SERVER
        | SalesListPageOutcomeKind.SKIPPED_BY_SERVER;
    }
  | (SalesListPageAcceptance & {
      readonly kind: SalesListPageOutcomeKind.ACCEPTED_BY_SERVER;
      readonly nextPagePosition: string | null;
    });

/** Null before the first page was accepted. */
export type SalesListReadPosition = {
  readonly readStartedAt: string;
  readonly nextPagePosition: string;
};

export enum SalesListPageActionKind {
  CONTINUE_READING = 'CONTINUE_READING',
  FINISH_READING = 'FINISH_READING',
  END_WITHOUT_FINISHING = 'END_WITHOUT_FINISHING',
  REPORT_FAILURE = 'REPORT_FAILURE',
}

export type SalesListPageAction =
  | {
      readonly kind: SalesListPageActionKind.CONTINUE_READING;
      readonly currentReadPosition: SalesListReadPosition;
    }
  | {
      readonly kind: SalesListPageActionKind.FINISH_READING;
      readonly readStartedAt: string;
      readonly stopReason: StopReason | null;
    }
  | { readonly kind: SalesListPageActionKind.END_WITHOUT_FINISHING }
  | {
      readonly kind: SalesListPageActionKind.REPORT_FAILURE;
      readonly failedRead: {
        readonly failureKind: SalesListReadFailureKind;
        readonly readStartedAt: string | null;
      };
    };

export function decideActionAfterSalesListPage(
  outcome: SalesListPageOutcome,
  position: SalesListReadPosition | null,
): SalesListPageAction {
  const startedAt = position?.readStartedAt ?? null;
  switch (outcome.kind) {
    case SalesListPageOutcomeKind.NOT_READ_FROM_PLATFORM:
      return reportFailure(outcome.failureKind, startedAt);
    case SalesListPageOutcomeKind.NOT_DELIVERED_TO_SERVER:
      return reportFailure(SalesListReadFailureKind.UNKNOWN, startedAt);
    case SalesListPageOutcomeKind.SKIPPED_BY_SERVER:
      return { kind: SalesListPageActionKind.END_WITHOUT_FINISHING };
    case SalesListPageOutcomeKind.ACCEPTED_BY_SERVER:
      return actionAfterAcceptance(outcome, startedAt ?? outcome.readStartedAt);
  }
}

function actionAfterAcceptance(
  {
    nextPagePosition,
    shouldStopReading,
    stopReason,
  }: Extract<SalesListPageOutcome, { readonly kind: SalesListPageOutcomeKind.ACCEPTED_BY_SERVER }>,
  readStartedAt: string | null,
): SalesListPageAction {
  if (readStartedAt === null) {
    if (shouldStopReading) return { kind: SalesListPageActionKind.END_WITHOUT_FINISHING };
    throw new CallerMistakeError(JobErrorNumber.UNSTOPPED_READ_WITHOUT_READ_STARTED_AT, {
      nextPagePosition,
    });
  }
  if (shouldStopReading || nextPagePosition === null) {
    return {
      kind: SalesListPageActionKind.FINISH_READING,
      readStartedAt,
      stopReason: shouldStopReading ? stopReason : null,
    };
  }
  return {
    kind: SalesListPageActionKind.CONTINUE_READING,
    currentReadPosition: { readStartedAt, nextPagePosition },
  };
}

const reportFailure = (
  failureKind: SalesListReadFailureKind,
  readStartedAt: string | null,
): SalesListPageAction => ({
  kind: SalesListPageActionKind.REPORT_FAILURE,
  failedRead: { failureKind, readStartedAt },
});

/** Tells the sales of one account apart. */
export function saleMarkOf({
  externalItemId,
  externalSaleIds,
  idInSalesList,
}: Pick<SoldListing, 'externalItemId' | 'externalSaleIds' | 'idInSalesList'>): string {
  return idInSalesList ?? [externalItemId, ...externalSaleIds].join(':');
}
