import type {
  ImportScreenFacts,
  ListingSnapshot,
} from '#screens/server/imports/listingSnapshots.ts';
import { SAME_ITEM_WORDS } from '../sameItemReview/sameItemWords.ts';
import {
  ALL_IMPORTED_TEXT,
  describeSnapshotListEmptiness,
  LISTINGS_BEING_READ_TEXT,
} from '../snapshots/snapshotDescriptions.ts';

export enum ImportListTab {
  BEFORE_IMPORT = 'BEFORE_IMPORT',
  IMPORTED = 'IMPORTED',
}

export type ImportListTabEmptiness = {
  readonly text: string;
  readonly followingText: string | null;
  readonly isAllImported: boolean;
  readonly offersReread: boolean;
};

/** Null while the listing is being imported. */
export function importListTabOf({
  isImported,
  isImportInProgress,
}: Pick<ListingSnapshot, 'isImported' | 'isImportInProgress'>): ImportListTab | null {
  if (isImportInProgress) return null;
  return isImported ? ImportListTab.IMPORTED : ImportListTab.BEFORE_IMPORT;
}

export const listingsOfImportListTab = (
  listings: readonly ListingSnapshot[],
  tab: ImportListTab,
): readonly ListingSnapshot[] => listings.filter((listing) => importListTabOf(listing) === tab);

export function importListTabsOf(
  listings: readonly ListingSnapshot[],
): readonly { readonly tabName: ImportListTab; readonly label: string; readonly count: number }[] {
  return Object.values(ImportListTab).map((tabName) => ({
    tabName,
    label: TAB_LABELS[tabName],
    count: listingsOfImportListTab(listings, tabName).length,
  }));
}

export function describeImportListTabEmptiness(
  facts: ImportScreenFacts,
  tab: ImportListTab,
): ImportListTabEmptiness | null {
  if (listingsOfImportListTab(facts.snapshots.listingSnapshots, tab).length > 0) return null;
  if (tab === ImportListTab.IMPORTED) {
    return {
      text: '取り込み済みの出品はありません。',
      followingText: null,
      isAllImported: false,
      offersReread: false,
    };
  }
  const text =
    describeSnapshotListEmptiness(facts) ?? '取り込み中です。終わると「取り込み済み」に出ます。';
  const isAllImported = text === ALL_IMPORTED_TEXT;
  return {
    text,
    followingText: isAllImported ? 'フリマで新しく出品したら、ここに出ます。' : null,
    isAllImported,
    offersReread: text !== LISTINGS_BEING_READ_TEXT,
  };
}

const TAB_LABELS: Readonly<Record<ImportListTab, string>> = {
  [ImportListTab.BEFORE_IMPORT]: SAME_ITEM_WORDS.tabBeforeImport,
  [ImportListTab.IMPORTED]: SAME_ITEM_WORDS.tabImported,
};
