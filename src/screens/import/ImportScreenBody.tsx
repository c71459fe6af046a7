import { useCallback, useMemo, useState } from 'react';
import { namedPlatformsWithDeclaredOf } from '#screens/catalogue/platforms/platformNames.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AwaitingConfirmationsSection } from '#screens/listingLinks/AwaitingConfirmationsSection.tsx';
import type { StartedImport } from '#screens/listingLinks/ImportStartForm.tsx';
import { describeImportStarting } from '#screens/listingLinks/importNotices.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import {
  type ImportScreenSetup,
  type ListingSnapshot,
  SimilarCandidateCheckState,
} from '#screens/server/imports/listingSnapshots.ts';
import { hasReadingAccount } from '#screens/session/executorRequests/executorRequestResult.ts';
import { SNAPSHOT_REFRESH_STATUS_READING_INTERVAL_MILLISECONDS } from '#screens/session/executorRequests/executorScreenPorts.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { BulkImportResults } from './BulkImportResults.tsx';
import { ImportSearchField } from './ImportSearchField.tsx';
import { ImportListTab } from './importList/importListTabs.ts';
import type { ImportScreenPorts, SnapshotRefreshPort } from './importScreenPorts.ts';
import { ReviewStage } from './sameItemReview/reviewStages.ts';
import { SameItemReviewPane } from './sameItemReview/SameItemReviewPane.tsx';
import { listingIdentityTextOf } from './sameItemReview/sameItemReviewPlan.ts';
import { clearAnswersQuestionText, SAME_ITEM_WORDS } from './sameItemReview/sameItemWords.ts';
import { useSameItemReview } from './sameItemReview/useSameItemReview.ts';
import { hasSimilarCandidates } from './similarCandidates/similarCandidatesQuestion.ts';
import { ImportSnapshotsPanel } from './snapshotList/ImportSnapshotsPanel.tsx';
import { type ImportStartOrder, ImportStartOrderKind } from './starting/importStartOrder.ts';
import { ImportStartWindow } from './startWindow/ImportStartWindow.tsx';
import { useListingSnapshots } from './useListingSnapshots.ts';
import {
  type SimilarCandidateCheckAdvancing,
  useSimilarCandidateCheckAdvancing,
} from './useSimilarCandidateCheckAdvancing.ts';
import { useSnapshotRefresh } from './useSnapshotRefresh.ts';
import { withToggled } from './withToggled.ts';

export const IMPORT_SCREEN_TITLE = '取り込み';

export type ImportInitialView = { readonly tab: ImportListTab; readonly isSelecting: boolean };

const FIRST_VIEW: ImportInitialView = { tab: ImportListTab.BEFORE_IMPORT, isSelecting: false };
const RUNNING_IMPORT_REREADING_MILLISECONDS = 5000;
const NO_TRAITS: readonly PlatformTraits[] = [];

