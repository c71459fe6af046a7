import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import type { SnapshotRefreshStatusesOnScreen } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { SnapshotRefreshPort } from './importScreenPorts.ts';
import type { ImportScreenSetup } from './snapshots/listingSnapshots.ts';

const NO_STATUSES: SnapshotRefreshStatusesOnScreen = new Map();

/** Has the executor read the selling lists of all accounts, when the screen opens and when asked to. */
export function useSnapshotRefresh(
  refreshPort: SnapshotRefreshPort | null,
  { platformAccounts }: Pick<ImportScreenSetup, 'platformAccounts'>,
): {
  /** Null where nobody can be asked. */
  readonly readingStatusByAccountId: SnapshotRefreshStatusesOnScreen | null;
  readonly readAccountCount: number;
  readonly refreshSnapshots: () => Promise<void>;
} {
  const accountIds = useMemo(
    () => platformAccounts.map(({ platformAccountId }) => platformAccountId),
    [platformAccounts],
  );
  const refreshSnapshots = useCallback(async () => {
    if (accountIds.length > 0) await refreshPort?.requestSnapshotRefresh(accountIds);
  }, [refreshPort, accountIds]);
  useEffect(() => void refreshSnapshots(), [refreshSnapshots]);
  const statuses = useSyncExternalStore(
    refreshPort?.listenForStatusChange ?? listenToNothing,
    refreshPort?.latestStatuses ?? (() => NO_STATUSES),
  );
  return {
    readingStatusByAccountId: refreshPort && statuses,
    readAccountCount: [...statuses.values()].filter(
      ({ kind }) => kind === SnapshotRefreshStatusKind.READ,
    ).length,
    refreshSnapshots,
  };
}

const listenToNothing = () => () => {};
