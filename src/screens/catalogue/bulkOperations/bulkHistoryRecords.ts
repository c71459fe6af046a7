import * as z from 'zod/mini';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  anyObject,
  eachOf,
  idText,
  listOf,
  openChoice,
  type RecordOf,
  record,
  time,
} from '#shared/serverClient/serverRecords.ts';
import { excludedPlatformCounts } from '../bands/excludedPlatforms.ts';
import { productNameOnScreen } from '../product/productName.ts';
import { BulkOperationItemState, STATES_WITH_REASON } from './bulkOperationItemState.ts';

const ITEM_COUNTS = {
  declinedReasonCounts: z._default(listOf(record({ reason: z.string(), itemCount: z.int() })), []),
  itemCountByState: eachOf(BulkOperationItemState, z.int()),
  excludedPlatformCounts,
};

/** How the items of an operation ended. */
export const finishedItemCounts = record(ITEM_COUNTS);

const BULK_OPERATION = {
  bulkOperationId: idText,
  /** Null for a kind that this version does not know. */
  operationKind: openChoice(BulkOperationKind),
  createdAt: time,
};

const bulkHistoryRecord = record({
  ...BULK_OPERATION,
  ...ITEM_COUNTS,
  itemCountByState: z.optional(ITEM_COUNTS.itemCountByState),
  /** Null while it runs. */
  finishedAt: z.nullable(time),
  wasAborted: z.boolean(),
  totalItemCount: z.int(),
  decidedItemCount: z.int(),
  /** The operation stopped half-way, and the seller is asked whether to go on. */
  isAwaitingResumeAnswer: z.boolean(),
});

export const bulkHistoryPage = record({
  bulkOperations: listOf(bulkHistoryRecord),
  /** All bulk operations of the seller. */
  totalCount: z.int(),
});

export const runningBulkOperation = record(
  {
    ...BULK_OPERATION,
    /** As the server names it. */
    operationKindText: z.string(),
    totalItemCount: z.int(),
    decidedItemCount: z.int(),
    pendingItemCount: z.int(),
    awaitingResultItemCount: z.int(),
    isAwaitingOperatingDevice: z.boolean(),
    wasAborted: z.boolean(),
    isAbortable: z._default(z.boolean(), true),
    isAwaitingResumeAnswer: z._default(z.boolean(), false),
    excludedPlatformCounts,
  },
  { operationKindText: 'operation_kind' },
);

const bulkOperationItem = record({
  bulkOperationItemId: idText,
  productId: z.nullable(z.int()),
  targetName: productNameOnScreen,
  /** A `BulkOperationItemState`, or a word that only the server knows yet. */
  state: z.string(),
  /** Also a `BulkOperationItemState`. */
  worstOutcome: z.nullable(z.string()),
  worstOutcomeReason: z.nullable(z.string()),
  errorNumber: z.nullable(z.string()),
}).check(
  z.refine(
    ({ errorNumber, state, worstOutcome, worstOutcomeReason }) =>
      !STATES_WITH_REASON.includes(state) ||
      ![worstOutcome, worstOutcomeReason, errorNumber].includes(null),
  ),
);

export const bulkOperationItemsPage = record(
  {
    ...BULK_OPERATION,
    /** As the server names it. */
    operationKindText: z.string(),
    items: listOf(bulkOperationItem),
    /** Counts what was read: all items, or the failed ones. */
    totalCount: z.int(),
    failedItemCount: z.int(),
    operationParameters: anyObject,
    /** The failed products of the whole operation. */
    failedProductIds: listOf(z.int()),
    canResendFailedItems: z.boolean(),
  },
  { operationKindText: 'operation_kind', items: 'bulk_operation_items' },
);

export type FinishedItemCounts = RecordOf<typeof finishedItemCounts>;
export type RunningBulkOperation = Omit<RecordOf<typeof runningBulkOperation>, 'operationKindText'>;
export type BulkHistoryPage = RecordOf<typeof bulkHistoryPage>;
export type BulkHistoryRecord = RecordOf<typeof bulkHistoryRecord>;
export type BulkOperationItemsPage = RecordOf<typeof bulkOperationItemsPage>;
export type BulkOperationItem = RecordOf<typeof bulkOperationItem>;

/** The failed products of an operation, sent once more as a new one. */
export type FailedItemsResend = Pick<
  BulkOperationItemsPage,
  'operationKind' | 'operationKindText' | 'operationParameters' | 'failedProductIds'
>;
