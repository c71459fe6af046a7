import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ListReadingForLookups } from '../ownListingSearch/pageLookupSelection.ts';
import {
  type ReconcileAssignment,
  type ReconcileListingSeen,
  ReconcileListKind,
} from '../shared/reconcileRecords.ts';
import type { DraftSearchOutcome, DraftSearchProgress } from './pageSearch/draftSearch.ts';

export enum ReconcileListReadingState {
  READING = 'READING',
  READ_TO_END = 'READ_TO_END',
  STOPPED = 'STOPPED',
}

/** Kept when a round ends early, for the next round of the account. */
export type RememberedListReading = {
  readonly assignment: ReconcileAssignment;
  /** Null for the first page, and after the last. */
  readonly nextPagePosition: string | null;
  /** The listings seen cover the list from its beginning. */
  readonly isReadFromFirstPage: boolean;
  readonly listingsSeen: readonly ReconcileListingSeen[];
};

export type ReconcileListReading = RememberedListReading & {
  readonly readingState: ReconcileListReadingState;
};

export type RoundDraftSearch = {
  readonly assignment: ReconcileAssignment;
  readonly progress: DraftSearchProgress | null;
  readonly outcome: DraftSearchOutcome | null;
};

export enum ClosedListCleanupState {
  CLEANING = 'CLEANING',
  CLEANED = 'CLEANED',
  STOPPED = 'STOPPED',
}

export type RoundClosedListCleanup = {
  readonly assignment: ReconcileAssignment;
  readonly cleanupState: ClosedListCleanupState;
  readonly nextPagePosition: string | null;
};

export enum ReconcileRoundStopReason {
  ACCOUNT_LOGGED_OUT = 'ACCOUNT_LOGGED_OUT',
  AUTHENTICATION_FAILED = 'AUTHENTICATION_FAILED',
  REFUSED_BY_SERVER = 'REFUSED_BY_SERVER',
  PAGES_NOT_READ = 'PAGES_NOT_READ',
}

/** One pass over an account's own lists and the pages that the server wants looked at. */
export type ReconcileRound = {
  readonly platformAccountId: string;
  readonly listReadings: readonly ReconcileListReading[];
  readonly draftSearch: RoundDraftSearch | null;
  readonly closedListCleanup: RoundClosedListCleanup | null;
  readonly isPagesToReconcileRead: boolean;
  readonly areWatchedTradesRead: boolean;
  readonly isPageLookupDone: boolean;
  readonly areReadsFinished: boolean;
  readonly stopReason: ReconcileRoundStopReason | null;
  readonly hasReportNotAccepted: boolean;
};

export enum ReconcileListPageOutcomeKind {
  ACCEPTED_BY_SERVER = 'ACCEPTED_BY_SERVER',
  NOT_READ_FROM_PLATFORM = 'NOT_READ_FROM_PLATFORM',
  AUTHENTICATION_FAILED = 'AUTHENTICATION_FAILED',
  NOT_DELIVERED_TO_SERVER = 'NOT_DELIVERED_TO_SERVER',
  SKIPPED_BY_SERVER = 'SKIPPED_BY_SERVER',
  REFUSED_BY_SERVER = 'REFUSED_BY_SERVER',
}

export enum ReconcileStepKind {
  READ_PAGES_TO_RECONCILE = 'READ_PAGES_TO_RECONCILE',
  READ_WATCHED_TRADES = 'READ_WATCHED_TRADES',
  READ_LIST_PAGE = 'READ_LIST_PAGE',
  SEARCH_DRAFTS = 'SEARCH_DRAFTS',
  LOOK_UP_PAGES = 'LOOK_UP_PAGES',
  READ_CLOSED_LIST_PAGE = 'READ_CLOSED_LIST_PAGE',
  FINISH_READS = 'FINISH_READS',
  END_ROUND = 'END_ROUND',
}

