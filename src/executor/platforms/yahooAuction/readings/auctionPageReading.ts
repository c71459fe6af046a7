import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type AuctionPageState,
  hasAuctionItemOnPage,
  readAuctionPageState,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { readExchange } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import { auctionPageRequest } from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { AuctionPageResponseKind } from './lookedUpAuctionPage.ts';

/** A page that counts as not found but shows its auction is an ended one, never an absent one. */
export async function readAuctionPage<Value>(
  session: PlatformSession,
  auctionId: string,
  readPage: (pageText: string, responseKind: AuctionPageResponseKind) => Value | null,
  endedPageNotRead: ErrorNumberEntry,
): Promise<PlatformCallOutcome<Value>> {
  const request = auctionPageRequest(auctionId);
  const exchange = await session.sendRequest(request);
  const isEndedPage =
    exchange.isReceived &&
    exchange.response.httpStatus === 404 &&
    hasAuctionItemOnPage(exchange.response.bodyText);
  if (!isEndedPage) {
    return readExchange(request, exchange, ({ bodyText }) =>
      readPage(bodyText, AuctionPageResponseKind.SUCCESS),
    );
  }
  const { bodyText } = exchange.response;
  const value = readPage(bodyText, AuctionPageResponseKind.UNSUCCESSFUL_WITH_AUCTION_ITEM);
  if (value !== null) return { isSucceeded: true, succeededValue: value };
  return {
    isSucceeded: false,
    triage: {
      meaning: PlatformResponseMeaning.RESPONSE_CHANGED,
      errorNumber: endedPageNotRead.number,
      platformErrorCode: null,
      platformMessage: null,
    },
  };
}

/** Also a page that counts as not found tells of the sale: no sale is taken for an absent auction. */
export async function readAuctionState<Value>(
  session: PlatformSession,
  auctionId: string,
  readState: (state: AuctionPageState) => Value | null,
): Promise<PlatformCallOutcome<Value>> {
  const request = auctionPageRequest(auctionId);
  const exchange = await session.sendRequest(request);
  if (exchange.isReceived && exchange.response.httpStatus === 404) {
    const state = readAuctionPageState(exchange.response.bodyText);
    const value = state && isSoldAuction(state) ? readState(state) : null;
    if (value !== null) return { isSucceeded: true, succeededValue: value };
  }
  return readExchange(request, exchange, ({ bodyText }) => {
    const state = readAuctionPageState(bodyText);
    return state && readState(state);
  });
}

export const isSoldAuction = ({ auctionStatus, highestBidderCount }: AuctionPageState): boolean =>
  auctionStatus === 'closed' && (highestBidderCount ?? 0) >= 1;
