import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import { listingIdentityTextOf } from '../sameItemReview/sameItemReviewPlan.ts';
import {
  checkAfterPressText,
  importChosenCountText,
  importCountText,
  importSearchedCountText,
} from '../sameItemReview/sameItemWords.ts';
import { hasSimilarCandidates } from '../similarCandidates/similarCandidatesQuestion.ts';
import {
  type SnapshotListingView,
  selectBulkImportTargets,
} from '../snapshots/snapshotDescriptions.ts';

export enum ImportStartOperationKind {
  START_ALL = 'START_ALL',
  START_CHOSEN = 'START_CHOSEN',
  START_SEARCH_RESULTS = 'START_SEARCH_RESULTS',
}

type ImportStartability = {
  readonly isImportStartingConnected: boolean;
  readonly isSimilarCandidateCheckDone: boolean;
};

export type ImportStartOperation = {
  readonly kind: ImportStartOperationKind;
  readonly label: string;
  readonly unavailableReason: string | null;
  readonly noteText: string | null;
  readonly targetSnapshotIds: readonly number[];
};

/** Null when there is nothing to import. */
export function importStartOperationOf({
  answeredTexts,
  beforeImportListings,
  isReadingAnyAccount,
  isSearching,
  isSelecting,
  listingViews,
  selectedSnapshotIds,
  startability,
}: {
  readonly isSelecting: boolean;
  readonly beforeImportListings: readonly ListingSnapshot[];
  /** Of `beforeImportListings`, in their order. */
  readonly listingViews: readonly SnapshotListingView[];
  readonly selectedSnapshotIds: ReadonlySet<number>;
  readonly isSearching: boolean;
  readonly startability: ImportStartability;
  readonly isReadingAnyAccount: boolean;
  /** By the identity of the listing. About these nothing is asked any more. */
  readonly answeredTexts: ReadonlyMap<string, string>;
}): ImportStartOperation | null {
  if (beforeImportListings.length === 0) return null;
  const kind = kindOf(isSelecting, isSearching);
  const selection = selectBulkImportTargets(
    listingViews,
    isSelecting
      ? selectedSnapshotIds
      : new Set(listingViews.map(({ listingSnapshotId }) => listingSnapshotId)),
  );
  const { targetSnapshotIds } = selection;
  const unansweredListings = beforeImportListings.filter(
    (listing) => !answeredTexts.has(listingIdentityTextOf(listing)),
  );
  const { isImportStartingConnected, isSimilarCandidateCheckDone } = startability;
  const unavailableReason =
    isReadingAnyAccount && isImportStartingConnected
      ? '読み終わるまで、まとめては取り込めません。'
      : bulkImportBlockedReasonOf(selection, startability);
  const isCountKnown =
    isImportStartingConnected &&
    isSimilarCandidateCheckDone &&
    !isReadingAnyAccount &&
    selection.selectableCount > 0;
  return {
    kind,
    label: isCountKnown ? LABEL_TEXTS[kind](targetSnapshotIds.length) : '取り込む',
    unavailableReason,
    noteText:
      unavailableReason ??
      (noteTextsOf(kind, unansweredListings, listingViews, targetSnapshotIds).join(' ') || null),
    targetSnapshotIds,
  };
}

export function bulkImportBlockedReasonOf(
  {
    isStartable,
    selectableCount,
  }: Pick<ReturnType<typeof selectBulkImportTargets>, 'isStartable' | 'selectableCount'>,
  { isImportStartingConnected, isSimilarCandidateCheckDone }: ImportStartability,
): string | null {
  if (!isImportStartingConnected) return '取り込みは、この画面ではまだ使えません。';
  if (!isSimilarCandidateCheckDone) {
    return '同一商品がないか確認中です（数分かかります）。終わるまで取り込めません。';
  }
  if (selectableCount === 0) return 'まとめて取り込める出品がありません。';
  return isStartable ? null : '取り込む出品を選んでください。';
}

function kindOf(isSelecting: boolean, isSearching: boolean): ImportStartOperationKind {
  if (isSelecting) return ImportStartOperationKind.START_CHOSEN;
  return isSearching
    ? ImportStartOperationKind.START_SEARCH_RESULTS
    : ImportStartOperationKind.START_ALL;
}

function noteTextsOf(
  kind: ImportStartOperationKind,
  unansweredListings: readonly ListingSnapshot[],
  listingViews: readonly SnapshotListingView[],
  targetSnapshotIds: readonly number[],
): readonly string[] {
  const targetIds = new Set(targetSnapshotIds);
  const checkedCount = unansweredListings.filter(
    (listing) => targetIds.has(listing.listingSnapshotId) && hasSimilarCandidates(listing),
  ).length;
  const unreadCount = listingViews.filter(
    ({ bulkUnselectableReason }) => bulkUnselectableReason !== null,
  ).length;
  return [
    ...(checkedCount > 0 ? [checkAfterPressText(checkedCount)] : []),
    ...(kind !== ImportStartOperationKind.START_CHOSEN && unreadCount > 0
      ? [`読めていないフリマの出品 ${unreadCount} 件は入りません。`]
      : []),
  ];
}

const LABEL_TEXTS: Readonly<Record<ImportStartOperationKind, (count: number) => string>> = {
  [ImportStartOperationKind.START_ALL]: importCountText,
  [ImportStartOperationKind.START_CHOSEN]: importChosenCountText,
  [ImportStartOperationKind.START_SEARCH_RESULTS]: importSearchedCountText,
};
