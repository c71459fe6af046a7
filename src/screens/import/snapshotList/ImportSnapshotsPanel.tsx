import { InboxIcon, PackageCheckIcon } from 'lucide-react';
import { type ReactNode, useId, useMemo } from 'react';
import { DecidingBandArrangement } from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { DecidingOperationBand } from '#screens/kit/bands/DecidingOperationBand.tsx';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ScreenListWithBand } from '#screens/kit/layouts/ScreenListWithBand.tsx';
import { ScrollingTabs } from '#screens/kit/layouts/ScrollingTabs.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import {
  type ImportScreenFacts,
  type ListingSnapshot,
  SnapshotSearchKind,
} from '#screens/server/imports/listingSnapshots.ts';
import { type ImportListSection, importListSectionsOf } from '../importList/importListSections.ts';
import {
  describeImportListTabEmptiness,
  ImportListTab,
  importListTabsOf,
  listingsOfImportListTab,
} from '../importList/importListTabs.ts';
import {
  describeImportReadingMarks,
  ImportReadingMarkState,
  type ImportReadingMarks,
} from '../importList/importReadingMarks.ts';
import {
  type ImportStartOperation,
  importStartOperationOf,
} from '../importList/importStartOperation.ts';
import { clearAnswersText } from '../sameItemReview/sameItemWords.ts';
import { describeSimilarCandidateCheck } from '../similarCandidates/similarCandidateCheck.ts';
import {
  describeSearchNotice,
  describeSnapshotListings,
  type SnapshotListingView,
} from '../snapshots/snapshotDescriptions.ts';
import { ImportListingList, type ListingSelection } from './ImportListingList.tsx';
import { ImportReadingBand } from './ImportReadingBand.tsx';

type ImportSnapshotsPanelInputs = {
  readonly facts: ImportScreenFacts;
  readonly isImportStartingConnected: boolean;
  readonly selectedTab: ImportListTab;
  readonly onTabSelect: (tab: ImportListTab) => void;
  /** Null outside the select mode. */
  readonly selection: ListingSelection | null;
  readonly onReread: () => unknown;
  readonly onPressStartOperation: (operation: ImportStartOperation) => unknown;
  readonly onOpenListing: (listing: ListingSnapshot) => void;
  readonly answeredTexts: ReadonlyMap<string, string>;
  readonly answeredCount: number;
  readonly onClearAnswers: () => void;
};

/** The listings of the marketplaces, and what the seller can do with many of them at once. */
export function ImportSnapshotsPanel(inputs: ImportSnapshotsPanelInputs) {
  const { facts, onReread, onTabSelect, selectedTab } = inputs;
  const { listingSnapshots } = facts.snapshots;
  const panelId = useId();
  const viewById = useViewById(facts);
  const readingMarks = describeImportReadingMarks(facts);
  const tabs = importListTabsOf(listingSnapshots);
  return (
    <div className="flex grow flex-col gap-3">
      <ScrollingTabs
        tablistLabel="取り込みのタブ"
        tabs={tabs}
        selectedTabName={selectedTab}
        onTabSelect={(tabName) => {
          const tab = Object.values(ImportListTab).find((one) => one === tabName);
          if (tab) onTabSelect(tab);
        }}
        panelId={panelId}
      />
      <ImportReadingBand readingMarks={readingMarks} onReread={onReread} />
      <CheckAndSearchNotices facts={facts} />
      <div
        id={panelId}
        role="tabpanel"
        aria-label={tabs.find(({ tabName }) => tabName === selectedTab)?.label}
        className={cn(surfaceClass, 'flex flex-col overflow-clip')}
      >
        <Emptiness facts={facts} selectedTab={selectedTab} onReread={onReread} />
        {selectedTab === ImportListTab.BEFORE_IMPORT ? (
          <ListingsBeforeImport {...inputs} viewById={viewById} readingMarks={readingMarks} />
        ) : (
          <ImportListingList
            listings={listingsOfImportListTab(listingSnapshots, selectedTab)}
            viewById={viewById}
            shownListings={listingSnapshots}
            platforms={facts.setup.platforms}
            selection={null}
            onOpenListing={null}
          />
        )}
      </div>
    </div>
  );
}

