import { expect, test } from 'vitest';
import { reasonNoticeOf } from './bulkItemReasonNotice.ts';
import { BulkOperationItemState, itemStateSummaryOf } from './bulkOperationItemState.ts';

const noItems = Object.fromEntries(
  Object.values(BulkOperationItemState).map((state) => [state, 0]),
) as Record<BulkOperationItemState, number>; // one for each state

test.each([
  [{ SUCCEEDED: 12 }, '12 件すべてできました'],
  [
    { SUCCEEDED: 10, FAILED: 2, PENDING: 3, DECLINED: 1 },
    '10 件できました・2 件できませんでした・1 件は見送りました・3 件は待っています',
  ],
  [{ UNCERTAIN: 1 }, '0 件できました・1 件は結果を確かめています'],
])('%o: %s', (counts, text) => {
  expect(itemStateSummaryOf({ ...noItems, ...counts }, null)).toBe(text);
});

test.each([
  ['DECLINED', 'DECLINED', 'SOMETHING_NEW', 'E-1', 'この操作の対象外です。'],
  // The text also tells how the sale gets into the stock.
  [
    'DECLINED',
    'DECLINED',
    'LISTING_SOLD_OR_ENDED',
    'E-1',
    expect.stringMatching(/^この出品は売れた/),
  ],
  ['FAILED', 'FAILED', 'OUT_OF_STOCK', 'E-1', '在庫が 0 のため、出品しませんでした。'],
  ['FAILED', 'FAILED', 'SOMETHING_NEW', 'E-1', expect.stringContaining('E-1')],
  // Trying again would not help.
  [
    'FAILED',
    'FAILED',
    'PLATFORM_FAILURE',
    'E-ADAPTER-511',
    expect.stringMatching(/^オークション形式/),
  ],
  ['FAILED', 'FAILED', 'OUT_OF_STOCK', null, undefined],
  ['SUCCEEDED', 'SUCCEEDED', 'OUT_OF_STOCK', 'E-1', undefined],
])(
  '%s, worst outcome %s for %s, number %s: %s',
  (state, worstOutcome, reason, errorNumber, text) => {
    const item = { state, worstOutcome, worstOutcomeReason: reason, errorNumber };
    expect(reasonNoticeOf(item)?.text).toEqual(text);
  },
);
