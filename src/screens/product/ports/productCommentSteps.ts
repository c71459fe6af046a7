import { PublicCommentDeletionStateKind } from '#executor/jobs/screenServices/publicCommentDeletionPolicy.ts';
import type { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import type {
  BulkOperationItem,
  BulkOperationItemsPage,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { reasonNoticeOf } from '#screens/catalogue/bulkOperations/bulkItemReasonNotice.ts';
import { BulkOperationItemState } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import type {
  CommentSendingPlan,
  CommentSendingTargets,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { outcomeOfCommentSendingStartingAnswer } from '#screens/catalogue/bulkOperations/commentSending.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { ProductCommentsScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { EVERY_PRODUCT_QUERY } from '#screens/catalogue/productList/productListQuery.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  executorGuideOf,
  executorGuideOfErrorNumber,
} from '#screens/session/executorRequests/executorGuide.ts';
import {
  type ExecutorRequestResult,
  noticeOfError,
} from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type ProductCommentDeletionOutcome,
  ProductCommentDeletionOutcomeKind,
  type ProductCommentReplyOutcome,
  ProductCommentReplyOutcomeKind,
  type ProductCommentsReading,
} from './productCommentOutcomes.ts';

/** How far a reply or a deletion is. */
export type ProductCommentStep<Outcome> =
  { readonly isFinished: false } | { readonly isFinished: true; readonly outcome: Outcome };

type ReplyStep = ProductCommentStep<ProductCommentReplyOutcome>;
type DeletionStep = ProductCommentStep<ProductCommentDeletionOutcome>;

export const PRODUCT_COMMENT_REPLY_LIST_QUERY = EVERY_PRODUCT_QUERY;

/** A reply is sent as a bulk comment to a single product. */
export function productCommentReplyTargetsOf(
  productId: number,
  commentBody: string,
): CommentSendingTargets {
  return {
    productListQuery: PRODUCT_COMMENT_REPLY_LIST_QUERY,
    targetProducts: { kind: BulkTargetSelectionKind.SELECTED, productIds: [productId] },
    commentBody,
  };
}

/** A start that the server has seen before is followed like a new one. */
export function productCommentReplyStartingStepOf(
  answer: ServerAnswer<
    { readonly bulkOperationId: number },
    { readonly commentSendingPlan: CommentSendingPlan | null }
  >,
  platformsForNaming: readonly NamedPlatform[],
):
  | { readonly isFinished: false; readonly bulkOperationId: string }
  | Extract<ReplyStep, { readonly isFinished: true }> {
  if (answer.kind === ServerAnswerKind.DONE) {
    return { isFinished: false, bulkOperationId: String(answer.doneBody.bulkOperationId) };
  }
  const { notice, exceededLimitLines, canSendAgain } = outcomeOfCommentSendingStartingAnswer(
    answer,
    platformsForNaming,
  );
  return finished({
    kind: ProductCommentReplyOutcomeKind.NOT_STARTED,
    notice: notice ?? noticeOfFailedAnswer(answer),
    exceededLimitLines,
    canSendAgain,
  });
}

export function productCommentReplyStepOfItems(
  answer: ServerAnswer<{ readonly items: BulkOperationItemsPage['items'] }>,
  productId: number,
): ReplyStep {
  const item =
    answer.kind === ServerAnswerKind.DONE
      ? answer.doneBody.items.find((one) => one.productId === productId)
      : undefined;
  return item && !UNDECIDED_ITEM_STATES.includes(item.state)
    ? finished(replyOutcomeOfItem(item))
    : { isFinished: false };
}

const UNDECIDED_ITEM_STATES: readonly string[] = [
  BulkOperationItemState.PENDING,
  BulkOperationItemState.AWAITING_RESULT,
];

function replyOutcomeOfItem(item: BulkOperationItem): ProductCommentReplyOutcome {
  if (item.state === BulkOperationItemState.SUCCEEDED) {
    return { kind: ProductCommentReplyOutcomeKind.SENT };
  }
  const kind = ProductCommentReplyOutcomeKind.NOT_SENT;
  const reasonNotice = reasonNoticeOf(item);
  if (reasonNotice) return { kind, notice: reasonNotice, shouldRereadComments: false };
  const error =
    item.state === BulkOperationItemState.UNCERTAIN
      ? ProductCommentsScreenErrorNumber.PRODUCT_COMMENT_REPLY_UNCERTAIN
      : ProductCommentsScreenErrorNumber.PRODUCT_COMMENT_REPLY_NOT_SENT;
  return { kind, notice: noticeOfError(error), shouldRereadComments: true };
}

export function productCommentsReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_PUBLIC_COMMENTS>,
): ProductCommentsReading {
  if (!result.isAnswered) return { isRead: false, failureNotice: result.failureNotice };
  const { publicComments } = result.executorAnswer;
  if (publicComments.isRead) return { isRead: true, comments: publicComments.comments };
  const { errorNumber } = publicComments;
  return {
    isRead: false,
    failureNotice: {
      text:
        executorGuideOf(publicComments) ??
        ProductCommentsScreenErrorNumber.PRODUCT_COMMENTS_PLATFORM_CALL_FAILED.customerGuide +
          platformFailureInquiryLineOf(errorNumber),
      errorNumber,
    },
  };
}

