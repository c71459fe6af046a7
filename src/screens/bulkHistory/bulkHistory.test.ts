import { expect, test } from 'vitest';
import { bulkHistoryLineOf, bulkHistoryPagingOf } from './bulkHistory.ts';
import {
  BulkOperationItemsTab,
  bulkOperationItemsViewOf,
  bulkOperationOverviewOf,
} from './bulkOperationDetail.ts';
import { failedItemsResendCreatingRequestIdOf, pastScheduleTextOf } from './failedItemsResend.ts';
import { sampleBulkOperationOf, sampleFailedItemOf, sampleItemOf } from './sampleBulkHistory.ts';

test.each([
  [{ finishedAt: null }, '進めています', null],
  [{ wasAborted: true }, '中止しました', '12 件すべてできました'],
  [{ itemStateCounts: undefined }, '終わりました', null],
  [{ finishedAt: null, isAwaitingResumeAnswer: true }, null, null],
])('an operation with %o says %s, and as its result %s', (changes, statusText, resultText) => {
  const operation = { ...sampleBulkOperationOf(1), ...changes };
  expect(bulkHistoryLineOf(operation)).toMatchObject({ statusText, resultText });
});

test.each([
  [0, 0, 0, '全 0 件', null, null],
  [20, 20, 45, '21〜40 件目（全 45 件）', 0, 40],
  [40, 5, 45, '41〜45 件目（全 45 件）', 20, null],
  [40, 0, 25, '全 25 件', 20, null],
  [60, 0, 25, '全 25 件', 20, null],
])('offset %s with %s lines of %s: %s', (offset, shown, total, rangeText, previous, next) => {
  expect(bulkHistoryPagingOf(offset, shown, total)).toEqual({
    rangeText,
    previousOffset: previous,
    nextOffset: next,
  });
});

test('tells the reason of each failure, and once where to ask', () => {
  const items = [
    sampleFailedItemOf(1),
    sampleItemOf(2, 'FAILED'),
    sampleItemOf(3, 'SUCCEEDED'),
    sampleItemOf(4, 'NEW_STATE'),
  ];
  const { contactGuideText, lines } = bulkOperationItemsViewOf(items, BulkOperationItemsTab.ALL);
  expect(contactGuideText).not.toBeNull();
  expect(lines[0]?.notice?.text).not.toContain('お問い合わせ');
  expect(
    lines.map(({ notice, openableProductId, stateLabel }) => [
      notice?.errorNumber,
      openableProductId,
      stateLabel,
    ]),
  ).toEqual([
    ['E-PLATFORM-001', 1, '失敗'],
    [undefined, 2, '失敗'],
    [undefined, null, '済み'],
    [undefined, null, 'そのほか'],
  ]);
});

test('an operation without failures has no tabs, unless the seller looks at them', () => {
  const operation = { createdAt: new Date(), operationKind: null, failedItemCount: 0 };
  const tabsOf = (tab: BulkOperationItemsTab) => bulkOperationOverviewOf(operation, 20, tab).tabs;
  expect(tabsOf(BulkOperationItemsTab.ALL)).toEqual([]);
  expect(tabsOf(BulkOperationItemsTab.FAILED).map(({ label }) => label)).toEqual([
    'できなかった 0',
    'すべて 20',
  ]);
});

test('the same failures are sent again under the same id', () => {
  const id = failedItemsResendCreatingRequestIdOf('57', [12, 3, 12, 40]);
  expect(id).toBe('resend-failed-items-of-57-97220160a62c8ac2');
  expect(failedItemsResendCreatingRequestIdOf('57', [40, 3, 12])).toBe(id);
  expect(failedItemsResendCreatingRequestIdOf('57', [3, 12])).not.toBe(id);
});

test.each([
  ['START_LISTING', { first_scheduled_at: '2026-03-10T01:00:00Z' }, true],
  ['START_LISTING', { first_scheduled_at: '2026-03-10T05:00:00Z' }, false],
  ['START_LISTING', { first_scheduled_at: null }, false],
  ['RESCHEDULE', { scheduled_at: '2026-03-10T01:00:00Z' }, true],
  ['SET_PRICE', { scheduled_at: '2026-03-10T01:00:00Z' }, false],
])('%s with %o was planned for a time that is over: %s', (kind, parameters, isOver) => {
  const resend = {
    operationKindText: kind,
    operationParameters: parameters,
    failedProductIds: [1],
    creatingRequestId: '',
  };
  const text = pastScheduleTextOf(resend, new Date('2026-03-10T03:00:00Z'));
  expect(text).toBe(
    isOver ? '予約の時刻（2026年3月10日 10:00）を過ぎているので、すぐに出品します。' : null,
  );
});
