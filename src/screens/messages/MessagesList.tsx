import { LoaderCircleIcon, MessageSquareIcon } from 'lucide-react';
import { MessagesTab } from '#screens/catalogue/trades/readMarks.ts';
import {
  buttonLinkClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import { TradeNameTagLinesLoading } from '#screens/kit/tradesAndListings/TradeNameTagLine.tsx';
import {
  filteredLinesOf,
  filteredMessagesEmptyTextOf,
  MESSAGES_FILTER_WORDS,
  NO_MESSAGES_FILTER,
} from './lines/messagesFilter.ts';
import { FromSaleFrame, TradeMessageLine } from './nameTags/TradeMessageLine.tsx';
import { type NameTagsOfScreen, nameTagSourceOfThread } from './nameTags/useNameTagsOfScreen.ts';
import { PlatformNoticeLine } from './OpenedPlatformNotice.tsx';
import { PlatformMessagesFilter } from './PlatformMessagesFilter.tsx';
import { QuietLine } from './thread/openedThreadPieces.tsx';
import type { MessagesScreenState } from './useMessagesScreenState.ts';

type ListInputs = { readonly state: MessagesScreenState; readonly nameTags: NameTagsOfScreen };

/** The lines of the selected tab. */
export function MessagesList({ state, nameTags }: ListInputs) {
  const { filter, inboxReading, openedLineIdentity, selectedTab } = state;
  const { lastRead, notice } = inboxReading.shown;
  const isTradeTab = selectedTab === MessagesTab.TRADE_MESSAGES;
  const fromSaleFrame = isTradeTab && nameTags.fromSaleSource && (
    <FromSaleFrame
      source={nameTags.fromSaleSource}
      now={nameTags.now}
      isOpened={state.isTradeFromSaleOpened}
      onOpen={state.openTradeFromSale}
    />
  );
  if (lastRead === null && notice === null) {
    return (
      <>
        {fromSaleFrame}
        <TradeNameTagLinesLoading />
      </>
    );
  }
  const shownTrades = filteredLinesOf(state.listedTrades, filter, openedLineIdentity);
  const shownNotices = filteredLinesOf(state.listedNotices, filter, openedLineIdentity);
  const shownCount = isTradeTab ? shownTrades.length : shownNotices.length;
  return (
    <>
      {fromSaleFrame}
      {hasListedLines(state) && (
        <div className="border-b border-line px-4 py-2">
          <PlatformMessagesFilter
            filter={filter}
            filterPlatforms={state.filterPlatforms}
            shownCount={shownCount}
            onFilterChange={state.setFilter}
          />
        </div>
      )}
      {shownCount === 0 ? (
        <EmptyTab state={state} />
      ) : (
        <ul
          aria-label={isTradeTab ? '取引メッセージ' : 'フリマからのお知らせ'}
          className="divide-y divide-line border-b border-line"
        >
          {isTradeTab
            ? shownTrades.map((thread) => (
                <TradeMessageLine
                  key={thread.lineIdentity}
                  listedOne={thread}
                  source={
                    nameTags.sourceByLine.get(thread.lineIdentity) ?? nameTagSourceOfThread(thread)
                  }
                  now={nameTags.now}
                  isOpened={thread.lineIdentity === openedLineIdentity}
                  onOpen={() => state.openThread(thread)}
                  observeLine={nameTags.observeLine}
                />
              ))
            : shownNotices.map((shownNotice) => (
                <PlatformNoticeLine
                  key={shownNotice.lineIdentity}
                  notice={shownNotice}
                  isOpened={shownNotice.lineIdentity === openedLineIdentity}
                  onOpen={() => state.openNotice(shownNotice)}
                />
              ))}
        </ul>
      )}
      <ReadMoreFooter state={state} />
    </>
  );
}

/** Whether the selected tab has any, whatever the filter shows of them. */
export function hasListedLines({
  listedNotices,
  listedTrades,
  selectedTab,
}: MessagesScreenState): boolean {
  const lines = selectedTab === MessagesTab.TRADE_MESSAGES ? listedTrades : listedNotices;
  return lines.length > 0;
}

function EmptyTab({ state }: Pick<ListInputs, 'state'>) {
  const { isEveryRead, selectedTab, setFilter } = state;
  const isTradeTab = selectedTab === MessagesTab.TRADE_MESSAGES;
  if (hasListedLines(state)) {
    return (
      <div className="flex flex-col items-center pb-8">
        <QuietLine>{filteredMessagesEmptyTextOf(selectedTab)}</QuietLine>
        <button
          type="button"
          className={buttonLinkClass}
          onClick={() => setFilter(NO_MESSAGES_FILTER)}
        >
          {MESSAGES_FILTER_WORDS.clearFilter}
        </button>
      </div>
    );
  }
  // Where an inbox isn't read, a notice above the list tells why nothing is here.
  return (
    isEveryRead && (
      <EmptyState
        icon={<MessageSquareIcon />}
        title={isTradeTab ? '取引メッセージはありません' : 'フリマからのお知らせはありません'}
      />
    )
  );
}

function ReadMoreFooter({
  state: { hasNextPages, inboxReading, readMore },
}: Pick<ListInputs, 'state'>) {
  const { isReadingMore, nextPagesOutcome } = inboxReading;
  if (!hasNextPages && nextPagesOutcome.resultText === null) return null;
  return (
    <div className="flex flex-col items-center gap-3 px-4 py-4">
      {nextPagesOutcome.resultText !== null && (
        <p
          role="status"
          aria-label="さらに読み込んだ結果"
          className="text-center text-xs leading-5 text-ink-soft"
        >
          {nextPagesOutcome.resultText}
        </p>
      )}
      {hasNextPages && (
        <ActionButton
          busy={isReadingMore}
          onClick={() => void readMore()}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        >
          {isReadingMore && <LoaderCircleIcon aria-hidden="true" className="animate-spin" />}
          さらに読み込む
        </ActionButton>
      )}
    </div>
  );
}
