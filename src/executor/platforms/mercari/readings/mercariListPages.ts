import type {
  ListingInSellingList,
  SellingListPage,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import {
  type SalesListPageContent,
  type SoldListing,
  TradeState,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import {
  type ListingSeen,
  type OwnListingsRead,
  pointListedTimeOrNullOf,
  widenedBoundarySecondOf,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { allOrNothingOf, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  fieldOf,
  idTextOf,
  integerOf,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { MercariItemStatus } from './mercariItemReading.ts';
import { dateOfUnixSeconds, nextMaxPagerIdOf, nextPagePositionOf } from './mercariListPositions.ts';

type MercariListPage<Listing> = {
  readonly listingsSeen: readonly Listing[];
  readonly nextPagePosition: string | null;
};

/** Items in these states may still stand in the selling list for a while. */
const STATUSES_NOT_SELLING: readonly unknown[] = [
  MercariItemStatus.TRADING,
  MercariItemStatus.SOLD_OUT,
  MercariItemStatus.CANCEL,
];

/** One item that can't be read makes the whole page unread: absence is concluded from it. */
export function readMercariSellingListPageBy<Listing>(
  body: unknown,
  sellerId: string,
  readItem: (item: unknown) => Listing | null,
): MercariListPage<Listing> | null {
  const items = ownListingsIn(body);
  if (!items) return null;
  const sellingItems = items.filter(
    (item) => !STATUSES_NOT_SELLING.includes(fieldOf(item, ['status'])),
  );
  const listingsSeen = allOrNothingOf(sellingItems, readItem);
  const nextPagePosition = nextPagePositionOf(body, items, sellerId);
  return listingsSeen && nextPagePosition !== undefined ? { listingsSeen, nextPagePosition } : null;
}

export function readMercariSellingListPageForImport(
  body: unknown,
  sellerId: string,
): SellingListPage<ListingInSellingList> | null {
  const page = readMercariSellingListPageBy(body, sellerId, listingInSellingListOf);
  return page && { ...page, totalListingCount: null };
}

/** No item makes the page unread: a sale must never be lost for want of one of its values. */
export function readMercariSalesListPage(
  body: unknown,
  sellerId: string,
): {
  readonly pageContent: SalesListPageContent;
  readonly nextPagePosition: string | null;
} | null {
  const items = fieldOf(body, ['data']);
  if (!Array.isArray(items)) return null;
  const nextPagePosition = nextPagePositionOf(body, items, sellerId);
  if (nextPagePosition === undefined) return null;
  const emptyMessageShown = items.length === 0 && fieldOf(body, ['result']) === 'OK';
  return {
    pageContent: { soldListings: items.map(soldListingOf), emptyMessageShown },
    nextPagePosition,
  };
}

/** The seller's own listings, newest update first, until one was last updated before the boundary. */
export function readMercariSellingListPage(
  body: unknown,
  boundary: Date,
): (OwnListingsRead & { readonly nextMaxPagerId: string | null }) | null {
  const items = ownListingsIn(body);
  if (!items) return null;
  const listingsSeen = allOrNothingOf(items, listingSeenOf);
  const nextMaxPagerId = nextMaxPagerIdOf(body, items);
  if (!listingsSeen || nextMaxPagerId === undefined) return null;
  const boundarySecond = widenedBoundarySecondOf(boundary);
  const isReadPastBoundary = items.some((item) => {
    const updatedSecond = integerOf(fieldOf(item, ['updated']));
    return updatedSecond !== null && updatedSecond < boundarySecond;
  });
  return { listingsSeen, isReadPastBoundary, nextMaxPagerId };
}

export function listedItemObservationKindOf(
  item: unknown,
): PageObservationKind.OPEN | PageObservationKind.STOPPED | null {
  switch (fieldOf(item, ['status'])) {
    case MercariItemStatus.ON_SALE:
      return PageObservationKind.OPEN;
    case MercariItemStatus.STOP:
      return PageObservationKind.STOPPED;
    default:
      return null;
  }
}

/** An empty list counts only when the answer confirms it: what seems absent may get listed a second time. */
function ownListingsIn(body: unknown): readonly unknown[] | null {
  const items = fieldOf(body, ['data']);
  if (!Array.isArray(items)) return null;
  const isToldEmpty =
    fieldOf(body, ['result']) === 'OK' || fieldOf(body, ['meta', 'has_next']) === false;
  return items.length > 0 || isToldEmpty ? items : null;
}

function listingInSellingListOf(item: unknown): ListingInSellingList | null {
  const externalItemId = idTextOf(fieldOf(item, ['id']));
  const title = nonEmptyTextOf(fieldOf(item, ['name']));
  const price = integerOf(fieldOf(item, ['price']));
  const observationKind = listedItemObservationKindOf(item);
  if (externalItemId === null || title === null || price === null || !observationKind) return null;
  const thumbnails = fieldOf(item, ['thumbnails']);
  return {
    externalItemId,
    title,
    price,
    firstImageUrl: Array.isArray(thumbnails) ? nonEmptyTextOf(thumbnails[0]) : null,
    platformListedAt: dateOfUnixSeconds(fieldOf(item, ['created'])),
    listingState:
      observationKind === PageObservationKind.OPEN
        ? ListingStateInSellingList.OPEN
        : ListingStateInSellingList.PAUSED,
  };
}

function soldListingOf(item: unknown): SoldListing {
  const id = idTextOf(fieldOf(item, ['id']));
  const updatedAt = dateOfUnixSeconds(fieldOf(item, ['updated']));
  return {
    idInSalesList: id,
    updateMarker: updatedAt && { timestamp: updatedAt, orderStatus: null },
    externalSaleIds: [],
    externalItemId: id,
    externalVariantId: id,
    quantity: 1,
    soldPrice: integerOf(fieldOf(item, ['price'])),
    tradeState: TradeState.IN_PROGRESS,
    urlId: id,
    listedAt: dateOfUnixSeconds(fieldOf(item, ['created'])),
    title: nonEmptyTextOf(fieldOf(item, ['name'])),
  };
}

function listingSeenOf(item: unknown): ListingSeen | null {
  const externalItemId = idTextOf(fieldOf(item, ['id']));
  const title = nonEmptyTextOf(fieldOf(item, ['name']));
  if (externalItemId === null || title === null) return null;
  return {
    externalItemId,
    urlId: null,
    title,
    listedTimeRange: pointListedTimeOrNullOf(dateOfUnixSeconds(fieldOf(item, ['created']))),
    imageReferencesOnPlatform: null,
  };
}
