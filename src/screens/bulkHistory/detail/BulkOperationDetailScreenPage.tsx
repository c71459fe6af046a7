import { HistoryIcon } from 'lucide-react';
import { useId } from 'react';
import { useParams } from 'react-router';
import { DecidingBandPinning } from '#screens/catalogue/bands/decidingBandPolicy.ts';
import type { BulkOperationItemsPage } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import type { ReadPage } from '#screens/catalogue/saving/pagedReading.ts';
import { DecidingOperationBand } from '#screens/kit/bands/DecidingOperationBand.tsx';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ScreenHeadingBand } from '#screens/kit/layouts/ScreenHeadingBand.tsx';
import { ScrollingTabs } from '#screens/kit/layouts/ScrollingTabs.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  BULK_HISTORY_SCREEN_PATH_IN_FRAME,
  BULK_OPERATION_NUMBER_PATH_PARAMETER,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { BulkHistoryPagingNav } from '../BulkHistoryList.tsx';
import { BULK_HISTORY_SCREEN_TITLE, bulkHistoryPagingOf } from '../bulkHistory.ts';
import {
  type BulkOperationItemsTab,
  type BulkOperationOverview,
  bulkOperationItemsViewOf,
  bulkOperationOverviewOf,
} from '../bulkOperationDetail.ts';
import { FailedItemsResendStep, failedItemsResendViewOf } from '../failedItemsResend.ts';
import { BulkOperationDetailList } from './BulkOperationDetailList.tsx';
import {
  type BulkOperationDetailScreenPorts,
  createBulkOperationDetailScreenPorts,
} from './createBulkOperationDetailScreenPorts.ts';
import { FailedItemsResendWindow } from './FailedItemsResendWindow.tsx';
import { useBulkOperationItems } from './useBulkOperationItems.ts';
import { type FailedItemsResending, useFailedItemsResend } from './useFailedItemsResend.ts';

/** The operation that the screen's path names. */
export function BulkOperationDetailScreenRoute() {
  const { [BULK_OPERATION_NUMBER_PATH_PARAMETER]: bulkOperationId = '' } = useParams();
  return <BulkOperationDetailScreenPage key={bulkOperationId} bulkOperationId={bulkOperationId} />;
}

export function BulkOperationDetailScreenPage({
  ports,
  bulkOperationId,
}: {
  readonly ports?: BulkOperationDetailScreenPorts;
  readonly bulkOperationId: string;
}) {
  return (
    <>
      <ScreenHeadingBand
        screenTitle={BULK_HISTORY_SCREEN_TITLE}
        parentScreenPath={BULK_HISTORY_SCREEN_PATH_IN_FRAME}
      />
      <ScreenWithPorts ports={ports} createPorts={createBulkOperationDetailScreenPorts}>
        {(usedPorts) => <BulkOperationDetail ports={usedPorts} bulkOperationId={bulkOperationId} />}
      </ScreenWithPorts>
    </>
  );
}

function BulkOperationDetail({
  ports,
  bulkOperationId,
}: {
  readonly ports: BulkOperationDetailScreenPorts;
  readonly bulkOperationId: string;
}) {
  const panelId = useId();
  const items = useBulkOperationItems(ports, bulkOperationId);
  const { itemCount, notice, operation, page, tab } = items;
  const resending = useFailedItemsResend(ports, bulkOperationId);
  return (
    <div className="mx-auto flex w-full max-w-[800px] grow flex-col">
      <section aria-label={BULK_HISTORY_SCREEN_TITLE} className="flex grow flex-col gap-4 p-4">
        {operation && (
          <Overview
            overview={bulkOperationOverviewOf(operation, itemCount, tab)}
            selectedTab={tab}
            panelId={panelId}
            onTabSelect={items.chooseTab}
          />
        )}
        <div id={panelId} className="flex flex-col gap-2">
          {notice && <ReadingFailure notice={notice} onReread={items.reread} />}
          {!page && !notice && <ReadingCard text="明細を読み込み中…" />}
          {page && <Items page={page} tab={tab} onStep={items.stepTo} />}
        </div>
      </section>
      {operation && <ResendBand operation={operation} resending={resending} />}
    </div>
  );
}

function Overview({
  overview: { resultText, startedAtText, tabs, title },
  selectedTab,
  panelId,
  onTabSelect,
}: {
  readonly overview: BulkOperationOverview;
  readonly selectedTab: BulkOperationItemsTab;
  readonly panelId: string;
  readonly onTabSelect: (tab: BulkOperationItemsTab) => void;
}) {
  return (
    <>
      <header className="flex flex-col gap-0.5">
        <h2 className="text-lg font-semibold tracking-tight">{title}</h2>
        <p className="text-xs text-ink-faint tabular-nums">{startedAtText}</p>
        {resultText && <p className="text-sm leading-6">{wholeCounts(resultText)}</p>}
      </header>
      {tabs.length > 0 && (
        <ScrollingTabs
          tablistLabel="結果の見方"
          tabs={tabs}
          selectedTabName={selectedTab}
          onTabSelect={(name) => {
            const tab = tabs.find(({ tabName }) => tabName === name);
            if (tab) onTabSelect(tab.tabName);
          }}
          panelId={panelId}
        />
      )}
    </>
  );
}

function Items({
  page: { content, place },
  tab,
  onStep,
}: {
  readonly page: ReadPage<BulkOperationItemsPage>;
  readonly tab: BulkOperationItemsTab;
  readonly onStep: (offset: number) => void;
}) {
  const { contactGuideText, emptyText, lines } = bulkOperationItemsViewOf(content, tab);
  return (
    <>
      {emptyText ? (
        <EmptyState icon={<HistoryIcon />} title={emptyText} className={surfaceClass} />
      ) : (
        <BulkOperationDetailList lines={lines} />
      )}
      {contactGuideText && <p className="text-xs text-ink-soft">{contactGuideText}</p>}
      <BulkHistoryPagingNav
        navigationLabel="明細の頁送り"
        paging={bulkHistoryPagingOf(place.offset, content.items.length, content.totalCount)}
        onStep={onStep}
      />
    </>
  );
}

/** Stays in sight, however long the list is. */
function ResendBand({
  operation,
  resending: { cancel, confirm, progress, resentProductIds, start },
}: {
  readonly operation: BulkOperationItemsPage;
  readonly resending: FailedItemsResending;
}) {
  const view = failedItemsResendViewOf(operation, resentProductIds, progress);
  if (!view) return null;
  return (
    <div className="sticky bottom-0 z-band overflow-clip @pane/screen:rounded-t-xl @pane/screen:ring-1 @pane/screen:ring-line @pane/screen:*:first:-mt-px">
      {(view.doneText || view.notice) && (
        <div className="border-t border-line bg-white px-4 py-2">
          {view.doneText && (
            <p role="status" className="text-sm leading-6">
              {wholeCounts(view.doneText)}
            </p>
          )}
          {view.notice && <ScreenNoticeLine notice={view.notice} />}
        </div>
      )}
      <DecidingOperationBand
        pinning={DecidingBandPinning.NONE}
        primaryOperation={{
          label: view.buttonLabel,
          onPress: () => start(operation),
          isSending: view.isWaitingForAnswer,
          ...(view.doneText && { unavailableReason: view.doneText }),
        }}
      />
      {progress.step === FailedItemsResendStep.CONFIRMING && (
        <FailedItemsResendWindow
          resend={progress.resend}
          itemsPlan={progress.itemsPlan}
          onConfirm={() => void confirm()}
          onCancel={cancel}
        />
      )}
    </div>
  );
}
