import { LONGEST_OUTAGE_MILLISECONDS } from '../shared/breakdownsOverContent.ts';
import type { CreatedListing } from '../shared/listingTaskRecords.ts';
import {
  findOwnListingCandidates,
  type OwnListingSearch,
  OwnListingSearchResultKind,
  resultOfOwnListingSearch,
} from './ownListingSearchPolicy.ts';

/** After a refusal as a duplicate: the listing exists, and shows up soon. */
export const DELAYED_LISTING_SEARCH_INTERVAL_MILLISECONDS = 10_000;
export const DELAYED_LISTING_SEARCH_PERIOD_MILLISECONDS = 180_000;

/** While nobody knows whether there is a listing. Each step renews the lease, every second one searches. */
export const IN_HAND_STEP_INTERVAL_MILLISECONDS = 30_000;
/** From the last sending on, a marketplace's lists may lag for so long. */
export const LIST_LAG_MILLISECONDS = 600_000;
/** What was read of an account's own listings serves its other searches for as long. */
export const OWN_LISTINGS_SERVE_MILLISECONDS = 60_000;

export enum DelayedListingSearchStepKind {
  REPORT_LISTED = 'REPORT_LISTED',
  READ_AGAIN = 'READ_AGAIN',
  STOP_SEARCHING = 'STOP_SEARCHING',
}

export type DelayedListingSearchStep =
  | {
      readonly kind: DelayedListingSearchStepKind.REPORT_LISTED;
      readonly listing: CreatedListing;
    }
  | {
      readonly kind: DelayedListingSearchStepKind.READ_AGAIN;
      readonly waitMilliseconds: number;
    }
  | { readonly kind: DelayedListingSearchStepKind.STOP_SEARCHING };

export type ListingSearchReading =
  | { readonly isRead: true; readonly ownListingSearch: OwnListingSearch }
  | {
      readonly isRead: false;
      readonly isListingDetailReadingRefused: boolean;
      readonly isOutOfReach: boolean;
    };

export function decideDelayedListingSearchStep({
  now,
  reading,
  searchStartedAt,
}: {
  readonly searchStartedAt: Date;
  readonly now: Date;
  readonly reading: ListingSearchReading;
}): DelayedListingSearchStep {
  if (reading.isRead) {
    const result = resultOfOwnListingSearch(reading.ownListingSearch);
    if (result.kind === OwnListingSearchResultKind.FOUND) {
      return { kind: DelayedListingSearchStepKind.REPORT_LISTED, listing: result.listing };
    }
  }
  const waitMilliseconds = DELAYED_LISTING_SEARCH_INTERVAL_MILLISECONDS;
  const nextReadingAfter = now.getTime() + waitMilliseconds - searchStartedAt.getTime();
  return isNotThereYet(reading) && nextReadingAfter <= DELAYED_LISTING_SEARCH_PERIOD_MILLISECONDS
    ? { kind: DelayedListingSearchStepKind.READ_AGAIN, waitMilliseconds }
    : { kind: DelayedListingSearchStepKind.STOP_SEARCHING };
}

export enum StepInHandKind {
  REPORT_LISTED = 'REPORT_LISTED',
  WAIT_IN_HAND = 'WAIT_IN_HAND',
  /** Surely nothing was listed. */
  REPORT_RELEASED = 'REPORT_RELEASED',
  REPORT_UNCERTAIN = 'REPORT_UNCERTAIN',
}

export type StepInHand =
  | { readonly kind: StepInHandKind.REPORT_LISTED; readonly listing: CreatedListing }
  | { readonly kind: Exclude<StepInHandKind, StepInHandKind.REPORT_LISTED> };

/**
 * "Not there" counts only when the lists can no longer lag; until then the claim stays in hand. So it does
 * while the marketplace is out of reach: the seller couldn't look either.
 */
export function decideStepInHand({
  lastSentAt,
  now,
  reading,
}: {
  readonly lastSentAt: Date;
  readonly now: Date;
  readonly reading: ListingSearchReading;
}): StepInHand {
  const result = reading.isRead ? resultOfOwnListingSearch(reading.ownListingSearch) : null;
  if (result?.kind === OwnListingSearchResultKind.FOUND) {
    return { kind: StepInHandKind.REPORT_LISTED, listing: result.listing };
  }
  const isAway =
    !reading.isRead &&
    reading.isOutOfReach &&
    now.getTime() - lastSentAt.getTime() < LONGEST_OUTAGE_MILLISECONDS;
  if (isAway || !isListSettled(lastSentAt, now)) return { kind: StepInHandKind.WAIT_IN_HAND };
  return {
    kind:
      result?.kind === OwnListingSearchResultKind.ABSENT
        ? StepInHandKind.REPORT_RELEASED
        : StepInHandKind.REPORT_UNCERTAIN,
  };
}

/** Whether a list that lacks the listing can be believed: it may have been read a while ago. */
export function isListSettled(lastSentAt: Date, now: Date): boolean {
  const listReadAt = now.getTime() - OWN_LISTINGS_SERVE_MILLISECONDS;
  return listReadAt - lastSentAt.getTime() >= LIST_LAG_MILLISECONDS;
}

function isNotThereYet(reading: ListingSearchReading): boolean {
  if (!reading.isRead) return !reading.isListingDetailReadingRefused;
  const found = findOwnListingCandidates(reading.ownListingSearch);
  return found.isReadPastBoundary && found.candidates.length === 0 && !found.isUndecided;
}
