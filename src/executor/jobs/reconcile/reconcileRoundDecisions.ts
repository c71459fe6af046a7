import { LIST_LAG_MILLISECONDS } from '#executor/jobs/ownListingSearch/delayedListingSearchPolicy.ts';
import { titleWithNormalizedWhitespace } from '#executor/jobs/shared/uncertainListingSearch.ts';
import {
  type ListReadingForLookups,
  PageState,
  type PageToReconcile,
} from '../ownListingSearch/pageLookupSelection.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import {
  type ClosedListingSeen,
  type EndedListingCleanupCandidate,
  type PageLookupOutcome,
  PageLookupOutcomeKind,
  type ReconcileListingSeen,
  type UncertainListingSearchReport,
  type UncertainListingTask,
} from '../shared/reconcileRecords.ts';
import {
  CandidateCountKind,
  findCandidatesByTitle,
  isTitleSentForOtherTask,
  type ListReadForTitleSearch,
  type SentTitles,
  TitleSearchOutcomeKind,
} from '../shared/uncertainListingSearch.ts';
import {
  isLookupStoppedByAuthentication,
  observationKindAfterLookup,
} from './pageObservationDecision.ts';
import type { ReconcileRound } from './reconcileRound.ts';

export type PageObserved = {
  readonly externalItemId: string;
  readonly observationKind: PageObservationKind;
};

/** The marketplace's end times may lie a little before those that the server keeps. */
const CLEANUP_MARGIN_MILLISECONDS = 60 * 60 * 1000;

/** The list is ordered by end time, latest first. */
export function decideClosedListCleanup(
  closedListingsSeen: readonly ClosedListingSeen[],
  nextPagePosition: string | null,
  candidates: readonly EndedListingCleanupCandidate[],
): { readonly externalItemIdsToDelete: readonly string[]; readonly shouldReadNextPage: boolean } {
  const candidateItemIds = new Set(candidates.map(({ externalItemId }) => externalItemId));
  return {
    externalItemIdsToDelete: closedListingsSeen
      .map(({ externalItemId }) => externalItemId)
      .filter((itemId) => candidateItemIds.has(itemId)),
    shouldReadNextPage:
      nextPagePosition !== null &&
      closedListingsSeen.length > 0 &&
      candidates.length > 0 &&
      earliestEndOf(closedListingsSeen) >= earliestEndOf(candidates) - CLEANUP_MARGIN_MILLISECONDS,
  };
}

function earliestEndOf(listings: readonly { readonly endedAt: Date }[]): number {
  return Math.min(...listings.map(({ endedAt }) => endedAt.getTime()));
}

export function pagesWithKnownUrlIdOf(
  pages: readonly PageToReconcile[],
): readonly PageToReconcile[] {
  return pages.filter(({ urlId }) => urlId !== null);
}

export function decideObservationsOfPageLookups(
  pageLookups: readonly {
    readonly externalItemId: string;
    readonly lookupOutcome: PageLookupOutcome;
  }[],
  { externalItemIdsInList }: ListReadingForLookups,
): readonly PageObserved[] {
  if (pageLookups.some(({ lookupOutcome }) => isLookupStoppedByAuthentication(lookupOutcome))) {
    return [];
  }
  return pageLookups.flatMap(({ externalItemId, lookupOutcome }) => {
    const isKnownFromListOnly =
      externalItemIdsInList.has(externalItemId) &&
      lookupOutcome.kind === PageLookupOutcomeKind.STATE_NOT_READ;
    const observationKind = isKnownFromListOnly ? null : observationKindAfterLookup(lookupOutcome);
    return observationKind ? [{ externalItemId, observationKind }] : [];
  });
}

/** A page without a known address can't be opened: it is gone only when it is surely in no list. */
export function decideAbsenceOfUrlIdUnknownPages({
  areAllDraftsIdentified,
  externalItemIdsInList,
  listReadStartedAt,
  pagesToReconcile,
}: {
  /** A list that is read on after a break may have begun before a page was listed. */
  readonly listReadStartedAt: Date;
  readonly pagesToReconcile: readonly PageToReconcile[];
  readonly externalItemIdsInList: ReadonlySet<string>;
  readonly areAllDraftsIdentified: boolean;
}): readonly PageObserved[] {
  if (!areAllDraftsIdentified) return [];
  const lastListed = listReadStartedAt.getTime() - LIST_LAG_MILLISECONDS;
  return pagesToReconcile
    .filter(
      ({ externalItemId, lastObservedAt, state, urlId }) =>
        urlId === null &&
        state !== PageState.ENDED &&
        lastObservedAt.getTime() <= lastListed &&
        !externalItemIdsInList.has(externalItemId),
    )
    .map(({ externalItemId }) => ({ externalItemId, observationKind: PageObservationKind.ABSENT }));
}