function CheckAndSearchNotices({ facts }: { readonly facts: ImportScreenFacts }) {
  const { checkingText, delayedNotice } = describeSimilarCandidateCheck(
    facts.snapshots.similarCandidateCheck,
  );
  const { caveat, notice } = describeSearchNotice(facts);
  return (
    <>
      {checkingText !== null && <AmberLine text={checkingText} />}
      {delayedNotice && <ScreenNoticeLine notice={delayedNotice} tone="warning" />}
      {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
      {caveat !== null && <AmberLine text={caveat} />}
    </>
  );
}

function AmberLine({ text }: { readonly text: string }) {
  return (
    <p role="status" className="text-xs text-warning">
      {wholeCounts(text)}
    </p>
  );
}

function Emptiness({
  facts,
  selectedTab,
  onReread,
}: Pick<ImportSnapshotsPanelInputs, 'facts' | 'selectedTab' | 'onReread'>) {
  const emptiness = describeImportListTabEmptiness(facts, selectedTab);
  if (!emptiness) return null;
  return (
    <EmptyState
      icon={emptiness.isAllImported ? <PackageCheckIcon /> : <InboxIcon />}
      title={emptiness.text}
      description={emptiness.followingText ?? undefined}
      action={
        emptiness.offersReread && (
          <RereadButton
            form={RereadButtonForm.WORD_AND_MARK}
            className={cn(buttonSecondaryClass, buttonSizeClass.large)}
            onReread={onReread}
          />
        )
      }
    />
  );
}

function ListingsBeforeImport({
  facts,
  viewById,
  isImportStartingConnected,
  readingMarks,
  selection,
  onPressStartOperation,
  onOpenListing,
  answeredTexts,
  answeredCount,
  onClearAnswers,
}: ImportSnapshotsPanelInputs & {
  readonly viewById: ReadonlyMap<number, SnapshotListingView>;
  readonly readingMarks: ImportReadingMarks;
}) {
  const { listingSnapshots, searchKind, similarCandidateCheck } = facts.snapshots;
  const sections = useMemo(
    () =>
      importListSectionsOf(
        listingsOfImportListTab(listingSnapshots, ImportListTab.BEFORE_IMPORT),
        answeredTexts,
      ),
    [listingSnapshots, answeredTexts],
  );
  const isSimilarCandidateCheckDone =
    describeSimilarCandidateCheck(similarCandidateCheck).canStartImport;
  const beforeImportListings = sections.flatMap(({ listings }) => listings);
  const startOperation = importStartOperationOf({
    isSelecting: selection !== null,
    beforeImportListings,
    listingViews: beforeImportListings.flatMap(
      ({ listingSnapshotId }) => viewById.get(listingSnapshotId) ?? [],
    ),
    selectedSnapshotIds: selection?.selectedIds ?? new Set(),
    isSearching: searchKind !== SnapshotSearchKind.EVERYTHING,
    startability: { isImportStartingConnected, isSimilarCandidateCheckDone },
    isReadingAnyAccount: readingMarks.marks.some(
      ({ state }) => state === ImportReadingMarkState.READING,
    ),
    answeredTexts,
  });
  return (
    <ScreenListWithBand
      list={sections.map((section) => (
        <Section key={section.kind} section={section}>
          <ImportListingList
            listings={section.listings}
            viewById={viewById}
            shownListings={listingSnapshots}
            platforms={facts.setup.platforms}
            selection={selection}
            onOpenListing={
              isImportStartingConnected && isSimilarCandidateCheckDone ? onOpenListing : null
            }
            answeredTexts={answeredTexts}
            joinedWithPreviousIds={section.joinedWithPreviousIds}
          />
        </Section>
      ))}
      band={
        startOperation && (
          <StartBand
            startOperation={startOperation}
            onPress={onPressStartOperation}
            answeredCount={answeredCount}
            onClearAnswers={onClearAnswers}
          />
        )
      }
    />
  );
}

function Section({
  section: { headingText, noteText },
  children,
}: {
  readonly section: ImportListSection;
  readonly children: ReactNode;
}) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className="border-line not-first:border-t">
      <div className="px-4 pt-4 pb-1">
        <h2 id={headingId} className="text-sm font-semibold">
          {wholeCounts(headingText)}
        </h2>
        {noteText !== null && <p className="mt-1 text-xs text-ink-faint">{noteText}</p>}
      </div>
      {children}
    </section>
  );
}

function StartBand({
  startOperation,
  onPress,
  answeredCount,
  onClearAnswers,
}: {
  readonly startOperation: ImportStartOperation;
  readonly onPress: (operation: ImportStartOperation) => unknown;
  readonly answeredCount: number;
  readonly onClearAnswers: () => void;
}) {
  const isPhoneWidth = useIsPhoneWidth();
  const { label, noteText, unavailableReason } = startOperation;
  return (
    <DecidingOperationBand
      status={noteText === null ? null : { text: noteText }}
      arrangement={
        isPhoneWidth && noteText !== null && unavailableReason === null
          ? DecidingBandArrangement.STACKED
          : DecidingBandArrangement.SIDE_BY_SIDE
      }
      primaryOperation={{
        label,
        unavailableReason: unavailableReason ?? undefined,
        onPress: () => onPress(startOperation),
      }}
      secondaryOperations={
        answeredCount > 0
          ? [{ label: clearAnswersText(answeredCount), onPress: onClearAnswers }]
          : []
      }
    />
  );
}

function useViewById(facts: ImportScreenFacts): ReadonlyMap<number, SnapshotListingView> {
  return useMemo(
    () => new Map(describeSnapshotListings(facts).map((view) => [view.listingSnapshotId, view])),
    [facts],
  );
}
