import { expect, test } from 'vitest';
import { InboxListKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  bundleRequestsToRead,
  decideInboxReadReport,
  nextInboxListPageStep,
  startInboxListReading,
} from './inboxListReadingPolicy.ts';

const at = (minute: number): Date => new Date(Date.UTC(2026, 3, 1, 10, minute));
const arrival = (minute: number, externalBundleRequestId: string | null = null) => ({
  arrivedAt: at(minute),
  externalBundleRequestId,
});
const startedFrom = (previousReadUpToAt: Date | null) =>
  startInboxListReading({ listKind: InboxListKind.INBOX, previousReadUpToAt });

test.each([
  {
    name: 'a first reading',
    previous: null,
    minutes: [5, 3],
    next: 'p2',
    kind: 'READ_TO_POSITION',
    newest: 5,
  },
  {
    name: 'an empty first reading, whose clock may be ahead',
    previous: null,
    minutes: [],
    next: null,
    kind: 'READ_TO_POSITION',
    newest: 30 - 24 * 60,
  },
  {
    name: 'a page past the position',
    previous: at(0),
    minutes: [5, 3, -2],
    next: 'p2',
    kind: 'READ_TO_POSITION',
    newest: 5,
  },
  {
    name: 'a page before the position',
    previous: at(0),
    minutes: [5, 3],
    next: 'p2',
    kind: 'READ_NEXT_PAGE',
    newest: 5,
  },
  {
    name: 'nothing new',
    previous: at(0),
    minutes: [0],
    next: null,
    kind: 'READ_TO_POSITION',
    newest: null,
  },
])('$name', ({ kind, minutes, newest, next, previous }) => {
  const page = { arrivals: minutes.map((minute) => arrival(minute)), nextPagePosition: next };
  const step = nextInboxListPageStep(startedFrom(previous), page);
  expect(step.kind).toBe(kind);
  const report = decideInboxReadReport([step.listReading], 0, at(30));
  expect('readPositions' in report ? report.readPositions[0]?.readUpToAt : null).toEqual(
    newest === null ? null : at(newest),
  );
});

test('a page position told again ends the reading; a request told twice is read once', () => {
  const page = { arrivals: [arrival(5, 'b1'), arrival(4, 'b1')], nextPagePosition: 'p2' };
  const first = nextInboxListPageStep(startedFrom(at(0)), page);
  const second = nextInboxListPageStep(first.listReading, page);
  expect(second.kind).toBe('PAGE_POSITION_REPEATED');
  expect(bundleRequestsToRead([second.listReading])).toMatchObject([
    { externalBundleRequestId: 'b1' },
  ]);
});
