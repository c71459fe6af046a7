import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ReconcileListingSeen } from '../shared/reconcileRecords.ts';
import type { DraftSearchOutcome, DraftSearchProgress } from './pageSearch/draftSearch.ts';
import {
  ClosedListCleanupState,
  ReconcileListPageOutcomeKind,
  type ReconcileListReading,
  ReconcileListReadingState,
  type ReconcileRound,
  ReconcileRoundStopReason,
  type RoundDraftSearch,
} from './reconcileRound.ts';

export type ReconcileListPageOutcome =
  | {
      readonly kind: ReconcileListPageOutcomeKind.ACCEPTED_BY_SERVER;
      readonly listingsSeen: readonly ReconcileListingSeen[];
      readonly nextPagePosition: string | null;
    }
  | {
      readonly kind: Exclude<
        ReconcileListPageOutcomeKind,
        ReconcileListPageOutcomeKind.ACCEPTED_BY_SERVER
      >;
    };

export function stopReconcileRound(
  round: ReconcileRound,
  stopReason: ReconcileRoundStopReason,
): ReconcileRound {
  return { ...round, stopReason };
}

export function roundAfterPagesToReconcileRead(
  round: ReconcileRound,
  {
    hasCleanupCandidates,
    hasTradesToWatch,
  }: { readonly hasCleanupCandidates: boolean; readonly hasTradesToWatch: boolean },
): ReconcileRound {
  const { closedListCleanup } = round;
  return {
    ...round,
    isPagesToReconcileRead: true,
    areWatchedTradesRead: !hasTradesToWatch,
    closedListCleanup:
      closedListCleanup && !hasCleanupCandidates
        ? { ...closedListCleanup, cleanupState: ClosedListCleanupState.CLEANED }
        : closedListCleanup,
  };
}

export function roundAfterWatchedTradesRead(round: ReconcileRound): ReconcileRound {
  return { ...round, areWatchedTradesRead: true };
}

export function roundAfterListPage(
  round: ReconcileRound,
  listReading: ReconcileListReading,
  outcome: ReconcileListPageOutcome,
): ReconcileRound {
  const stopped: ReconcileListReading = {
    ...listReading,
    readingState: ReconcileListReadingState.STOPPED,
  };
  switch (outcome.kind) {
    case ReconcileListPageOutcomeKind.ACCEPTED_BY_SERVER:
      return withListReading(round, {
        ...listReading,
        listingsSeen: [...listReading.listingsSeen, ...outcome.listingsSeen],
        nextPagePosition: outcome.nextPagePosition,
        readingState:
          outcome.nextPagePosition === null
            ? ReconcileListReadingState.READ_TO_END
            : ReconcileListReadingState.READING,
      });
    case ReconcileListPageOutcomeKind.AUTHENTICATION_FAILED:
      return stopReconcileRound(round, ReconcileRoundStopReason.AUTHENTICATION_FAILED);
    case ReconcileListPageOutcomeKind.REFUSED_BY_SERVER:
      return stopReconcileRound(round, ReconcileRoundStopReason.REFUSED_BY_SERVER);
    case ReconcileListPageOutcomeKind.NOT_DELIVERED_TO_SERVER:
      return { ...withListReading(round, stopped), hasReportNotAccepted: true };
    case ReconcileListPageOutcomeKind.NOT_READ_FROM_PLATFORM:
    case ReconcileListPageOutcomeKind.SKIPPED_BY_SERVER:
      return withListReading(round, stopped);
  }
}

export function roundAfterDraftSearchStep(
  round: ReconcileRound,
  progress: DraftSearchProgress,
): ReconcileRound {
  return { ...round, draftSearch: { ...draftSearchOf(round), progress } };
}

export function roundAfterDraftSearchFinished(
  round: ReconcileRound,
  outcome: DraftSearchOutcome,
): ReconcileRound {
  return { ...round, draftSearch: { ...draftSearchOf(round), outcome } };
}

/** After a report of drafts or of looked-up pages. */
export function roundAfterLookupReport(
  round: ReconcileRound,
  outcomeKind: ReconcileListPageOutcomeKind,
): ReconcileRound {
  const isNotAccepted =
    outcomeKind === ReconcileListPageOutcomeKind.NOT_DELIVERED_TO_SERVER ||
    outcomeKind === ReconcileListPageOutcomeKind.REFUSED_BY_SERVER;
  return isNotAccepted ? { ...round, hasReportNotAccepted: true } : round;
}

export function roundAfterPageLookups(round: ReconcileRound): ReconcileRound {
  return { ...round, isPageLookupDone: true };
}

/** `decision` is null when the page was not read. */
export function roundAfterClosedListPage(
  round: ReconcileRound,
  decision: { readonly shouldReadNextPage: boolean } | null,
  nextPagePosition: string | null,
): ReconcileRound {
  const { closedListCleanup } = round;
  if (!closedListCleanup) return round;
  if (!decision) {
    const cleanupState = ClosedListCleanupState.STOPPED;
    return { ...round, closedListCleanup: { ...closedListCleanup, cleanupState } };
  }
  const cleanupState = decision.shouldReadNextPage
    ? ClosedListCleanupState.CLEANING
    : ClosedListCleanupState.CLEANED;
  return { ...round, closedListCleanup: { ...closedListCleanup, cleanupState, nextPagePosition } };
}

export function roundAfterReadsFinished(round: ReconcileRound): ReconcileRound {
  return { ...round, areReadsFinished: true };
}

function withListReading(round: ReconcileRound, listReading: ReconcileListReading): ReconcileRound {
  const { reconcileListKind } = listReading.assignment;
  return {
    ...round,
    listReadings: round.listReadings.map((reading) =>
      reading.assignment.reconcileListKind === reconcileListKind ? listReading : reading,
    ),
  };
}

function draftSearchOf({ draftSearch, platformAccountId }: ReconcileRound): RoundDraftSearch {
  if (draftSearch) return draftSearch;
  throw new CallerMistakeError(ReconcileErrorNumber.DRAFT_SEARCH_WITHOUT_DRAFTS_ASSIGNMENT, {
    platformAccountId,
  });
}
