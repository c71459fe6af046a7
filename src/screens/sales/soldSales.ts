import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import { japanCalendarMomentOf } from '#screens/catalogue/fields/japanCalendar.ts';
import { formatNumberJa, formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import type { SoldSale, SoldSales } from '#screens/catalogue/sales/saleRecords.ts';
import {
  isVoidedTradeState,
  japanDateTimeTextOf,
  SALE_CANCELLATION_CAUSE_LABELS,
  SOLD_PRICE_PENDING_TEXTS,
  STOCK_RETURN_STATE_LABELS,
  StockReturnState,
  TRADE_STATE_LABELS,
  type TradeFromSale,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import type { MessageThreadTargetKindsOfAccount } from '#screens/session/executorRequests/executorMessageThreadTargetKindsPort.ts';

export type SoldSaleView = {
  readonly sale: SoldSale;
  /** With the year only when it isn't the current one. */
  readonly soldAtText: string;
  readonly soldPrice: {
    /** Null while it isn't known. */
    readonly amountText: string | null;
    readonly isVoided: boolean;
  };
  readonly tradeBadge: { readonly label: string; readonly color: StatusColor };
  readonly cautionText: string | null;
  readonly detailLines: readonly { readonly label: string; readonly shownText: string }[];
};

export function soldSaleViewOf(sale: SoldSale, readAt: Date): SoldSaleView {
  const { cancellation, soldPrice, tradeState } = sale;
  const isChoicePending = cancellation?.stockReturnState === StockReturnState.PENDING;
  const stateLabel = cancellation
    ? SALE_CANCELLATION_CAUSE_LABELS[cancellation.cancellationCause]
    : TRADE_STATE_LABELS[tradeState];
  const stockReturnLabel = cancellation && STOCK_RETURN_STATE_LABELS[cancellation.stockReturnState];
  return {
    sale,
    soldAtText: soldAtTextOf(sale.soldAt, readAt),
    soldPrice: {
      amountText: soldPrice === null ? null : formatYen(soldPrice),
      isVoided: isVoided(sale),
    },
    tradeBadge: {
      label: stateLabel,
      color: isChoicePending ? StatusColor.AMBER : StatusColor.GRAY,
    },
    cautionText: isChoicePending ? stockReturnLabel : null,
    detailLines: [
      { label: '売れた日時', shownText: japanDateTimeTextOf(sale.soldAt) },
      { label: 'フリマ', shownText: sale.platformName },
      { label: '数量', shownText: `${sale.quantity} 個` },
      {
        label: '売れた価格',
        shownText:
          soldPrice === null
            ? SOLD_PRICE_PENDING_TEXTS.inColumn
            : `${formatNumberJa(soldPrice)} 円`,
      },
      {
        label: '取引の状態',
        shownText: stockReturnLabel === null ? stateLabel : `${stateLabel}・${stockReturnLabel}`,
      },
    ],
  };
}

/** Null when the list shows all sales. */
export function moreSalesTextOf({ sales, totalCount }: SoldSales): string | null {
  const restCount = totalCount - sales.length;
  return restCount > 0
    ? `ほかに ${restCount} 件あります（新しい ${sales.length} 件を並べています）`
    : null;
}

/** Null when Selvio can't show the messages of the sale's trade. */
export function tradeFromSaleOf(
  sale: SoldSale,
  sales: readonly SoldSale[],
  targetKindsOfAccounts: readonly MessageThreadTargetKindsOfAccount[] | null,
): TradeFromSale | null {
  const { platformAccountId, platformCode, productId, productName, variationName } = sale;
  const account = targetKindsOfAccounts?.find((one) => one.platformAccountId === platformAccountId);
  if (
    !sale.tradeToMessage ||
    !account?.readableTargetKinds.includes(MessageThreadTargetKind.TRADE) ||
    hasNextBuyer(sale, sales)
  )
    return null;
  return {
    platformAccountId,
    platformCode,
    itemName: variationName === null ? productName : `${productName} ${variationName}`,
    trade: sale.tradeToMessage,
    canReply: account.replyableTargetKinds.includes(MessageThreadTargetKind.TRADE),
    productId,
    soldTrade: {
      soldPrice: sale.soldPrice,
      soldAt: sale.soldAt.toISOString(),
      tradeState: sale.tradeState,
      saleId: sale.saleId,
    },
  };
}

function isVoided({ cancellation, tradeState }: SoldSale): boolean {
  return cancellation !== null || isVoidedTradeState(tradeState);
}

/** Marketplaces know a trade by its item: what is written to the last buyer would reach the next one. */
function hasNextBuyer(sale: SoldSale, sales: readonly SoldSale[]): boolean {
  return (
    isVoided(sale) &&
    sales.some(
      ({ platformAccountId, saleId, tradeToMessage }) =>
        platformAccountId === sale.platformAccountId &&
        tradeToMessage?.externalItemId === sale.tradeToMessage?.externalItemId &&
        // By id: an auction's next bidder has the same time of sale as the last one.
        saleId > sale.saleId,
    )
  );
}

function soldAtTextOf(soldAt: Date, readAt: Date): string {
  const isThisYear = japanCalendarMomentOf(soldAt).year === japanCalendarMomentOf(readAt).year;
  const text = japanDateTimeTextOf(soldAt);
  return isThisYear ? text.slice(text.indexOf('/') + 1) : text;
}
