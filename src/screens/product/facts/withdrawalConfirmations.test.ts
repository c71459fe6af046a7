import { expect, test } from 'vitest';
import { CountConfirmationStage } from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import { WithdrawalExclusionReason } from '#screens/catalogue/notices/operationResultPolicy.ts';
import {
  productDeletingWithdrawalConfirmationOf,
  withdrawalExclusionNoticesOf,
} from './withdrawalConfirmations.ts';

test('a changed number of deleted pages is asked about again, none is not', () => {
  const stage = CountConfirmationStage.COUNT_CHANGED;
  expect(productDeletingWithdrawalConfirmationOf({ stage, count: 2 }, 'メルカリ')).toMatchObject({
    title: '削除されるメルカリの商品の数が変わりました',
    description: '再度ご確認ください。メルカリの商品の削除は元に戻せません。',
    sections: [{ lines: ['2 ページ'] }],
  });
  expect(productDeletingWithdrawalConfirmationOf({ stage, count: 0 }, 'メルカリ')).toBeNull();
});

test('each reason for leaving a listing out is told once', () => {
  const { LISTING_IN_PROGRESS, PLATFORM_ACCOUNT_RELEASED } = WithdrawalExclusionReason;
  const excludedListingSwitches = [
    { exclusionReason: LISTING_IN_PROGRESS, errorNumber: 'E-1' },
    { exclusionReason: LISTING_IN_PROGRESS, errorNumber: 'E-2' },
    { exclusionReason: PLATFORM_ACCOUNT_RELEASED, errorNumber: 'E-3' },
  ];
  const notices = withdrawalExclusionNoticesOf({ excludedListingSwitches });
  expect(notices.map((notice) => notice.errorNumber)).toEqual(['E-1', 'E-3']);
});
