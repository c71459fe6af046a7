import type { PlatformChoiceStatusTone } from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import { ListingState } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  LISTING_STATE_BADGES,
  LISTING_TASK_STATE_BADGES,
} from '#screens/catalogue/product/productScreenWords.ts';
import { DestinationStatusLineKind, destinationStatusLineOf } from './destinationDisplay.ts';
import {
  type ListingDestination,
  type ListingDestinationStatus,
  ListingDestinationStatusKind,
} from './listingDestinations.ts';

export const NOT_LISTED_YET_BADGE = { label: '未出品', tone: 'neutral' } as const;

/** Beside the check boxes of the marketplaces, "出品の候補" would say nothing. */
export function productScreenListingStateBadgeOf(
  listingState: ListingState,
): (typeof LISTING_STATE_BADGES)[ListingState] {
  return listingState === ListingState.LISTING_CANDIDATE
    ? NOT_LISTED_YET_BADGE
    : LISTING_STATE_BADGES[listingState];
}

export function destinationStatusWordsOf(destination: ListingDestination): {
  readonly text: string | null;
  readonly tone: PlatformChoiceStatusTone;
} {
  const line = destinationStatusLineOf(destination);
  const text =
    line.kind === DestinationStatusLineKind.WORDS ? line.text : statusLabelOf(destination.status);
  return { text, tone: line.tone };
}

function statusLabelOf(status: ListingDestinationStatus | null): string | null {
  switch (status?.kind) {
    case ListingDestinationStatusKind.LISTING_STATE:
      return productScreenListingStateBadgeOf(status.listingState).label;
    case ListingDestinationStatusKind.LISTING_TASK_STATE:
      return LISTING_TASK_STATE_BADGES[status.listingTaskState].label;
    case ListingDestinationStatusKind.NOT_LISTED_YET:
      return NOT_LISTED_YET_BADGE.label;
    default:
      return null;
  }
}