export function productCommentDeletionStepOfAcceptance(
  result: ExecutorRequestResult<ExecutorRequestKind.DELETE_PUBLIC_COMMENT>,
): DeletionStep {
  if (!result.isAnswered) return resultUnknown(result.failureNotice);
  const { publicCommentDeletion: acceptance } = result.executorAnswer;
  return acceptance.isAccepted
    ? { isFinished: false }
    : notDeleted(noticeOfExecutorError(acceptance.errorNumber));
}

export function productCommentDeletionStepOfState(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_PUBLIC_COMMENT_DELETION>,
): DeletionStep {
  if (!result.isAnswered) return resultUnknown(result.failureNotice);
  const { kind, errorNumber } = result.executorAnswer.publicCommentDeletionState;
  switch (kind) {
    case PublicCommentDeletionStateKind.WAITING:
      return { isFinished: false };
    case PublicCommentDeletionStateKind.DELETED:
      return finished({ kind: ProductCommentDeletionOutcomeKind.DELETED });
    case PublicCommentDeletionStateKind.NOT_DELETED: {
      const shownNumber = errorNumber ?? UNREAD_ANSWER.number;
      return notDeleted({
        text:
          ProductCommentsScreenErrorNumber.PRODUCT_COMMENT_DELETION_PLATFORM_CALL_FAILED
            .customerGuide + platformFailureInquiryLineOf(shownNumber),
        errorNumber: shownNumber,
      });
    }
    case PublicCommentDeletionStateKind.NOT_STARTED:
      return notDeleted(noticeOfExecutorError(errorNumber));
    case PublicCommentDeletionStateKind.RESULT_UNKNOWN:
      return resultUnknown(noticeOfExecutorError(errorNumber));
  }
}

/** Reads at once and then after each wait. Null when nothing is decided after the last reading. */
export async function outcomeOfRepeatedReading<Outcome>(
  readingLimit: number,
  { waitBeforeRereading }: RereadingWait,
  readStep: () => Promise<ProductCommentStep<Outcome>>,
): Promise<Outcome | null> {
  for (let readingCount = 1; ; readingCount += 1) {
    const step = await readStep();
    if (step.isFinished) return step.outcome;
    if (readingCount === readingLimit) return null;
    await waitBeforeRereading();
  }
}

export type RereadingWait = { readonly waitBeforeRereading: () => Promise<void> };

const UNREAD_ANSWER = ImportScreenErrorNumber.EXECUTOR_ANSWER_NOT_READ;

function noticeOfExecutorError(errorNumber: string | null): CustomerNotice {
  const shownNumber = errorNumber ?? UNREAD_ANSWER.number;
  return {
    text: executorGuideOfErrorNumber(shownNumber) ?? UNREAD_ANSWER.customerGuide,
    errorNumber: shownNumber,
  };
}

function finished<Outcome>(outcome: Outcome) {
  return { isFinished: true, outcome } as const;
}

function notDeleted(failureNotice: CustomerNotice) {
  return finished({ kind: ProductCommentDeletionOutcomeKind.NOT_DELETED, failureNotice } as const);
}

function resultUnknown(failureNotice: CustomerNotice) {
  return finished({
    kind: ProductCommentDeletionOutcomeKind.RESULT_UNKNOWN,
    failureNotice,
  } as const);
}
