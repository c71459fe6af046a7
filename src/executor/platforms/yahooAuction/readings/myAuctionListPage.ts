import { answerTimeOf } from '#executor/platforms/answerValues/answerTexts.ts';
import {
  allOrNothingOf,
  type JsonObject,
  jsonObjectOf,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooAuctionAdapterErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import { objectAt } from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

type MyAuctionListPage<Auction> = {
  readonly auctionsInList: readonly Auction[];
  readonly nextPagePosition: string | null;
  readonly totalResultsAvailable: number;
};

const DATE_TIME =
  /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}(?::?\d{2})?)?$/;
const ORDER_ID = /^\d+-\d+-\d+$/;

export function readMyAuctionListPage<Auction>(
  bodyText: string,
  offset: number,
  readAuction: (item: JsonObject) => Auction | null,
): MyAuctionListPage<Auction> | null {
  const body = jsonObjectOf(bodyText);
  const totalResultsAvailable = body?.totalResultsAvailable;
  if (!Array.isArray(body?.items) || typeof totalResultsAvailable !== 'number') return null;
  const auctionsInList = allOrNothingOf<unknown, Auction>(body.items, (value) => {
    const item = objectAt(value);
    return item && readAuction(item);
  });
  if (!auctionsInList) return null;
  const nextOffset = offset + auctionsInList.length;
  const isLastPage = auctionsInList.length === 0 || nextOffset >= totalResultsAvailable;
  return {
    auctionsInList,
    nextPagePosition: isLastPage ? null : String(nextOffset),
    totalResultsAvailable,
  };
}

export function offsetOfNextPagePosition(
  nextPagePosition: string | null,
  methodName: string,
): number {
  if (nextPagePosition === null) return 0;
  if (/^\d+$/.test(nextPagePosition)) return Number(nextPagePosition);
  throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.NEXT_PAGE_POSITION_UNREADABLE, {
    methodName,
    nextPagePosition,
  });
}

/** The order is named only in the address where the winner is contacted. */
export function externalSaleIdsOf(item: JsonObject): readonly string[] {
  const contactUrl = nonEmptyTextOf(objectAt(item, 'soldInfo', 'winner')?.contactUrl);
  const orderId = contactUrl && URL.parse(contactUrl)?.searchParams.get('oid');
  return orderId && ORDER_ID.test(orderId) ? [orderId] : [];
}

export function readDateTime(value: unknown): Date | null {
  return typeof value === 'string' && DATE_TIME.test(value) ? answerTimeOf(value) : null;
}
