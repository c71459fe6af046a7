import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { WatchedTradeState } from '#executor/jobs/shared/reconcileRecords.ts';
import {
  mergedLinesOf,
  type ShopsOrder,
  type ShopsOrderDetailLine,
  type ShopsOrderLine,
  variantIdToldOf,
} from './shopsOrderReaders.ts';

/** What was sold of one variant in an order. */
export type ShopsSoldLine = ShopsOrderLine & Pick<ShopsOrderDetailLine, 'price'>;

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

/** Null when a line of the order is missing. A variant that was sold at two prices has none to tell. */
export function soldLinesOf(
  { orderLineIds }: Pick<ShopsOrder, 'orderLineIds'>,
  detailLines: readonly ShopsOrderDetailLine[],
): readonly ShopsSoldLine[] | null {
  const lineIds = new Set(detailLines.map(({ lineId }) => lineId));
  if (lineIds.size === 0 || !orderLineIds.every((lineId) => lineIds.has(lineId))) return null;
  return mergedLinesOf(detailLines).map((soldLine) => {
    const hasOnePrice = detailLines.every(
      ({ price, productId, variantId }) =>
        productId !== soldLine.productId ||
        variantId !== soldLine.variantId ||
        price === soldLine.price,
    );
    return hasOnePrice ? soldLine : { ...soldLine, price: null };
  });
}

/** Lines as the list of orders tells them, without prices. An order without any is still a sale. */
export function soldLinesOfList({
  orderLines,
}: Pick<ShopsOrder, 'orderLines'>): readonly ShopsSoldLine[] {
  const lines = orderLines.length > 0 ? orderLines : [UNIDENTIFIED_LINE];
  return lines.map((line) => ({ ...line, price: null }));
}

const UNIDENTIFIED_LINE: ShopsOrderLine = { productId: null, variantId: null, quantity: 1 };

export function soldListingsOf(
  {
    displayId,
    openedAtSeconds,
    orderId,
    orderStatus,
  }: Pick<ShopsOrder, 'displayId' | 'openedAtSeconds' | 'orderId'> & {
    readonly orderStatus: string | null;
  },
  tradeState: WatchedTradeState,
  soldLines: readonly ShopsSoldLine[],
): readonly SoldListing[] {
  return soldLines.map((line) => ({
    idInSalesList: orderId,
    updateMarker:
      openedAtSeconds === null
        ? null
        : { timestamp: new Date(openedAtSeconds * 1000), orderStatus },
    externalSaleIds: [displayId],
    externalItemId: line.productId,
    externalVariantId: variantIdToldOf(line),
    quantity: line.quantity,
    soldPrice: line.price,
    tradeState: TradeState[tradeState],
    urlId: line.productId,
    listedAt: null,
  }));
}
