import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { WatchedTradeReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import type { SalesListPageReadingPort } from '#executor/jobs/adapterPorts/salePorts.ts';
import {
  SalesListKind,
  type SalesListSpec,
  type SoldListing,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { WatchedTradeState } from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  isOutOfReach,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { allOrNothingOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MercariShopsReconcileErrorNumber } from '#executor/platforms/mercariShops/errors/mercariShopsReconcileErrorNumber.ts';
import { orderIdOfExternalSaleId } from '#executor/platforms/mercariShops/listing/mercariShopsCodes.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import {
  shopOrderRequest,
  shopOrderStateRequest,
  shopOrdersRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import { RememberedOrderDetails } from './rememberedOrderDetails.ts';
import {
  readOrderDetailLines,
  readOrderState,
  readOrdersPage,
  type ShopsOrder,
} from './shopsOrderReaders.ts';
import { readShopId } from './shopsProductRequests.ts';
import {
  type ShopsSoldLine,
  soldLinesOf,
  soldLinesOfList,
  soldListingsOf,
  tradeStateOfOrderStatus,
} from './shopsSoldLines.ts';

const REMEMBERED_ORDER_LIMIT = 2000;
const TRADES_IN_PROGRESS_PAGE_LIMIT = 40;

type Trade = { readonly order: ShopsOrder; readonly tradeState: WatchedTradeState };
type TradesPage = { readonly trades: readonly Trade[]; readonly nextCursor: string | null };

export class MercariShopsOrderReadings
  implements SalesListPageReadingPort, WatchedTradeReadingPort
{
  readonly #session: PlatformSession;
  /** The list of orders doesn't tell their prices, and lines of an order never change. */
  readonly #rememberedSoldLines = new RememberedOrderDetails<readonly ShopsSoldLine[]>(
    REMEMBERED_ORDER_LIMIT,
  );

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSalesListPage(
    { salesListSpec }: { readonly salesListSpec: SalesListSpec },
    pagePosition: string | null,
  ): ReturnType<SalesListPageReadingPort['readSalesListPage']> {
    const shopId = await readShopId(this.#session);
    if (!shopId.isSucceeded) return shopId;
    const page = await this.#readTradesPage(
      shopId.succeededValue,
      salesListSpec.listKind,
      pagePosition,
    );
    if (!page.isSucceeded) return page;
    const { nextCursor, trades } = page.succeededValue;
    const soldListings: SoldListing[] = [];
    for (const { order, tradeState } of trades) {
      const read = await this.#readSoldLines(order);
      if (!read.isSucceeded && !isAboutOneOrder(read.triage)) return read;
      soldListings.push(
        ...(read.isSucceeded
          ? soldListingsOf(order, tradeState, read.succeededValue)
          : // An order that can't be read must hide no other sale. Its marker lacks the status: the server
            // takes the price later only with another marker.
            soldListingsOf({ ...order, orderStatus: null }, tradeState, soldLinesOfList(order))),
      );
    }
    const pageContent = { soldListings, emptyMessageShown: trades.length === 0 };
    return { isSucceeded: true, succeededValue: { pageContent, nextPagePosition: nextCursor } };
  }

  async readTradesInProgress(): ReturnType<WatchedTradeReadingPort['readTradesInProgress']> {
    const shopId = await readShopId(this.#session);
    if (!shopId.isSucceeded) return shopId;
    const tradeStates = new Map<string, WatchedTradeState>();
    let cursor: string | null = null;
    for (let pageCount = 0; pageCount < TRADES_IN_PROGRESS_PAGE_LIMIT; pageCount += 1) {
      const page: PlatformCallOutcome<TradesPage> = await this.#readTradesPage(
        shopId.succeededValue,
        SalesListKind.ACTIVE,
        cursor,
      );
      if (!page.isSucceeded) return page;
      for (const { order, tradeState } of page.succeededValue.trades) {
        tradeStates.set(order.displayId, tradeState);
      }
      cursor = page.succeededValue.nextCursor;
      if (cursor === null) break;
    }
    return { isSucceeded: true, succeededValue: tradeStates };
  }

  async readTradeState(externalSaleId: string): Promise<PlatformCallOutcome<WatchedTradeState>> {
    const orderId = orderIdOfExternalSaleId(externalSaleId);
    if (orderId === null) {
      const { number } = MercariShopsReconcileErrorNumber.EXTERNAL_SALE_ID_NOT_ORDER_DISPLAY_ID;
      return {
        isSucceeded: false,
        triage: {
          meaning: PlatformResponseMeaning.RESPONSE_CHANGED,
          errorNumber: number,
          platformErrorCode: null,
          platformMessage: null,
        },
      };
    }
    return callMercariShops(this.#session, shopOrderStateRequest(orderId), (bodyText) => {
      const order = readOrderState(bodyText);
      return order?.displayId === externalSaleId
        ? tradeStateOfOrderStatus(order.orderStatus)
        : null;
    });
  }

  /** An order in a state that is not known leaves the whole page unread: it may be a sale. */
  #readTradesPage(
    shopId: string,
    listKind: SalesListKind,
    cursor: string | null,
  ): Promise<PlatformCallOutcome<TradesPage>> {
    const request = shopOrdersRequest(shopId, listKind, cursor);
    return callMercariShops(this.#session, request, (bodyText) => {
      const page = readOrdersPage(bodyText);
      const trades =
        page &&
        allOrNothingOf(page.orders, (order) => {
          const tradeState = tradeStateOfOrderStatus(order.orderStatus);
          return tradeState && { order, tradeState };
        });
      return trades && { trades, nextCursor: page.nextCursor };
    });
  }

  async #readSoldLines(order: ShopsOrder): Promise<PlatformCallOutcome<readonly ShopsSoldLine[]>> {
    const remembered = this.#rememberedSoldLines.recall(order.orderId);
    if (remembered) return { isSucceeded: true, succeededValue: remembered };
    const request = shopOrderRequest(order.orderId);
    const soldLines = await callMercariShops(this.#session, request, (bodyText) => {
      const detailLines = readOrderDetailLines(bodyText);
      return detailLines && soldLinesOf(order, detailLines);
    });
    if (soldLines.isSucceeded) {
      this.#rememberedSoldLines.remember(order.orderId, soldLines.succeededValue);
    }
    return soldLines;
  }
}

/** The marketplace works, and would answer about other orders. */
function isAboutOneOrder(triage: PlatformTriage): boolean {
  const { ALREADY_GONE, RESPONSE_CHANGED, UNKNOWN } = PlatformResponseMeaning;
  return (
    [ALREADY_GONE, RESPONSE_CHANGED, UNKNOWN].includes(triage.meaning) && !isOutOfReach(triage)
  );
}
