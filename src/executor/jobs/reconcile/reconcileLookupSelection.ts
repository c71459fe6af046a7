import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import type { BundleHold } from '../shared/pageSyncReport.ts';
import type {
  LookedUpPage,
  PageLookupOutcome,
  ReconcileListKind,
} from '../shared/reconcileRecords.ts';
import {
  isLookupStoppedByAuthentication,
  observationKindAfterLookup,
} from './pageObservationDecision.ts';

/** A listing that the server doesn't know yet, after its page was looked up. */
export type LookedUpNewListing = {
  readonly externalItemId: string;
  readonly isStateRead: boolean;
  /** Null unless the page shows exactly one. */
  readonly price: number | null;
  readonly listingDetails: LookedUpPage['listingDetails'] | null;
};

export function selectBundleCandidateLookups(
  candidateItemIds: readonly string[],
  maxLookupsPerReconcile: number,
): { readonly candidateItemIdsToLookUp: readonly string[]; readonly lookupsLeftForPages: number } {
  checkBudget('selectBundleCandidateLookups', { maxLookupsPerReconcile });
  const candidateItemIdsToLookUp = [...new Set(candidateItemIds)].slice(0, maxLookupsPerReconcile);
  return {
    candidateItemIdsToLookUp,
    lookupsLeftForPages: maxLookupsPerReconcile - candidateItemIdsToLookUp.length,
  };
}

export function decideBundleCandidateReports<Candidate extends LookedUpNewListing>(
  lookedUpCandidates: readonly Candidate[],
): {
  readonly readCandidates: readonly Candidate[];
  readonly unreadableCandidateItemIds: readonly string[];
} {
  const isRead = (candidate: Candidate) =>
    isDescribed(candidate) && Boolean(candidate.listingDetails?.listedAt);
  return {
    readCandidates: lookedUpCandidates.filter(isRead),
    unreadableCandidateItemIds: lookedUpCandidates
      .filter((candidate) => !isRead(candidate))
      .map(({ externalItemId }) => externalItemId),
  };
}

export function selectAwaitingListingLookups({
  awaitingUrlIds,
  itemIdsObservedOtherwise,
  lookupsLeft,
}: {
  readonly awaitingUrlIds: readonly string[];
  readonly itemIdsObservedOtherwise: ReadonlySet<string>;
  readonly lookupsLeft: number;
}): { readonly urlIdsToLookUp: readonly string[]; readonly leftoverCount: number } {
  checkBudget('selectAwaitingListingLookups', { lookupsLeft });
  const urlIds = distinctWithout(awaitingUrlIds, itemIdsObservedOtherwise);
  const urlIdsToLookUp = urlIds.slice(0, lookupsLeft);
  return { urlIdsToLookUp, leftoverCount: urlIds.length - urlIdsToLookUp.length };
}

export function awaitingLookupsReservedOf({
  awaitingLookupCount,
  lookupsLeft,
  reservedPerReconcile,
}: {
  readonly awaitingLookupCount: number;
  readonly reservedPerReconcile: number;
  readonly lookupsLeft: number;
}): number {
  checkBudget('awaitingLookupsReservedOf', { reservedPerReconcile });
  return Math.min(awaitingLookupCount, reservedPerReconcile, lookupsLeft);
}

/** Whether an awaiting listing that was not found is in none of the lists: all of them were read whole. */
export function isAwaitingListingSearchFinished({
  declaredListKinds,
  isUrlNumberKeptApartFromItemId,
  itemIdsOfPages,
  itemIdsSeenInLists,
  listKindsReadWhole,
}: {
  readonly declaredListKinds: readonly ReconcileListKind[];
  readonly listKindsReadWhole: readonly ReconcileListKind[];
  readonly isUrlNumberKeptApartFromItemId: boolean;
  readonly itemIdsSeenInLists: ReadonlySet<string>;
  readonly itemIdsOfPages: ReadonlySet<string>;
}): boolean {
  return (
    declaredListKinds.every((listKind) => listKindsReadWhole.includes(listKind)) &&
    // A listing that belongs to no page may be the awaiting one under its item id.
    (!isUrlNumberKeptApartFromItemId ||
      [...itemIdsSeenInLists].every((itemId) => itemIdsOfPages.has(itemId)))
  );
}

export function decideAwaitingListingObservations(
  lookedUpListings: readonly {
    readonly urlId: string;
    readonly lookupOutcome: PageLookupOutcome;
  }[],
  isAwaitingSearchFinished: boolean,
): readonly { readonly urlId: string; readonly observationKind: PageObservationKind }[] {
  if (lookedUpListings.some(({ lookupOutcome }) => isLookupStoppedByAuthentication(lookupOutcome)))
    return [];
  return lookedUpListings.flatMap(({ lookupOutcome, urlId }) => {
    const observationKind = observationKindAfterLookup(lookupOutcome);
    const isReported =
      observationKind !== null &&
      (isAwaitingSearchFinished || observationKind !== PageObservationKind.ABSENT);
    return isReported ? [{ urlId, observationKind }] : [];
  });
}

export function selectBundleListingLookups({
  bundleHoldsRead,
  bundleListingLookupLimit,
  itemIdsObservedOtherwise,
}: {
  readonly bundleHoldsRead: readonly BundleHold[];
  readonly itemIdsObservedOtherwise: ReadonlySet<string>;
  readonly bundleListingLookupLimit: number;
}): readonly string[] {
  checkBudget('selectBundleListingLookups', { bundleListingLookupLimit });
  return distinctWithout(
    bundleHoldsRead.map(({ bundleListingExternalItemId }) => bundleListingExternalItemId),
    itemIdsObservedOtherwise,
  ).slice(0, bundleListingLookupLimit);
}

/** A bundle listing may lack its listed time, which a bundle candidate has to have. */
export function selectRecordableBundleListings<
  Listing extends LookedUpNewListing & {
    readonly bundleSourceExternalItemIds: readonly string[] | null;
  },
>(lookedUpListings: readonly Listing[]): readonly Listing[] {
  return lookedUpListings.filter(
    (listing) => isDescribed(listing) && listing.bundleSourceExternalItemIds !== null,
  );
}

/** The description may be empty, as long as it was read. */
function isDescribed({ isStateRead, listingDetails, price }: LookedUpNewListing): boolean {
  return isStateRead && price !== null && typeof listingDetails?.description === 'string';
}

function distinctWithout(ids: readonly string[], excluded: ReadonlySet<string>): string[] {
  return [...new Set(ids)].filter((id) => !excluded.has(id));
}

function checkBudget(functionName: string, budget: Readonly<Record<string, number>>): void {
  for (const [fieldName, fieldValue] of Object.entries(budget)) {
    if (Number.isInteger(fieldValue) && fieldValue >= 0) continue;
    throw new CallerMistakeError(JobErrorNumber.RECONCILE_DECLARATION_OUT_OF_RANGE, {
      functionName,
      fieldName,
      fieldValue,
      allowedRange: '0 以上の整数',
    });
  }
}
