import type { OwnListingReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { SalesListPageReadingPort } from '#executor/jobs/adapterPorts/salePorts.ts';
import {
  type SalesListSpec,
  type SoldListing,
  TradeState,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { ListingSeen, OwnListingsRead } from '#executor/jobs/shared/listingSearchWindow.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { type JsonObject, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { readWholeOwnListings } from '#executor/platforms/wholeOwnListings.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  sellingAuctionListPageRequest,
  soldAuctionListRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import {
  externalSaleIdsOf,
  offsetOfNextPagePosition,
  readDateTime,
  readMyAuctionListPage,
} from './myAuctionListPage.ts';

const OWN_LISTINGS_PAGE_LIMIT = 100;

export class YahooAuctionSalesListPageReading implements SalesListPageReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSalesListPage(
    _salesList: { readonly salesListSpec: SalesListSpec },
    pagePosition: string | null,
  ): ReturnType<SalesListPageReadingPort['readSalesListPage']> {
    const offset = offsetOfNextPagePosition(pagePosition, 'readSalesListPage');
    return sendAndRead(this.#session, soldAuctionListRequest(offset), ({ bodyText }) => {
      const page = readMyAuctionListPage(bodyText, offset, soldListingOf);
      if (!page) return null;
      const { auctionsInList, nextPagePosition, totalResultsAvailable } = page;
      const emptyMessageShown = auctionsInList.length === 0 && totalResultsAvailable === 0;
      return { pageContent: { soldListings: auctionsInList, emptyMessageShown }, nextPagePosition };
    });
  }
}

export class YahooAuctionOwnListingReading implements OwnListingReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  readOwnListingsSince(): Promise<PlatformCallOutcome<OwnListingsRead>> {
    return readWholeOwnListings(OWN_LISTINGS_PAGE_LIMIT, (offset) =>
      sendAndRead(this.#session, sellingAuctionListPageRequest(offset), ({ bodyText }) => {
        const page = readMyAuctionListPage(bodyText, offset, ownListingOf);
        if (!page) return null;
        const { auctionsInList, nextPagePosition, totalResultsAvailable } = page;
        const nextOffset = nextPagePosition === null ? null : Number(nextPagePosition);
        return { listingsSeen: auctionsInList, totalResultsAvailable, nextOffset };
      }),
    );
  }
}

/** Never unread: one sale that lacks its id must not hide those beside it. */
function soldListingOf(item: JsonObject): SoldListing {
  const auctionId = nonEmptyTextOf(item.auctionId);
  const endedAt = readDateTime(item.endTime);
  return {
    idInSalesList: auctionId,
    updateMarker: endedAt && { timestamp: endedAt, orderStatus: null },
    externalSaleIds: externalSaleIdsOf(item),
    externalItemId: auctionId,
    externalVariantId: auctionId,
    quantity: 1,
    soldPrice: typeof item.price === 'number' ? item.price : null,
    tradeState: TradeState.IN_PROGRESS,
    urlId: auctionId,
    listedAt: null,
    title: nonEmptyTextOf(item.title),
  };
}

function ownListingOf({ auctionId, title }: JsonObject): ListingSeen | null {
  const externalItemId = nonEmptyTextOf(auctionId);
  if (externalItemId === null || typeof title !== 'string') return null;
  return {
    externalItemId,
    urlId: null,
    title,
    listedTimeRange: null,
    imageReferencesOnPlatform: null,
  };
}
