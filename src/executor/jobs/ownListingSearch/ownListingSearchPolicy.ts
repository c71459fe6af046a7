import type { ListingSuccessReport } from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import type {
  SalesListPageContent,
  SoldListing,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { WaitClock } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  type ListedTimeRange,
  type ListingSearchWindow,
  type ListingSeen,
  listingSearchWindowOf,
  type OwnListingsRead,
  pointListedTimeOrNullOf,
  SEARCH_WINDOW_MARGIN_SECONDS,
  UNSETTLED_SECONDS_BEFORE_SEARCH_WINDOW,
  wholeSecondsOf,
} from '../shared/listingSearchWindow.ts';
import {
  type ClaimedListingTask,
  type CreatedListing,
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
} from '../shared/listingTaskRecords.ts';
import { titleWithNormalizedWhitespace } from '../shared/uncertainListingSearch.ts';
import {
  identifySentListing,
  listingsNeedingListedTimeOf,
  listingsToReadImageReferenceOf,
  SentListingIdentificationKind,
  type SentListingSearch,
} from './sentListingIdentification.ts';

/** A creation request that may have made a listing, while nobody knows. */
export type OpenSending = {
  readonly firstSentAt: Date;
  readonly lastSentAt: Date;
  /** Null when the claim is not known. */
  readonly firstClaimedAt: Date | null;
  /** Several when the seller renamed the product, or when another PC may have sent its present title. */
  readonly sentTitles: readonly string[];
  readonly sentImageReferences: readonly string[];
};

/** Another PC may have sent a task for as long before the takeover. */
const SENT_BEFORE_TAKEOVER_MILLISECONDS = 24 * 60 * 60 * 1000;

export function openSendingOf(
  history: CreationRequestSendingHistory,
  takeover: {
    readonly tookOverAt: Date;
    readonly claimed: Pick<ClaimedListingTask, 'claimedAt'> & {
      readonly contentToSend: Pick<ClaimedListingTask['contentToSend'], 'title'>;
    };
    readonly clock: Pick<WaitClock, 'nowAfter'>;
  } | null,
): OpenSending | null {
  const sent =
    history.kind === CreationRequestSendingHistoryKind.SENT
      ? {
          firstSentAt: history.firstSentAt,
          lastSentAt: history.lastSentAt,
          firstClaimedAt: history.firstClaimedAt,
          sentTitles: [...(history.earlierSentTitles ?? []), history.sentTitle],
          sentImageReferences: history.sentImageReferences,
        }
      : null;
  if (!takeover) return sent;
  const { clock, tookOverAt } = takeover;
  const { claimedAt, contentToSend } = takeover.claimed;
  // The clock may have been set between the last sending and the takeover.
  const millisecondsSince = (noted: Date) => clock.nowAfter(noted).getTime() - noted.getTime();
  // This PC's clock may be ahead of the marketplaces'.
  const latestTakeover = earliest(tookOverAt, new Date(claimedAt));
  const sentByOther = new Date(latestTakeover.getTime() - SENT_BEFORE_TAKEOVER_MILLISECONDS);
  return {
    firstSentAt: earliest(sentByOther, sent?.firstSentAt),
    lastSentAt:
      sent && millisecondsSince(sent.lastSentAt) < millisecondsSince(tookOverAt)
        ? sent.lastSentAt
        : tookOverAt,
    firstClaimedAt: earliest(sentByOther, sent?.firstClaimedAt ?? sent?.firstSentAt),
    sentTitles: [...new Set([...(sent?.sentTitles ?? []), contentToSend.title ?? ''])].filter(
      Boolean,
    ),
    // What the other PC put on its photos is not known here.
    sentImageReferences: [],
  };
}

/** Each listed time is one more request to the marketplace. */
export const LISTED_TIME_READS_PER_SEARCH_LIMIT = 10;

