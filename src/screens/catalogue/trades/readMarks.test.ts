import { expect, test } from 'vitest';
import {
  EMPTY_READ_MARKS,
  isUnreadInTab,
  isUnreadInThread,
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

test('a step of a trade that has only the time of its sale is news until it is opened', () => {
  const readMarks = markAnswered(
    markAllRead(EMPTY_READ_MARKS, MessagesTab.TRADE_MESSAGES, now),
    'line',
    now.toISOString(),
  );
  const step = { arrivalId: 'a1:SHIPPING', arrivedAt: '2026-03-06T00:00:00.000Z' };
  const paid = { ...step, isTimedBySale: true } as const;
  expect(isUnreadInThread(readMarks, 'line', step)).toBe(false);
  expect(isUnreadInThread(readMarks, 'line', paid)).toBe(true);
  expect(isUnreadInThread(markOpened(readMarks, [step.arrivalId]), 'line', paid)).toBe(false);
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
