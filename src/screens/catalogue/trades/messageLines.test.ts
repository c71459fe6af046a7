import { expect, test } from 'vitest';
import {
  MessageThreadTargetKind,
  PlatformMessagesNotReadReason,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import {
  arrivedTimeTextOf,
  inboxesAfterReading,
  isAnyInboxAwaitingLogin,
  listedMessageThreadsOf,
  listedPlatformNoticesOf,
  shownUnreadCountOf,
  unreadCountOf,
} from './messageLines.ts';
import { EMPTY_READ_MARKS, markOpened } from './readMarks.ts';

type InboxView = Extract<RelayedInbox['inboxViewReading'], { readonly isRead: true }>['read'];
type Arrival = InboxView['tradeMessageArrivals'][number];

const NOW = new Date('2026-03-07T03:00:00Z');
const PLATFORMS = [{ platformCode: 'MERCARI', platformName: 'メルカリ' }];

const tradeOf = (externalItemId: string): Arrival['threadTarget'] => ({
  targetKind: MessageThreadTargetKind.TRADE,
  trade: { externalItemId, urlId: 'u', externalVariantId: 'v', externalSaleId: null },
});
const INQUIRY: Arrival['threadTarget'] = {
  targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
  externalInquiryId: 'q1',
  externalProductId: null,
  externalOrderId: null,
};

const arrival = (externalArrivalId: string, hour: number, facts: Partial<Arrival>): Arrival => ({
  externalArrivalId,
  threadTarget: tradeOf('m1'),
  isTradeEnded: false,
  itemName: null,
  arrivalText: `${hour} 時の文`,
  arrivedAt: `2026-03-07T0${hour}:00:00.000Z`,
  pageUrl: null,
  productPhotoUrl: null,
  partnerName: null,
  soldPrice: null,
  ...facts,
});

const inbox = (platformAccountId: number, view: Partial<InboxView>): RelayedInbox => ({
  platformAccountId,
  platformCode: 'MERCARI',
  readableTargetKinds: [MessageThreadTargetKind.TRADE],
  replyableTargetKinds: [],
  hasProductPhotoInThreadReading: true,
  hasProductPhotoInShopInquiryThreadReading: true,
  inboxViewReading: {
    isRead: true,
    read: { tradeMessageArrivals: [], platformNotices: [], nextPagePosition: null, ...view },
  },
});

const notReadInbox: RelayedInbox = {
  ...inbox(1, {}),
  inboxViewReading: {
    isRead: false,
    notReadReason: PlatformMessagesNotReadReason.LOGIN_REQUIRED,
    errorNumber: 'E-1',
    platformMessage: null,
  },
};

test.each([
  ['2026-03-06T15:30:00.000Z', '0:30'],
  ['2026-03-06T14:59:00.000Z', '3月6日'],
  ['2025-12-31T14:59:00.000Z', '2025年12月31日'],
])('%s reads %s', (arrivedAt, text) => {
  expect(arrivedTimeTextOf(arrivedAt, NOW)).toBe(text);
});

test('a thread is one line that knows what any of its messages told', () => {
  const threads = listedMessageThreadsOf(
    [
      inbox(1, {
        tradeMessageArrivals: [
          arrival('old', 0, { itemName: '靴', partnerName: '山田', soldPrice: 0 }),
          arrival('new', 2, {}),
          arrival('ended', 2, { threadTarget: tradeOf('m2'), isTradeEnded: true }),
          arrival('before the end', 1, { threadTarget: tradeOf('m2') }),
        ],
      }),
      inbox(2, { tradeMessageArrivals: [arrival('asked', 1, { threadTarget: INQUIRY })] }),
      notReadInbox,
    ],
    PLATFORMS,
    markOpened(EMPTY_READ_MARKS, ['new', 'asked']),
    NOW,
  );
  expect(threads).toHaveLength(2);
  expect(threads[0]).toMatchObject({
    lineIdentity: '1:TRADE:m1',
    itemName: 'メルカリの取引',
    isProductNamed: false,
    partnerName: '山田',
    platformSoldPrice: 0,
    lastText: '2 時の文',
    timeText: '11:00',
    isUnread: true,
    isPhotoReadWithThread: true,
    canRead: true,
    canReply: false,
    arrivalIds: ['new', 'old'],
  });
  expect(threads[1]).toMatchObject({
    lineIdentity: '2:SHOP_INQUIRY:q1',
    itemName: 'ショップへの問い合わせ',
    isUnread: false,
    isPhotoReadWithThread: false,
    canRead: false,
  });
  expect(unreadCountOf(threads)).toBe(1);
});

test('a notice shows the first line of its body', () => {
  const notice = {
    externalNoticeId: 'n1',
    title: 'お知らせ',
    bodyText: '一行目\r\n二行目',
    arrivedAt: '2026-03-07T00:00:00.000Z',
    isActionAskedOnPlatform: false,
    pageUrl: null,
  };
  const notices = listedPlatformNoticesOf(
    [
      inbox(1, {
        platformNotices: [
          notice,
          {
            ...notice,
            externalNoticeId: 'n2',
            bodyText: null,
            arrivedAt: '2026-03-07T01:00:00.000Z',
          },
        ],
      }),
    ],
    [],
    markOpened(EMPTY_READ_MARKS, ['n2']),
    NOW,
  );
  expect(notices).toMatchObject([
    { noticeId: 'n2', bodyHead: null, isUnread: false, platform: { platformName: 'フリマ' } },
    { noticeId: 'n1', bodyHead: '一行目', isUnread: true },
  ]);
});

test('an inbox that can not be read again keeps its lines', () => {
  const shown = [inbox(1, { tradeMessageArrivals: [arrival('a', 1, {})] }), inbox(2, {})];
  expect(inboxesAfterReading(shown, [notReadInbox])).toStrictEqual([shown[0]]);
  expect(inboxesAfterReading([], [notReadInbox])).toStrictEqual([notReadInbox]);
  const newlyRead = inbox(1, {});
  expect(inboxesAfterReading(shown, [newlyRead])).toStrictEqual([newlyRead]);
  expect(isAnyInboxAwaitingLogin([newlyRead, notReadInbox])).toBe(true);
});

test('without every inbox, a 0 is not known', () => {
  expect([shownUnreadCountOf(0, true), shownUnreadCountOf(0, false)]).toStrictEqual([0, null]);
  expect(shownUnreadCountOf(2, false)).toBe(2);
});