export type OwnListingSearch = Pick<OpenSending, 'sentTitles' | 'sentImageReferences'> & {
  readonly searchWindow: ListingSearchWindow;
  readonly ownListingsRead: OwnListingsRead;
  /** Items that are known as other listings. */
  readonly recordedExternalItemIds: ReadonlySet<string>;
  /** Something was sold that nobody knows: it may be the sent listing, bought at once. */
  readonly hasUnknownSale: boolean;
  /** Another task was sent under the same title, and a listing found under it may be that task's. */
  readonly isTitleSentForOtherTask: boolean;
  /** Null unless another PC was at work: it may have listed another product under the title. */
  readonly presentPrices: readonly number[] | null;
  /** By item id. Only read where the title doesn't prove the listing. */
  readonly pricesRead: ReadonlyMap<string, number | null>;
};

export function ownListingSearchWindowOf({
  firstClaimedAt,
  firstSentAt,
}: Pick<OpenSending, 'firstClaimedAt' | 'firstSentAt'>): ListingSearchWindow {
  const searchWindow = listingSearchWindowOf({
    claimedAt: firstClaimedAt ?? firstSentAt,
    becameUncertainAt: null,
    marginSeconds: SEARCH_WINDOW_MARGIN_SECONDS,
    unsettledSecondsBeforeStart: UNSETTLED_SECONDS_BEFORE_SEARCH_WINDOW,
  });
  return firstClaimedAt
    ? searchWindow
    : // Without the first claim's time, no older listing is surely too old to be the sent one.
      { ...searchWindow, unsettledSecondsBeforeStart: wholeSecondsOf(searchWindow.startsAt) };
}

/** The own listings are read from the newest back to this time. */
export function ownListingReadBoundaryOf(openSending: OpenSending): Date {
  const searchWindow = ownListingSearchWindowOf(openSending);
  return openSending.firstClaimedAt ? readBoundaryOf(searchWindow) : searchWindow.startsAt;
}

export function readBoundaryOf({
  startsAt,
  unsettledSecondsBeforeStart,
}: ListingSearchWindow): Date {
  return new Date(startsAt.getTime() - unsettledSecondsBeforeStart * 1000);
}

export function externalItemIdsReportedForOtherListingTasks(
  reports: readonly ListingSuccessReport[],
  listingSwitchIds: readonly number[],
): ReadonlySet<string> {
  return new Set(
    reports
      .filter(
        ({ listedVariations }) =>
          !listedVariations.some(({ listingSwitchId }) =>
            listingSwitchIds.includes(listingSwitchId),
          ),
      )
      .map(({ externalItemId }) => externalItemId),
  );
}

/** Each page of sales is one more request to the marketplace. */
export const SALES_PAGES_PER_SEARCH_LIMIT = 10;

type SoldListingSeen = ListingSeen & Pick<SoldListing, 'soldPrice'>;

export type SalesSearchStep =
  | {
      readonly isFinished: true;
      readonly hasUnknownSale: boolean;
      /** Sales under a title that was sent. */
      readonly soldUnderSentTitle: readonly SoldListingSeen[];
    }
  | { readonly isFinished: false; readonly nextPagePosition: string };

/**
 * The sales are read, newest first, until they are older than anything that was sent. One that may be
 * the sent listing keeps it from being called absent, and so does what was not read.
 */
