import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';

export enum ListingStateInSellingList {
  OPEN = 'OPEN',
  PAUSED = 'PAUSED',
}

/** Why a reading says nothing about the listings that it didn't see. */
export enum SellingListIncompleteReason {
  PAGE_NOT_READ = 'PAGE_NOT_READ',
  PAGE_LIMIT_REACHED = 'PAGE_LIMIT_REACHED',
  NO_NEW_LISTINGS = 'NO_NEW_LISTINGS',
  TOTAL_NOT_REACHED = 'TOTAL_NOT_REACHED',
}

type SeenListing = { readonly externalItemId: string };

export type SellingListReading<Listing extends SeenListing = SeenListing> =
  | { readonly isReadToEnd: true; readonly listingsSeen: readonly Listing[] }
  | {
      readonly isReadToEnd: false;
      readonly incompleteReason: SellingListIncompleteReason.PAGE_NOT_READ;
      readonly triage: PlatformTriage;
    }
  | {
      readonly isReadToEnd: false;
      readonly incompleteReason: Exclude<
        SellingListIncompleteReason,
        SellingListIncompleteReason.PAGE_NOT_READ
      >;
      readonly listingsSeen: readonly Listing[];
    };

export type SellingListProgress<Listing extends SeenListing = SeenListing> = {
  /** Each item once. */
  readonly listingsSeen: readonly Listing[];
  readonly pagesRead: number;
};

export const SELLING_LIST_NOT_STARTED: SellingListProgress<never> = {
  listingsSeen: [],
  pagesRead: 0,
};

type SellingListStep<Listing extends SeenListing> =
  | { readonly isFinished: true; readonly reading: SellingListReading<Listing> }
  | {
      readonly isFinished: false;
      readonly progress: SellingListProgress<Listing>;
      readonly nextPagePosition: string;
    };

export function nextSellingListPageStep<Listing extends SeenListing>(
  progress: SellingListProgress<Listing>,
  page: {
    readonly listingsSeen: readonly Listing[];
    readonly nextPagePosition: string | null;
    readonly totalListingCount: number | null;
  },
  pageLimit: number,
): SellingListStep<Listing> {
  const byItemId = new Map(progress.listingsSeen.map((one) => [one.externalItemId, one]));
  for (const listing of page.listingsSeen) {
    if (!byItemId.has(listing.externalItemId)) byItemId.set(listing.externalItemId, listing);
  }
  const listingsSeen = [...byItemId.values()];
  const pagesRead = progress.pagesRead + 1;
  if (page.listingsSeen.length === 0 || page.nextPagePosition === null) {
    return listingsSeen.length < (page.totalListingCount ?? 0)
      ? incomplete(SellingListIncompleteReason.TOTAL_NOT_REACHED, listingsSeen)
      : { isFinished: true, reading: { isReadToEnd: true, listingsSeen } };
  }
  if (pagesRead >= pageLimit) {
    return incomplete(SellingListIncompleteReason.PAGE_LIMIT_REACHED, listingsSeen);
  }
  // The same page may have come again.
  if (listingsSeen.length === progress.listingsSeen.length) {
    return incomplete(SellingListIncompleteReason.NO_NEW_LISTINGS, listingsSeen);
  }
  return {
    isFinished: false,
    progress: { listingsSeen, pagesRead },
    nextPagePosition: page.nextPagePosition,
  };
}

function incomplete<Listing extends SeenListing>(
  incompleteReason: Exclude<SellingListIncompleteReason, SellingListIncompleteReason.PAGE_NOT_READ>,
  listingsSeen: readonly Listing[],
): SellingListStep<Listing> {
  return { isFinished: true, reading: { isReadToEnd: false, incompleteReason, listingsSeen } };
}
