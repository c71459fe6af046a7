import { expect, test } from 'vitest';
import {
  confirmationOfRelistingPlan,
  RelistExclusionReason,
} from '#screens/catalogue/bulkOperations/relisting.ts';
import { UnmetExistenceCondition } from '#screens/catalogue/serverAnswers/unmetExistenceCondition.ts';

const targetOf = (
  platformCode: string,
  exclusionReason: RelistExclusionReason | null,
  unmetExistenceConditions: readonly UnmetExistenceCondition[] = [],
) => ({
  listingPageId: 1,
  platformCode,
  listingSwitchId: 1,
  isRelisted: exclusionReason === null,
  exclusionReason,
  errorNumber: exclusionReason && 'E-1',
  unmetExistenceConditions,
});

test('tells which products and which of their listings are left out, and why', () => {
  const { LISTING_IN_PROGRESS, LISTING_TASK_CANNOT_EXIST } = RelistExclusionReason;
  const { OUT_OF_STOCK, SWITCH_OFF } = UnmetExistenceCondition;
  const confirmation = confirmationOfRelistingPlan(
    {
      items: [
        {
          productId: 1,
          targetName: '皿',
          declinedReason: null,
          errorNumber: null,
          relistTargets: [targetOf('a', null), targetOf('b', LISTING_IN_PROGRESS)],
        },
        {
          productId: 2,
          targetName: '鉢',
          declinedReason: LISTING_TASK_CANNOT_EXIST,
          errorNumber: 'E-2',
          relistTargets: [
            targetOf('a', LISTING_IN_PROGRESS),
            targetOf('b', LISTING_TASK_CANNOT_EXIST, [OUT_OF_STOCK, SWITCH_OFF]),
          ],
        },
        {
          productId: 3,
          targetName: '椀',
          declinedReason: LISTING_TASK_CANNOT_EXIST,
          errorNumber: null,
          relistTargets: [],
        },
      ],
      productsWaitingInOtherBulkOperation: [],
      applicableItemCount: 1,
      relistedPageCount: 1,
    },
    [{ platformCode: 'b', platformName: 'ビー', displayOrder: 1 }],
  );
  expect(confirmation).toMatchObject({
    resultSummary: {
      includedTargetNames: ['皿'],
      exclusionReasonGroups: [
        {
          notice: {
            text: 'この出品は今は再出品できません（理由: 在庫が 0 です。出品スイッチが OFF です。）。',
            errorNumber: 'E-2',
          },
          targetNames: ['鉢'],
        },
        {
          notice: { text: 'この出品は今は再出品できません。', errorNumber: 'なし' },
          targetNames: ['椀'],
        },
      ],
    },
    excludedPageGroups: [{ notice: { errorNumber: 'E-1' }, targetNames: ['皿（ビー）'] }],
    relistedPagesText: 'フリマの出品 1 件を再出品します。',
  });
});
