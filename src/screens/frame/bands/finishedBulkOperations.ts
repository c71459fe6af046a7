import type { FinishedItemCounts } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { BandAbortViewKind, type BulkOperationBand } from './frameBandsPolicy.ts';

export enum OutcomeReadingKind {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

type OutcomeReading =
  | { readonly kind: OutcomeReadingKind.READING | OutcomeReadingKind.NOT_READ }
  | { readonly kind: OutcomeReadingKind.READ; readonly outcome: BulkOperationOutcome };

export type BulkOperationOutcome = {
  readonly failedItemCount: number;
  /** Null where the server tells none. */
  readonly itemCounts: FinishedItemCounts | null;
};

export type FinishedBulkOperation = Omit<WatchedBulkOperation, 'abort'> & {
  readonly wasAborted: boolean;
  readonly outcomeReading: OutcomeReading;
};

/** An operation that ran at the last reading, or was started since. */
export type WatchedBulkOperation = Pick<
  BulkOperationBand,
  'bulkOperationId' | 'operationKind' | 'abort' | 'decidedItemCount' | 'totalItemCount'
> & {
  /** A listing started since the last reading. If the next one shows it as over, it is planned for later. */
  readonly isListingJustStarted?: boolean;
};

/** The latest first. */
type FinishedBulkOperations = readonly FinishedBulkOperation[];

/**
 * Whatever was watched at the last reading and no longer runs has finished. It may go on later: at the time for
 * which a listing is planned, or once the seller has answered.
 */
export function finishedBulkOperationsAfterReading(
  earlierFinished: FinishedBulkOperations,
  /** Null at the first reading, which can't tell what finished. */
  watched: readonly WatchedBulkOperation[] | null,
  currentBands: readonly BulkOperationBand[],
): FinishedBulkOperations {
  const runningIds = new Set(currentBands.map(({ bulkOperationId }) => bulkOperationId));
  const finished = earlierFinished.filter(
    ({ bulkOperationId }) => !runningIds.has(bulkOperationId),
  );
  const knownIds = new Set([...runningIds, ...finished.map((known) => known.bulkOperationId)]);
  const newlyFinished = (watched ?? []).filter((one) => !knownIds.has(one.bulkOperationId));
  if (newlyFinished.length === 0) return finished;
  return [
    ...newlyFinished.toReversed().map(finishedBulkOperationOf),
    ...finished.filter(
      (operation) =>
        operation.outcomeReading.kind !== OutcomeReadingKind.READ || needsSeller(operation),
    ),
  ];
}

export function finishedBulkOperationsAfterOutcomeReading(
  finished: FinishedBulkOperations,
  bulkOperationId: string,
  answer: ServerAnswer<{ readonly failedItemCount: number; readonly wasAborted: boolean }>,
  countsAnswer: ServerAnswer<FinishedItemCounts | null>,
): FinishedBulkOperations {
  return finished.map((operation) => {
    if (operation.bulkOperationId !== bulkOperationId) return operation;
    if (answer.kind !== ServerAnswerKind.DONE || countsAnswer.kind !== ServerAnswerKind.DONE) {
      return { ...operation, outcomeReading: { kind: OutcomeReadingKind.NOT_READ } };
    }
    const { failedItemCount, wasAborted } = answer.doneBody;
    const itemCounts = countsAnswer.doneBody;
    const outcome = { failedItemCount, itemCounts };
    return {
      ...operation,
      // Items were still decided between the last reading and the operation's end.
      decidedItemCount: itemCounts
        ? operation.totalItemCount - itemCounts.itemCountByState.ABORTED
        : operation.decidedItemCount,
      wasAborted,
      outcomeReading: { kind: OutcomeReadingKind.READ, outcome },
    };
  });
}

export function finishedBulkOperationsAfterDismissal(
  finished: FinishedBulkOperations,
  bulkOperationId: string,
): FinishedBulkOperations {
  return finished.filter((operation) => operation.bulkOperationId !== bulkOperationId);
}

/** Something was not done, or waits for an answer. */
export function needsSeller(operation: FinishedBulkOperation): boolean {
  const outcome = outcomeOf(operation);
  return (outcome !== null && undoneItemCountOf(outcome) > 0) || isAwaitingAnswer(operation);
}

/**
 * Whether the seller has still to answer something. The answer may settle an import without another run, so
 * the outcome has to be read again.
 */
export function isAwaitingAnswer(operation: FinishedBulkOperation): boolean {
  return (outcomeOf(operation)?.itemCounts?.itemCountByState.WARNING_HELD ?? 0) > 0;
}

/** Null while it isn't read, and when it can't be. */
export function outcomeOf({ outcomeReading }: FinishedBulkOperation): BulkOperationOutcome | null {
  return outcomeReading.kind === OutcomeReadingKind.READ ? outcomeReading.outcome : null;
}

/** Declined items count as undone: the preview had promised them. */
export function undoneItemCountOf({ failedItemCount, itemCounts }: BulkOperationOutcome): number {
  return failedItemCount + (itemCounts?.itemCountByState.DECLINED ?? 0);
}

function finishedBulkOperationOf({
  abort,
  ...watched
}: WatchedBulkOperation): FinishedBulkOperation {
  return {
    bulkOperationId: watched.bulkOperationId,
    operationKind: watched.operationKind,
    decidedItemCount: watched.decidedItemCount,
    totalItemCount: watched.totalItemCount,
    isListingJustStarted: watched.isListingJustStarted ?? false,
    wasAborted: abort.kind === BandAbortViewKind.ABORTED,
    outcomeReading: { kind: OutcomeReadingKind.READING },
  };
}
