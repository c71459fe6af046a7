export enum SalesListKind {
  /** Sold, and the trade is in progress. */
  ACTIVE = 'ACTIVE',
  /** Finished trades included. */
  HISTORY = 'HISTORY',
}

export type SalesListSpec = {
  readonly platformCode: string;
  readonly listKind: SalesListKind;
};

export enum TradeState {
  IN_PROGRESS = 'IN_PROGRESS',
  COMPLETED = 'COMPLETED',
  CANCELLED = 'CANCELLED',
  EXPIRED = 'EXPIRED',
}

export type SoldListing = {
  readonly idInSalesList: string | null;
  readonly updateMarker: {
    readonly timestamp: Date;
    readonly orderStatus: string | null;
  } | null;
  readonly externalSaleIds: readonly string[];
  readonly externalItemId: string | null;
  readonly externalVariantId: string | null;
  readonly quantity: number;
  /** Yen. Null when the list doesn't tell it: the sale counts all the same. */
  readonly soldPrice: number | null;
  readonly tradeState: TradeState;
  readonly urlId: string | null;
  readonly listedAt: Date | null;
  /** Only where the list tells it. */
  readonly title?: string | null;
  /** Only where photos keep the image mark that Selvio puts into them. */
  readonly coverImageUrl?: string | null;
};

export type SalesListPageContent = {
  readonly soldListings: readonly SoldListing[];
  readonly emptyMessageShown: boolean;
};
