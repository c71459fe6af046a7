import { useCallback, useMemo, useState } from 'react';
import { namedPlatformsWithDeclaredOf } from '#screens/catalogue/platforms/platformNames.ts';
import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import type { StartedImport } from '#screens/listingLinks/ImportStartForm.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import type {
  ImportScreenSetup,
  ListingSnapshot,
} from '#screens/server/imports/listingSnapshots.ts';
import { useSnapshotRefresh } from '#screens/session/executorRequests/useSnapshotRefresh.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import type { ImportListTab } from './importList/importListTabs.ts';
import type { ImportStartOperation } from './importList/importStartOperation.ts';
import type { ImportScreenPorts } from './importScreenPorts.ts';
import { listingIdentityTextOf } from './sameItemReview/sameItemReviewPlan.ts';
import { clearAnswersQuestionText, SAME_ITEM_WORDS } from './sameItemReview/sameItemWords.ts';
import { useSameItemReview } from './sameItemReview/useSameItemReview.ts';
import { hasSimilarCandidates } from './similarCandidates/similarCandidatesQuestion.ts';
import { type ImportStartOrder, ImportStartOrderKind } from './starting/importStartOrder.ts';
import { useListingSnapshots } from './useListingSnapshots.ts';
import { withToggled } from './withToggled.ts';

export type ImportInitialView = { readonly tab: ImportListTab; readonly isSelecting: boolean };

export type ImportStarted = {
  readonly startedImport: StartedImport;
  /** Products for which the seller has to choose between prices. */
  readonly priceDifferingNames: readonly string[];
};

const NO_TRAITS: readonly PlatformTraits[] = [];

/** What the import screen reads, and what the seller does there. */
export function useImportScreen({
  ports,
  readSetup,
  traits,
  onRereadTraits,
  initialView,
}: {
  readonly ports: ImportScreenPorts;
  readonly readSetup: ImportScreenSetup;
  /** Null until they are read: nothing can be imported before. */
  readonly traits: readonly PlatformTraits[] | null;
  readonly onRereadTraits: () => Promise<void>;
  readonly initialView: ImportInitialView;
}) {
  const { serverPort, snapshotRefreshPort } = ports;
  const { hostKind, loginReportedAccountQuestions } = useScreenHost();
  const reportedLoginByPlatformCode = useReportedPlatformLogins(loginReportedAccountQuestions);
  const setup = useSetupWithDeclaredPlatforms(readSetup);
  const { platforms } = setup;

  const [searchText, setSearchText] = useState('');
  const [selectedTab, setSelectedTab] = useState(initialView.tab);
  /** Null outside the select mode. */
  const [selectedIds, setSelectedIds] = useState<ReadonlySet<number> | null>(
    initialView.isSelecting ? new Set() : null,
  );
  const [startOrder, setStartOrder] = useState<ImportStartOrder | null>(null);
  const [started, setStarted] = useState<ImportStarted | null>(null);

  const { readAccountCount, readingStatusByAccountId, refreshSnapshots } = useSnapshotRefresh(
    snapshotRefreshPort,
    useMemo(() => readSetup.platformAccounts.map((one) => one.platformAccountId), [readSetup]),
  );
  const {
    areSnapshotsBehind,
    snapshots,
    notice: snapshotsNotice,
    reread: rereadSnapshots,
  } = useListingSnapshots({ serverPort, searchText, readAccountCount });
  const listings = snapshots?.listingSnapshots ?? null;
  const facts = useMemo(
    () =>
      snapshots && {
        setup,
        snapshots,
        areSnapshotsBehind,
        readingStatusByAccountId,
        hostKind,
        reportedLoginByPlatformCode,
      },
    [
      setup,
      snapshots,
      areSnapshotsBehind,
      readingStatusByAccountId,
      hostKind,
      reportedLoginByPlatformCode,
    ],
  );

  const readFrameBands = useFrameBandsReadingRequest();
  /** The frame's line counts the running import, too. */
  const rereadProgress = useCallback(() => {
    void rereadSnapshots();
    readFrameBands();
  }, [rereadSnapshots, readFrameBands]);
  const finishStart = async (
    startedImport: StartedImport,
    priceDifferingNames: readonly string[] = [],
  ) => {
    readFrameBands();
    // The list would still offer what has just been started.
    await rereadSnapshots();
    setStartOrder(null);
    setStarted({ startedImport, priceDifferingNames });
  };
  const review = useSameItemReview({
    ports,
    // The stored answers are fitted to the listings once, and that takes the marketplaces' traits.
    listings: traits && listings,
    platforms,
    traits: traits ?? NO_TRAITS,
    onStarted: finishStart,
    onListOutdated: rereadSnapshots,
  });
  const openStartWindow = (listing: ListingSnapshot) =>
    setStartOrder({
      kind: ImportStartOrderKind.IMPORT,
      listing,
      shownSnapshots: listings ?? [],
    });

  return {
    platforms,
    facts,
    snapshotsNotice,
    rereadSnapshots,
    rereadProgress,
    rereadAll: () =>
      Promise.all([refreshSnapshots(), rereadSnapshots(), traits ? null : onRereadTraits()]),
    search: setSearchText,
    selectedTab,
    selectTab: setSelectedTab,
    selection: selectedIds && {
      selectedIds,
      onToggle: (id: number) => setSelectedIds(withToggled(selectedIds, id)),
    },
    toggleSelecting: () => setSelectedIds(selectedIds ? null : new Set()),
    review,
    reviewMany: ({ targetSnapshotIds }: Pick<ImportStartOperation, 'targetSnapshotIds'>) => {
      const targetIds = new Set(targetSnapshotIds);
      const targets = (listings ?? []).filter((one) => targetIds.has(one.listingSnapshotId));
      return review.openReview(targets, false);
    },
    openListing: (listing: ListingSnapshot) =>
      hasSimilarCandidates(listing) ? review.openReview([listing], true) : openStartWindow(listing),
    importOneByOne: (order: ImportStartOrder) => {
      review.close();
      setStartOrder(order);
    },
    clearAnswers: async () => {
      if (!(await isClearingConfirmed(review.answeredCount))) return;
      // Answers about listings that a search hides are kept.
      const shownTexts = new Set(listings?.map(listingIdentityTextOf));
      review.replaceAnswers(
        review.answers.filter(({ listing }) => !shownTexts.has(listingIdentityTextOf(listing))),
      );
    },
    startOrder,
    closeStartWindow: () => setStartOrder(null),
    finishStart,
    started,
  };
}

/** Names also the marketplaces that the seller hasn't selected, after those that are. */
function useSetupWithDeclaredPlatforms(setup: ImportScreenSetup): ImportScreenSetup {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  return useMemo(
    () => ({
      ...setup,
      platforms: namedPlatformsWithDeclaredOf(setup.platforms, declaredPlatforms),
      platformsWithoutAccount: setup.platforms.filter(
        ({ platformCode }) =>
          !setup.platformAccounts.some((account) => account.platformCode === platformCode),
      ),
    }),
    [setup, declaredPlatforms],
  );
}

function isClearingConfirmed(answeredCount: number): Promise<boolean> {
  return confirmDialog({
    title: clearAnswersQuestionText(answeredCount),
    confirmLabel: SAME_ITEM_WORDS.clearAnswersConfirm,
    cancelLabel: SAME_ITEM_WORDS.clearAnswersCancel,
  });
}
