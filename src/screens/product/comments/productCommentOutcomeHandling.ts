import { ProductCommentsScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type ProductCommentDeletionOutcome,
  ProductCommentDeletionOutcomeKind,
  type ProductCommentReplyOutcome,
  ProductCommentReplyOutcomeKind,
} from '../ports/productCommentOutcomes.ts';

/** What the last reply or deletion came to. */
export type ProductCommentActionNotice = {
  readonly successText: string | null;
  readonly failureNotice: CustomerNotice | null;
  readonly exceededLimitLines: readonly string[];
};

export type ProductCommentActionHandling = {
  readonly actionNotice: ProductCommentActionNotice;
  readonly shouldRereadComments: boolean;
};

export type ProductCommentReplyHandling = ProductCommentActionHandling & {
  readonly shouldClearReplyBody: boolean;
  /** Under the same id, the server takes the next reply for this one. */
  readonly shouldRenewCreatingRequestId: boolean;
};

const REPLY_SENT_TEXT = 'コメントを送信しました。';
const COMMENT_DELETED_TEXT = 'コメントを削除しました。';

/** For a port that threw: nobody knows what it did. */
export const ACTION_NOT_FINISHED_HANDLING: ProductCommentReplyHandling = {
  actionNotice: failed(
    noticeOfError(ProductCommentsScreenErrorNumber.PRODUCT_COMMENTS_NOT_FINISHED),
  ),
  shouldClearReplyBody: false,
  shouldRenewCreatingRequestId: false,
  shouldRereadComments: true,
};

export const PAGES_CHANGED_HANDLING: ProductCommentReplyHandling = {
  actionNotice: failed(
    noticeOfError(ProductCommentsScreenErrorNumber.PRODUCT_COMMENT_PAGES_CHANGED),
  ),
  shouldClearReplyBody: false,
  shouldRenewCreatingRequestId: false,
  shouldRereadComments: false,
};

export function replyOutcomeHandlingOf(
  outcome: ProductCommentReplyOutcome,
): ProductCommentReplyHandling {
  switch (outcome.kind) {
    case ProductCommentReplyOutcomeKind.SENT:
      return {
        actionNotice: succeeded(REPLY_SENT_TEXT),
        shouldClearReplyBody: true,
        shouldRenewCreatingRequestId: true,
        shouldRereadComments: true,
      };
    case ProductCommentReplyOutcomeKind.NOT_STARTED:
      return {
        actionNotice: failed(outcome.notice, outcome.exceededLimitLines),
        shouldClearReplyBody: false,
        shouldRenewCreatingRequestId: !outcome.canSendAgain,
        shouldRereadComments: false,
      };
    case ProductCommentReplyOutcomeKind.NOT_SENT:
      return {
        actionNotice: failed(outcome.notice),
        shouldClearReplyBody: false,
        shouldRenewCreatingRequestId: true,
        shouldRereadComments: outcome.shouldRereadComments,
      };
    case ProductCommentReplyOutcomeKind.STILL_WAITING:
      return {
        actionNotice: failed(outcome.notice),
        shouldClearReplyBody: true,
        shouldRenewCreatingRequestId: true,
        shouldRereadComments: false,
      };
  }
}

export function deletionOutcomeHandlingOf(
  outcome: ProductCommentDeletionOutcome,
): ProductCommentActionHandling {
  return {
    actionNotice:
      outcome.kind === ProductCommentDeletionOutcomeKind.DELETED
        ? succeeded(COMMENT_DELETED_TEXT)
        : failed(outcome.failureNotice),
    shouldRereadComments: true,
  };
}

function succeeded(successText: string): ProductCommentActionNotice {
  return { successText, failureNotice: null, exceededLimitLines: [] };
}

function failed(
  failureNotice: CustomerNotice,
  exceededLimitLines: readonly string[] = [],
): ProductCommentActionNotice {
  return { successText: null, failureNotice, exceededLimitLines };
}
