import {
  type SalesListPageContent,
  type SoldListing,
  TradeState,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  type ListingSeen,
  pointListedTimeOrNullOf,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import {
  isJsonObject,
  type JsonObject,
  jsonObjectOf,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import {
  childObjectOf,
  finiteNumberOf,
  readEach,
  timestampOf,
} from './yahooFurimaAnswerReaders.ts';

type ListBody = { readonly items: readonly unknown[]; readonly totalResultsAvailable: number };

export type SellingListPageSeen<Listing> = {
  readonly listingsSeen: readonly Listing[];
  readonly totalResultsAvailable: number;
};

export function soldListBodyOf(bodyText: string): ListBody | null {
  return listBodyOf(bodyText);
}

export function soldListingOf(element: unknown): SoldListing {
  const item: JsonObject = isJsonObject(element) ? element : {};
  const itemId = nonEmptyTextOf(item.id);
  const updatedAt = timestampOf(item.updateTime);
  return {
    idInSalesList: itemId,
    updateMarker: updatedAt && { timestamp: updatedAt, orderStatus: null },
    externalSaleIds: [],
    externalItemId: itemId,
    externalVariantId: itemId,
    quantity: 1,
    soldPrice: finiteNumberOf(item.price),
    tradeState: tradeStateOf(item.tradeStatus),
    urlId: itemId,
    listedAt: timestampOf(item.openTime),
    title: nonEmptyTextOf(item.title),
  };
}

export function readSoldListPage(
  bodyText: string,
  offset: number,
): {
  readonly pageContent: SalesListPageContent;
  readonly nextPagePosition: string | null;
} | null {
  const body = soldListBodyOf(bodyText);
  if (!body) return null;
  const { items, totalResultsAvailable } = body;
  return {
    pageContent: {
      soldListings: items.map(soldListingOf),
      emptyMessageShown: items.length === 0 && totalResultsAvailable === 0,
    },
    nextPagePosition: nextSoldListPositionOf(body, offset),
  };
}

export function nextSoldListPositionOf(
  { items, totalResultsAvailable }: ListBody,
  offset: number,
): string | null {
  const nextOffset = offset + items.length;
  return items.length > 0 && nextOffset < totalResultsAvailable ? String(nextOffset) : null;
}

export function sellingListBodyOf(bodyText: string): ListBody | null {
  return listBodyOf(bodyText);
}

export function imageReferencesOfSellingItem(item: JsonObject): readonly string[] {
  const imageUrl = nonEmptyTextOf(childObjectOf(item, 'image').url);
  return imageUrl === null ? [] : [imageUrl];
}

export function readOwnSellingListPage(bodyText: string): SellingListPageSeen<ListingSeen> | null {
  return readSellingListPageOf(bodyText, (item) => {
    const externalItemId = nonEmptyTextOf(item.id);
    const { title } = item;
    if (externalItemId === null || typeof title !== 'string') return null;
    return {
      externalItemId,
      urlId: null,
      title,
      listedTimeRange: pointListedTimeOrNullOf(timestampOf(item.openTime)),
      imageReferencesOnPlatform: imageReferencesOfSellingItem(item),
    };
  });
}

export function readSellingListPageOf<Listing>(
  bodyText: string,
  readListing: (item: JsonObject) => Listing | null,
): SellingListPageSeen<Listing> | null {
  const body = sellingListBodyOf(bodyText);
  const listingsSeen = body && readEach(body.items, readListing);
  return listingsSeen && { listingsSeen, totalResultsAvailable: body.totalResultsAvailable };
}

function listBodyOf(bodyText: string): ListBody | null {
  const body = jsonObjectOf(bodyText);
  const totalResultsAvailable = finiteNumberOf(body?.totalResultsAvailable);
  return Array.isArray(body?.items) && totalResultsAvailable !== null
    ? { items: body.items, totalResultsAvailable }
    : null;
}

function tradeStateOf(tradeStatus: unknown): TradeState {
  switch (tradeStatus) {
    case 'COMPLETE':
    case 'TRADE_EXPIRED':
      return TradeState.COMPLETED;
    case 'CANCELED':
      return TradeState.CANCELLED;
    default:
      return TradeState.IN_PROGRESS;
  }
}
