import { PageState, type PageToReconcile } from '../ownListingSearch/pageLookupSelection.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import type {
  LookedUpPage,
  ReconcileAssignment,
  ReconcileListingSeen,
  ReconcileObservationReport,
  ReconcilePageObservation,
} from '../shared/reconcileRecords.ts';
import type { PageObserved } from './reconcileRoundDecisions.ts';
import { observedTradeStatesOf, type TradeStateByExternalSaleId } from './watchedTrades.ts';

export type ObservationLists = Pick<
  ReconcileObservationReport,
  | 'pageObservations'
  | 'uncertainListingSearchReports'
  | 'bundleCandidateItemIdsWithUnreadableDetails'
  | 'awaitingUrlIdsLookedUp'
>;

const NOTHING_OBSERVED: ObservationLists = {
  pageObservations: [],
  uncertainListingSearchReports: [],
  bundleCandidateItemIdsWithUnreadableDetails: [],
  awaitingUrlIdsLookedUp: [],
};

export function reconcileObservationReportOf(
  { platformAccountId, readStartedAt, reconcileListKind }: ReconcileAssignment,
  {
    canMarkPriceSetBySeller,
    nextPagePosition,
    sourceKind,
    ...observed
  }: Pick<ReconcileObservationReport, 'sourceKind'> &
    Partial<ObservationLists> & {
      readonly canMarkPriceSetBySeller: boolean;
      readonly nextPagePosition?: string | null;
    },
): ReconcileObservationReport {
  return {
    platformAccountId,
    reconcileListKind,
    readStartedAt,
    sourceKind,
    ...(canMarkPriceSetBySeller ? { canMarkPriceSetBySeller } : {}),
    ...(typeof nextPagePosition === 'string' ? { nextPagePosition } : {}),
    ...NOTHING_OBSERVED,
    ...observed,
  };
}

export function hasNothingToReport(observed: ObservationLists): boolean {
  return Object.values(observed).every((list) => list.length === 0);
}

/** A page was sold, or one that the server took for ended is on sale again. */
export function isSomethingToWithdraw(
  { pageObservations }: Pick<ReconcileObservationReport, 'pageObservations'>,
  pagesToReconcile: readonly PageToReconcile[],
): boolean {
  const stateByItemId = new Map(
    pagesToReconcile.map(({ externalItemId, state }) => [externalItemId, state]),
  );
  return pageObservations.some((observation) => {
    const state = stateByItemId.get(observation.externalItemId);
    if (state === undefined) return false;
    return state === PageState.ENDED
      ? observation.observationKind === PageObservationKind.OPEN
      : hasBuyer(observation);
  });
}

/** An auction with bids is sold when it ends. */
function hasBuyer({ endedPublicPage, observationKind }: ReconcilePageObservation): boolean {
  return (
    observationKind === PageObservationKind.SOLD ||
    (observationKind === PageObservationKind.ENDED_PUBLIC_PAGE &&
      endedPublicPage !== null &&
      endedPublicPage.hasBids &&
      !endedPublicPage.isCancelled)
  );
}

const NOTHING_KNOWN: Omit<ReconcilePageObservation, keyof PageObserved> = {
  observedPrices: [],
  reactionIndicators: null,
  expiryTimeClue: null,
  crossListingMark: null,
  observedListingFields: null,
  endedPublicPage: null,
  observedShipping: null,
  listedAt: null,
  urlId: null,
  listingDetails: null,
  observedTradeStates: [],
};

export function observationOfListingSeen({
  expiryTimeClue,
  externalItemId,
  listedTimeRange,
  observationKind,
  observedPrices,
  reactionIndicators,
  urlId,
}: ReconcileListingSeen): ReconcilePageObservation {
  return {
    ...NOTHING_KNOWN,
    externalItemId,
    observationKind,
    observedPrices,
    reactionIndicators,
    expiryTimeClue,
    listedAt: listedTimeRange?.earliestListedAt ?? null,
    urlId: urlId ?? null,
  };
}

export function observationOfListingInDrafts(externalItemId: string): ReconcilePageObservation {
  return { ...NOTHING_KNOWN, externalItemId, observationKind: PageObservationKind.IN_DRAFTS };
}

/** Without a looked-up page nothing but its state is known. */
export function observationOfPage(
  { externalItemId, observationKind }: PageObserved,
  lookedUpPage?: LookedUpPage | null,
): ReconcilePageObservation {
  if (!lookedUpPage) return { ...NOTHING_KNOWN, externalItemId, observationKind };
  const { pageState } = lookedUpPage;
  return {
    ...NOTHING_KNOWN,
    externalItemId,
    observationKind,
    observedPrices: lookedUpPage.observedPrices,
    expiryTimeClue: lookedUpPage.expiryTimeClue,
    crossListingMark: lookedUpPage.crossListingMark,
    observedListingFields: lookedUpPage.observedListingFields,
    observedShipping: lookedUpPage.observedShipping,
    ...('endedPublicPage' in pageState ? { endedPublicPage: pageState.endedPublicPage } : {}),
    ...('bundleHold' in pageState ? { bundleHold: pageState.bundleHold } : {}),
  };
}

/** A listing that the server will record from this observation. */
export function observationOfNewListing(
  externalItemId: string,
  lookedUpPage: LookedUpPage,
): ReconcilePageObservation {
  const { listingDetails, pageState } = lookedUpPage;
  return {
    ...observationOfPage(
      { externalItemId, observationKind: pageState.observationKind },
      lookedUpPage,
    ),
    listedAt: listingDetails?.listedAt ?? null,
    listingDetails: listingDetails
      ? {
          title: listingDetails.title,
          description: listingDetails.description,
          price: onlyPriceOf(lookedUpPage),
          condition: listingDetails.condition,
          shipping: listingDetails.shipping,
        }
      : null,
  };
}

export function onlyPriceOf({ observedPrices }: Pick<LookedUpPage, 'observedPrices'>) {
  const [observedPrice, ...others] = observedPrices;
  return observedPrice && others.length === 0 ? observedPrice.price : null;
}

/** Adds the states of the trades for which the server watches a page. */
export function withObservedTradeStates(
  observations: readonly ReconcilePageObservation[],
  pagesToReconcile: readonly PageToReconcile[],
  tradeStateByExternalSaleId: TradeStateByExternalSaleId,
): readonly ReconcilePageObservation[] {
  const pageByItemId = new Map(pagesToReconcile.map((page) => [page.externalItemId, page]));
  return observations.map((observation) => ({
    ...observation,
    observedTradeStates: observedTradeStatesOf(
      pageByItemId.get(observation.externalItemId)?.tradesToWatch ?? [],
      tradeStateByExternalSaleId,
    ),
  }));
}
