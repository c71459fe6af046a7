import {
  declaredObservedReconcileListKindsOf,
  pageLookupOutcomeOf,
} from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { ListedTimeReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type PagesOfAccount,
  type PageToReconcile,
  selectPageLookups,
} from '../ownListingSearch/pageLookupSelection.ts';
import {
  type LookedUpPage,
  type PageLookupOutcome,
  type PageLookupTarget,
  type ReconcileListingSeen,
  ReconcileListKind,
  type ReconcilePageObservation,
} from '../shared/reconcileRecords.ts';
import type { SentTitles } from '../shared/uncertainListingSearch.ts';
import {
  awaitingLookupsReservedOf,
  decideAwaitingListingObservations,
  decideBundleCandidateReports,
  isAwaitingListingSearchFinished,
  selectAwaitingListingLookups,
  selectBundleCandidateLookups,
  selectBundleListingLookups,
  selectRecordableBundleListings,
} from './reconcileLookupSelection.ts';
import {
  type ObservationLists,
  observationOfNewListing,
  observationOfPage,
  onlyPriceOf,
  withObservedTradeStates,
} from './reconcileObservationReports.ts';
import {
  isReadWhole,
  type ReconcileRound,
  type ReconcileStep,
  type ReconcileStepKind,
} from './reconcileRound.ts';
import {
  decideAbsenceOfUrlIdUnknownPages,
  decideObservationsOfPageLookups,
  decideUncertainListingSearchReports,
  listingsUnderSentTitlesOf,
  pagesWithKnownUrlIdOf,
} from './reconcileRoundDecisions.ts';
import type { TradeStateByExternalSaleId } from './watchedTrades.ts';

export type PageLookupPorts = Pick<JobPorts, 'clock' | 'jobFailures'> & {
  readonly reconcileReading: ReconcileReadingPort;
  readonly isUrlNumberKeptApartFromItemId: boolean;
  /** Asked once for each failure, which it also counts as login evidence. */
  readonly isAuthenticationFailure: (triage: PlatformTriage) => boolean;
  readonly isSettledByResending: boolean;
  /** Null where the lists tell it themselves. */
  readonly listedTimeReading: ListedTimeReadingPort | null;
};

export type RoundToLookUp = {
  readonly round: ReconcileRound;
  readonly pagesOfAccount: PagesOfAccount;
  readonly sentTitles: readonly SentTitles[] | null;
  readonly tradeStateByExternalSaleId: TradeStateByExternalSaleId;
  readonly step: Extract<ReconcileStep, { readonly kind: ReconcileStepKind.LOOK_UP_PAGES }>;
};

type PageLookedUp = {
  readonly externalItemId: string;
  readonly lookupOutcome: PageLookupOutcome;
  readonly lookedUpPage: LookedUpPage | null;
};

