import { expect, test } from 'vitest';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { IMPORT_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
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
  [{ finishedAt: null, wasAborted: true }, '進めています', null],
  [{ wasAborted: true }, '中止しました', '12 件すべてできました'],
  [{ itemCountByState: undefined }, '終わりました', null],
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
    sampleItemOf(5, 'WARNING_HELD'),
  ];
  const linesOf = (operationKind: BulkOperationKind) =>
    bulkOperationItemsViewOf({ items, operationKind }, BulkOperationItemsTab.ALL);
  const { contactGuideText, lines } = linesOf(BulkOperationKind.START_LISTING);
  expect(contactGuideText).not.toBeNull();
  expect(lines[0]?.notice?.text).not.toContain('お問い合わせ');
  expect(
    lines.map(({ notice, screenPath, stateLabel }) => [
      notice?.errorNumber,
      screenPath,
      stateLabel,
    ]),
  ).toEqual([
    ['E-PLATFORM-001', productScreenPathOf(1), '失敗'],
    [undefined, productScreenPathOf(2), '失敗'],
    [undefined, null, '済み'],
    [undefined, null, 'そのほか'],
    [undefined, productScreenPathOf(5), '警告で保留'],
  ]);
  expect(linesOf(BulkOperationKind.IMPORT).lines.at(-1)).toMatchObject({
    screenPath: IMPORT_SCREEN_PATH_IN_FRAME,
    stateLabel: '確認を待っています',
  });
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

const EVERY_HOUR = { products_per_scheduled_time: 1, scheduling_interval_minutes: 60 };

test.each([
  ['START_LISTING', { first_scheduled_at: '2026-03-10T01:00:00Z' }, 'すぐに'],
  [
    'START_LISTING',
    { first_scheduled_at: '2026-03-10T01:00:00Z', ...EVERY_HOUR },
    '初めの分はすぐに',
  ],
  ['START_LISTING', { first_scheduled_at: '2026-03-10T05:00:00Z' }, null],
  ['START_LISTING', { first_scheduled_at: null }, null],
  ['RESCHEDULE', { scheduled_at: '2026-03-10T01:00:00Z' }, 'すぐに'],
  ['SET_PRICE', { scheduled_at: '2026-03-10T01:00:00Z' }, null],
])('%s with %o, sent again after its time, lists %s', (kind, parameters, words) => {
  const resend = {
    operationKind: null,
    operationKindText: kind,
    operationParameters: parameters,
    failedProductIds: [1, 2, 3, 4],
  };
  const text = pastScheduleTextOf(resend, new Date('2026-03-10T03:00:00Z'));
  expect(text).toBe(
    words && `予約の時刻（2026年3月10日 10:00）を過ぎているので、${words}出品します。`,
  );
});
