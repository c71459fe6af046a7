/** Both ends are equal where the marketplace tells the time itself. */
export type ListedTimeRange = {
  readonly earliestListedAt: Date;
  readonly latestListedAt: Date;
};

export type ListingSearchWindow = {
  readonly startsAt: Date;
  readonly endsAt: Date | null;
  /** Just before the start a listing is neither a candidate nor a proof of absence. */
  readonly unsettledSecondsBeforeStart: number;
};

/** An own listing in a list of the marketplace. Null is what was not read. */
export type ListingSeen = {
  readonly externalItemId: string;
  readonly urlId: string | null;
  readonly title: string;
  readonly listedTimeRange: ListedTimeRange | null;
  readonly imageReferencesOnPlatform: readonly string[] | null;
};

export type OwnListingsRead = {
  readonly listingsSeen: readonly ListingSeen[];
  /** Every listing since the boundary was seen. */
  readonly isReadPastBoundary: boolean;
};

export const SEARCH_WINDOW_MARGIN_SECONDS = 5;
export const UNSETTLED_SECONDS_BEFORE_SEARCH_WINDOW = 3600;

export function pointListedTimeOf(listedAt: Date): ListedTimeRange {
  return { earliestListedAt: listedAt, latestListedAt: listedAt };
}

export function pointListedTimeOrNullOf(listedAt: Date | null): ListedTimeRange | null {
  return listedAt && pointListedTimeOf(listedAt);
}

export function wholeSecondsOf(instant: Date): number {
  return Math.floor(instant.getTime() / 1000);
}
