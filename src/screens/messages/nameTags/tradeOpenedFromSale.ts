import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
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
  isCount,
  isNonEmptyText,
  isPositiveWholeNumber,
  isReadableTimeText,
  isTruthValue,
  nullOr,
  oneOf,
  rebuilt,
} from '#shared/relayedValues.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

/** Null when the screen was opened without a trade. */
export function tradeFromSaleOfRouteState(routeState: unknown): TradeFromSale | null {
  const received = isBodyObject(routeState) ? routeState.tradeFromSale : null;
  if (!isBodyObject(received)) return null;
  const facts = saleFactsOf(received);
  const trade = tradeOf(received.trade);
  const soldTrade = soldTradeOf(received.soldTrade);
  return facts && trade && soldTrade && { ...facts, trade, soldTrade };
}

/** The same as that of the inbox's line for this trade. */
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

/** What the server doesn't know of the listing, the sale does. */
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

const saleFactsOf = rebuilt({
  platformAccountId: isPositiveWholeNumber,
  platformCode: isNonEmptyText,
  itemName: isNonEmptyText,
  canReply: isTruthValue,
  productId: isPositiveWholeNumber,
});

const tradeOf = rebuilt({
  externalItemId: isNonEmptyText,
  urlId: isNonEmptyText,
  externalVariantId: isNonEmptyText,
  externalSaleId: nullOr(isNonEmptyText),
});

const soldTradeOf = rebuilt({
  soldPrice: nullOr(isCount),
  soldAt: isReadableTimeText,
  tradeState: oneOf(SoldSaleTradeState),
  saleId: nullOr(isPositiveWholeNumber),
});
