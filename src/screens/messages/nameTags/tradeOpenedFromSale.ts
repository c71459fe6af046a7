import * as z from 'zod/mini';
import {
  MessageThreadTargetKind,
  tradeOnScreen,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  type DeclaredPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { ListingAnswer } from '#screens/catalogue/trades/listingAnswers.ts';
import {
  messageThreadIdentityOf,
  type OpenedThread,
} from '#screens/catalogue/trades/messageLines.ts';
import {
  SoldSaleTradeState,
  type TradeFromSale,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import {
  count,
  nonEmptyText,
  positiveWholeNumber,
  readAs,
  readableTimeText,
} from '#shared/relayedValues.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

/** Null when the screen was opened without a trade. */
export function tradeFromSaleOfRouteState(routeState: unknown): TradeFromSale | null {
  return isBodyObject(routeState) ? readTradeFromSale(routeState.tradeFromSale) : null;
}

/** Gives the identity that the inbox's line for this trade has as well. */
export function tradeFromSaleIdentityOf({ platformAccountId, trade }: TradeFromSale): string {
  return messageThreadIdentityOf(platformAccountId, {
    targetKind: MessageThreadTargetKind.TRADE,
    trade,
  });
}

/** Stands for the trade as long as no inbox lists it. */
export function openedThreadOfTradeFromSale(
  tradeFromSale: TradeFromSale,
  platforms: readonly DeclaredPlatform[],
): OpenedThread {
  const { platformAccountId, platformCode, itemName, trade, canReply } = tradeFromSale;
  return {
    lineIdentity: tradeFromSaleIdentityOf(tradeFromSale),
    platformAccountId,
    platform: { platformCode, platformName: platformNameOf(platformCode, platforms) },
    threadTarget: { targetKind: MessageThreadTargetKind.TRADE, trade },
    itemName,
    isProductNamed: true,
    arrivalPhotoUrl: null,
    isPhotoReadWithThread: false,
    partnerName: null,
    platformSoldPrice: null,
    lastText: null,
    canRead: true,
    canReply,
    pageUrl: null,
  };
}

/** Adds from the sale what the server doesn't know of the listing. */
export function listingOfTradeFromSale(
  listing: ListingAnswer,
  { productId, itemName, soldTrade }: TradeFromSale,
): ListingAnswer {
  return {
    answerState: listing.answerState,
    product: listing.product ?? {
      productId: String(productId),
      productName: itemName,
      coverImageUrl: null,
    },
    soldTrade: listing.soldTrade ?? soldTrade,
  };
}

export function listingOfLineWithTradeFromSale(
  listing: ListingAnswer,
  lineIdentity: string,
  tradeFromSale: TradeFromSale | null,
): ListingAnswer {
  return tradeFromSale && lineIdentity === tradeFromSaleIdentityOf(tradeFromSale)
    ? listingOfTradeFromSale(listing, tradeFromSale)
    : listing;
}

const readTradeFromSale = readAs<TradeFromSale>(
  z.object({
    platformAccountId: positiveWholeNumber,
    platformCode: nonEmptyText,
    itemName: nonEmptyText,
    canReply: z.boolean(),
    productId: positiveWholeNumber,
    trade: tradeOnScreen,
    soldTrade: z.object({
      soldPrice: z.nullable(count),
      soldAt: readableTimeText,
      tradeState: z.enum(SoldSaleTradeState),
      saleId: z.nullable(positiveWholeNumber),
    }),
  }),
);
