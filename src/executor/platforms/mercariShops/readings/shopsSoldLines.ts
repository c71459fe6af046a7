import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { WatchedTradeState } from '#executor/jobs/reconcile/reconcileRecords.ts';
import {
  mergedLinesOf,
  type ShopsOrder,
  type ShopsOrderDetailLine,
  type ShopsOrderLine,
} from './shopsOrderReaders.ts';

/** What was sold of one variant in an order. */
export type ShopsSoldLine = ShopsOrderLine & { readonly price: number };

const TRADE_STATES: ReadonlyMap<string, WatchedTradeState> = new Map([
  ['STATUS_WAITING_PAYMENT', WatchedTradeState.IN_PROGRESS],
  ['STATUS_WAITING_SHIPPING', WatchedTradeState.IN_PROGRESS],
  ['STATUS_COMPLETING', WatchedTradeState.IN_PROGRESS],
  ['STATUS_CANCELING', WatchedTradeState.IN_PROGRESS],
  ['STATUS_COMPLETED', WatchedTradeState.COMPLETED],
  ['STATUS_CANCELED', WatchedTradeState.CANCELLED],
]);

export function tradeStateOfOrderStatus(orderStatus: string): WatchedTradeState | null {
  return TRADE_STATES.get(orderStatus) ?? null;
}

/** Null when a line of the order is missing, or when one variant was sold at two prices. */
export function soldLinesOf(
  { orderLineIds }: Pick<ShopsOrder, 'orderLineIds'>,
  detailLines: readonly ShopsOrderDetailLine[],
): readonly ShopsSoldLine[] | null {
  const lineIds = new Set(detailLines.map(({ lineId }) => lineId));
  if (!orderLineIds.every((lineId) => lineIds.has(lineId))) return null;
  const soldLines = mergedLinesOf(detailLines);
  const isEachPriceKept = detailLines.every((line) =>
    soldLines.some(
      ({ price, productId, variantId }) =>
        productId === line.productId && variantId === line.variantId && price === line.price,
    ),
  );
  return isEachPriceKept ? soldLines : null;
}

export function soldListingsOf(
  { displayId, openedAtSeconds, orderId, orderStatus }: ShopsOrder,
  tradeState: WatchedTradeState,
  soldLines: readonly ShopsSoldLine[],
): readonly SoldListing[] {
  return soldLines.map(({ price, productId, quantity, variantId }) => ({
    idInSalesList: orderId,
    updateMarker: { timestamp: new Date(openedAtSeconds * 1000), orderStatus },
    externalSaleIds: [displayId],
    externalItemId: productId,
    externalVariantId: variantId,
    quantity,
    soldPrice: price,
    tradeState: TradeState[tradeState],
    urlId: productId,
    listedAt: null,
  }));
}