/** Null when the marketplace asked for a login: then nothing seen is worth a report. */
export async function lookUpPagesOfRound(
  ports: PageLookupPorts,
  toLookUp: RoundToLookUp,
): Promise<ObservationLists | null> {
  const { pagesOfAccount, round, step, tradeStateByExternalSaleId } = toLookUp;
  const { pagesToReconcile } = pagesOfAccount;
  const plan = planPageLookups(ports, toLookUp);
  const { awaitingUrlIds, candidateItemIds, pages } = plan;
  const urlIdByItemId = new Map(pagesToReconcile.map((page) => [page.externalItemId, page.urlId]));

  const lookedUp = await lookUpInOrder(ports, [
    ...candidateItemIds.map((externalItemId) => ({
      externalItemId,
      urlId: urlIdByItemId.get(externalItemId) ?? null,
    })),
    ...pages.map(({ externalItemId, needsSentShippingLookup, urlId }) => ({
      externalItemId,
      urlId,
      needsSentShippingLookup,
    })),
    ...awaitingUrlIds.map((urlId) => ({ externalItemId: urlId, urlId })),
  ]);
  if (!lookedUp) return null;
  const bundleListings = await lookUpInOrder(
    ports,
    selectBundleListingLookups({
      bundleHoldsRead: lookedUp.flatMap(({ lookedUpPage }) =>
        lookedUpPage && 'bundleHold' in lookedUpPage.pageState
          ? [lookedUpPage.pageState.bundleHold]
          : [],
      ),
      itemIdsObservedOtherwise: new Set([
        ...urlIdByItemId.keys(),
        ...lookedUp.map(({ externalItemId }) => externalItemId),
      ]),
      bundleListingLookupLimit: plan.lookupBudget,
    }).map((externalItemId) => ({ externalItemId, urlId: null })),
  );
  if (!bundleListings) return null;
  const listingsUnderSentTitles = await readMissingListedTimes(
    ports,
    listingsUnderSentTitlesOf(
      toLookUp.round,
      pagesOfAccount.uncertainListingTasks,
      new Set(urlIdByItemId.keys()),
    ),
  );
  if (!listingsUnderSentTitles) return null;

  const firstAwaiting = candidateItemIds.length + pages.length;
  const candidates = decideBundleCandidateReports(
    lookedUp.slice(0, candidateItemIds.length).map(newListingOf),
  );
  const pageLookups = lookedUp.slice(candidateItemIds.length, firstAwaiting);
  const awaitingLookups = lookedUp.slice(firstAwaiting);
  const lookedUpPageOf = (lookups: readonly PageLookedUp[], itemId: string) =>
    lookups.find(({ externalItemId }) => externalItemId === itemId)?.lookedUpPage;
  return {
    pageObservations: [
      ...candidates.readCandidates.flatMap(observationsOfNewListing),
      ...selectRecordableBundleListings(bundleListings.map(newListingOf)).flatMap((listing) =>
        observationsOfNewListing(listing).map((observation) => ({
          ...observation,
          bundleSourceExternalItemIds: listing.bundleSourceExternalItemIds ?? [],
        })),
      ),
      ...withObservedTradeStates(
        decideObservationsOfPageLookups(pageLookups, step.listReadingForLookups).map((observed) =>
          observationOfPage(observed, lookedUpPageOf(pageLookups, observed.externalItemId)),
        ),
        pagesToReconcile,
        tradeStateByExternalSaleId,
      ),
      ...decideAwaitingListingObservations(
        awaitingLookups.map(({ externalItemId, lookupOutcome }) => ({
          urlId: externalItemId,
          lookupOutcome,
        })),
        plan.isAwaitingSearchFinished,
      ).map(({ observationKind, urlId }) => ({
        ...observationOfPage(
          { externalItemId: urlId, observationKind },
          lookedUpPageOf(awaitingLookups, urlId),
        ),
        urlId,
      })),
      ...decideAbsenceOfUrlIdUnknownPages({
        pagesToReconcile: ports.isUrlNumberKeptApartFromItemId ? pagesToReconcile : [],
        externalItemIdsInList: step.listReadingForLookups.externalItemIdsInList,
        areAllDraftsIdentified: areAllDraftsIdentified(round),
        listReadStartedAt: new Date(step.sellingListAssignment.readStartedAt),
      }).map((observed) => observationOfPage(observed)),
    ],
    uncertainListingSearchReports: searchUncertainListings(
      ports,
      toLookUp,
      listingsUnderSentTitles,
    ),
    bundleCandidateItemIdsWithUnreadableDetails: candidates.unreadableCandidateItemIds,
    awaitingUrlIdsLookedUp: awaitingUrlIds,
  };
}

type PageLookupPlan = {
  readonly lookupBudget: number;
  readonly candidateItemIds: readonly string[];
  readonly pages: readonly PageToReconcile[];
  readonly awaitingUrlIds: readonly string[];
  readonly isAwaitingSearchFinished: boolean;
};

/**
 * Shares out how many pages the round may open: bundle candidates come first, then known pages, while a few
 * look-ups are kept for awaiting listings.
 */
function planPageLookups(
  { clock, isUrlNumberKeptApartFromItemId, reconcileReading }: PageLookupPorts,
  { pagesOfAccount, round, step }: RoundToLookUp,
): PageLookupPlan {
  const { listReadingForLookups, lookupsUsedByDraftSearch } = step;
  const { pagesToReconcile } = pagesOfAccount;
  const itemIdsOfPages = new Set(pagesToReconcile.map(({ externalItemId }) => externalItemId));
  const lookupBudget = Math.max(
    0,
    pagesOfAccount.maxLookupsPerReconcile - lookupsUsedByDraftSearch,
  );
  const { candidateItemIdsToLookUp: candidateItemIds, lookupsLeftForPages: lookupsLeft } =
    selectBundleCandidateLookups(pagesOfAccount.bundleCandidateItemIdsToLookUp, lookupBudget);

  const isAwaitingSearchFinished = isAwaitingListingSearchFinished({
    declaredListKinds: declaredObservedReconcileListKindsOf(reconcileReading),
    listKindsReadWhole: [
      ...round.listReadings
        .filter(isReadWhole)
        .map(({ assignment }) => assignment.reconcileListKind),
      ...(areAllDraftsIdentified(round) ? [ReconcileListKind.DRAFTS] : []),
    ],
    isUrlNumberKeptApartFromItemId,
    itemIdsSeenInLists: listReadingForLookups.externalItemIdsInList,
    itemIdsOfPages,
  });
  const eligibleUrlIds = isAwaitingSearchFinished
    ? selectAwaitingListingLookups({
        awaitingUrlIds: pagesOfAccount.awaitingUrlIdsToLookUp,
        itemIdsObservedOtherwise: new Set([
          ...listReadingForLookups.externalItemIdsInList,
          ...candidateItemIds,
          ...itemIdsOfPages,
        ]),
        lookupsLeft,
      }).urlIdsToLookUp
    : [];
  const reserved = awaitingLookupsReservedOf({
    awaitingLookupCount: eligibleUrlIds.length,
    reservedPerReconcile: pagesOfAccount.awaitingListingLookupsReservedPerReconcile,
    lookupsLeft,
  });
  const pages = selectPageLookups(
    // Where no URL number is kept apart, the item id leads to the page.
    isUrlNumberKeptApartFromItemId ? pagesWithKnownUrlIdOf(pagesToReconcile) : pagesToReconcile,
    listReadingForLookups,
    {
      maxLookupsPerReconcile: lookupsLeft - reserved,
      // No limit of days: the server tells which sales may still be cancelled.
      cancellationWatchDays: Number.MAX_SAFE_INTEGER,
      isPlatformReopenable: true,
    },
    clock.now(),
  ).pageLookups.map(({ page }) => page);
  return {
    lookupBudget,
    candidateItemIds,
    pages,
    awaitingUrlIds: eligibleUrlIds.slice(0, lookupsLeft - pages.length),
    isAwaitingSearchFinished,
  };
}

