import { expect, test } from 'vitest';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import { BulkImportDeclineReason } from '#screens/server/imports/importRecords.ts';
import { describeBulkImportItems, noticeOfDeclinedImportItem } from './bulkImportItems.ts';

const { DECLINED, FAILED, PENDING, SUCCEEDED, WARNING_HELD } = BulkOperationItemState;

const itemOf = (state: BulkOperationItemState, worst: object = {}) => ({
  bulkOperationItemId: 1,
  targetName: 'コート',
  state,
  worstOutcome: null,
  worstOutcomeReason: null,
  errorNumber: null,
  ...worst,
});

test.each([
  [[PENDING, SUCCEEDED, FAILED], false, null, '取り込み中です（2 / 3 件）'],
  [[SUCCEEDED, WARNING_HELD], true, false, '取り込み中です（1 / 2 件）'],
  [[SUCCEEDED, SUCCEEDED], true, null, '取り込みが終わりました（2 件を取り込みました）'],
  [
    [FAILED],
    true,
    true,
    '取り込みを中止しました（0 件を取り込みました・1 件は取り込めませんでした）',
  ],
])('%j, finished: %j, aborted: %j', (states, isFinished, wasAborted, headline) => {
  const importItems = states.map((state) => itemOf(state));
  expect(describeBulkImportItems({ isFinished, wasAborted, importItems })).toMatchObject({
    headline,
  });
});

test.each([
  [{ worstOutcome: DECLINED, worstOutcomeReason: 'LISTING_SOLD_OR_ENDED' }, '売れた（終わった）'],
  [{ worstOutcome: DECLINED, worstOutcomeReason: 'ACCOUNT_RELEASED' }, 'アカウントを解除した'],
  [{ worstOutcome: DECLINED, worstOutcomeReason: 'toString' }, 'この出品は取り込みませんでした。'],
  [{ worstOutcome: FAILED }, '再度取り込んでください'],
  [{ worstOutcome: FAILED, errorNumber: 'E-RELINK-109' }, 'どちらかの出品をフリマの画面で終了'],
])('what became of a listing, and why: %j', (worst, text) => {
  const importItems = [itemOf(FAILED, { errorNumber: 'E-IMPORT-1', ...worst }), itemOf(SUCCEEDED)];
  const { itemViews } = describeBulkImportItems({
    isFinished: true,
    wasAborted: null,
    importItems,
  });
  expect(itemViews).toMatchObject([
    { stateLabel: '取り込めませんでした', notice: { text: expect.stringContaining(text) } },
  ]);
});

test.each(Object.values(BulkImportDeclineReason))('%s has a text of its own', (declineReason) => {
  const declined = { itemPosition: 0, declineReason, errorNumber: 'E-1' };
  expect(noticeOfDeclinedImportItem(declined).text).not.toBe('この出品は取り込みませんでした。');
});
