import { expect, test } from 'vitest';
import {
  EMPTY_READ_MARKS,
  isUnreadInTab,
  MessagesTab,
  markAllRead,
  markAnswered,
  markOpened,
  readMarksOf,
} from './readMarks.ts';

const now = new Date('2026-03-07T00:00:00.000Z');

test('all read means what had arrived by then, in that tab', () => {
  const readMarks = markAllRead(EMPTY_READ_MARKS, MessagesTab.TRADE_MESSAGES, now);
  const isUnread = (tab: MessagesTab, arrivedAt: string) =>
    isUnreadInTab(readMarks, tab, { arrivalId: 'a', arrivedAt });
  expect(isUnread(MessagesTab.TRADE_MESSAGES, '2026-03-07T00:00:00.000Z')).toBe(false);
  expect(isUnread(MessagesTab.TRADE_MESSAGES, '2026-03-07T00:00:00.001Z')).toBe(true);
  expect(isUnread(MessagesTab.PLATFORM_NOTICES, '2026-03-06T00:00:00.000Z')).toBe(true);
});

test('the 500 ids opened last are kept', () => {
  const ids = Array.from({ length: 501 }, (_, index) => `id${index}`);
  const readMarks = markOpened(markOpened(EMPTY_READ_MARKS, ids), ['id1', 'new']);
  expect(readMarks.openedArrivalIds).toHaveLength(500);
  expect(readMarks.openedArrivalIds.slice(0, 1)).toStrictEqual(['id3']);
  expect(readMarks.openedArrivalIds.slice(-2)).toStrictEqual(['id1', 'new']);
});

test('stored marks lose what can not be read, and nothing else', () => {
  const stored = markAnswered(
    markOpened(markAllRead(EMPTY_READ_MARKS, MessagesTab.TRADE_MESSAGES, now), ['a']),
    '1:TRADE:m1',
    now.toISOString(),
  );
  expect(readMarksOf(JSON.parse(JSON.stringify(stored)))).toStrictEqual(stored);
  expect(
    readMarksOf({
      allReadAtByTab: { PLATFORM_NOTICES: '2026-03-07T00:00:00Z', OTHER: now.toISOString() },
      openedArrivalIds: ['a', 1],
      answeredAtByLine: { line: 'yesterday' },
    }),
  ).toStrictEqual({ ...EMPTY_READ_MARKS, openedArrivalIds: ['a'] });
  for (const unreadable of [null, [], 'text', { allReadAtByTab: [], openedArrivalIds: {} }]) {
    expect(readMarksOf(unreadable)).toStrictEqual(EMPTY_READ_MARKS);
  }
});
