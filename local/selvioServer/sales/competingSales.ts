import type { SellerState } from '../sellerState.ts';
import { findVariation, piecesOf } from './soldPieces.ts';
import type { TradePlace } from './tradeLookup.ts';

/** Whoever has got the piece already, or has lost the claim to it, competes no more. */
export function competingSalesOf(seller: SellerState, variationId: number): readonly TradePlace[] {
  const isCompeting = (place: TradePlace) =>
    piecesOf(place.product, place.trade).some((one) => one.variationId === variationId) &&
    (place.trade.cancellation
      ? place.trade.cancellation.stockReturnState === 'PENDING'
      : place.trade.tradeState === 'IN_PROGRESS' || shortageOfTrade(place, variationId) > 0);
  return seller.products
    .filter((product) => product.trades.some((trade) => isCompeting({ product, trade })))
    .flatMap((product) => product.trades.map((trade) => ({ product, trade })))
    .filter(isCompeting);
}

/** Others compete for the piece, or one has got it, and the seller has not counted since either sale. */
export function isSoldToOthers(
  seller: SellerState,
  { trade }: TradePlace,
  variationId: number,
): boolean {
  const countedAt = findVariation(seller, variationId)?.variation.stockChangedAt ?? '';
  const hasGotIt = (place: TradePlace) =>
    place.trade.cancellation === null &&
    [trade, place.trade].every(({ soldAt }) => soldAt > countedAt) &&
    piecesOf(place.product, place.trade).some((one) => one.variationId === variationId);
  return (
    competingSalesOf(seller, variationId).some((one) => one.trade.saleId !== trade.saleId) ||
    seller.products.some((product) =>
      product.trades.some(
        (one) => one.saleId !== trade.saleId && hasGotIt({ product, trade: one }),
      ),
    )
  );
}

export function shortageOfTrade({ trade }: TradePlace, variationId: number): number {
  return trade.shortages.find((one) => one.variationId === variationId)?.quantity ?? 0;
}
