import * as z from 'zod/mini';
import { listOf, type RecordOf, record, time } from '#shared/serverClient/serverRecords.ts';
import {
  SaleCancellationCause,
  SoldSaleTradeState,
  StockReturnState,
} from '../trades/soldSaleVocabulary.ts';

const soldSale = record({
  saleId: z.int(),
  platformCode: z.string(),
  platformName: z.string(),
  productId: z.int(),
  productName: z.string(),
  variationName: z.nullable(z.string()),
  quantity: z.int(),
  /** In yen; null while it isn't known. */
  soldPrice: z.nullable(z.int()),
  soldAt: time,
  tradeState: z.enum(SoldSaleTradeState),
  cancellation: z.nullable(
    record({
      cancellationCause: z.enum(SaleCancellationCause),
      stockReturnState: z.enum(StockReturnState),
    }),
  ),
  canRegisterReturn: z.boolean(),
  platformAccountId: z.int(),
  /** Null when there is no trade to write to. */
  tradeToMessage: z.nullable(
    record({
      externalItemId: z.string(),
      urlId: z.string(),
      externalVariantId: z.string(),
      externalSaleId: z.nullable(z.string()),
    }),
  ),
});

export const soldSales = record({
  /** The newest ones, in the order shown. */
  sales: listOf(soldSale),
  totalCount: z.int(),
});

export enum SaleIntakeAwaitingAnswerState {
  /** The sold listing belongs to no product, so no stock went down. */
  UNLINKED = 'UNLINKED',
  /** The marketplace could not confirm the sale. */
  UNCONFIRMED = 'UNCONFIRMED',
}

/** A sale found on a marketplace that the seller has to settle. */
export const saleIntakeAwaitingAnswer = record({
  saleIntakeId: z.int(),
  state: z.enum(SaleIntakeAwaitingAnswerState),
  platformCode: z.string(),
  platformName: z.string(),
  platformAccountId: z.int(),
  externalItemId: z.string(),
  quantity: z.int(),
  /** In yen; null while it isn't known. */
  soldPrice: z.nullable(z.int()),
  firstSeenAt: time,
  listingTitle: z.nullable(z.string()),
  /** Null when the listing belongs to no product. */
  product: z.nullable(
    record({
      productId: z.int(),
      productName: z.string(),
      listedVariationIds: listOf(z.int()),
    }),
  ),
});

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

export const saleCancellationRegistered = record({
  saleCancellationId: z.int(),
  stockReturnState: z.enum(StockReturnState),
  returnedQuantity: z.int(),
  questionToUser: z.enum(QuestionAfterCancellation),
});

export type SoldSales = RecordOf<typeof soldSales>;
export type SoldSale = RecordOf<typeof soldSale>;
export type SaleIntakeAwaitingAnswer = RecordOf<typeof saleIntakeAwaitingAnswer>;
export type SaleCancellationRegistered = RecordOf<typeof saleCancellationRegistered>;
