import { expect, test } from 'vitest';
import { reasonNoticeOf } from './bulkItemReasonNotice.ts';
import {
  itemStateSummaryOf,
  OTHER_ITEM_STATES_IN_SUMMARY_ORDER,
} from './bulkOperationItemState.ts';

const noOthers = Object.fromEntries(
  OTHER_ITEM_STATES_IN_SUMMARY_ORDER.map((state) => [state, 0]),
) as Record<(typeof OTHER_ITEM_STATES_IN_SUMMARY_ORDER)[number], number>;

test.each([
  [12, 0, {}, '12 件すべてできました'],
  [
    10,
    2,
    { PENDING: 3, DECLINED: 1 },
    '10 件できました・2 件できませんでした・1 件は見送りました・3 件は待っています',
  ],
  [0, 0, { UNCERTAIN: 1 }, '0 件できました・1 件は結果を確かめています'],
])('%s succeeded, %s failed, others %o: %s', (succeededCount, failedCount, others, text) => {
  const otherStateCounts = { ...noOthers, ...others };
  expect(itemStateSummaryOf({ succeededCount, failedCount, otherStateCounts }, null)).toBe(text);
});

test.each([
  ['DECLINED', 'DECLINED', 'SOMETHING_NEW', 'E-1', 'この操作の対象外です。'],
  ['FAILED', 'FAILED', 'OUT_OF_STOCK', 'E-1', '在庫が 0 のため、出品しませんでした。'],
  ['FAILED', 'FAILED', 'SOMETHING_NEW', 'E-1', expect.stringContaining('E-1')],
  ['FAILED', 'FAILED', 'OUT_OF_STOCK', null, undefined],
  ['SUCCEEDED', 'SUCCEEDED', 'OUT_OF_STOCK', 'E-1', undefined],
])(
  '%s, worst outcome %s for %s, number %s: %s',
  (state, worstOutcome, reason, errorNumber, text) => {
    const item = { state, worstOutcome, worstOutcomeReason: reason, errorNumber };
    expect(reasonNoticeOf(item)?.text).toEqual(text);
  },
);