function areAllDraftsIdentified({ draftSearch }: ReconcileRound): boolean {
  return draftSearch?.outcome?.areAllDraftsIdentified ?? false;
}

async function lookUpInOrder(
  { isAuthenticationFailure, reconcileReading }: PageLookupPorts,
  targets: readonly PageLookupTarget[],
): Promise<readonly PageLookedUp[] | null> {
  const lookedUp: PageLookedUp[] = [];
  for (const target of targets) {
    const outcome = await reconcileReading.lookUpPage(target);
    if (!outcome.isSucceeded && isAuthenticationFailure(outcome.triage)) return null;
    lookedUp.push({
      externalItemId: target.externalItemId,
      lookupOutcome: pageLookupOutcomeOf(outcome),
      lookedUpPage: outcome.isSucceeded ? outcome.succeededValue : null,
    });
  }
  return lookedUp;
}

/** A listing whose time could not be read stays without one. */
async function readMissingListedTimes(
  { isAuthenticationFailure, listedTimeReading }: PageLookupPorts,
  listings: readonly ReconcileListingSeen[],
): Promise<readonly ReconcileListingSeen[] | null> {
  if (!listedTimeReading) return listings;
  const withTimes: ReconcileListingSeen[] = [];
  for (const listing of listings) {
    const read = listing.listedTimeRange
      ? null
      : await listedTimeReading.readListedTime({ ...listing, urlId: listing.urlId ?? null });
    if (read && !read.isSucceeded && isAuthenticationFailure(read.triage)) return null;
    withTimes.push(
      read?.isSucceeded ? { ...listing, listedTimeRange: read.succeededValue } : listing,
    );
  }
  return withTimes;
}

function newListingOf({ externalItemId, lookedUpPage }: PageLookedUp) {
  return {
    externalItemId,
    lookedUpPage,
    isStateRead: lookedUpPage !== null,
    price: lookedUpPage && onlyPriceOf(lookedUpPage),
    listingDetails: lookedUpPage?.listingDetails ?? null,
    bundleSourceExternalItemIds: lookedUpPage?.bundleSourceExternalItemIds ?? null,
  };
}

function observationsOfNewListing({
  externalItemId,
  lookedUpPage,
}: Pick<PageLookedUp, 'externalItemId' | 'lookedUpPage'>): readonly ReconcilePageObservation[] {
  return lookedUpPage ? [observationOfNewListing(externalItemId, lookedUpPage)] : [];
}

function searchUncertainListings(
  { isSettledByResending, jobFailures }: PageLookupPorts,
  { pagesOfAccount, sentTitles }: RoundToLookUp,
  listingsUnderSentTitles: readonly ReconcileListingSeen[],
): ObservationLists['uncertainListingSearchReports'] {
  const { listingTaskIdsWithoutSentTitle, searchReports } = decideUncertainListingSearchReports(
    listingsUnderSentTitles,
    pagesOfAccount.uncertainListingTasks,
    sentTitles,
    isSettledByResending,
  );
  for (const listingTaskId of listingTaskIdsWithoutSentTitle) {
    jobFailures.reportUnexpectedJobFailure(
      new CallerMistakeError(ReconcileErrorNumber.UNCERTAIN_LISTING_TASK_WITHOUT_SENT_TITLE, {
        listingTaskId,
      }),
    );
  }
  return searchReports;
}
