import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { JsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooAuctionAdapterErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import { nonNegativeIntegerOrNull } from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';

const AUCTION_FORM_REFUSAL: PlatformTriage = {
  meaning: PlatformResponseMeaning.CONTENT_REJECTED,
  errorNumber: YahooAuctionAdapterErrorNumber.AUCTION_FORM_PRICE_NOT_SENT.number,
  platformErrorCode: null,
  platformMessage: null,
};

/** Null for what is no price of at least 1 yen. */
export const yenOf = (value: unknown): number | null => nonNegativeIntegerOrNull(value) || null;

/** The buy-now price where there is one: `price` is the highest bid, or where the bids start. */
export function priceOfSellingItem({ buyNowPrice, price }: JsonObject): number | null {
  return yenOf(buyNowPrice) ?? yenOf(price);
}

/** Sold at one price, without bids: the only form whose price Selvio changes. */
export function isFixedPriceFormOfSellingItem(item: JsonObject): boolean {
  const price = yenOf(item.price);
  return item.bidCount === 0 && price !== null && price === yenOf(item.buyNowPrice);
}

export const auctionFormPriceRefusalOf = (
  row: { readonly isFixedPriceForm: boolean } | null,
): PlatformTriage | null => (row && !row.isFixedPriceForm ? AUCTION_FORM_REFUSAL : null);
