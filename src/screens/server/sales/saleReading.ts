import {
  type SaleIntakeAwaitingAnswer,
  SaleIntakeAwaitingAnswerState,
  type SoldSale,
} from '#screens/catalogue/sales/saleRecords.ts';
import {
  SaleCancellationCause,
  SoldSaleTradeState,
  StockReturnState,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import type { BodyReader } from '../screenServerPort.ts';

/** Null for one that waits for something which only the server knows yet, whatever else it holds. */
export const saleIntakeAwaitingAnswerOf: BodyReader<SaleIntakeAwaitingAnswer | null> = (
  intake,
  reading,
) => {
  const state = reading.openChoiceOf(intake, 'state', SaleIntakeAwaitingAnswerState);
  if (state === null) return null;
  const product = reading.nullableObjectOf(intake, 'product');
  return {
    saleIntakeId: reading.integerOf(intake, 'sale_intake_id'),
    state,
    platformCode: reading.textOf(intake, 'platform_code'),
    platformName: reading.textOf(intake, 'platform_name'),
    platformAccountId: reading.integerOf(intake, 'platform_account_id'),
    externalItemId: reading.textOf(intake, 'external_item_id'),
    quantity: reading.integerOf(intake, 'quantity'),
    soldPrice: reading.nullableIntegerOf(intake, 'sold_price'),
    firstSeenAt: reading.timeOf(intake, 'first_seen_at'),
    listingTitle: reading.nullableTextOf(intake, 'listing_title'),
    product: product && {
      productId: reading.integerOf(product, 'product_id'),
      productName: reading.textOf(product, 'product_name'),
      listedVariationIds: reading.integerListOf(product, 'listed_variation_ids'),
    },
  };
};

export const soldSaleOf: BodyReader<SoldSale> = (sale, reading) => {
  const cancellation = reading.nullableObjectOf(sale, 'cancellation');
  const trade = reading.nullableObjectOf(sale, 'trade_to_message');
  return {
    saleId: reading.integerOf(sale, 'sale_id'),
    platformCode: reading.textOf(sale, 'platform_code'),
    platformName: reading.textOf(sale, 'platform_name'),
    productId: reading.integerOf(sale, 'product_id'),
    productName: reading.textOf(sale, 'product_name'),
    variationName: reading.nullableTextOf(sale, 'variation_name'),
    quantity: reading.integerOf(sale, 'quantity'),
    soldPrice: reading.nullableIntegerOf(sale, 'sold_price'),
    soldAt: reading.timeOf(sale, 'sold_at'),
    tradeState: reading.choiceOf(sale, 'trade_state', SoldSaleTradeState),
    cancellation: cancellation && {
      cancellationCause: reading.choiceOf(
        cancellation,
        'cancellation_cause',
        SaleCancellationCause,
      ),
      stockReturnState: reading.choiceOf(cancellation, 'stock_return_state', StockReturnState),
    },
    canRegisterReturn: reading.booleanOf(sale, 'can_register_return'),
    platformAccountId: reading.integerOf(sale, 'platform_account_id'),
    tradeToMessage: trade && {
      externalItemId: reading.textOf(trade, 'external_item_id'),
      urlId: reading.textOf(trade, 'url_id'),
      externalVariantId: reading.textOf(trade, 'external_variant_id'),
      externalSaleId: reading.nullableTextOf(trade, 'external_sale_id'),
    },
  };
};
