import { useCallback, useEffect, useRef, useState } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import {
  FailedItemCountReadingKind,
  type FinishedBulkOperation,
  finishedBulkOperationsAfterDismissal,
  finishedBulkOperationsAfterItemStateCounts,
  finishedBulkOperationsAfterOutcomeReading,
  finishedBulkOperationsAfterReading,
} from './finishedBulkOperations.ts';
import {
  type BulkOperationBand,
  type FrameBandsReading,
  frameBandsViewOf,
} from './frameBandsPolicy.ts';
import type { FrameBandsPorts } from './useFrameBands.ts';

/** What finished while the frame was shown, each with its result. */
export function useFinishedBulkOperations(
  { serverPort }: FrameBandsPorts,
  bandsReading: FrameBandsReading | null,
): {
  readonly finished: readonly FinishedBulkOperation[];
  readonly dismissFinished: (bulkOperationId: string) => void;
} {
  const [finished, setFinished] = useState<readonly FinishedBulkOperation[]>([]);
  const latestFinished = useLatestValue(finished);
  const previousBands = useRef<readonly BulkOperationBand[] | null>(null);

  useEffect(() => {
    const readResult = async (bulkOperationId: string) => {
      const outcome = await serverPort.readFinishedBulkOperationOutcome(bulkOperationId);
      setFinished((all) =>
        finishedBulkOperationsAfterOutcomeReading(all, bulkOperationId, outcome),
      );
    };
    const readCounts = async (bulkOperationId: string) => {
      const counts = await serverPort.readFinishedItemStateCounts(bulkOperationId);
      setFinished((all) =>
        finishedBulkOperationsAfterItemStateCounts(all, bulkOperationId, counts),
      );
    };

    if (bandsReading?.runningBulkOperationsAnswer.kind !== ServerAnswerKind.DONE) return;
    const before = previousBands.current;
    const current = frameBandsViewOf(bandsReading).bulkOperationBands;
    previousBands.current = current;
    const known = latestFinished.current;
    for (const operation of finishedBulkOperationsAfterReading(known, before, current)) {
      if (known.includes(operation)) continue;
      void readResult(operation.bulkOperationId);
      void readCounts(operation.bulkOperationId);
    }
    // Until it is known, failures would pass for an end like any other.
    for (const { bulkOperationId, failedItemCountReading } of known) {
      if (failedItemCountReading.kind === FailedItemCountReadingKind.NOT_READ) {
        void readResult(bulkOperationId);
      }
    }
    setFinished((all) => finishedBulkOperationsAfterReading(all, before, current));
  }, [bandsReading, serverPort, latestFinished]);

  const dismissFinished = useCallback(
    (bulkOperationId: string) =>
      setFinished((all) => finishedBulkOperationsAfterDismissal(all, bulkOperationId)),
    [],
  );
  return { finished, dismissFinished };
}
