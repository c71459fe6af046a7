import type { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import type { ExcludedPlatformCount } from '../bands/excludedPlatforms.ts';
import type { ItemStateCounts } from './bulkOperationItemState.ts';

export type BulkHistoryPage = {
  readonly bulkOperations: readonly BulkHistoryRecord[];
  /** All bulk operations of the seller. */
  readonly totalCount: number;
};

export type BulkHistoryRecord = {
  readonly bulkOperationId: string;
  /** Null for a kind that this version does not know. */
  readonly operationKind: BulkOperationKind | null;
  readonly createdAt: Date;
  /** Null while it runs. */
  readonly finishedAt: Date | null;
  readonly wasAborted: boolean;
  readonly totalItemCount: number;
  readonly decidedItemCount: number;
  /** It stopped half-way, and the seller is asked whether to go on. */
  readonly isAwaitingResumeAnswer: boolean;
  readonly excludedPlatformCounts: readonly ExcludedPlatformCount[];
  readonly declinedReasonCounts: readonly {
    readonly reason: string;
    readonly itemCount: number;
  }[];
  readonly itemStateCounts?: ItemStateCounts;
};

export type FinishedItemCounts = ItemStateCounts & Pick<BulkHistoryRecord, 'declinedReasonCounts'>;

export type BulkOperationItemsPage = {
  readonly bulkOperationId: string;
  /** Null for a kind that this version does not know. */
  readonly operationKind: BulkOperationKind | null;
  /** As the server names it. */
  readonly operationKindText: string;
  readonly createdAt: Date;
  readonly items: readonly BulkOperationItem[];
  /** Of what was read: all items, or the failed ones. */
  readonly totalCount: number;
  readonly failedItemCount: number;
  /** As the server gave them. */
  readonly operationParameters: Readonly<Record<string, unknown>>;
  /** Of the whole operation. */
  readonly failedProductIds: readonly number[];
  readonly canResendFailedItems: boolean;
};

export type BulkOperationItem = {
  readonly bulkOperationItemId: string;
  readonly productId: number | null;
  readonly targetName: string;
  /** A `BulkOperationItemState`, or a word that only the server knows yet. */
  readonly state: string;
  /** The name of a state, too. */
  readonly worstOutcome: string | null;
  readonly worstOutcomeReason: string | null;
  readonly errorNumber: string | null;
};

/** The failed products of an operation, sent once more as a new one. */
export type FailedItemsResend = Pick<
  BulkOperationItemsPage,
  'operationKind' | 'operationKindText' | 'operationParameters' | 'failedProductIds'
> & { readonly creatingRequestId: string };