export function ImportScreenBody({
  ports,
  setup: readSetup,
  traits,
  onRereadTraits,
  initialView = FIRST_VIEW,
}: {
  readonly ports: ImportScreenPorts;
  readonly setup: ImportScreenSetup;
  /** Null until they are read: nothing can be imported before. */
  readonly traits: readonly PlatformTraits[] | null;
  readonly onRereadTraits: () => Promise<void>;
  readonly initialView?: ImportInitialView;
}) {
  const { serverPort, snapshotRefreshPort } = ports;
  const { failureReportingPort, hostKind, loginReportedAccountQuestions } = useScreenHost();
  const reportedLoginByPlatformCode = useReportedPlatformLogins(loginReportedAccountQuestions);
  const isPhoneWidth = useIsPhoneWidth();
  const setup = useSetupWithDeclaredPlatforms(readSetup);
  const { platforms } = setup;

  const [searchText, setSearchText] = useState('');
  const [selectedTab, setSelectedTab] = useState(initialView.tab);
  /** Null outside the select mode. */
  const [selectedIds, setSelectedIds] = useState<ReadonlySet<number> | null>(
    initialView.isSelecting ? new Set() : null,
  );
  const [startOrder, setStartOrder] = useState<ImportStartOrder | null>(null);
  const [startedImport, setStartedImport] = useState<StartedImport | null>(null);

  const { readAccountCount, readingStatusByAccountId, refreshSnapshots } = useSnapshotRefresh(
    snapshotRefreshPort,
    setup,
  );
  const {
    snapshots,
    notice: snapshotsNotice,
    reread: rereadSnapshots,
  } = useListingSnapshots({ serverPort, searchText, readAccountCount });

  const facts = useMemo(
    () =>
      snapshots && {
        setup,
        snapshots,
        readingStatusByAccountId,
        hostKind,
        reportedLoginByPlatformCode,
      },
    [setup, snapshots, readingStatusByAccountId, hostKind, reportedLoginByPlatformCode],
  );

  const readFrameBands = useFrameBandsReadingRequest();
  /** The line above the screen counts the same. */
  const rereadProgress = useCallback(() => {
    void rereadSnapshots();
    readFrameBands();
  }, [rereadSnapshots, readFrameBands]);
  const finishStart = useCallback(
    (started: StartedImport) => {
      setStartOrder(null);
      setStartedImport(started);
      rereadProgress();
    },
    [rereadProgress],
  );
  const review = useSameItemReview({
    ports,
    // The stored answers are fitted to the listings once, and that takes the marketplaces' traits.
    listings: traits && (snapshots?.listingSnapshots ?? null),
    platforms,
    traits: traits ?? NO_TRAITS,
    onStarted: finishStart,
    onUncertain: rereadSnapshots,
  });
  const reviewStage = review.session?.progress.stage;
  const isListHidden =
    !isPhoneWidth &&
    (reviewStage === ReviewStage.PAIR_PAGE || reviewStage === ReviewStage.ONE_BY_ONE);

  const isImportRunning = snapshots?.listingSnapshots.some((one) => one.isImportInProgress);
  const startNotice = describeImportStarting(traits !== null);
  const openStartWindow = (listing: ListingSnapshot) =>
    setStartOrder({
      kind: ImportStartOrderKind.IMPORT,
      listing,
      shownSnapshots: snapshots?.listingSnapshots ?? [],
    });
  return (
    <div className="flex grow flex-col gap-3 px-4 pt-3 pb-2">
      <PageHead
        title={IMPORT_SCREEN_TITLE}
        trailingOperation={
          <button
            type="button"
            aria-pressed={selectedIds !== null}
            onClick={() => setSelectedIds(selectedIds ? null : new Set())}
            className={buttonLinkClass}
          >
            {selectedIds ? 'やめる' : '選択'}
          </button>
        }
      />
      <ImportSearchField onSearch={setSearchText} />
      {startNotice && <ScreenNoticeLine notice={startNotice} tone="warning" />}
      {startedImport && (
        <StartResults started={startedImport} ports={ports} onProgress={rereadProgress} />
      )}
      <AwaitingConfirmationsSection
        ports={ports}
        platforms={platforms}
        isImportRunning={isImportRunning}
      />
      {review.draftNotice && <ScreenNoticeLine notice={review.draftNotice} tone="warning" />}
      {snapshotsNotice && <ScreenNoticeLine notice={snapshotsNotice} />}
      {!snapshots && !snapshotsNotice && <ReadingCard text="出品を読み込み中…" />}
      {facts && !isListHidden && (
        <ImportSnapshotsPanel
          facts={facts}
          isImportStartingConnected={startNotice === null}
          selectedTab={selectedTab}
          onTabSelect={setSelectedTab}
          selection={
            selectedIds && {
              selectedIds,
              onToggle: (id) => setSelectedIds(withToggled(selectedIds, id)),
            }
          }
          onReread={() =>
            Promise.all([refreshSnapshots(), rereadSnapshots(), traits ? null : onRereadTraits()])
          }
          onPressStartOperation={({ targetSnapshotIds }) => {
            const targetIds = new Set(targetSnapshotIds);
            return review.openReview(
              facts.snapshots.listingSnapshots.filter(({ listingSnapshotId }) =>
                targetIds.has(listingSnapshotId),
              ),
              false,
            );
          }}
          onOpenListing={(listing) =>
            hasSimilarCandidates(listing)
              ? review.openReview([listing], true)
              : openStartWindow(listing)
          }
          answeredTexts={review.answeredTexts}
          onClearAnswers={async () => {
            if (!(await isClearingConfirmed(review.answeredTexts.size))) return;
            // A search leaves out listings about which the seller has decided as well.
            const shownTexts = new Set(facts.snapshots.listingSnapshots.map(listingIdentityTextOf));
            review.replaceAnswers(
              review.answers.filter(
                ({ listing }) => !shownTexts.has(listingIdentityTextOf(listing)),
              ),
            );
          }}
        />
      )}
      {traits && (
        <SameItemReviewPane
          review={review}
          ports={ports}
          platforms={platforms}
          traits={traits}
          onImportOneByOne={(listing) => {
            review.close();
            openStartWindow(listing);
          }}
        />
      )}
      {startOrder && traits && (
        <ImportStartWindow
          context={{ ports, platforms, traits }}
          initialOrder={startOrder}
          onStarted={finishStart}
          onUncertain={rereadSnapshots}
          onClose={() => setStartOrder(null)}
        />
      )}
      {snapshotRefreshPort &&
        readingStatusByAccountId &&
        hasReadingAccount(readingStatusByAccountId) && (
          <RefreshStatusRereading refreshPort={snapshotRefreshPort} />
        )}
      {isImportRunning && <RunningImportRereading reread={rereadSnapshots} />}
      {snapshots &&
        snapshots.similarCandidateCheck.state !== SimilarCandidateCheckState.CHECKED && (
          <CheckAdvancing
            key={JSON.stringify(snapshots.similarCandidateCheck)}
            serverPort={serverPort}
            shownCheck={snapshots.similarCandidateCheck}
            failureReportingPort={failureReportingPort}
            onProgressed={rereadSnapshots}
          />
        )}
    </div>
  );
}

