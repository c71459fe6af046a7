import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useLocation } from 'react-router';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import {
  isEveryInboxRead,
  type ListedMessageThread,
  type ListedPlatformNotice,
  listedMessageThreadsOf,
  listedPlatformNoticesOf,
  type OpenedThread,
  shownUnreadCountOf,
  unreadCountOf,
} from '#screens/catalogue/trades/messageLines.ts';
import {
  type MessagesReadMarks,
  MessagesTab,
  markAllRead,
  markAnswered,
  markOpened,
} from '#screens/catalogue/trades/readMarks.ts';
import { ReplyStepKind } from '#screens/catalogue/trades/replySteps.ts';
import type { TradeFromSale } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import { inboxFailureNoticesOf } from './lines/inboxFailureNotices.ts';
import { inboxNextPageRequestsOf, inboxPageFailureNoticesOf } from './lines/inboxReadMore.ts';
import { filterPlatformsOf, NO_MESSAGES_FILTER } from './lines/messagesFilter.ts';
import {
  openedThreadOfTradeFromSale,
  tradeFromSaleIdentityOf,
  tradeFromSaleOfRouteState,
} from './nameTags/tradeOpenedFromSale.ts';
import type {
  PlatformMessagesScreenPorts,
  ReadMarksMemory,
} from './platformMessagesScreenPorts.ts';
import {
  endedCountOf,
  partnersMessageCountOf,
  type ReplyProgress,
  replyStepOf,
} from './reply/tradeReplySteps.ts';
import type { ReadThread } from './thread/useThreadReading.ts';
import { useInboxReading } from './useInboxReading.ts';

type OpenedLine = {
  readonly tab: MessagesTab;
  readonly lineIdentity: string;
  /** As the list had it when it was opened. */
  readonly thread?: ListedMessageThread;
  /** The trade with which the screen was opened, until an inbox lists it. */
  readonly tradeFromSale?: TradeFromSale;
};

export type MessagesScreenState = ReturnType<typeof useMessagesScreenState>;

export function useMessagesScreenState(ports: PlatformMessagesScreenPorts) {
  const { clock, replySteps } = ports;
  const platforms = useScreenDeclaredPlatforms();
  const inboxReading = useInboxReading(ports);
  const { readMarks, changeReadMarks } = useReadMarks(ports.readMarks);

  const { state: routeState } = useLocation();
  const [tradeFromSale] = useState(() => tradeFromSaleOfRouteState(routeState));
  const [selectedTab, setSelectedTab] = useState(MessagesTab.TRADE_MESSAGES);
  const [filter, setFilter] = useState(NO_MESSAGES_FILTER);
  const [openedLine, setOpenedLine] = useState(() => openedLineOfTradeFromSale(tradeFromSale));

  const isReplied = useSyncExternalStore(
    replySteps.listenForChange,
    () => openedLine !== null && isRepliedIn(replySteps.readProgress(), openedLine.lineIdentity),
  );

  const listed = useListedMessages(ports, platforms, inboxReading, readMarks);
  const { listedNotices, listedTrades } = listed;
  const openedLineIdentity = openedLine?.lineIdentity ?? null;
  useSentRepliesMarkedAsRead(ports, listedTrades, openedLineIdentity, changeReadMarks);

  const openThread = useCallback(
    (thread: ListedMessageThread) => {
      const { arrivalIds, lineIdentity } = thread;
      setOpenedLine({ tab: MessagesTab.TRADE_MESSAGES, lineIdentity, thread });
      changeReadMarks((marks) => markOpened(marks, arrivalIds));
    },
    [changeReadMarks],
  );
  const listedFromSale =
    openedLine?.tradeFromSale &&
    listedTrades.find(({ lineIdentity }) => lineIdentity === openedLine.lineIdentity);
  useEffect(() => {
    if (listedFromSale) openThread(listedFromSale);
  }, [listedFromSale, openThread]);

  return {
    platforms,
    inboxReading,
    tradeFromSale,
    selectedTab,
    filter,
    setFilter,
    openedLineIdentity,
    /** A new record with each press, also on the line that is opened already. */
    opening: openedLine,
    openedThread: openedThreadOf(openedLine, listedTrades, platforms, isReplied),
    openedNotice: openedNoticeOf(openedLine, listedNotices),
    isAnythingOpened: openedLine !== null,
    isTradeFromSaleOpened:
      tradeFromSale !== null && openedLine?.lineIdentity === tradeFromSaleIdentityOf(tradeFromSale),
    ...listed,
    openThread,
    openNotice: ({ lineIdentity, noticeId }: ListedPlatformNotice) => {
      setOpenedLine({ tab: MessagesTab.PLATFORM_NOTICES, lineIdentity });
      changeReadMarks((marks) => markOpened(marks, [noticeId]));
    },
    openTradeFromSale: () => setOpenedLine(openedLineOfTradeFromSale(tradeFromSale)),
    /** The seller's own message is no news, however late the inbox lists it. */
    markThreadAnswered: (lineIdentity: string, messages: ReadThread['messages']) => {
      const last = messages.at(-1);
      if (last?.isSentBySeller) {
        changeReadMarks((marks) => markAnswered(marks, lineIdentity, last.sentAt));
      }
    },
    closeOpened: () => setOpenedLine(null),
    selectTab: (tab: MessagesTab) => {
      setSelectedTab(tab);
      setOpenedLine(null);
    },
    markTabAsRead: () => {
      const isOfTrades = selectedTab === MessagesTab.TRADE_MESSAGES;
      const [newestLine] = isOfTrades ? listedTrades : listedNotices;
      // Messages that the list doesn't hold yet stay news, however early they came.
      const readUntil = newestLine && listed.isEveryRead ? new Date(newestLine.arrivedAt) : null;
      const unreadTrades = listedTrades.filter(({ isUnread }) => isUnread);
      const unreadNotices = listedNotices.filter(({ isUnread }) => isUnread);
      // `readUntil` misses trades that are timed by their sale: trades are marked by id as well.
      const arrivalIds = isOfTrades
        ? unreadTrades.flatMap((one) => one.arrivalIds)
        : readUntil
          ? []
          : unreadNotices.map(({ noticeId }) => noticeId);
      changeReadMarks((marks) => {
        const opened = markOpened(marks, arrivalIds);
        return readUntil ? markAllRead(opened, selectedTab, readUntil) : opened;
      });
    },
    readMore: () =>
      inboxReading.readMore((inboxes) =>
        linesOfTab(selectedTab, inboxes, platforms, readMarks, clock.now()),
      ),
  };
}