type SearchedTask = Pick<
  UncertainListingSearchReport,
  'listingTaskId' | 'candidateExternalItemIds'
>;

/** What tasks without an answer may have listed. */
export function listingsUnderSentTitlesOf(
  { listReadings }: Pick<ReconcileRound, 'listReadings'>,
  uncertainListingTasks: readonly UncertainListingTask[],
  excludedItemIds: ReadonlySet<string>,
): readonly ReconcileListingSeen[] {
  const sentTitles = new Set(
    uncertainListingTasks.map(({ sentTitle }) => titleWithNormalizedWhitespace(sentTitle ?? '')),
  );
  return listReadings
    .flatMap(({ listingsSeen }) => listingsSeen)
    .filter(
      ({ externalItemId, title }) =>
        !excludedItemIds.has(externalItemId) &&
        sentTitles.has(titleWithNormalizedWhitespace(title)),
    );
}

/** Tells of each uncertain task which listings it may have made. */
export function decideUncertainListingSearchReports(
  listingsUnderSentTitles: readonly ReconcileListingSeen[],
  uncertainListingTasks: readonly UncertainListingTask[],
  sentTitles: readonly SentTitles[] | null,
  isSettledByResending: boolean,
): {
  readonly searchReports: readonly UncertainListingSearchReport[];
  readonly listingTaskIdsWithoutSentTitle: readonly string[];
} {
  const hasSentTitle = ({ sentTitle }: UncertainListingTask) =>
    titleWithNormalizedWhitespace(sentTitle ?? '') !== '';
  const listRead = listReadForTitleSearchOf(listingsUnderSentTitles);
  const searchReports = listRead
    ? uncertainListingTasks.filter(hasSentTitle).flatMap((task) => {
        const search = findCandidatesByTitle(task, [listRead], new Set());
        if (search.kind !== TitleSearchOutcomeKind.CANDIDATES_COUNTED) return [];
        const { candidateCount, candidateExternalItemIds } = search;
        if (candidateCount === CandidateCountKind.NONE) return [];
        const { listingTaskId } = task;
        const isSentForOtherTask = isTitleSentForOtherTask(
          { ...task, titles: [task.sentTitle ?? ''] },
          sentTitles,
        );
        return [{ listingTaskId, candidateCount, candidateExternalItemIds, isSentForOtherTask }];
      })
    : [];
  return {
    searchReports: searchReports.map(({ isSentForOtherTask, ...report }) => ({
      ...report,
      shouldLeaveCandidatesToSeller:
        isSettledByResending ||
        isSentForOtherTask ||
        hasCandidateOfOtherTask(report, searchReports),
    })),
    listingTaskIdsWithoutSentTitle: uncertainListingTasks
      .filter((task) => !hasSentTitle(task))
      .map(({ listingTaskId }) => listingTaskId),
  };
}

/** Products of the same title: only the seller can tell which of them was listed. */
function hasCandidateOfOtherTask(
  { candidateExternalItemIds, listingTaskId }: SearchedTask,
  searchReports: readonly SearchedTask[],
): boolean {
  return searchReports.some(
    (other) =>
      other.listingTaskId !== listingTaskId &&
      other.candidateExternalItemIds.some((itemId) => candidateExternalItemIds.includes(itemId)),
  );
}

/** Null when a listing doesn't tell when it was listed: it may be the sought one or not. */
function listReadForTitleSearchOf(
  listingsSeen: readonly ReconcileListingSeen[],
): ListReadForTitleSearch | null {
  const listings = listingsSeen.flatMap(({ externalItemId, listedTimeRange, title }) =>
    listedTimeRange ? [{ externalItemId, title, createdAt: listedTimeRange.latestListedAt }] : [],
  );
  return listings.length === listingsSeen.length
    ? { listingsSeen: listings, isReadToEnd: true, hasSortTime: false }
    : null;
}
