import type {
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

/** One page of a period's settlements, with the totals of the whole period. */
export type AccountingScreenBody = {
  readonly settlements: readonly AccountingSettlement[];
  readonly totalCount: number;
  /** Without a date of the chosen kind: neither listed nor in the totals. */
  readonly settlementsWithoutDateKindCount: number;
  /** Of these, the ones that still lack the date that counts as the day of the sale. */
  readonly settlementsWithoutSalesDate: readonly {
    readonly platformCode: string;
    readonly salesDateKind: Exclude<SettlementDateKind, SettlementDateKind.SALES> | null;
    readonly settlementCount: number;
  }[];
  readonly platformTotals: readonly PlatformTotal[];
  readonly currencyTotals: readonly CurrencyTotal[];
  readonly settlementImportColumns: readonly SettlementImportColumn[];
};

/** Whole numbers in the currency's smallest unit, as the server added them up. */
export type SettlementAmounts = {
  readonly grossAmount: number;
  readonly feeAmount: number;
  readonly sellerShippingAmount: number;
  /** Fees for options of the marketplace, such as a collection. */
  readonly optionFeeAmount: number;
  readonly donationAmount: number;
  /** What remains to the seller. */
  readonly netAmount: number;
};

export type AccountingSettlement = SettlementAmounts & {
  readonly settlementId: number;
  readonly platformCode: string;
  readonly settlementKind: SettlementKind;
  readonly externalSettlementId: string;
  readonly saleReferenceId: string;
  readonly productName: string | null;
  readonly quantity: number | null;
  readonly occurredAt: Date;
  /** The sale that a reversal cancels. */
  readonly reversedSettlementId: number | null;
  /** The reversals that cancel a sale. */
  readonly reversalSettlementIds: readonly number[];
  readonly isReversalWithoutOriginalSale: boolean;
  readonly saleMatchState: SaleMatchState;
  /** The sale that matches, or the candidates. */
  readonly matchedSales: readonly { readonly saleId: number; readonly soldAt: Date }[];
  readonly productMatchState: ProductMatchState;
  /** The product that matches, or the candidates. */
  readonly matchedProducts: readonly {
    readonly productId: number;
    readonly name: string;
    readonly coverImagePath: string;
    /** Grants access by itself: never log it. */
    readonly coverImageSignedUrl: string;
  }[];
};

export type CurrencyTotal = SettlementAmounts & {
  /** An ISO 4217 code. */
  readonly currency: string;
  readonly settlementCount: number;
};

export type PlatformTotal = CurrencyTotal & { readonly platformCode: string };

/** How far the settlements of a marketplace are imported. */
export type SettlementImportColumn = {
  readonly platformCode: string;
  readonly hasSettlementSourceSpec: boolean;
  /** Null before the first import. */
  readonly importedUntilAt: Date | null;
  /** The marketplace changed its pages, and Selvio is being adapted. */
  readonly isShapeChangeBeingFixed: boolean;
};
