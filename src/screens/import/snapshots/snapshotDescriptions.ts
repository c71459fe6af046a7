import { ImportJobErrorNumber } from '#executor/jobs/importDetails/importJobErrorNumber.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ImportScreenFacts,
  type ListingSnapshot,
  platformOrderOf,
  SnapshotListingState,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import {
  isListBeingRead,
  previousListWarningOf,
} from '#screens/session/executorRequests/accountListReading.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';

export type SnapshotListingView = {
  readonly listingSnapshotId: number;
  readonly platformName: string;
  /** Only where the seller has several accounts on the marketplace. */
  readonly accountName: string | null;
  readonly stateLabel: string | null;
  readonly importedLabel: string | null;
  readonly canStartOne: boolean;
  readonly isSelectableForBulk: boolean;
  readonly bulkUnselectableReason: string | null;
  readonly isOnPreviousList: boolean;
};

/** How far an account's selling list has been read. */
export type PlatformReading = {
  readonly platformAccountId: number;
  readonly label: string;
  readonly isReading: boolean;
  readonly warning: CustomerNotice | null;
  /** Set where a login would help. */
  readonly loginPlatformCode: string | null;
};

export function describeSnapshotListings(facts: ImportScreenFacts): readonly SnapshotListingView[] {
  return facts.snapshots.listingSnapshots.map((listing) => {
    const { isImported, listingState, platformAccountId } = listing;
    const isSelectableForBulk = !isImported && isReadToEnd(facts, platformAccountId);
    return {
      listingSnapshotId: listing.listingSnapshotId,
      platformName: platformNameOf(listing.platformCode, facts.setup.platforms),
      accountName: accountNameOf(facts, platformAccountId),
      stateLabel: listingState === SnapshotListingState.PAUSED ? '公開停止中' : null,
      importedLabel: isImported ? '取り込み済み' : null,
      canStartOne: !isImported,
      isSelectableForBulk,
      bulkUnselectableReason:
        isImported || isSelectableForBulk
          ? null
          : 'このフリマの一覧を最後まで読めていないので、まとめて取り込む対象に選べません（1 件ずつは取り込めます）。',
      isOnPreviousList: !isImported && showsPreviousList(facts, platformAccountId),
    };
  });
}

export function describePlatformReadings(facts: ImportScreenFacts): readonly PlatformReading[] {
  const { platformAccounts, platforms } = facts.setup;
  return platformAccounts
    .toSorted(
      (one, other) =>
        platformOrderOf(platforms, one.platformCode) -
        platformOrderOf(platforms, other.platformCode),
    )
    .map(({ displayName, platformAccountId, platformCode }) => {
      const platformName = platformNameOf(platformCode, platforms);
      const label = displayName === null ? platformName : `${platformName}（${displayName}）`;
      const status = facts.readingStatusByAccountId?.get(platformAccountId);
      return {
        platformAccountId,
        label,
        isReading: isListBeingRead(facts.readingStatusByAccountId, platformAccountId),
        warning: previousListWarningOf(
          label,
          platformAccountId,
          facts.readingStatusByAccountId,
          facts.hostKind,
        ),
        loginPlatformCode:
          status?.kind === SnapshotRefreshStatusKind.SKIPPED &&
          status.errorNumber === ImportJobErrorNumber.SNAPSHOT_REFRESH_JOB_LEFT_QUEUE.number &&
          facts.reportedLoginByPlatformCode.get(platformCode)?.loginStatus ===
            LoginStatus.LOGGED_OUT
            ? platformCode
            : null,
      };
    });
}

export const ALL_IMPORTED_TEXT = 'すべて取り込み済みです';
export const LISTINGS_BEING_READ_TEXT = '出品を読み込んでいます…';

/** Null while there is something to import. */
export function describeSnapshotListEmptiness(facts: ImportScreenFacts): string | null {
  const { listingSnapshots, searchKind } = facts.snapshots;
  if (listingSnapshots.some(({ isImported }) => !isImported)) return null;
  if (searchKind !== SnapshotSearchKind.EVERYTHING) {
    return listingSnapshots.length === 0
      ? '見つかりませんでした'
      : '取り込んでいない出品は見つかりませんでした';
  }
  const { areSnapshotsBehind, readingStatusByAccountId, setup } = facts;
  const isReading = setup.platformAccounts.some(({ platformAccountId }) =>
    isListBeingRead(readingStatusByAccountId, platformAccountId),
  );
  if (isReading || areSnapshotsBehind) return LISTINGS_BEING_READ_TEXT;
  return areAllReadToEnd(facts)
    ? ALL_IMPORTED_TEXT
    : '取り込んでいない出品は見つかっていません。最後まで読めていないフリマがあります。';
}

export function describeSearchNotice(facts: ImportScreenFacts): {
  readonly notice: CustomerNotice | null;
  readonly caveat: string | null;
} {
  const { searchKind } = facts.snapshots;
  if (searchKind === SnapshotSearchKind.UNSEARCHABLE_PAGE_URL) {
    return { notice: noticeOfError(ImportScreenErrorNumber.UNSEARCHABLE_PAGE_URL), caveat: null };
  }
  return {
    notice: null,
    caveat:
      searchKind !== SnapshotSearchKind.EVERYTHING && !areAllReadToEnd(facts)
        ? '最後まで読めていないフリマは、前回読んだ一覧から探しています。'
        : null,
  };
}

export function selectBulkImportTargets(
  listingViews: readonly SnapshotListingView[],
  chosenSnapshotIds: ReadonlySet<number>,
): {
  readonly targetSnapshotIds: readonly number[];
  readonly isStartable: boolean;
  readonly selectableCount: number;
} {
  const selectableIds = listingViews
    .filter(({ isSelectableForBulk }) => isSelectableForBulk)
    .map(({ listingSnapshotId }) => listingSnapshotId);
  const targetSnapshotIds = selectableIds.filter((id) => chosenSnapshotIds.has(id));
  return {
    targetSnapshotIds,
    isStartable: targetSnapshotIds.length > 0,
    selectableCount: selectableIds.length,
  };
}

const isReadToEnd = (
  { readingStatusByAccountId }: ImportScreenFacts,
  platformAccountId: ListingSnapshot['platformAccountId'],
) => readingStatusByAccountId?.get(platformAccountId)?.kind === SnapshotRefreshStatusKind.READ;

const areAllReadToEnd = (facts: ImportScreenFacts) =>
  facts.setup.platformAccounts.every((account) => isReadToEnd(facts, account.platformAccountId));

function showsPreviousList(
  { readingStatusByAccountId }: ImportScreenFacts,
  platformAccountId: number,
): boolean {
  if (!readingStatusByAccountId) return true;
  const status = readingStatusByAccountId.get(platformAccountId);
  return (
    status !== undefined &&
    status.kind !== SnapshotRefreshStatusKind.READ &&
    status.kind !== SnapshotRefreshStatusKind.READING
  );
}

function accountNameOf(
  { setup: { platformAccounts } }: ImportScreenFacts,
  platformAccountId: number,
): string | null {
  const account = platformAccounts.find((one) => one.platformAccountId === platformAccountId);
  const accounts = platformAccounts.filter((one) => one.platformCode === account?.platformCode);
  return account && accounts.length > 1 ? account.displayName : null;
}