export function decideSalesSearchStep(
  {
    nextPagePosition,
    pageContent,
    pageNumber,
  }: {
    readonly pageContent: SalesListPageContent;
    readonly nextPagePosition: string | null;
    /** 1 for the first page. */
    readonly pageNumber: number;
  },
  openSending: OpenSending,
  knownExternalItemIds: ReadonlySet<string>,
): SalesSearchStep {
  const { emptyMessageShown, soldListings } = pageContent;
  const boundary = readBoundaryOf(ownListingSearchWindowOf(openSending));
  const isOlder = (time: Date | null | undefined) => (time ? time < boundary : false);
  const mayBeSentListing = ({ externalItemId, listedAt, title, updateMarker }: SoldListing) =>
    !(externalItemId !== null && knownExternalItemIds.has(externalItemId)) &&
    !isOlder(listedAt) &&
    !isOlder(updateMarker?.timestamp) &&
    (typeof title !== 'string' || hasOneOfTitles(openSending.sentTitles, title));

  const finishedWith = (hasUnknownSale: boolean, perhapsSent: readonly SoldListing[] = []) => ({
    isFinished: true as const,
    hasUnknownSale,
    soldUnderSentTitle: perhapsSent.flatMap(listingSeenOfSale),
  });

  const isFirstPageUnclear = pageNumber === 1 && soldListings.length === 0 && !emptyMessageShown;
  const perhapsSent = soldListings.filter(mayBeSentListing);
  if (isFirstPageUnclear || perhapsSent.length > 0) return finishedWith(true, perhapsSent);
  if (nextPagePosition === null || isOlder(soldListings.at(-1)?.updateMarker?.timestamp)) {
    return finishedWith(false);
  }
  return pageNumber < SALES_PAGES_PER_SEARCH_LIMIT
    ? { isFinished: false, nextPagePosition }
    : finishedWith(true);
}

function listingSeenOfSale(sale: SoldListing): readonly SoldListingSeen[] {
  const { coverImageUrl = null, externalItemId, listedAt, soldPrice, title, urlId } = sale;
  if (externalItemId === null || typeof title !== 'string') return [];
  const listedTimeRange = pointListedTimeOrNullOf(listedAt);
  const images = { coverImageUrl, imageReferencesOnPlatform: null };
  return [{ externalItemId, urlId, title, listedTimeRange, soldPrice, ...images }];
}

export function listingsToReadListedTimeOf(search: OwnListingSearch): readonly ListingSeen[] {
  const needed = eachOnce(searchesOf(search).flatMap(listingsNeedingListedTimeOf));
  return needed.length > LISTED_TIME_READS_PER_SEARCH_LIMIT ? [] : needed;
}

export function searchWithListedTimes(
  search: OwnListingSearch,
  listedTimes: ReadonlyMap<string, ListedTimeRange>,
): OwnListingSearch {
  return withListings(search, (listing) => ({
    ...listing,
    listedTimeRange: listedTimes.get(listing.externalItemId) ?? listing.listedTimeRange,
  }));
}

export function listingsToReadImageMarkOf(search: OwnListingSearch): readonly ListingSeen[] {
  return eachOnce(searchesOf(search).flatMap(listingsToReadImageReferenceOf));
}

export function searchWithImageReferences(
  search: OwnListingSearch,
  imageReferences: ReadonlyMap<string, readonly string[]>,
): OwnListingSearch {
  return withListings(search, (listing) => ({
    ...listing,
    imageReferencesOnPlatform:
      imageReferences.get(listing.externalItemId) ?? listing.imageReferencesOnPlatform,
  }));
}

/** A price proves the only candidate. Between several it decides nothing. */
export function listingsToReadPriceOf(search: OwnListingSearch): readonly ListingSeen[] {
  const { candidates } = findOwnListingCandidates(search);
  return search.presentPrices && !isKnownByPhotos(search) && candidates.length === 1
    ? candidates.filter(({ externalItemId }) => !search.pricesRead.has(externalItemId))
    : [];
}

export type OwnListingCandidates = {
  readonly candidates: readonly ListingSeen[];
  readonly isAbsent: boolean;
  readonly isReadPastBoundary: boolean;
  readonly isUndecided: boolean;
};

export function findOwnListingCandidates(search: OwnListingSearch): OwnListingCandidates {
  const { isReadPastBoundary } = search.ownListingsRead;
  const identifications = searchesOf(search).map(identifySentListing);
  const counted = identifications.filter(
    (one) => one.kind === SentListingIdentificationKind.CANDIDATES_COUNTED,
  );
  return counted.length < identifications.length
    ? { candidates: [], isAbsent: false, isReadPastBoundary, isUndecided: true }
    : {
        candidates: eachOnce(counted.flatMap(({ candidates }) => candidates)),
        isAbsent: counted.every(({ isAbsent }) => isAbsent),
        isReadPastBoundary,
        isUndecided: false,
      };
}

