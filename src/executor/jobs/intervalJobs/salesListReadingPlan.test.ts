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

test('lists are read in order of need, and after a set-back clock within their interval', () => {
  const finishedAt = new Date('2026-04-01T12:00:00Z');
  const loggedIn = new Set(['1']);
  const unread = attachSalesListReadingStatuses(salesLists, [], createEmptyJobQueue());
  const first = decideSalesListReadingPlan(finishedAt, unread, loggedIn);
  expect(first.salesListsToReadNow.map(({ salesListSpec }) => salesListSpec.listKind)).toEqual([
    ACTIVE,
    HISTORY,
  ]);

  const remembered = first.salesListsToReadNow.reduce(
    (lists, salesList) =>
      rememberFinishedSalesListReading(lists, { salesList, finishedAt }, finishedAt),
    first.salesLists,
  );
  const setBack = new Date('2026-04-01T09:00:00Z');
  const second = decideSalesListReadingPlan(setBack, remembered, loggedIn);
  expect(second.salesListsToReadNow).toEqual([]);
  const twoMinutesLater = new Date('2026-04-01T09:02:00Z');
  const third = decideSalesListReadingPlan(twoMinutesLater, second.salesLists, loggedIn);
  expect(third.salesListsToReadNow.map(({ salesListSpec }) => salesListSpec.listKind)).toEqual([
    ACTIVE,
  ]);
});
