import * as z from 'zod/mini';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { camelNamed, listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import type { ImportItem } from './importItems.ts';

export type BulkImportStart = {
  /** Stays the same when the start is sent again, so that the server knows it. */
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

export const bulkImportStarted = record({
  bulkOperationId: z.int(),
  /** An earlier sending, whose answer got lost, had started the import. By now it may have ended, or failed. */
  isAlreadyStarted: z.boolean(),
  declinedItems: listOf(
    record(
      {
        /** The item's place in the request. */
        itemPosition: z.int(),
        declineReason: z.enum(BulkImportDeclineReason),
        errorNumber: z.string(),
      },
      { declineReason: 'declined_reason' },
    ),
  ),
});

export const bulkImportItems = record({
  isFinished: z.boolean(),
  wasAborted: z.nullable(z.boolean()),
  importItems: listOf(
    record({
      bulkOperationItemId: z.int(),
      targetName: z.string(),
      state: z.enum(BulkOperationItemState),
      worstOutcome: z.nullable(z.enum(BulkOperationItemState)),
      worstOutcomeReason: z.nullable(z.string()),
      errorNumber: z.nullable(z.string()),
    }),
  ),
});

export enum AwaitingConfirmationKind {
  /** The linked product's stock differs from the listing's quantity. */
  LINK_QUANTITY_MISMATCH = 'LINK_QUANTITY_MISMATCH',
  ZERO_QUANTITY_VARIATIONS = 'ZERO_QUANTITY_VARIATIONS',
}

export enum LinkQuantityAnswer {
  KEEP_SELVIO_STOCK = 'KEEP_SELVIO_STOCK',
  COPY_PLATFORM_QUANTITY = 'COPY_PLATFORM_QUANTITY',
}

const AWAITING_IMPORT = {
  importRequestId: z.int(),
  targetName: z.string(),
  platformCode: z.string(),
};

/** An import that waits for the seller's answer. */
export const awaitingImportConfirmation = z.pipe(
  camelNamed,
  z.discriminatedUnion('confirmationKind', [
    z.object({
      ...AWAITING_IMPORT,
      confirmationKind: z.literal(AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH),
      linkQuantityMismatches: listOf(
        record({
          variationId: z.int(),
          variationName: z.nullable(z.string()),
          selvioStock: z.int(),
          platformQuantity: z.int(),
        }),
      ),
    }),
    z.object({
      ...AWAITING_IMPORT,
      confirmationKind: z.literal(AwaitingConfirmationKind.ZERO_QUANTITY_VARIATIONS),
      zeroQuantityVariations: listOf(
        record({ externalVariationId: z.string(), variationName: z.nullable(z.string()) }),
      ),
    }),
  ]),
);

export type ImportConfirmationAnswer = {
  readonly linkQuantityAnswer: LinkQuantityAnswer | null;
  readonly zeroQuantityAnswers: readonly {
    readonly externalVariationId: string;
    /** 0 keeps the variation sold out. */
    readonly restockQuantity: number;
  }[];
};

export type BulkImportStarted = RecordOf<typeof bulkImportStarted>;
export type BulkImportItems = RecordOf<typeof bulkImportItems>;
export type AwaitingImportConfirmation = RecordOf<typeof awaitingImportConfirmation>;
