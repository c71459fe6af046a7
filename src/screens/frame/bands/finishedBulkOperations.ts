import type { ItemStateCounts } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { BandAbortViewKind, type BulkOperationBand } from './frameBandsPolicy.ts';

export enum FailedItemCountReadingKind {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
}

type FailedItemCountReading =
  | { readonly kind: FailedItemCountReadingKind.READING | FailedItemCountReadingKind.NOT_READ }
  | { readonly kind: FailedItemCountReadingKind.READ; readonly failedItemCount: number };

export type FinishedBulkOperation = Pick<
  BulkOperationBand,
  'bulkOperationId' | 'decidedItemCount' | 'totalItemCount'
> & {
  readonly sentenceLabel: string;
  readonly wasAborted: boolean;
  readonly failedItemCountReading: FailedItemCountReading;
  /** Missing until they are found in the history. */
  readonly itemStateCounts?: ItemStateCounts;
};

/** The latest first. */
type FinishedBulkOperations = readonly FinishedBulkOperation[];

/** Whatever ran at the last reading and no longer does has finished. */
export function finishedBulkOperationsAfterReading(
  finished: FinishedBulkOperations,
  /** Null at the first reading, which can't tell what finished. */
  previousBands: readonly BulkOperationBand[] | null,
  currentBands: readonly BulkOperationBand[],
): FinishedBulkOperations {
  const knownIds = new Set([...currentBands, ...finished].map((known) => known.bulkOperationId));
  const newlyFinished = (previousBands ?? []).filter((band) => !knownIds.has(band.bulkOperationId));
  if (newlyFinished.length === 0) return finished;
  return [
    ...newlyFinished.toReversed().map(finishedBulkOperationOf),
    ...finished.filter(({ failedItemCountReading: reading }) => !isWithoutFailures(reading)),
  ];
}

export function finishedBulkOperationsAfterOutcomeReading(
  finished: FinishedBulkOperations,
  bulkOperationId: string,
  answer: ServerAnswer<{ readonly failedItemCount: number; readonly wasAborted: boolean }>,
): FinishedBulkOperations {
  return withChanged(finished, bulkOperationId, (operation) => {
    if (answer.kind !== ServerAnswerKind.DONE) {
      return {
        ...operation,
        failedItemCountReading: { kind: FailedItemCountReadingKind.NOT_READ },
      };
    }
    const { failedItemCount, wasAborted } = answer.doneBody;
    return {
      ...operation,
      wasAborted,
      failedItemCountReading: { kind: FailedItemCountReadingKind.READ, failedItemCount },
    };
  });
}

export function finishedBulkOperationsAfterItemStateCounts(
  finished: FinishedBulkOperations,
  bulkOperationId: string,
  answer: ServerAnswer<ItemStateCounts | null>,
): FinishedBulkOperations {
  if (answer.kind !== ServerAnswerKind.DONE || answer.doneBody === null) return finished;
  const itemStateCounts = answer.doneBody;
  return withChanged(finished, bulkOperationId, (operation) => ({ ...operation, itemStateCounts }));
}

export function finishedBulkOperationsAfterDismissal(
  finished: FinishedBulkOperations,
  bulkOperationId: string,
): FinishedBulkOperations {
  return finished.filter((operation) => operation.bulkOperationId !== bulkOperationId);
}

function finishedBulkOperationOf({
  bulkOperationId,
  wording,
  abort,
  decidedItemCount,
  totalItemCount,
}: BulkOperationBand): FinishedBulkOperation {
  return {
    bulkOperationId,
    sentenceLabel: wording.sentenceLabel,
    wasAborted: abort.kind === BandAbortViewKind.ABORTED,
    decidedItemCount,
    totalItemCount,
    failedItemCountReading: { kind: FailedItemCountReadingKind.READING },
  };
}

function isWithoutFailures(reading: FailedItemCountReading): boolean {
  return reading.kind === FailedItemCountReadingKind.READ && reading.failedItemCount === 0;
}

function withChanged(
  finished: FinishedBulkOperations,
  bulkOperationId: string,
  change: (operation: FinishedBulkOperation) => FinishedBulkOperation,
): FinishedBulkOperations {
  return finished.map((operation) =>
    operation.bulkOperationId === bulkOperationId ? change(operation) : operation,
  );
}
