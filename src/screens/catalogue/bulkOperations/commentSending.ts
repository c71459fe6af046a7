import { sortInSellerOrder } from '../fields/sellerOrder.ts';
import { failureGuideOf, type ServerFailure } from '../guides/customerGuide.ts';
import {
  type ExclusionReasonGroup,
  type OperationResultSummary,
  reasonTextOf,
} from '../notices/operationResultPolicy.ts';
import { type NamedPlatform, platformNameOf } from '../platforms/platformNames.ts';
import {
  CommentSendingDeclineReason,
  CommentSendingRefusalReason,
} from '../productList/productListEnums.ts';
import type { CustomerNotice } from '../serverAnswers/failureNotice.ts';
import { type ServerAnswer, ServerAnswerKind } from '../serverAnswers/serverAnswer.ts';
import { UNKNOWN_DECLINED_REASON_TEXT } from './bulkDeclineReasons.ts';
import type { CommentSendingPlan, CommentSendingTargets } from './bulkOperationRecords.ts';
import {
  BulkOperationStartingOutcomeKind,
  type StartingOutcome,
  startingOutcomeOf,
} from './bulkStart.ts';
import {
  summaryOfPlanItems,
  type WaitingProducts,
  waitingProductsOf,
} from './itemsPlanConfirmation.ts';

export const COMMENT_SENDING_DESCRIPTION = '選んだ商品の販売中の出品に、同じコメントを送ります。';

export const COMMENT_IRREVOCABILITY_WARNING =
  'コメントは送った後に取り消せません。削除しても「出品者がコメントを削除しました」が商品ページに残り、いいねした人全員に通知が届きます。';

/** Why the comment can't be sent as it is. */
export type CommentProblem = {
  readonly notice: CustomerNotice;
  /** One for each marketplace on which the comment is too long. */
  readonly exceededLimitLines: readonly string[];
  readonly excludedGroups: readonly ExclusionReasonGroup[];
};

export type CommentSendingConfirmation = {
  readonly commentBodyText: string;
  readonly targetText: string;
  readonly platformNamesText: string;
  readonly resultSummary: OperationResultSummary;
  readonly waitingProducts: WaitingProducts | null;
};

export type CommentSendingOutcome = StartingOutcome & Pick<CommentProblem, 'exceededLimitLines'>;

type CommentSendingRefusal = ServerFailure & {
  /** A `CommentSendingRefusalReason`, or a word that only the server knows yet. */
  readonly refusalReason: string;
  readonly commentSendingPlan: CommentSendingPlan | null;
};

/** Whether the server accepts the text is for the server to say. */
export function canConfirmCommentSending(
  commentBody: CommentSendingTargets['commentBody'],
): boolean {
  return commentBody.length > 0;
}

export function canStartCommentSending(isIrrevocabilityChecked: boolean): boolean {
  return isIrrevocabilityChecked;
}

export function confirmationOfCommentSendingPlan(
  plan: CommentSendingPlan,
  commentBody: string,
  platforms: readonly NamedPlatform[],
): CommentSendingConfirmation {
  const targetPlatforms = plan.targetPlatformCodes.map((platformCode) => ({ platformCode }));
  const platformNames = sortInSellerOrder(targetPlatforms, platforms).map(({ platformCode }) =>
    platformNameOf(platformCode, platforms),
  );
  return {
    commentBodyText: commentBody,
    targetText: `商品 ${plan.applicableItemCount} 件・出品 ${plan.targetPageCount} 件にコメントを送ります。`,
    platformNamesText: `送り先: ${platformNames.join('・')}`,
    resultSummary: resultSummaryOf(plan),
    waitingProducts: waitingProductsOf(plan.productsWaitingInOtherBulkOperation),
  };
}

export function blockOfCommentSendingRefusal(
  refusal: CommentSendingRefusal,
  platforms: readonly NamedPlatform[],
): CommentProblem {
  const { refusalReason, errorNumber, commentSendingPlan: plan } = refusal;
  const isTooLong = refusalReason === CommentSendingRefusalReason.COMMENT_BODY_TOO_LONG;
  return {
    notice: {
      text: reasonTextOf(TEXT_BY_REFUSAL_REASON, refusalReason) ?? failureGuideOf(refusal),
      errorNumber,
    },
    exceededLimitLines: plan && isTooLong ? exceededLimitLinesOf(plan, platforms) : [],
    excludedGroups: plan ? resultSummaryOf(plan).exclusionReasonGroups : [],
  };
}

export function outcomeOfCommentSendingStartingAnswer(
  answer: ServerAnswer<unknown, { readonly commentSendingPlan: CommentSendingPlan | null }>,
  platforms: readonly NamedPlatform[],
): CommentSendingOutcome {
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    return { ...startingOutcomeOf(answer), exceededLimitLines: [] };
  }
  const { notice, exceededLimitLines } = blockOfCommentSendingRefusal(answer, platforms);
  return {
    kind: BulkOperationStartingOutcomeKind.REFUSED,
    notice,
    shouldReloadProductList: false,
    canSendAgain: false,
    exceededLimitLines,
  };
}

function resultSummaryOf({ items }: CommentSendingPlan): OperationResultSummary {
  return summaryOfPlanItems(
    items,
    (reason) => reasonTextOf(TEXT_BY_DECLINE_REASON, reason) ?? UNKNOWN_DECLINED_REASON_TEXT,
  );
}

function exceededLimitLinesOf(
  { exceededCommentLimits }: CommentSendingPlan,
  platforms: readonly NamedPlatform[],
): readonly string[] {
  return sortInSellerOrder(exceededCommentLimits, platforms).map(
    ({ platformCode, maxCommentLength, commentBodyLength }) =>
      `${platformNameOf(platformCode, platforms)}は ${maxCommentLength} 文字までです（今 ${commentBodyLength} 文字）。`,
  );
}

const TEXT_BY_REFUSAL_REASON: Readonly<Record<CommentSendingRefusalReason, string>> = {
  [CommentSendingRefusalReason.NO_TARGET_PRODUCTS]:
    'コメントを送る商品がありません。ほかの一括操作が終わってから、再度お試しください。',
  [CommentSendingRefusalReason.NO_APPLICABLE_PRODUCTS]:
    '選んだ商品に、コメントを送れる出品がありません。',
  [CommentSendingRefusalReason.COMMENT_BODY_BLANK]: 'コメントの本文を入力してください。',
  [CommentSendingRefusalReason.COMMENT_BODY_TOO_LONG]:
    'コメントが長すぎます。送り先のフリマの上限までに短くしてください。',
  [CommentSendingRefusalReason.IRREVOCABILITY_NOT_CONFIRMED]:
    'コメントは送った後に取り消せません。内容を確かめてから送ってください。',
};

const TEXT_BY_DECLINE_REASON: Readonly<Record<CommentSendingDeclineReason, string>> = {
  [CommentSendingDeclineReason.NO_LISTED_VARIATION_ON_PAGE]: '販売中の出品がありません。',
  [CommentSendingDeclineReason.NO_PAGE_ON_PLATFORM_WITH_PUBLIC_COMMENTS]:
    '出品中のフリマにコメント欄がありません。',
};