export enum OwnListingSearchResultKind {
  FOUND = 'FOUND',
  /** The listing is neither on sale nor sold. That counts only once the lists can no longer lag. */
  ABSENT = 'ABSENT',
  UNDECIDED = 'UNDECIDED',
}

export type OwnListingSearchResult =
  | { readonly kind: OwnListingSearchResultKind.FOUND; readonly listing: CreatedListing }
  | { readonly kind: Exclude<OwnListingSearchResultKind, OwnListingSearchResultKind.FOUND> };

export function resultOfOwnListingSearch(search: OwnListingSearch): OwnListingSearchResult {
  const { candidates, isAbsent, isReadPastBoundary } = findOwnListingCandidates(search);
  const [candidate, ...others] = candidates;
  if (!isReadPastBoundary || others.length > 0)
    return { kind: OwnListingSearchResultKind.UNDECIDED };
  if (candidate) {
    const { externalItemId, urlId } = candidate;
    const isProven =
      isKnownByPhotos(search) ||
      (!search.isTitleSentForOtherTask && !hasOtherPrice(search, externalItemId));
    if (!isProven) return { kind: OwnListingSearchResultKind.UNDECIDED };
    return { kind: OwnListingSearchResultKind.FOUND, listing: { externalItemId, urlId } };
  }
  return {
    kind:
      isAbsent && !search.hasUnknownSale
        ? OwnListingSearchResultKind.ABSENT
        : OwnListingSearchResultKind.UNDECIDED,
  };
}

/** No other listing has the photos that were sent, whatever its title, and whatever the buyer paid. */
const isKnownByPhotos = ({ sentImageReferences }: OwnListingSearch): boolean =>
  sentImageReferences.length > 0;

function hasOtherPrice(
  { presentPrices, pricesRead }: OwnListingSearch,
  externalItemId: string,
): boolean {
  const price = pricesRead.get(externalItemId);
  return (
    presentPrices !== null && price !== undefined && !presentPrices.some((one) => one === price)
  );
}

const hasOneOfTitles = (titles: readonly string[], title: string): boolean =>
  titles.map(titleWithNormalizedWhitespace).includes(titleWithNormalizedWhitespace(title));

/** One search for each title that the listing may have been sent under. */
function searchesOf(search: OwnListingSearch): readonly SentListingSearch[] {
  const { ownListingsRead, recordedExternalItemIds, searchWindow, sentImageReferences } = search;
  // A listing known as another one stays only when its images say that it is the sent one.
  const listingsSeen = ownListingsRead.listingsSeen.filter(
    ({ externalItemId, imageReferencesOnPlatform }) =>
      !recordedExternalItemIds.has(externalItemId) ||
      (imageReferencesOnPlatform?.some((one) => sentImageReferences.includes(one)) ?? false),
  );
  return search.sentTitles.map((sentTitle) => ({
    sentTitle,
    sentImageReferences,
    searchWindow,
    listingsSeen,
    recordedExternalItemIds,
  }));
}

function withListings(
  search: OwnListingSearch,
  change: (listing: ListingSeen) => ListingSeen,
): OwnListingSearch {
  const { ownListingsRead } = search;
  const listingsSeen = ownListingsRead.listingsSeen.map(change);
  return { ...search, ownListingsRead: { ...ownListingsRead, listingsSeen } };
}

const eachOnce = (listings: readonly ListingSeen[]): readonly ListingSeen[] => [
  ...new Map(listings.map((listing) => [listing.externalItemId, listing])).values(),
];

const earliest = (one: Date, other: Date | null | undefined): Date =>
  other && other < one ? other : one;
