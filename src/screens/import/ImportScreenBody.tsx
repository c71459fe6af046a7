import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AwaitingConfirmationsSection } from '#screens/listingLinks/AwaitingConfirmationsSection.tsx';
import { BulkImportResults } from '#screens/listingLinks/BulkImportResults.tsx';
import { describeImportStarting } from '#screens/listingLinks/importNotices.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import {
  type ImportScreenSetup,
  SimilarCandidateCheckState,
} from '#screens/server/imports/listingSnapshots.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { ImportSearchField } from './ImportSearchField.tsx';
import { ImportListTab } from './importList/importListTabs.ts';
import type { ImportScreenPorts } from './importScreenPorts.ts';
import { ReviewStage } from './sameItemReview/reviewStages.ts';
import { SameItemReviewPane } from './sameItemReview/SameItemReviewPane.tsx';
import { priceDifferingNamesText } from './sameItemReview/sameItemWords.ts';
import { ImportSnapshotsPanel } from './snapshotList/ImportSnapshotsPanel.tsx';
import { ImportStartWindow } from './startWindow/ImportStartWindow.tsx';
import { type ImportInitialView, type ImportStarted, useImportScreen } from './useImportScreen.ts';
import {
  type SimilarCandidateCheckAdvancing,
  useSimilarCandidateCheckAdvancing,
} from './useSimilarCandidateCheckAdvancing.ts';

export const IMPORT_SCREEN_TITLE = '取り込み';

const FIRST_VIEW: ImportInitialView = { tab: ImportListTab.BEFORE_IMPORT, isSelecting: false };
const RUNNING_IMPORT_REREADING_MILLISECONDS = 5000;

export function ImportScreenBody({
  ports,
  setup,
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
  const { failureReportingPort } = useScreenHost();
  const isPhoneWidth = useIsPhoneWidth();
  const screen = useImportScreen({ ports, readSetup: setup, traits, onRereadTraits, initialView });
  const { facts, platforms, rereadSnapshots, review, selection, snapshotsNotice } = screen;
  const reviewStage = review.session?.progress.stage;
  const isListHidden =
    !isPhoneWidth &&
    (reviewStage === ReviewStage.PAIR_PAGE || reviewStage === ReviewStage.ONE_BY_ONE);
  const snapshots = facts?.snapshots;
  const isImportRunning = snapshots?.listingSnapshots.some((one) => one.isImportInProgress);
  const startNotice = describeImportStarting(traits !== null);
  return (
    <div className="flex grow flex-col gap-3 px-4 pt-3 pb-2">
      <PageHead
        title={IMPORT_SCREEN_TITLE}
        trailingOperation={
          <button
            type="button"
            aria-pressed={selection !== null}
            onClick={screen.toggleSelecting}
            className={buttonLinkClass}
          >
            {selection ? 'やめる' : '選択'}
          </button>
        }
      />
      <ImportSearchField onSearch={screen.search} />
      {startNotice && !snapshotsNotice && <ScreenNoticeLine notice={startNotice} tone="warning" />}
      {screen.started && (
        <StartResults started={screen.started} ports={ports} onProgress={screen.rereadProgress} />
      )}
      <AwaitingConfirmationsSection
        ports={ports}
        platforms={platforms}
        isImportRunning={isImportRunning}
      />
      {review.draftNotice && <ScreenNoticeLine notice={review.draftNotice} tone="warning" />}
      {snapshotsNotice && <ReadingFailure notice={snapshotsNotice} onReread={screen.rereadAll} />}
      {!snapshots && !snapshotsNotice && <ReadingCard text="出品を読み込み中…" />}
      {facts && !isListHidden && (
        <ImportSnapshotsPanel
          facts={facts}
          isImportStartingConnected={startNotice === null}
          selectedTab={screen.selectedTab}
          onTabSelect={screen.selectTab}
          selection={selection}
          onReread={screen.rereadAll}
          onPressStartOperation={screen.reviewMany}
          onOpenListing={screen.openListing}
          answeredTexts={review.answeredTexts}
          answeredCount={review.answeredCount}
          onClearAnswers={screen.clearAnswers}
        />
      )}
      {traits && (
        <SameItemReviewPane
          review={review}
          ports={ports}
          platforms={platforms}
          traits={traits}
          onImportOneByOne={screen.importOneByOne}
        />
      )}
      {screen.startOrder && traits && (
        <ImportStartWindow
          context={{ ports, platforms, traits }}
          initialOrder={screen.startOrder}
          onStarted={screen.finishStart}
          onUncertain={rereadSnapshots}
          onClose={screen.closeStartWindow}
        />
      )}
      {isImportRunning && <RunningImportRereading reread={rereadSnapshots} />}
      {snapshots &&
        snapshots.similarCandidateCheck.state !== SimilarCandidateCheckState.CHECKED && (
          <CheckAdvancing
            key={JSON.stringify(snapshots.similarCandidateCheck)}
            serverPort={ports.serverPort}
            shownCheck={snapshots.similarCandidateCheck}
            failureReportingPort={failureReportingPort}
            onProgressed={rereadSnapshots}
          />
        )}
    </div>
  );
}

function StartResults({
  started: {
    priceDifferingNames,
    startedImport: { bulkOperationId, declineNotices, startedText },
  },
  ports,
  onProgress,
}: {
  readonly started: ImportStarted;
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
      {priceDifferingNames.length > 0 && (
        <p className="text-xs text-warning">{priceDifferingNamesText(priceDifferingNames)}</p>
      )}
      {declineNotices.map((notice, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same notice may stand twice
        <ScreenNoticeLine key={position} notice={notice} tone="warning" />
      ))}
    </div>
  );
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
