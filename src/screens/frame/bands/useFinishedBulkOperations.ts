import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { BulkOperationInFrame } from '#screens/navigation/frameBandsHandedDown.tsx';
import {
  type FinishedBulkOperation,
  finishedBulkOperationsAfterDismissal,
  finishedBulkOperationsAfterOutcomeReading,
  finishedBulkOperationsAfterReading,
  isAwaitingAnswer,
  OutcomeReadingKind,
  type WatchedBulkOperation,
} from './finishedBulkOperations.ts';
import { BandAbortViewKind, type FrameBandsReading, frameBandsViewOf } from './frameBandsPolicy.ts';
import type { FrameBandsPorts } from './useFrameBands.ts';

/** What finished while the frame was shown, each with its result. */
export function useFinishedBulkOperations(
  { serverPort }: FrameBandsPorts,
  bandsReading: FrameBandsReading | null,
): {
  readonly finished: readonly FinishedBulkOperation[];
  readonly dismissFinished: (bulkOperationId: string) => void;
  /** Watches an operation that may end before any reading shows it. */
  readonly watchStarted: (started: BulkOperationInFrame) => void;
} {
  const [finished, setFinished] = useState<readonly FinishedBulkOperation[]>([]);
  const latestFinished = useLatestValue(finished);
  const watched = useRef<readonly WatchedBulkOperation[] | null>(null);

  // Runs before the browser draws: without any line for a moment, the screen would jump.
  useLayoutEffect(() => {
    const readOutcome = async (bulkOperationId: string) => {
      const [outcome, counts] = await Promise.all([
        serverPort.readFinishedBulkOperationOutcome(bulkOperationId),
        serverPort.readFinishedItemCounts(bulkOperationId),
      ]);
      setFinished((all) =>
        finishedBulkOperationsAfterOutcomeReading(all, bulkOperationId, outcome, counts),
      );
    };

    if (bandsReading?.runningBulkOperationsAnswer.kind !== ServerAnswerKind.DONE) return;
    const before = watched.current;
    const current = frameBandsViewOf(bandsReading).bulkOperationBands;
    watched.current = current;
    const known = latestFinished.current;
    for (const operation of finishedBulkOperationsAfterReading(known, before, current)) {
      if (!known.includes(operation)) void readOutcome(operation.bulkOperationId);
    }
    // Until its outcome is read, an operation with failures looks like any other.
    for (const operation of known) {
      const isUnread = operation.outcomeReading.kind === OutcomeReadingKind.NOT_READ;
      if (isUnread || isAwaitingAnswer(operation)) void readOutcome(operation.bulkOperationId);
    }
    setFinished((all) => finishedBulkOperationsAfterReading(all, before, current));
  }, [bandsReading, serverPort, latestFinished]);

  const dismissFinished = useCallback(
    (bulkOperationId: string) =>
      setFinished((all) => finishedBulkOperationsAfterDismissal(all, bulkOperationId)),
    [],
  );
  const watchStarted = useCallback(
    ({ bulkOperationId, itemCount, operationKind }: BulkOperationInFrame) => {
      const others = watched.current ?? [];
      if (others.some((one) => one.bulkOperationId === bulkOperationId)) return;
      const started = {
        bulkOperationId,
        operationKind,
        abort: { kind: BandAbortViewKind.NONE },
        decidedItemCount: itemCount,
        totalItemCount: itemCount,
        isListingJustStarted: operationKind === BulkOperationKind.START_LISTING,
      } as const;
      watched.current = [...others, started];
    },
    [],
  );
  return { finished, dismissFinished, watchStarted };
}
