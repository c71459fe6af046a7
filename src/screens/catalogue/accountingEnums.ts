/** The date of a settlement that decides whether it falls into a period. */
export enum SettlementDateKind {
  SALES = 'SALES',
  ORDERED = 'ORDERED',
  PAID = 'PAID',
  SHIPPED = 'SHIPPED',
  COMPLETED = 'COMPLETED',
  TRANSFERRED = 'TRANSFERRED',
  CANCELLED = 'CANCELLED',
}

export enum TrendInterval {
  DAY = 'DAY',
  WEEK = 'WEEK',
  MONTH = 'MONTH',
}

export enum TaxSoftware {
  YAYOI = 'YAYOI',
  FREEE = 'FREEE',
  MONEY_FORWARD = 'MONEY_FORWARD',
}

/** How the fees of marketplace options go into a tax CSV export. */
export enum OptionFeeHandling {
  OUTPUT_TO_LEDGER_ACCOUNT = 'OUTPUT_TO_LEDGER_ACCOUNT',
  NOT_OUTPUT = 'NOT_OUTPUT',
}

/** A reversal cancels an earlier sale. */
export enum SettlementKind {
  SALE = 'SALE',
  REVERSAL = 'REVERSAL',
}

export enum SaleMatchState {
  MATCHED = 'MATCHED',
  SALE_NOT_RECORDED = 'SALE_NOT_RECORDED',
  MULTIPLE_CANDIDATES = 'MULTIPLE_CANDIDATES',
}

export enum ProductMatchState {
  MATCHED = 'MATCHED',
  NOT_MATCHED = 'NOT_MATCHED',
  CANDIDATES = 'CANDIDATES',
}