export type ReconcileStep =
  | { readonly kind: ReconcileStepKind.READ_WATCHED_TRADES }
  | { readonly kind: ReconcileStepKind.END_ROUND }
  | {
      readonly kind: ReconcileStepKind.READ_PAGES_TO_RECONCILE;
      readonly reconcileListKinds: readonly ReconcileListKind[];
    }
  | {
      readonly kind: ReconcileStepKind.READ_LIST_PAGE;
      readonly listReading: ReconcileListReading;
    }
  | {
      readonly kind: ReconcileStepKind.SEARCH_DRAFTS;
      readonly draftSearch: RoundDraftSearch;
      readonly externalItemIdsInSellingList: ReadonlySet<string>;
    }
  | {
      readonly kind: ReconcileStepKind.LOOK_UP_PAGES;
      readonly listReadingForLookups: ListReadingForLookups;
      readonly sellingListAssignment: ReconcileAssignment;
      readonly lookupsUsedByDraftSearch: number;
    }
  | {
      readonly kind: ReconcileStepKind.READ_CLOSED_LIST_PAGE;
      readonly closedListCleanup: RoundClosedListCleanup;
    }
  | {
      readonly kind: ReconcileStepKind.FINISH_READS;
      readonly assignmentsToFinish: readonly ReconcileAssignment[];
    };

export function startReconcileRound(
  platformAccountId: string,
  assignments: readonly ReconcileAssignment[],
  rememberedReadings: readonly RememberedListReading[],
): ReconcileRound {
  checkAssignments(platformAccountId, assignments);
  const assignmentOf = (listKind: ReconcileListKind) =>
    assignments.find(({ reconcileListKind }) => reconcileListKind === listKind);
  const selling = assignmentOf(ReconcileListKind.SELLING);
  const drafts = assignmentOf(ReconcileListKind.DRAFTS);
  const closedUnsold = assignmentOf(ReconcileListKind.CLOSED_UNSOLD);
  return {
    platformAccountId,
    listReadings: selling ? [listReadingAtStart(selling, rememberedReadings)] : [],
    draftSearch: drafts ? { assignment: drafts, progress: null, outcome: null } : null,
    closedListCleanup: closedUnsold
      ? {
          assignment: closedUnsold,
          cleanupState: ClosedListCleanupState.CLEANING,
          nextPagePosition: null,
        }
      : null,
    isPagesToReconcileRead: false,
    areWatchedTradesRead: false,
    isPageLookupDone: false,
    areReadsFinished: false,
    stopReason: null,
    hasReportNotAccepted: false,
  };
}

export function decideNextReconcileStep(round: ReconcileRound): ReconcileStep {
  const { closedListCleanup, draftSearch, listReadings } = round;
  if (round.stopReason || round.areReadsFinished) return { kind: ReconcileStepKind.END_ROUND };
  if (!round.isPagesToReconcileRead) {
    return {
      kind: ReconcileStepKind.READ_PAGES_TO_RECONCILE,
      reconcileListKinds: [
        ...listReadings.map(({ assignment }) => assignment.reconcileListKind),
        ...(draftSearch ? [ReconcileListKind.DRAFTS] : []),
        ...(closedListCleanup ? [ReconcileListKind.CLOSED_UNSOLD] : []),
      ],
    };
  }
  if (!round.areWatchedTradesRead) return { kind: ReconcileStepKind.READ_WATCHED_TRADES };
  const listReading = listReadings.find(
    ({ readingState }) => readingState === ReconcileListReadingState.READING,
  );
  if (listReading) return { kind: ReconcileStepKind.READ_LIST_PAGE, listReading };
  const sellingList = listReadings.find(
    ({ assignment }) => assignment.reconcileListKind === ReconcileListKind.SELLING,
  );
  if (sellingList && listReadings.every(isReadWhole)) {
    const stepInCompleteLists = stepInCompleteListsOf(round, sellingList);
    if (stepInCompleteLists) return stepInCompleteLists;
  }
  if (closedListCleanup?.cleanupState === ClosedListCleanupState.CLEANING) {
    return { kind: ReconcileStepKind.READ_CLOSED_LIST_PAGE, closedListCleanup };
  }
  return {
    kind: ReconcileStepKind.FINISH_READS,
    assignmentsToFinish: [
      ...listReadings
        .filter(({ readingState }) => readingState === ReconcileListReadingState.READ_TO_END)
        .map(({ assignment }) => assignment),
      ...(draftSearch?.outcome ? [draftSearch.assignment] : []),
      ...(closedListCleanup?.cleanupState === ClosedListCleanupState.CLEANED
        ? [closedListCleanup.assignment]
        : []),
    ],
  };
}

