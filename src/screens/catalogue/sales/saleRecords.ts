import type {
  SaleCancellationCause,
  SoldSaleTradeState,
  StockReturnState,
  TradeFromSale,
} from '../trades/soldSaleVocabulary.ts';

export type SoldSales = {
  /** The newest ones, in the order shown. */
  readonly sales: readonly SoldSale[];
  readonly totalCount: number;
};

export type SoldSale = {
  readonly saleId: number;
  readonly platformCode: string;
  readonly platformName: string;
  readonly productId: number;
  readonly productName: string;
  readonly variationName: string | null;
  readonly quantity: number;
  /** In yen; null while it isn't known. */
  readonly soldPrice: number | null;
  readonly soldAt: Date;
  readonly tradeState: SoldSaleTradeState;
  readonly cancellation: {
    readonly cancellationCause: SaleCancellationCause;
    readonly stockReturnState: StockReturnState;
  } | null;
  readonly canRegisterReturn: boolean;
  readonly platformAccountId: number;
  /** Null when there is no trade to write to. */
  readonly tradeToMessage: TradeFromSale['trade'] | null;
};

/** A sale found on a marketplace that the seller has to settle. */
export type SaleIntakeAwaitingAnswer = {
  readonly saleIntakeId: number;
  readonly state: SaleIntakeAwaitingAnswerState;
  readonly platformCode: string;
  readonly platformName: string;
  readonly platformAccountId: number;
  readonly externalItemId: string;
  readonly quantity: number;
  /** In yen; null while it isn't known. */
  readonly soldPrice: number | null;
  readonly firstSeenAt: Date;
  readonly listingTitle: string | null;
  /** Null when the listing belongs to no product. */
  readonly product: {
    readonly productId: number;
    readonly productName: string;
    readonly listedVariationIds: readonly number[];
  } | null;
};

export enum SaleIntakeAwaitingAnswerState {
  /** The sold listing belongs to no product, so no stock went down. */
  UNLINKED = 'UNLINKED',
  /** The marketplace could not confirm the sale. */
  UNCONFIRMED = 'UNCONFIRMED',
}

export enum SaleIntakeIgnoreCause {
  MANUAL = 'MANUAL',
  DECLARED_UNSOLD = 'DECLARED_UNSOLD',
}

export enum SaleIntakeStateAfterTreatingAsSold {
  RECORDED = 'RECORDED',
  UNLINKED = 'UNLINKED',
  /** Ordered before Selvio listed the product. */
  BEFORE_LISTING = 'BEFORE_LISTING',
}

/** What the seller is asked once a cancellation or return is recorded. */
export enum QuestionAfterCancellation {
  ASK_WHETHER_TO_RETURN_STOCK = 'ASK_WHETHER_TO_RETURN_STOCK',
  /** The stock went back by itself, since the trade was part of a double sale. */
  ASK_WHETHER_TO_RELIST = 'ASK_WHETHER_TO_RELIST',
  /** The sold variation has been deleted. */
  ASK_WHERE_TO_RETURN_STOCK = 'ASK_WHERE_TO_RETURN_STOCK',
  /** What came back goes to a trade that lacked stock. */
  NONE = 'NONE',
}

export type SaleCancellationRegistered = {
  readonly saleCancellationId: number;
  readonly stockReturnState: StockReturnState;
  readonly returnedQuantity: number;
  readonly questionToUser: QuestionAfterCancellation;
};
