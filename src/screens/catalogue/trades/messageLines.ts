import {
  type MessageThreadTarget,
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import { japanCalendarMomentOf } from '#screens/catalogue/fields/japanCalendar.ts';
import {
  type DeclaredPlatform,
  type NamedPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import {
  isUnreadInTab,
  isUnreadInThread,
  type MessagesReadMarks,
  MessagesTab,
} from './readMarks.ts';

/** A message thread as it is opened, whether or not an inbox lists it. */
export type OpenedThread = {
  readonly lineIdentity: string;
  readonly platformAccountId: number;
  readonly platform: LinePlatform;
  readonly threadTarget: MessageThreadTarget;
  readonly itemName: string;
  /** The item name is the item's own, no fallback. */
  readonly isProductNamed: boolean;
  readonly arrivalPhotoUrl: string | null;
  /** Reading the thread gives a photo of the product. */
  readonly isPhotoReadWithThread: boolean;
  readonly partnerName: string | null;
  /** In yen. */
  readonly platformSoldPrice: number | null;
  readonly lastText: string | null;
  readonly canRead: boolean;
  readonly canReply: boolean;
  readonly pageUrl: string | null;
};

export type ListedMessageThread = OpenedThread & {
  readonly lastText: string;
  /** ISO 8601 in UTC. */
  readonly arrivedAt: string;
  readonly timeText: string;
  readonly isUnread: boolean;
  /** The newest one first. */
  readonly arrivalIds: readonly string[];
};

export type ListedPlatformNotice = {
  readonly lineIdentity: string;
  readonly platform: LinePlatform;
  readonly title: string;
  /** The first line of the body. */
  readonly bodyHead: string | null;
  readonly bodyText: string | null;
  /** ISO 8601 in UTC. */
  readonly arrivedAt: string;
  readonly timeText: string;
  readonly isUnread: boolean;
  readonly isActionAskedOnPlatform: boolean;
  readonly pageUrl: string | null;
  readonly noticeId: string;
};

type LinePlatform = Pick<NamedPlatform, 'platformCode' | 'platformName'>;
type ReadInboxView = Extract<RelayedInbox['inboxViewReading'], { readonly isRead: true }>['read'];
type Arrival = ReadInboxView['tradeMessageArrivals'][number];

export const UNNAMED_SHOP_INQUIRY_NAME = 'ショップへの問い合わせ';

export function messageThreadIdentityOf(
  platformAccountId: number,
  threadTarget: MessageThreadTarget,
): string {
  const externalId =
    threadTarget.targetKind === MessageThreadTargetKind.TRADE
      ? threadTarget.trade.externalItemId
      : threadTarget.externalInquiryId;
  return [platformAccountId, threadTarget.targetKind, externalId].join(':');
}

/** Such as 9:05 today, 3月7日 this year and 2025年3月7日 before. */
export function arrivedTimeTextOf(arrivedAt: string, now: Date): string {
  const arrived = japanCalendarMomentOf(new Date(arrivedAt));
  const today = japanCalendarMomentOf(now);
  const dayText = `${arrived.month}月${arrived.day}日`;
  if (arrived.year !== today.year) return `${arrived.year}年${dayText}`;
  return arrived.month === today.month && arrived.day === today.day
    ? `${arrived.hour}:${String(arrived.minute).padStart(2, '0')}`
    : dayText;
}

/** One line for each thread whose trade goes on, the newest first. */
export function listedMessageThreadsOf(
  inboxes: readonly RelayedInbox[],
  platforms: readonly DeclaredPlatform[],
  readMarks: MessagesReadMarks,
  now: Date,
): readonly ListedMessageThread[] {
  const threads = inboxes.flatMap((inbox) => {
    const arrivals = newestFirst(readViewOf(inbox)?.tradeMessageArrivals ?? []);
    const arrivalsByThread = Map.groupBy(arrivals, ({ threadTarget }) =>
      messageThreadIdentityOf(inbox.platformAccountId, threadTarget),
    );
    return [...arrivalsByThread].flatMap(([lineIdentity, [newest, ...olderOnes]]) =>
      newest && !newest.isTradeEnded
        ? {
            lineIdentity,
            ...threadOf(inbox, linePlatformOf(inbox, platforms), newest, olderOnes),
            timeText: arrivedTimeTextOf(newest.arrivedAt, now),
            isUnread: [newest, ...olderOnes].some(({ externalArrivalId, ...arrival }) =>
              isUnreadInThread(readMarks, lineIdentity, {
                ...arrival,
                arrivalId: externalArrivalId,
              }),
            ),
          }
        : [],
    );
  });
  return newestFirst(threads);
}

export function listedPlatformNoticesOf(
  inboxes: readonly RelayedInbox[],
  platforms: readonly DeclaredPlatform[],
  readMarks: MessagesReadMarks,
  now: Date,
): readonly ListedPlatformNotice[] {
  const notices = inboxes.flatMap((inbox) =>
    (readViewOf(inbox)?.platformNotices ?? []).map(({ externalNoticeId, ...notice }) => ({
      lineIdentity: [inbox.platformAccountId, externalNoticeId].join(':'),
      platform: linePlatformOf(inbox, platforms),
      title: notice.title,
      bodyHead: notice.bodyText?.split(/\r\n|\r|\n/, 1)[0] ?? null,
      bodyText: notice.bodyText,
      arrivedAt: notice.arrivedAt,
      timeText: arrivedTimeTextOf(notice.arrivedAt, now),
      isUnread: isUnreadInTab(readMarks, MessagesTab.PLATFORM_NOTICES, {
        arrivalId: externalNoticeId,
        arrivedAt: notice.arrivedAt,
      }),
      isActionAskedOnPlatform: notice.isActionAskedOnPlatform,
      pageUrl: notice.pageUrl,
      noticeId: externalNoticeId,
    })),
  );
  return newestFirst(notices);
}

export function unreadCountOf(lines: readonly { readonly isUnread: boolean }[]): number {
  return lines.filter((line) => line.isUnread).length;
}

/** Null when there may be more than was read: a 0 would say that there is nothing. */
export function shownUnreadCountOf(unreadCount: number, isEveryRead: boolean): number | null {
  return isEveryRead || unreadCount > 0 ? unreadCount : null;
}

export function isEveryInboxRead(isRead: boolean, inboxes: readonly RelayedInbox[]): boolean {
  return isRead && inboxes.every((inbox) => inbox.inboxViewReading.isRead);
}

export function isAnyInboxAwaitingLogin(inboxes: readonly RelayedInbox[]): boolean {
  return inboxes.some(
    ({ inboxViewReading }) =>
      !inboxViewReading.isRead &&
      inboxViewReading.notReadReason === PlatformMessagesNotReadReason.LOGIN_REQUIRED,
  );
}

/**
 * The inboxes to make lines of. One that could not be read again keeps what was last read of it; the
 * failure itself is told from the new reading.
 */
export function inboxesAfterReading(
  shownInboxes: readonly RelayedInbox[],
  readInboxes: readonly RelayedInbox[],
): readonly RelayedInbox[] {
  return readInboxes.map((inbox) => {
    const shown = shownInboxes.find(
      ({ platformAccountId }) => platformAccountId === inbox.platformAccountId,
    );
    return shown && !inbox.inboxViewReading.isRead
      ? { ...inbox, inboxViewReading: shown.inboxViewReading }
      : inbox;
  });
}

function threadOf(
  inbox: RelayedInbox,
  platform: LinePlatform,
  newest: Arrival,
  olderOnes: readonly Arrival[],
) {
  const arrivals = [newest, ...olderOnes];
  const { threadTarget, itemName } = newest;
  const { targetKind } = threadTarget;
  const isTrade = targetKind === MessageThreadTargetKind.TRADE;
  const canRead = inbox.readableTargetKinds.includes(targetKind);
  const hasPhoto = isTrade
    ? inbox.hasProductPhotoInThreadReading
    : inbox.hasProductPhotoInShopInquiryThreadReading;
  const fallbackName = isTrade ? `${platform.platformName}の取引` : UNNAMED_SHOP_INQUIRY_NAME;
  return {
    platformAccountId: inbox.platformAccountId,
    platform,
    threadTarget,
    itemName: itemName ?? fallbackName,
    isProductNamed: itemName !== null,
    arrivalPhotoUrl: firstKnownOf(arrivals.map((arrival) => arrival.productPhotoUrl)),
    isPhotoReadWithThread: hasPhoto && canRead,
    partnerName: firstKnownOf(arrivals.map((arrival) => arrival.partnerName)),
    platformSoldPrice: firstKnownOf(arrivals.map((arrival) => arrival.soldPrice)),
    lastText: newest.arrivalText,
    arrivedAt: newest.arrivedAt,
    canRead,
    canReply: inbox.replyableTargetKinds.includes(targetKind),
    pageUrl: newest.pageUrl,
    arrivalIds: arrivals.map((arrival) => arrival.externalArrivalId),
  };
}

function readViewOf({ inboxViewReading }: RelayedInbox): ReadInboxView | null {
  return inboxViewReading.isRead ? inboxViewReading.read : null;
}

function linePlatformOf(
  { platformCode }: RelayedInbox,
  platforms: readonly DeclaredPlatform[],
): LinePlatform {
  return { platformCode, platformName: platformNameOf(platformCode, platforms) };
}

function firstKnownOf<Value>(values: readonly (Value | null)[]): Value | null {
  return values.find((value) => value !== null) ?? null;
}

function newestFirst<Line extends { readonly arrivedAt: string }>(
  lines: readonly Line[],
): readonly Line[] {
  return lines.toSorted((one, other) => Date.parse(other.arrivedAt) - Date.parse(one.arrivedAt));
}
