import type { ImportItem } from './importItems.ts';

export type BulkImportStart = {
  /** The same for a start that is sent again. */
  readonly creatingRequestId: string;
  readonly importItems: readonly ImportItem[];
  readonly deviceId: string | null;
};

export enum BulkImportDeclineReason {
  PLATFORM_UNAVAILABLE = 'PLATFORM_UNAVAILABLE',
  PLATFORM_NOT_SELECTED = 'PLATFORM_NOT_SELECTED',
  ACCOUNT_RELEASED = 'ACCOUNT_RELEASED',
  PREVIOUSLY_LINKED_LISTING_IN_BULK = 'PREVIOUSLY_LINKED_LISTING_IN_BULK',
  PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED = 'PREVIOUSLY_LINKED_LISTING_NOT_CONFIRMED',
  ZERO_STOCK_LINK_NOT_ANSWERED = 'ZERO_STOCK_LINK_NOT_ANSWERED',
  SIMILAR_CANDIDATES_BEING_CHECKED = 'SIMILAR_CANDIDATES_BEING_CHECKED',
  SIMILAR_CANDIDATES_NOT_CONFIRMED = 'SIMILAR_CANDIDATES_NOT_CONFIRMED',
}

export type BulkImportStarted = {
  readonly bulkOperationId: number;
  readonly isAlreadyStarted: boolean;
  readonly declinedItems: readonly {
    /** The item's place in the request. */
    readonly itemPosition: number;
    readonly declineReason: BulkImportDeclineReason;
    readonly errorNumber: string;
  }[];
};

export enum BulkImportItemState {
  PENDING = 'PENDING',
  AWAITING_RESULT = 'AWAITING_RESULT',
  SUCCEEDED = 'SUCCEEDED',
  FAILED = 'FAILED',
  SUPERSEDED = 'SUPERSEDED',
  DECLINED = 'DECLINED',
  ABORTED = 'ABORTED',
  WARNING_HELD = 'WARNING_HELD',
  UNCERTAIN = 'UNCERTAIN',
  DISMISSED = 'DISMISSED',
}

export type BulkImportItems = {
  readonly bulkOperationId: number;
  readonly isFinished: boolean;
  readonly wasAborted: boolean | null;
  readonly importItems: readonly {
    readonly bulkOperationItemId: number;
    readonly targetName: string;
    readonly listingPlatformAccountId: number | null;
    readonly listingExternalItemId: string | null;
    readonly state: BulkImportItemState;
    readonly worstOutcome: BulkImportItemState | null;
    readonly worstOutcomeReason: string | null;
    readonly errorNumber: string | null;
  }[];
};

export enum AwaitingConfirmationKind {
  /** The linked product's stock differs from the listing's quantity. */
  LINK_QUANTITY_MISMATCH = 'LINK_QUANTITY_MISMATCH',
  ZERO_QUANTITY_VARIATIONS = 'ZERO_QUANTITY_VARIATIONS',
}

export enum LinkQuantityAnswer {
  KEEP_SELVIO_STOCK = 'KEEP_SELVIO_STOCK',
  COPY_PLATFORM_QUANTITY = 'COPY_PLATFORM_QUANTITY',
}

/** An import that waits for the seller's answer. */
export type AwaitingImportConfirmation = {
  readonly importRequestId: number;
  readonly targetName: string;
  readonly platformCode: string;
} & (
  | {
      readonly confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH;
      readonly linkQuantityMismatches: readonly {
        readonly variationId: number;
        readonly variationName: string | null;
        readonly selvioStock: number;
        readonly platformQuantity: number;
      }[];
    }
  | {
      readonly confirmationKind: AwaitingConfirmationKind.ZERO_QUANTITY_VARIATIONS;
      readonly zeroQuantityVariations: readonly {
        readonly externalVariationId: string;
        readonly variationName: string | null;
      }[];
    }
);

export type ImportConfirmationAnswer = {
  readonly linkQuantityAnswer: LinkQuantityAnswer | null;
  readonly zeroQuantityAnswers: readonly {
    readonly externalVariationId: string;
    /** 0 keeps the variation sold out. */
    readonly restockQuantity: number;
  }[];
};