/** Names also the marketplaces that the seller hasn't selected, after those that are. */
function useSetupWithDeclaredPlatforms(setup: ImportScreenSetup): ImportScreenSetup {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  return useMemo(
    () => ({
      ...setup,
      platforms: namedPlatformsWithDeclaredOf(setup.platforms, declaredPlatforms),
    }),
    [setup, declaredPlatforms],
  );
}

function StartResults({
  started: { bulkOperationId, declineNotices, startedText },
  ports,
  onProgress,
}: {
  readonly started: StartedImport;
  readonly ports: ImportScreenPorts;
  readonly onProgress: () => void;
}) {
  return (
    <div className="flex flex-col gap-2">
      <BulkImportResults
        key={bulkOperationId}
        ports={ports}
        bulkOperationId={bulkOperationId}
        startedText={startedText}
        onProgress={onProgress}
      />
      {declineNotices.map((notice, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same notice may stand twice
        <ScreenNoticeLine key={position} notice={notice} tone="warning" />
      ))}
    </div>
  );
}

function isClearingConfirmed(answeredCount: number): Promise<boolean> {
  return confirmDialog({
    title: clearAnswersQuestionText(answeredCount),
    confirmLabel: SAME_ITEM_WORDS.clearAnswersConfirm,
    cancelLabel: SAME_ITEM_WORDS.clearAnswersCancel,
  });
}

/** Drawn while an account is being read. */
function RefreshStatusRereading({ refreshPort }: { readonly refreshPort: SnapshotRefreshPort }) {
  useRepeatedReread(
    refreshPort.rereadStatuses,
    SNAPSHOT_REFRESH_STATUS_READING_INTERVAL_MILLISECONDS,
  );
  return null;
}

/** Drawn while a listing is being imported, whoever has started it. */
function RunningImportRereading({ reread }: { readonly reread: () => Promise<void> }) {
  useRepeatedReread(reread, RUNNING_IMPORT_REREADING_MILLISECONDS);
  return null;
}

/** Drawn while the server's check hasn't ended, anew for each step of it. */
function CheckAdvancing(inputs: SimilarCandidateCheckAdvancing) {
  useSimilarCandidateCheckAdvancing(inputs);
  return null;
}
