import { expect, test } from 'vitest';
import type { CommentSendingPlan } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  confirmationOfCommentSendingPlan,
  outcomeOfCommentSendingStartingAnswer,
} from '#screens/catalogue/bulkOperations/commentSending.ts';
import { CommentSendingDeclineReason } from '#screens/catalogue/productList/productListEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

const platforms = [
  { platformCode: 'b', platformName: 'ビー', displayOrder: 2 },
  { platformCode: 'a', platformName: 'エー', displayOrder: 1 },
];

const limitOf = (platformCode: string, maxCommentLength: number) => ({
  platformCode,
  maxCommentLength,
  commentBodyLength: 1200,
});

const plan: CommentSendingPlan = {
  items: [
    {
      productId: 1,
      targetName: '皿',
      declinedReason: CommentSendingDeclineReason.NO_LISTED_VARIATION_ON_PAGE,
      errorNumber: 'E-1',
    },
  ],
  productsWaitingInOtherBulkOperation: [],
  exceededCommentLimits: [limitOf('b', 1000), limitOf('a', 500)],
  applicableItemCount: 2,
  targetPageCount: 3,
  targetPlatformCodes: ['x', 'b', 'a'],
};

test('says where the comment goes before it is sent', () => {
  expect(confirmationOfCommentSendingPlan(plan, 'お値下げ\nしました', platforms)).toMatchObject({
    commentBodyText: 'お値下げ\nしました',
    targetText: '商品 2 件・出品 3 件にコメントを送ります。',
    platformNamesText: '送り先: エー・ビー・フリマ',
    resultSummary: {
      exclusionReasonGroups: [{ notice: { text: '販売中の出品がありません。' } }],
    },
  });
});

test.each([
  [
    'COMMENT_BODY_TOO_LONG',
    'コメントが長すぎます。送り先のフリマの上限までに短くしてください。',
    ['エーは 500 文字までです（今 1200 文字）。', 'ビーは 1000 文字までです（今 1200 文字）。'],
  ],
  ['COMMENT_BODY_BLANK', 'コメントの本文を入力してください。', []],
  ['SOMETHING_NEW', expect.stringContaining('E-2'), []],
])('refused for %s', (refusalReason, text, exceededLimitLines) => {
  const refusal = { refusalReason, errorNumber: 'E-2', commentSendingPlan: plan };
  expect(
    outcomeOfCommentSendingStartingAnswer(
      { kind: ServerAnswerKind.REFUSED, ...refusal },
      platforms,
    ),
  ).toMatchObject({ kind: 'REFUSED', notice: { text, errorNumber: 'E-2' }, exceededLimitLines });
});
