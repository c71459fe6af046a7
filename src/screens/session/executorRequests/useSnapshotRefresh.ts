import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import {
  SnapshotRefreshSkippedReason,
  SnapshotRefreshStatusKind,
} from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import type { SnapshotRefreshStatusesOnScreen } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { SnapshotRefreshPort } from './importScreenPorts.ts';

const NO_STATUSES: SnapshotRefreshStatusesOnScreen = new Map();
const PAUSE_BEFORE_SECOND_REQUEST_MILLISECONDS = 3000;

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
  const latestStatuses = useSyncExternalStore(
    refreshPort?.listenForStatusChange ?? listenToNothing,
    refreshPort?.latestStatuses ?? (() => NO_STATUSES),
  );
  const statuses = useSecondRequest(refreshPort, latestStatuses);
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
