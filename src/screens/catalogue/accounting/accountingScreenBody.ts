import * as z from 'zod/mini';
import { listOf, type RecordOf, record, time } from '#shared/serverClient/serverRecords.ts';
import {
  ProductMatchState,
  SaleMatchState,
  SettlementDateKind,
  SettlementKind,
} from '../accountingEnums.ts';

export type AccountingScreenQuery = {
  readonly dateKind: SettlementDateKind;
  /** Dates in Japan such as 2026-03-07, both included. */
  readonly periodFrom: string;
  readonly periodTo: string;
  /** How many settlements of the period come before the page. */
  readonly offset: number;
  readonly limit: number;
};

/** Whole numbers in the currency's smallest unit, as the server added them up. */
export const AMOUNTS = {
  grossAmount: z.int(),
  feeAmount: z.int(),
  sellerShippingAmount: z.int(),
  /** Fees for options of the marketplace, such as a collection. */
  optionFeeAmount: z.int(),
  donationAmount: z.int(),
  /** What remains to the seller. */
  netAmount: z.int(),
};

export const accountingSettlement = record({
  ...AMOUNTS,
  settlementId: z.int(),
  platformCode: z.string(),
  settlementKind: z.enum(SettlementKind),
  productName: z.nullable(z.string()),
  quantity: z.nullable(z.int()),
  occurredAt: time,
  /** The sale that a reversal cancels. */
  reversedSettlementId: z.nullable(z.int()),
  /** The reversals that cancel a sale. */
  reversalSettlementIds: listOf(z.int()),
  isReversalWithoutOriginalSale: z.boolean(),
  /** The sale that matches, or the candidates. */
  saleMatch: record({
    saleMatchState: z.enum(SaleMatchState),
    sales: listOf(record({ saleId: z.int(), soldAt: time })),
  }),
  /** The product that matches, or the candidates. */
  productMatch: record({
    productMatchState: z.enum(ProductMatchState),
    products: listOf(
      record({
        productId: z.int(),
        name: z.string(),
        /** Its address grants access by itself: never log it. */
        coverImage: record({ signedUrl: z.string() }),
      }),
    ),
  }),
});

/** The currency is an ISO 4217 code. */
const CURRENCY_TOTAL = { ...AMOUNTS, currency: z.string(), settlementCount: z.int() };
const currencyTotal = record(CURRENCY_TOTAL);

/** The dates that a marketplace can call the day of the sale. */
const { SALES: _, ...SALES_DATE_KINDS } = SettlementDateKind;

/** One page of a period's settlements, with the totals of the whole period. */
export const accountingScreenBody = record(
  {
    settlements: listOf(accountingSettlement),
    totalCount: z.int(),
    /** Without a date of the chosen kind: neither listed nor in the totals. */
    settlementsWithoutDateKindCount: z.int(),
    /** Of `settlementsWithoutDateKindCount`, those that still lack the date of the sale. */
    settlementsWithoutSalesDate: listOf(
      record({
        platformCode: z.string(),
        salesDateKind: z.nullable(z.enum(SALES_DATE_KINDS)),
        settlementCount: z.int(),
      }),
    ),
    platformTotals: listOf(record({ ...CURRENCY_TOTAL, platformCode: z.string() })),
    currencyTotals: listOf(currencyTotal),
    /** How far the settlements of each marketplace are imported. */
    settlementImportColumns: listOf(
      record({
        platformCode: z.string(),
        hasSettlementSourceSpec: z.boolean(),
        /** Null before the first import. */
        importedUntilAt: z.nullable(time),
        /** The marketplace changed its pages, and Selvio is being adapted. */
        isShapeChangeBeingFixed: z.boolean(),
      }),
    ),
  },
  { settlementsWithoutSalesDate: 'settlements_without_sales_date_by_platform' },
);

export type AccountingScreenBody = RecordOf<typeof accountingScreenBody>;
export type AccountingSettlement = RecordOf<typeof accountingSettlement>;
export type CurrencyTotal = RecordOf<typeof currencyTotal>;
export type SettlementAmounts = Pick<CurrencyTotal, keyof typeof AMOUNTS>;
export type SettlementImportColumn = AccountingScreenBody['settlementImportColumns'][number];
