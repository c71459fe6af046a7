import {
  japanCalendarMomentOf,
  japanDateTextOf,
  twoDigits,
} from '#screens/catalogue/fields/japanCalendar.ts';

export enum SoldSaleTradeState {
  IN_PROGRESS = 'IN_PROGRESS',
  COMPLETED = 'COMPLETED',
  CANCELLED = 'CANCELLED',
  EXPIRED = 'EXPIRED',
}

export const TRADE_STATE_LABELS: Readonly<Record<SoldSaleTradeState, string>> = {
  [SoldSaleTradeState.IN_PROGRESS]: '取引中',
  [SoldSaleTradeState.COMPLETED]: '取引完了',
  [SoldSaleTradeState.CANCELLED]: 'キャンセルされた',
  [SoldSaleTradeState.EXPIRED]: '期限切れ',
};

/** The trade came to nothing: its price is no income. */
export function isVoidedTradeState(tradeState: SoldSaleTradeState): boolean {
  return tradeState === SoldSaleTradeState.CANCELLED || tradeState === SoldSaleTradeState.EXPIRED;
}

export enum SaleCancellationCause {
  CANCELLED = 'CANCELLED',
  EXPIRED = 'EXPIRED',
  RETURNED = 'RETURNED',
}

export const SALE_CANCELLATION_CAUSE_LABELS: Readonly<Record<SaleCancellationCause, string>> = {
  [SaleCancellationCause.CANCELLED]: 'キャンセルされた',
  [SaleCancellationCause.EXPIRED]: '期限切れ',
  [SaleCancellationCause.RETURNED]: '返品された',
};

/** Whether the stock of a cancelled or returned sale was put back. */
export enum StockReturnState {
  /** The seller has to choose. */
  PENDING = 'PENDING',
  RESTORED = 'RESTORED',
  KEPT = 'KEPT',
}

export const STOCK_RETURN_STATE_LABELS: Readonly<Record<StockReturnState, string>> = {
  [StockReturnState.PENDING]: '在庫を戻すかの選択待ち',
  [StockReturnState.RESTORED]: '在庫を戻した',
  [StockReturnState.KEPT]: '在庫を戻さない',
};

export const SOLD_PRICE_PENDING_TEXTS = {
  inCard: '売れた価格は確認中',
  inColumn: '確認中',
} as const;

export const SALE_RETURN_LABEL = '返品された';

export const SALE_RETURN_CONFIRMATION = {
  title: '返品されたことを記録しますか？',
  description:
    '取引が終わった後に返品されたときに押します。取引の途中のキャンセルはフリマから自動で届きます。在庫を戻すかは、記録した後に続けて選びます。この記録は元に戻せません。',
  /** Where the question about the stock can't follow at once. */
  descriptionWithoutFollowUp:
    '取引が終わった後に返品されたときに押します。取引の途中のキャンセルはフリマから自動で届きます。在庫を戻すかは、記録した後に通知の「対応する」で選びます。この記録は元に戻せません。',
  confirmLabel: '返品を記録する',
} as const;

/** With this the list of sold sales opens the messages screen on a sale's trade. */
export type TradeFromSale = {
  readonly platformAccountId: number;
  readonly platformCode: string;
  readonly itemName: string;
  readonly trade: {
    readonly externalItemId: string;
    readonly urlId: string;
    readonly externalVariantId: string;
    readonly externalSaleId: string | null;
  };
  readonly canReply: boolean;
  readonly productId: number;
  readonly soldTrade: {
    readonly soldPrice: number | null;
    /** ISO 8601 in UTC. */
    readonly soldAt: string;
    readonly tradeState: SoldSaleTradeState;
    readonly saleId: number | null;
  };
};

/** Such as 2025/03/07 09:05. */
export function japanDateTimeTextOf(moment: Date): string {
  const { hour, minute } = japanCalendarMomentOf(moment);
  return `${japanDateTextOf(moment, '/')} ${twoDigits(hour)}:${twoDigits(minute)}`;
}

export function routeStateWithTradeFromSale(tradeFromSale: TradeFromSale): {
  readonly tradeFromSale: TradeFromSale;
} {
  return { tradeFromSale };
}
