import { expect, test } from 'vitest';
import { SalesListKind } from '../marketplaceLists/salesListRecords.ts';
import { createEmptyJobQueue } from '../queue/jobQueue.ts';
import {
  attachSalesListReadingStatuses,
  decideSalesListReadingPlan,
  rememberFinishedSalesListReading,
  salesListReadingIntervalsOfAccounts,
} from './salesListReadingPlan.ts';

const { ACTIVE, HISTORY } = SalesListKind;
const specs = [
  { platformCode: 'MERCARI', listKind: HISTORY },
  { platformCode: 'MERCARI', listKind: ACTIVE },
  { platformCode: 'RAKUMA', listKind: HISTORY },
];
const accounts = [
  { platformAccountId: '1', platformCode: 'MERCARI' },
  { platformAccountId: '2', platformCode: 'RAKUMA' },
];
const salesLists = salesListReadingIntervalsOfAccounts(accounts, specs, { divisor: 1 });

test('a history waits longer only beside a list of the trades in progress', () => {
  expect(salesLists.map(({ readingIntervalSeconds }) => readingIntervalSeconds)).toEqual([
    300, 120, 120,
  ]);
  expect(() =>
    salesListReadingIntervalsOfAccounts(accounts, [...specs, ...specs], { divisor: 1 }),
  ).toThrow('E-JOB-001');
});

test('lists are read in order of need, after their interval and at once when the clock was set back', () => {
  const finishedAt = new Date('2026-04-01T12:00:00Z');
  const unread = attachSalesListReadingStatuses(salesLists, [], createEmptyJobQueue());
  const kindsToRead = (time: string, lists = unread) =>
    decideSalesListReadingPlan(new Date(time), lists, new Set(['1'])).map(
      ({ salesListSpec }) => salesListSpec.listKind,
    );
  expect(kindsToRead('2026-04-01T12:00:00Z')).toEqual([ACTIVE, HISTORY]);

  const remembered = unread.reduce(
    (lists, salesList) =>
      rememberFinishedSalesListReading(lists, { salesList, finishedAt }, finishedAt),
    unread,
  );
  expect(kindsToRead('2026-04-01T12:01:59Z', remembered)).toEqual([]);
  expect(kindsToRead('2026-04-01T12:02:00Z', remembered)).toEqual([ACTIVE]);
  expect(kindsToRead('2026-04-01T09:00:00Z', remembered)).toEqual([ACTIVE, HISTORY]);
});
