import { useCallback, useEffect, useSyncExternalStore } from 'react';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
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
  const statuses = useSyncExternalStore(
    refreshPort?.listenForStatusChange ?? listenToNothing,
    refreshPort?.latestStatuses ?? (() => NO_STATUSES),
  );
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

const listenToNothing = () => () => {};
