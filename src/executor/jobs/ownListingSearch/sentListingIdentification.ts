import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { titleWithNormalizedWhitespace } from '#executor/jobs/shared/uncertainListingSearch.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type ListingSearchWindow,
  type ListingSeen,
  wholeSecondsOf,
} from '../shared/listingSearchWindow.ts';

export type SentListingSearch<Seen extends ListingSeen = ListingSeen> = {
  readonly sentTitle: string;
  /** The marks or references of the sent photos; empty when none were placed. */
  readonly sentImageReferences: readonly string[];
  readonly searchWindow: ListingSearchWindow;
  /** In reading order; an item may stand in two pages. */
  readonly listingsSeen: readonly Seen[];
  readonly recordedExternalItemIds: ReadonlySet<string>;
};

export enum SentListingIdentificationKind {
  LISTED_TIME_NOT_READ = 'LISTED_TIME_NOT_READ',
  IMAGE_REFERENCE_NOT_READ = 'IMAGE_REFERENCE_NOT_READ',
  CANDIDATES_COUNTED = 'CANDIDATES_COUNTED',
}

export type SentListingIdentification<Seen extends ListingSeen = ListingSeen> =
  | {
      readonly kind: Exclude<
        SentListingIdentificationKind,
        SentListingIdentificationKind.CANDIDATES_COUNTED
      >;
    }
  | {
      readonly kind: SentListingIdentificationKind.CANDIDATES_COUNTED;
      readonly candidates: readonly Seen[];
      /** None of the listings read can be the sent one. */
      readonly isAbsent: boolean;
    };

/** Each reading is one more request to the marketplace. */
export const IMAGE_REFERENCE_READS_PER_SEARCH_LIMIT = 10;

enum ListedTimePlacement {
  NOT_READ = 'NOT_READ',
  BEFORE_UNSETTLED_WIDTH = 'BEFORE_UNSETTLED_WIDTH',
  IN_UNSETTLED_WIDTH = 'IN_UNSETTLED_WIDTH',
  IN_WINDOW = 'IN_WINDOW',
  AFTER_WINDOW = 'AFTER_WINDOW',
}

export function identifySentListing<Seen extends ListingSeen>(
  search: SentListingSearch<Seen>,
): SentListingIdentification<Seen> {
  const { listingsSeen, sentImageReferences } = search;
  const placed = placedListingsOf(search);
  const sameTitle = placed.filter(({ listing }) => hasSentTitle(search, listing));
  const isSameTitlePerhapsSent = sameTitle.some(
    ({ placement }) => placement !== ListedTimePlacement.BEFORE_UNSETTLED_WIDTH,
  );
  if (isIdentifiedByImages(search)) {
    const matching = listingsSeen.filter((listing) => carriesSentImage(search, listing));
    return {
      kind: SentListingIdentificationKind.CANDIDATES_COUNTED,
      candidates: openOnes(search, matching),
      isAbsent: matching.length === 0 && !isSameTitlePerhapsSent,
    };
  }
  const open = sameTitle.filter(({ listing }) => isOpen(search, listing));
  if (open.some(({ placement }) => placement === ListedTimePlacement.NOT_READ)) {
    return { kind: SentListingIdentificationKind.LISTED_TIME_NOT_READ };
  }
  const inWindow = inWindowOnes(search, placed);
  const isImageMissing =
    sentImageReferences.length > 0 &&
    inWindow.some(({ imageReferencesOnPlatform }) => imageReferencesOnPlatform === null);
  if (isImageMissing) return { kind: SentListingIdentificationKind.IMAGE_REFERENCE_NOT_READ };
  return {
    kind: SentListingIdentificationKind.CANDIDATES_COUNTED,
    candidates:
      sentImageReferences.length === 0
        ? inWindow
        : inWindow.filter((listing) => carriesSentImage(search, listing)),
    isAbsent: !isSameTitlePerhapsSent,
  };
}

export function listingsNeedingListedTimeOf<Seen extends ListingSeen>(
  search: SentListingSearch<Seen>,
): readonly Seen[] {
  if (isIdentifiedByImages(search)) return [];
  return openOnes(
    search,
    search.listingsSeen.filter(
      (listing) => listing.listedTimeRange === null && hasSentTitle(search, listing),
    ),
  );
}

export function listingsNeedingImageReferenceOf<Seen extends ListingSeen>(
  search: SentListingSearch<Seen>,
): readonly Seen[] {
  const placed = placedListingsOf(search);
  if (search.sentImageReferences.length === 0 || isIdentifiedByImages(search)) return [];
  return inWindowOnes(search, placed).filter(
    ({ imageReferencesOnPlatform }) => imageReferencesOnPlatform === null,
  );
}