function useListedMessages(
  { clock, loggedInAccountPort }: PlatformMessagesScreenPorts,
  platforms: readonly DeclaredPlatform[],
  { shown, nextPagesOutcome }: ReturnType<typeof useInboxReading>,
  readMarks: MessagesReadMarks,
) {
  const reportedLogins = useReportedPlatformLogins(loggedInAccountPort);
  return useMemo(() => {
    const { inboxes, lastRead, notice } = shown;
    const now = clock.now();
    const listedTrades = listedMessageThreadsOf(inboxes, platforms, readMarks, now);
    const listedNotices = listedPlatformNoticesOf(inboxes, platforms, readMarks, now);
    const isEveryRead = isEveryInboxRead(lastRead !== null && notice === null, lastRead ?? []);
    const countOf = (lines: readonly { readonly isUnread: boolean }[]) =>
      shownUnreadCountOf(unreadCountOf(lines), isEveryRead);
    return {
      listedTrades,
      listedNotices,
      isEveryRead,
      failureNotices: [
        ...inboxFailureNoticesOf(lastRead ?? [], platforms, reportedLogins),
        ...inboxPageFailureNoticesOf(inboxes, nextPagesOutcome.inboxPages, platforms),
      ],
      hasNextPages: inboxNextPageRequestsOf(inboxes).length > 0,
      filterPlatforms: filterPlatformsOf(inboxes, platforms),
      tabs: [
        {
          tabName: MessagesTab.TRADE_MESSAGES,
          label: '取引メッセージ',
          count: countOf(listedTrades),
        },
        {
          tabName: MessagesTab.PLATFORM_NOTICES,
          label: 'フリマからのお知らせ',
          count: countOf(listedNotices),
        },
      ],
    };
  }, [shown, nextPagesOutcome, platforms, readMarks, reportedLogins, clock]);
}

type ReadMarksChange = (readMarks: MessagesReadMarks) => MessagesReadMarks;

function useReadMarks(memory: ReadMarksMemory) {
  const [readMarks, setReadMarks] = useState(memory.readReadMarks);
  const latest = useRef(readMarks);
  const changeReadMarks = useCallback(
    (change: ReadMarksChange) => {
      latest.current = change(latest.current);
      setReadMarks(latest.current);
      memory.keepReadMarks(latest.current);
    },
    [memory],
  );
  return { readMarks, changeReadMarks };
}

