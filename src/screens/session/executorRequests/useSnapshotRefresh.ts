import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import {
  SnapshotRefreshSkippedReason,
  SnapshotRefreshStatusKind,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import {
  hasReadingAccount,
  type SnapshotRefreshStatusesOnScreen,
} from './executorRequestResult.ts';
import type { ExecutorSnapshotRefreshScreenPort } from './executorScreenPorts.ts';

export type SnapshotRefreshPort = Pick<
  ExecutorSnapshotRefreshScreenPort,
  'latestStatuses' | 'listenForStatusChange' | 'requestSnapshotRefresh' | 'rereadStatuses'
>;

const STATUS_READING_INTERVAL_MILLISECONDS = 2000;
const NO_STATUSES: SnapshotRefreshStatusesOnScreen = new Map();
const PAUSE_BEFORE_SECOND_REQUEST_MILLISECONDS = 3000;

/** Has the executor read the accounts' selling lists, when the view opens and when asked to. */
export function useSnapshotRefresh(
  refreshPort: SnapshotRefreshPort | null,
  accountIds: readonly number[],
): {
  /** Null where nobody can be asked. */
  readonly readingStatusByAccountId: SnapshotRefreshStatusesOnScreen | null;
  readonly readAccountCount: number;
  readonly refreshSnapshots: () => Promise<void>;
} {
  const refreshSnapshots = useCallback(async () => {
    if (accountIds.length > 0) await refreshPort?.requestSnapshotRefresh(accountIds);
  }, [refreshPort, accountIds]);
  useEffect(() => void refreshSnapshots(), [refreshSnapshots]);
  const latestStatuses = useSyncExternalStore(
    refreshPort?.listenForStatusChange ?? listenToNothing,
    refreshPort?.latestStatuses ?? (() => NO_STATUSES),
  );
  const statuses = useSecondRequest(refreshPort, latestStatuses);
  const isReading = hasReadingAccount(statuses);
  const rereadStatuses = useCallback(async () => {
    if (isReading) await refreshPort?.rereadStatuses();
  }, [refreshPort, isReading]);
  useRepeatedReread(rereadStatuses, STATUS_READING_INTERVAL_MILLISECONDS);
  return {
    readingStatusByAccountId: refreshPort && statuses,
    readAccountCount: [...statuses.values()].filter(
      ({ kind }) => kind === SnapshotRefreshStatusKind.READ,
    ).length,
    refreshSnapshots,
  };
}

/**
 * The executor doesn't know an account yet that the seller has added a moment ago. It is asked once more
 * before the seller hears of it.
 */
function useSecondRequest(
  refreshPort: SnapshotRefreshPort | null,
  statuses: SnapshotRefreshStatusesOnScreen,
): SnapshotRefreshStatusesOnScreen {
  const [askedTwice, setAskedTwice] = useState<readonly number[]>([]);
  // As a text it stays the same while the statuses are read again.
  const idsText = [...statuses]
    .flatMap(([accountId, status]) =>
      status.kind === SnapshotRefreshStatusKind.SKIPPED &&
      status.skippedReason === SnapshotRefreshSkippedReason.JOB_LEFT_QUEUE &&
      !askedTwice.includes(accountId)
        ? [accountId]
        : [],
    )
    .join(' ');
  const idsToAskAgain = useMemo(
    () => (idsText === '' ? [] : idsText.split(' ').map(Number)),
    [idsText],
  );
  useEffect(() => {
    if (!refreshPort || idsToAskAgain.length === 0) return;
    const timer = setTimeout(async () => {
      await refreshPort.requestSnapshotRefresh(idsToAskAgain);
      setAskedTwice((accountIds) => [...accountIds, ...idsToAskAgain]);
    }, PAUSE_BEFORE_SECOND_REQUEST_MILLISECONDS);
    return () => clearTimeout(timer);
  }, [refreshPort, idsToAskAgain]);
  return useMemo(
    () =>
      new Map(
        [...statuses].map(([accountId, status]) => [
          accountId,
          idsToAskAgain.includes(accountId) ? { kind: SnapshotRefreshStatusKind.READING } : status,
        ]),
      ),
    [statuses, idsToAskAgain],
  );
}

const listenToNothing = () => () => {};
