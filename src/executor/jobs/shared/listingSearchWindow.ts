import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';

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
  /** Only where photos keep the image mark that Selvio puts into them. */
  readonly coverImageUrl?: string | null;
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

/** Times read back from a marketplace in whole seconds may lie a little before the boundary. */
export function widenedBoundarySecondOf(boundary: Date): number {
  return wholeSecondsOf(boundary) - SEARCH_WINDOW_MARGIN_SECONDS;
}

const SECONDS_AFTER_BECOMING_UNCERTAIN = 3600;

export function listingSearchWindowOf({
  becameUncertainAt,
  claimedAt,
  marginSeconds,
  unsettledSecondsBeforeStart,
}: {
  readonly claimedAt: Date;
  /** Null for a window without end. */
  readonly becameUncertainAt: Date | null;
  readonly marginSeconds: number;
  readonly unsettledSecondsBeforeStart: number;
}): ListingSearchWindow {
  checkTime('claimedAt', claimedAt);
  if (becameUncertainAt) checkTime('becameUncertainAt', becameUncertainAt);
  checkWidth('marginSeconds', marginSeconds);
  checkWidth('unsettledSecondsBeforeStart', unsettledSecondsBeforeStart);
  return {
    startsAt: secondsAfter(claimedAt, -marginSeconds),
    endsAt: becameUncertainAt && secondsAfter(becameUncertainAt, SECONDS_AFTER_BECOMING_UNCERTAIN),
    unsettledSecondsBeforeStart,
  };
}

function checkTime(fieldName: string, time: Date): void {
  if (Number.isNaN(time.getTime())) throw malformed(fieldName, time, '日時として読める時刻');
}

function checkWidth(fieldName: string, seconds: number): void {
  if (Number.isInteger(seconds) && seconds >= 0) return;
  throw malformed(fieldName, seconds, '0 以上の整数の秒');
}

const malformed = (fieldName: string, value: unknown, correctForm: string): CallerMistakeError =>
  new CallerMistakeError(JobErrorNumber.SENT_LISTING_SEARCH_MALFORMED, {
    functionName: 'listingSearchWindowOf',
    fieldName,
    fieldValue: String(value),
    correctForm,
  });

const secondsAfter = (time: Date, seconds: number): Date =>
  new Date(time.getTime() + seconds * 1000);