/**
 * An unmarked reply of the seller would make its thread unread. Who has left the thread before the reply was sent
 * hasn't seen what the buyer wrote meanwhile, and only the thread tells of it.
 */
function useSentRepliesMarkedAsRead(
  { messagesPort, replySteps }: Pick<PlatformMessagesScreenPorts, 'messagesPort' | 'replySteps'>,
  listedTrades: readonly ListedMessageThread[],
  openedLineIdentity: string | null,
  changeReadMarks: (change: ReadMarksChange) => void,
): void {
  const { listenForChange, readProgress, removeSentReply } = replySteps;
  const sentReplies = useSyncExternalStore(listenForChange, () => readProgress().sentReplies);
  const begunReplies = useRef(new Set<(typeof sentReplies)[number]>());
  const isShown = useIsShown();
  useEffect(() => {
    const isAllSeen = async (thread: ListedMessageThread, seenCount: number) => {
      if (!thread.canRead || thread.lineIdentity === openedLineIdentity) return true;
      const answer = await messagesPort.readTradeMessageThread(
        thread.platformAccountId,
        thread.threadTarget,
        thread.platform.platformName,
      );
      return answer.isRead && partnersMessageCountOf(answer.messages) <= seenCount;
    };
    for (const reply of sentReplies) {
      const { arrivalId, lineIdentity, seenCount, sentAt } = reply;
      const thread = listedTrades.find((one) => one.lineIdentity === lineIdentity);
      if (!thread || begunReplies.current.has(reply)) continue;
      begunReplies.current.add(reply);
      void isAllSeen(thread, seenCount).then((isSeen) => {
        // The next visit to the screen begins anew.
        if (!isShown.current) return;
        removeSentReply(reply);
        if (!isSeen) return;
        changeReadMarks((marks) => {
          const answered = markAnswered(marks, lineIdentity, sentAt);
          return arrivalId === null ? answered : markOpened(answered, [arrivalId]);
        });
      });
    }
  }, [
    sentReplies,
    listedTrades,
    openedLineIdentity,
    messagesPort,
    removeSentReply,
    changeReadMarks,
    isShown,
  ]);
}

function openedLineOfTradeFromSale(tradeFromSale: TradeFromSale | null): OpenedLine | null {
  return (
    tradeFromSale && {
      tab: MessagesTab.TRADE_MESSAGES,
      lineIdentity: tradeFromSaleIdentityOf(tradeFromSale),
      tradeFromSale,
    }
  );
}

function openedThreadOf(
  openedLine: OpenedLine | null,
  listedTrades: readonly ListedMessageThread[],
  platforms: readonly DeclaredPlatform[],
  isReplied: boolean,
): OpenedThread | null {
  if (openedLine?.tab !== MessagesTab.TRADE_MESSAGES) return null;
  const { lineIdentity, thread, tradeFromSale } = openedLine;
  const listedThread = listedTrades.find((line) => line.lineIdentity === lineIdentity);
  if (listedThread) return listedThread;
  if (tradeFromSale) return openedThreadOfTradeFromSale(tradeFromSale, platforms);
  // A trade leaves the list when it ends. What the seller writes in it must not go with it.
  return isReplied ? (thread ?? null) : null;
}

/** The seller is writing in the thread, or has written there. */
function isRepliedIn(progress: ReplyProgress, lineIdentity: string): boolean {
  const { kind, draft } = replyStepOf(progress, lineIdentity);
  return kind !== ReplyStepKind.EDITING || draft !== '' || endedCountOf(progress, lineIdentity) > 0;
}

function openedNoticeOf(
  openedLine: OpenedLine | null,
  listedNotices: readonly ListedPlatformNotice[],
): ListedPlatformNotice | null {
  return openedLine?.tab === MessagesTab.PLATFORM_NOTICES
    ? (listedNotices.find(({ lineIdentity }) => lineIdentity === openedLine.lineIdentity) ?? null)
    : null;
}

function linesOfTab(
  tab: MessagesTab,
  inboxes: readonly RelayedInbox[],
  platforms: readonly DeclaredPlatform[],
  readMarks: MessagesReadMarks,
  now: Date,
): readonly { readonly lineIdentity: string }[] {
  return tab === MessagesTab.TRADE_MESSAGES
    ? listedMessageThreadsOf(inboxes, platforms, readMarks, now)
    : listedPlatformNoticesOf(inboxes, platforms, readMarks, now);
}
