import { useId } from 'react';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import { MessagesTab } from '#screens/catalogue/trades/readMarks.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ListWithOpened, ListWithOpenedColumn } from '#screens/kit/layouts/ListWithOpened.tsx';
import { ScrollingTabs } from '#screens/kit/layouts/ScrollingTabs.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButtonWithMark } from '#screens/kit/operations/RereadButton.tsx';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  isPortsNotCreated,
  platformMessagesScreenPortsOf,
} from './createPlatformMessagesScreenPorts.ts';
import { hasListedLines, MessagesList } from './MessagesList.tsx';
import { nameTagSourceOfThread, useNameTagsOfScreen } from './nameTags/useNameTagsOfScreen.ts';
import { OpenedPlatformNotice } from './OpenedPlatformNotice.tsx';
import { PlatformMessagesFailureBands } from './PlatformMessagesFailureBands.tsx';
import type { PlatformMessagesScreenPorts } from './platformMessagesScreenPorts.ts';
import { OpenedTradeThread } from './thread/OpenedTradeThread.tsx';
import { QuietLine } from './thread/openedThreadPieces.tsx';
import { type MessagesScreenState, useMessagesScreenState } from './useMessagesScreenState.ts';

const STARTING_EXECUTOR_REREADING_MILLISECONDS = 5000;

/** The messages of all marketplaces, and what the seller answers. */
export function PlatformMessagesScreenPage({
  ports,
}: {
  readonly ports?: PlatformMessagesScreenPorts;
}) {
  const host = useScreenHost();
  const usedPorts = ports ?? platformMessagesScreenPortsOf(host);
  return (
    <ListWithOpenedColumn>
      {isPortsNotCreated(usedPorts) ? (
        <div className="p-4">
          <ScreenNoticeLine notice={usedPorts} tone="warning" textSize="reading" />
        </div>
      ) : (
        <PlatformMessages ports={usedPorts} />
      )}
    </ListWithOpenedColumn>
  );
}

function PlatformMessages({ ports }: { readonly ports: PlatformMessagesScreenPorts }) {
  const panelId = useId();
  const state = useMessagesScreenState(ports);
  const { inboxReading, isAnythingOpened, listedTrades, openedLineIdentity, platforms } = state;
  const nameTags = useNameTagsOfScreen(ports, platforms, {
    inboxesGeneration: inboxReading.shown.generation,
    listedTrades,
    tradeFromSale: state.tradeFromSale,
    openedLineIdentity,
  });
  return (
    <>
      {/* What is opened has a narrow screen for itself. */}
      <div className={cn('shrink-0', isAnythingOpened && 'hidden @pane/screen:block')}>
        <MessagesHead ports={ports} state={state} panelId={panelId} />
      </div>
      <div
        id={panelId}
        role="tabpanel"
        aria-label={state.tabs.find(({ tabName }) => tabName === state.selectedTab)?.label}
        className={cn(
          surfaceClass,
          'flex min-h-0 flex-1 flex-col overflow-clip @max-pane/screen:rounded-none @max-pane/screen:border-x-0 @pane/screen:mb-4',
          // Hidden where nothing could be read: the notices above tell why.
          '[&:not(:has([data-list-pane]>*,[data-opened-pane]>*))]:hidden',
        )}
      >
        <ListWithOpened
          isOpened={isAnythingOpened}
          list={<MessagesList state={state} nameTags={nameTags} />}
          opened={<OpenedMessages ports={ports} state={state} nameTags={nameTags} />}
        />
      </div>
    </>
  );
}

function MessagesHead({
  ports,
  state,
  panelId,
}: {
  readonly ports: PlatformMessagesScreenPorts;
  readonly state: MessagesScreenState;
  readonly panelId: string;
}) {
  const { failureNotices, inboxReading, markTabAsRead, selectedTab, selectTab, tabs } = state;
  const { notice } = inboxReading.shown;
  const { notAnsweredNotice } = inboxReading.nextPagesOutcome;
  return (
    <div className="@container/placement flex flex-col gap-3 px-4 pt-1 pb-3 @pane/screen:px-0">
      <div className="flex flex-wrap items-center justify-end gap-x-2 gap-y-1 border-line @min-[36rem]:border-b">
        <div className="min-w-0 grow @min-[36rem]:-mb-px">
          <ScrollingTabs
            tablistLabel="メッセージの種類"
            tabs={tabs}
            selectedTabName={selectedTab}
            onTabSelect={(tabName) =>
              selectTab(
                tabName === MessagesTab.PLATFORM_NOTICES
                  ? MessagesTab.PLATFORM_NOTICES
                  : MessagesTab.TRADE_MESSAGES,
              )
            }
            panelId={panelId}
          />
        </div>
        <button type="button" className={buttonQuietClass} onClick={markTabAsRead}>
          すべて読んだことにする
        </button>
        <RereadButtonWithMark onReread={inboxReading.reread} />
      </div>
      {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
      {notice?.errorNumber === AssemblyErrorNumber.EXECUTOR_NOT_ASSEMBLED_FOR_REQUEST.number && (
        <RereadingUntilExecutorStarted reread={ports.inboxReading.reread} />
      )}
      {notAnsweredNotice && <ScreenNoticeLine notice={notAnsweredNotice} tone="warning" />}
      <PlatformMessagesFailureBands failureNotices={failureNotices} loginPort={ports.loginPort} />
    </div>
  );
}

/** Right after the login there is nobody yet who could read the inboxes. */
function RereadingUntilExecutorStarted({ reread }: { readonly reread: () => Promise<void> }) {
  useRepeatedReread(reread, STARTING_EXECUTOR_REREADING_MILLISECONDS);
  return null;
}

function OpenedMessages({
  ports,
  state,
  nameTags,
}: {
  readonly ports: PlatformMessagesScreenPorts;
  readonly state: MessagesScreenState;
  readonly nameTags: ReturnType<typeof useNameTagsOfScreen>;
}) {
  const { closeOpened, inboxReading, openedNotice, openedThread } = state;
  const { lastRead, notice } = inboxReading.shown;
  const isInboxUnread = lastRead === null && notice === null;
  if (openedThread) {
    const { lineIdentity } = openedThread;
    return (
      <OpenedTradeThread
        key={lineIdentity}
        ports={ports}
        listedOne={openedThread}
        nameTagSource={
          nameTags.sourceByLine.get(lineIdentity) ??
          (state.isTradeFromSaleOpened ? nameTags.fromSaleSource : null) ??
          nameTagSourceOfThread(openedThread)
        }
        timing={{
          // Waits for the inboxes: one may list the trade from a sale, and know more of it.
          isHeld: isInboxUnread,
          occasion: inboxReading.shown.readingNumber,
          opening: state.opening,
          onThreadFactsRead: nameTags.onThreadFactsRead,
          onMessagesRead: state.markThreadAnswered,
        }}
        onBack={closeOpened}
      />
    );
  }
  return openedNotice ? (
    <OpenedPlatformNotice notice={openedNotice} onBack={closeOpened} />
  ) : (
    (isInboxUnread || hasListedLines(state)) && <QuietLine>左の一覧から開いてください</QuietLine>
  );
}