/** Only lists that were read whole tell that a page is missing. */
function stepInCompleteListsOf(
  { draftSearch, isPageLookupDone, listReadings }: ReconcileRound,
  sellingList: ReconcileListReading,
): ReconcileStep | null {
  if (draftSearch && !draftSearch.outcome) {
    return {
      kind: ReconcileStepKind.SEARCH_DRAFTS,
      draftSearch,
      externalItemIdsInSellingList: new Set(itemIdsOf(sellingList.listingsSeen)),
    };
  }
  if (isPageLookupDone) return null;
  return {
    kind: ReconcileStepKind.LOOK_UP_PAGES,
    listReadingForLookups: {
      isReadToEnd: true,
      externalItemIdsInList: new Set([
        ...listReadings.flatMap(({ listingsSeen }) => itemIdsOf(listingsSeen)),
        ...itemIdsOf(draftSearch?.outcome?.listingsInDrafts ?? []),
        // What couldn't be checked must not pass for missing.
        ...(draftSearch?.outcome?.externalItemIdsNotChecked ?? []),
      ]),
    },
    sellingListAssignment: sellingList.assignment,
    lookupsUsedByDraftSearch: draftSearch?.progress?.openedOrigins.size ?? 0,
  };
}

export function isReadWhole({ isReadFromFirstPage, readingState }: ReconcileListReading): boolean {
  return readingState === ReconcileListReadingState.READ_TO_END && isReadFromFirstPage;
}

/** A round that met a logged-out account counts as read: it goes on after the login. */
export function isReconcileRoundNotRead({
  hasReportNotAccepted,
  stopReason,
}: ReconcileRound): boolean {
  return (
    hasReportNotAccepted ||
    stopReason === ReconcileRoundStopReason.PAGES_NOT_READ ||
    stopReason === ReconcileRoundStopReason.REFUSED_BY_SERVER
  );
}

export function listReadingsToRemember({
  listReadings,
}: ReconcileRound): readonly RememberedListReading[] {
  return listReadings
    .filter(({ readingState }) => readingState !== ReconcileListReadingState.READ_TO_END)
    .map(({ readingState: _, ...remembered }) => remembered);
}

function checkAssignments(
  platformAccountId: string,
  assignments: readonly ReconcileAssignment[],
): void {
  const ofOtherAccount = assignments.find((one) => one.platformAccountId !== platformAccountId);
  if (ofOtherAccount) {
    throw new CallerMistakeError(ReconcileErrorNumber.RECONCILE_ASSIGNMENT_OF_OTHER_ACCOUNT, {
      platformAccountId,
      assignedAccountId: ofOtherAccount.platformAccountId,
      listKind: ofOtherAccount.reconcileListKind,
    });
  }
  for (const listKind of Object.values(ReconcileListKind)) {
    const assignmentCount = assignments.filter(
      ({ reconcileListKind }) => reconcileListKind === listKind,
    ).length;
    if (assignmentCount <= 1) continue;
    throw new CallerMistakeError(ReconcileErrorNumber.RECONCILE_LIST_ASSIGNED_TWICE, {
      platformAccountId,
      listKind,
      assignmentCount,
    });
  }
}

function listReadingAtStart(
  assignment: ReconcileAssignment,
  rememberedReadings: readonly RememberedListReading[],
): ReconcileListReading {
  const readingState = ReconcileListReadingState.READING;
  const { nextPagePosition, readStartedAt, reconcileListKind } = assignment;
  if (nextPagePosition === undefined) {
    return {
      assignment,
      readingState,
      nextPagePosition: null,
      isReadFromFirstPage: true,
      listingsSeen: [],
    };
  }
  const remembered = rememberedReadings.find(
    (reading) =>
      reading.assignment.reconcileListKind === reconcileListKind &&
      reading.assignment.readStartedAt === readStartedAt &&
      reading.nextPagePosition === nextPagePosition,
  );
  return remembered
    ? { ...remembered, assignment, readingState }
    : { assignment, readingState, nextPagePosition, isReadFromFirstPage: false, listingsSeen: [] };
}

function itemIdsOf(listings: readonly { readonly externalItemId: string }[]): readonly string[] {
  return listings.map(({ externalItemId }) => externalItemId);
}