/** None when more are needed than one search may read: it then stays undecided. */
export function listingsToReadImageReferenceOf<Seen extends ListingSeen>(
  search: SentListingSearch<Seen>,
): readonly Seen[] {
  const needed = listingsNeedingImageReferenceOf(search);
  return needed.length > IMAGE_REFERENCE_READS_PER_SEARCH_LIMIT ? [] : needed;
}

type PlacedListing<Seen> = { readonly listing: Seen; readonly placement: ListedTimePlacement };

function placedListingsOf<Seen extends ListingSeen>({
  listingsSeen,
  searchWindow,
}: SentListingSearch<Seen>): readonly PlacedListing<Seen>[] {
  return listingsSeen.map((listing) => ({
    listing,
    placement: placementOf(listing, searchWindow),
  }));
}

/** All times are compared by whole seconds: marketplaces tell no smaller ones. */
function placementOf(listing: ListingSeen, searchWindow: ListingSearchWindow): ListedTimePlacement {
  if (!listing.listedTimeRange) return ListedTimePlacement.NOT_READ;
  checkListedTimeRange(listing);
  const { earliestListedAt, latestListedAt } = listing.listedTimeRange;
  const { endsAt, startsAt, unsettledSecondsBeforeStart } = searchWindow;
  const latest = wholeSecondsOf(latestListedAt);
  const start = wholeSecondsOf(startsAt);
  if (latest < start - unsettledSecondsBeforeStart) {
    return ListedTimePlacement.BEFORE_UNSETTLED_WIDTH;
  }
  if (latest < start) return ListedTimePlacement.IN_UNSETTLED_WIDTH;
  return endsAt && wholeSecondsOf(earliestListedAt) > wholeSecondsOf(endsAt)
    ? ListedTimePlacement.AFTER_WINDOW
    : ListedTimePlacement.IN_WINDOW;
}

function checkListedTimeRange({ externalItemId, listedTimeRange }: ListingSeen): void {
  if (!listedTimeRange) return;
  const { earliestListedAt, latestListedAt } = listedTimeRange;
  // Unreadable times compare as false.
  if (earliestListedAt <= latestListedAt) return;
  throw new CallerMistakeError(JobErrorNumber.SENT_LISTING_SEARCH_MALFORMED, {
    functionName: 'identifySentListing',
    fieldName: `listingsSeen[externalItemId=${externalItemId}].listedTimeRange`,
    fieldValue: [earliestListedAt, latestListedAt].map(String).join(' 〜 '),
    correctForm: '早い端 earliestListedAt ≤ 遅い端 latestListedAt の、日時として読める時刻',
  });
}

function isIdentifiedByImages({ listingsSeen, sentImageReferences }: SentListingSearch): boolean {
  return (
    sentImageReferences.length > 0 &&
    listingsSeen.every(({ imageReferencesOnPlatform }) => imageReferencesOnPlatform !== null)
  );
}

function inWindowOnes<Seen extends ListingSeen>(
  search: SentListingSearch<Seen>,
  placed: readonly PlacedListing<Seen>[],
): readonly Seen[] {
  return openOnes(
    search,
    placed
      .filter(({ placement }) => placement === ListedTimePlacement.IN_WINDOW)
      .map(({ listing }) => listing)
      .filter((listing) => hasSentTitle(search, listing)),
  );
}

/** Without listings that are recorded as others, and with each item once. */
function openOnes<Seen extends ListingSeen>(
  search: SentListingSearch<Seen>,
  listings: readonly Seen[],
): readonly Seen[] {
  const byItemId = new Map<string, Seen>();
  for (const listing of listings) {
    const { externalItemId } = listing;
    if (isOpen(search, listing) && !byItemId.has(externalItemId)) {
      byItemId.set(externalItemId, listing);
    }
  }
  return [...byItemId.values()];
}

const isOpen = (
  { recordedExternalItemIds }: SentListingSearch,
  { externalItemId }: ListingSeen,
): boolean => !recordedExternalItemIds.has(externalItemId);

const hasSentTitle = ({ sentTitle }: SentListingSearch, { title }: ListingSeen): boolean =>
  titleWithNormalizedWhitespace(title) === titleWithNormalizedWhitespace(sentTitle);

const carriesSentImage = (
  { sentImageReferences }: SentListingSearch,
  { imageReferencesOnPlatform }: ListingSeen,
): boolean =>
  imageReferencesOnPlatform?.some((reference) => sentImageReferences.includes(reference)) ?? false;
