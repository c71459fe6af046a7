import { expect, test } from 'vitest';
import { NotificationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  DesktopNoticeDestinationKind,
  type DesktopNoticeMemory,
  decideDesktopNotices,
  desktopNoticeDestinationOf,
} from './desktopNoticePolicy.ts';

const MEMORY = { newestToldId: 1, waitingIds: new Set([1]) };
const notification = (notificationId: number, more: object = {}) => ({
  notificationId,
  notificationKind: NotificationKind.SOLD,
  isInformational: true,
  title: `通知 ${notificationId}`,
  bodyTexts: ['12,000 円', '在庫 0'],
  createdAt: new Date(notificationId),
  product: null,
  ...more,
});
const titlesOf = (
  notifications: readonly ReturnType<typeof notification>[],
  memory: DesktopNoticeMemory = MEMORY,
) => decideDesktopNotices(memory, notifications).notices.map(({ title }) => title);

test('the first reading only learns, and each notification is told once', () => {
  const all = [notification(2), notification(3)];
  const { notices, memory } = decideDesktopNotices(null, all);
  expect(notices).toEqual([]);
  expect(titlesOf([notification(4), notification(4), ...all], memory)).toEqual(['通知 4']);
});

test('what the seller has read makes room for older sales, which are no news', () => {
  const salesDownFrom = (newest: number, count: number) =>
    Array.from({ length: count }, (_, place) => notification(newest - place));
  const { memory } = decideDesktopNotices(null, salesDownFrom(80, 50));
  expect(titlesOf([notification(81), ...salesDownFrom(30, 30)], memory)).toEqual(['通知 81']);
});

test('sales and what needs the seller are told, the newest first', () => {
  const news = { notificationKind: NotificationKind.LISTED };
  const sameTime = { createdAt: new Date(9) };
  expect(
    titlesOf([
      notification(2, news),
      notification(3, { ...news, isInformational: false }),
      notification(4, sameTime),
      notification(5, sameTime),
    ]),
  ).toEqual(['通知 5', '通知 4', '通知 3']);
  expect(titlesOf([5, 4, 3, 2].map((id) => notification(id)))).toEqual([
    '通知 5',
    '通知 4',
    'ほかに 2 件の通知があります',
  ]);
});

test('what begins to wait is told, also with the id of something older, and each time anew', () => {
  const waiting = { isInformational: false };
  const { memory } = decideDesktopNotices(null, [notification(5, waiting), notification(9)]);
  const later = [notification(3, waiting), notification(5, waiting), notification(9)];
  expect(titlesOf(later, memory)).toEqual(['通知 3']);
  const settled = decideDesktopNotices(memory, [notification(9)]);
  expect(titlesOf(later, settled.memory)).toEqual(['通知 5', '通知 3']);
});

test('a notice names its product and leads to it', () => {
  const product = { productId: 7, productName: 'コート' };
  expect(decideDesktopNotices(MEMORY, [notification(2, { product })]).notices).toEqual([
    {
      title: '通知 2',
      body: 'コート\n12,000 円\n在庫 0',
      destination: { kind: DesktopNoticeDestinationKind.PRODUCT, productId: 7 },
    },
  ]);
});

test.each([
  [{ kind: 'NOTIFICATIONS', productId: 3 }, { kind: 'NOTIFICATIONS' }],
  [
    { kind: 'PRODUCT', productId: 3 },
    { kind: 'PRODUCT', productId: 3 },
  ],
  [{ kind: 'PRODUCT', productId: 0 }, null],
  [{ kind: 'PRODUCT', productId: 1.5 }, null],
  [{ kind: 'SETTINGS' }, null],
  [null, null],
])('%j leads to %j', (value, destination) => {
  expect(desktopNoticeDestinationOf(value)).toEqual(destination);
});
