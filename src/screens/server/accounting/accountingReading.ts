import type {
  AccountingScreenBody,
  AccountingSettlement,
  CurrencyTotal,
  SettlementAmounts,
} from '#screens/catalogue/accounting/accountingScreenBody.ts';
import {
  ProductMatchState,
  SaleMatchState,
  SettlementDateKind,
  SettlementKind,
  TrendInterval,
} from '#screens/catalogue/accountingEnums.ts';
import type { SalesTrend, SalesTrendPoint } from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const accountingScreenBodyOf: BodyReader<AccountingScreenBody> = (body, reading) => ({
  settlements: objectsOf(reading, body, 'settlements').map((settlement) =>
    settlementOf(settlement, reading),
  ),
  totalCount: reading.integerOf(body, 'total_count'),
  settlementsWithoutDateKindCount: reading.integerOf(body, 'settlements_without_date_kind_count'),
  settlementsWithoutSalesDate: objectsOf(
    reading,
    body,
    'settlements_without_sales_date_by_platform',
  ).map((platform) => ({
    platformCode: reading.textOf(platform, 'platform_code'),
    salesDateKind: reading.nullableChoiceOf(platform, 'sales_date_kind', SALES_DATE_KINDS),
    settlementCount: reading.integerOf(platform, 'settlement_count'),
  })),
  platformTotals: objectsOf(reading, body, 'platform_totals').map((total) => ({
    platformCode: reading.textOf(total, 'platform_code'),
    ...totalOf(total, reading),
  })),
  currencyTotals: objectsOf(reading, body, 'currency_totals').map((total) =>
    totalOf(total, reading),
  ),
  settlementImportColumns: objectsOf(reading, body, 'settlement_import_columns').map((column) => ({
    platformCode: reading.textOf(column, 'platform_code'),
    hasSettlementSourceSpec: reading.booleanOf(column, 'has_settlement_source_spec'),
    importedUntilAt: reading.nullableTimeOf(column, 'imported_until_at'),
    isShapeChangeBeingFixed: reading.booleanOf(column, 'is_shape_change_being_fixed'),
  })),
});

export const salesTrendOf: BodyReader<SalesTrend> = (body, reading) => ({
  trendInterval: reading.choiceOf(body, 'trend_interval', TrendInterval),
  trendSpans: objectsOf(reading, body, 'trend_spans').map((span) => ({
    startsOn: reading.textOf(span, 'starts_on'),
    endsOn: reading.textOf(span, 'ends_on'),
  })),
  currencySeries: objectsOf(reading, body, 'currency_series').map((series) =>
    seriesOf(series, reading),
  ),
  platformSeries: objectsOf(reading, body, 'platform_series').map((series) => ({
    platformCode: reading.textOf(series, 'platform_code'),
    ...seriesOf(series, reading),
  })),
});

/** The dates that a marketplace can call the day of the sale. */
const { SALES: _, ...SALES_DATE_KINDS } = SettlementDateKind;

const settlementOf: BodyReader<AccountingSettlement> = (settlement, reading) => {
  const saleMatch = reading.objectOf(settlement.sale_match, 'sale_match');
  const productMatch = reading.objectOf(settlement.product_match, 'product_match');
  return {
    settlementId: reading.integerOf(settlement, 'settlement_id'),
    platformCode: reading.textOf(settlement, 'platform_code'),
    settlementKind: reading.choiceOf(settlement, 'settlement_kind', SettlementKind),
    externalSettlementId: reading.textOf(settlement, 'external_settlement_id'),
    saleReferenceId: reading.textOf(settlement, 'sale_reference_id'),
    productName: reading.nullableTextOf(settlement, 'product_name'),
    quantity: reading.nullableIntegerOf(settlement, 'quantity'),
    occurredAt: reading.timeOf(settlement, 'occurred_at'),
    reversedSettlementId: reading.nullableIntegerOf(settlement, 'reversed_settlement_id'),
    reversalSettlementIds: reading.integerListOf(settlement, 'reversal_settlement_ids'),
    isReversalWithoutOriginalSale: reading.booleanOf(
      settlement,
      'is_reversal_without_original_sale',
    ),
    ...amountsOf(settlement, reading),
    saleMatchState: reading.choiceOf(saleMatch, 'sale_match_state', SaleMatchState),
    matchedSales: objectsOf(reading, saleMatch, 'sales').map((sale) => ({
      saleId: reading.integerOf(sale, 'sale_id'),
      soldAt: reading.timeOf(sale, 'sold_at'),
    })),
    productMatchState: reading.choiceOf(productMatch, 'product_match_state', ProductMatchState),
    matchedProducts: objectsOf(reading, productMatch, 'products').map((product) =>
      matchedProductOf(product, reading),
    ),
  };
};

const matchedProductOf: BodyReader<AccountingSettlement['matchedProducts'][number]> = (
  product,
  reading,
) => {
  const coverImage = reading.objectOf(product.cover_image, 'cover_image');
  return {
    productId: reading.integerOf(product, 'product_id'),
    name: reading.textOf(product, 'name'),
    coverImagePath: reading.textOf(coverImage, 'path'),
    coverImageSignedUrl: reading.textOf(coverImage, 'signed_url'),
  };
};

const totalOf: BodyReader<CurrencyTotal> = (total, reading) => ({
  currency: reading.textOf(total, 'currency'),
  ...countAndAmountsOf(total, reading),
});

function seriesOf(series: BodyObject, reading: ServerBodyReading) {
  return {
    currency: reading.textOf(series, 'currency'),
    points: objectsOf(reading, series, 'points').map((point) => countAndAmountsOf(point, reading)),
  };
}

const countAndAmountsOf: BodyReader<SalesTrendPoint> = (body, reading) => ({
  settlementCount: reading.integerOf(body, 'settlement_count'),
  ...amountsOf(body, reading),
});

const amountsOf: BodyReader<SettlementAmounts> = (body, reading) => ({
  grossAmount: reading.integerOf(body, 'gross_amount'),
  feeAmount: reading.integerOf(body, 'fee_amount'),
  sellerShippingAmount: reading.integerOf(body, 'seller_shipping_amount'),
  optionFeeAmount: reading.integerOf(body, 'option_fee_amount'),
  donationAmount: reading.integerOf(body, 'donation_amount'),
  netAmount: reading.integerOf(body, 'net_amount'),
});
