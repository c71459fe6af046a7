import type { BulkOperationItemsPage } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import type {
  CommentSendingPlan,
  CommentSendingTargets,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { ProductCommentsScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  ScreenOperation,
  type ScreenOperationReference,
} from '#screens/catalogue/operations/screenOperation.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type ProductCommentReplyOutcome,
  ProductCommentReplyOutcomeKind,
  type ProductCommentReplyRequest,
} from './productCommentOutcomes.ts';
import {
  outcomeOfRepeatedReading,
  productCommentReplyStartingStepOf,
  productCommentReplyStepOfItems,
  productCommentReplyTargetsOf,
  type RereadingWait,
} from './productCommentSteps.ts';

export const REPLY_ITEM_READING_LIMIT = 100;

type ReplyPorts = {
  readonly commentSending: {
    readonly startCommentSending: (
      targets: CommentSendingTargets,
      creatingRequestId: string,
      screenOperation: ScreenOperationReference,
    ) => Promise<
      ServerAnswer<
        { readonly bulkOperationId: number },
        { readonly commentSendingPlan: CommentSendingPlan | null }
      >
    >;
  };
  readonly bulkOperationItems: {
    readonly readBulkOperationItems: (
      bulkOperationId: string,
      offset: number,
      limit: number,
      isOnlyFailed: boolean,
    ) => Promise<ServerAnswer<{ readonly items: BulkOperationItemsPage['items'] }>>;
  };
  readonly replyRereading: RereadingWait;
};

/** Has the main PC send a comment to all pages of a product, and waits for what becomes of it. */
export class ServerProductCommentReplyPort {
  readonly #ports: ReplyPorts;

  constructor(ports: ReplyPorts) {
    this.#ports = ports;
  }

  readonly sendReply = async ({
    productId,
    commentBody,
    creatingRequestId,
    platformsForNaming,
  }: ProductCommentReplyRequest): Promise<ProductCommentReplyOutcome> => {
    const { commentSending, bulkOperationItems, replyRereading } = this.#ports;
    const start = productCommentReplyStartingStepOf(
      await commentSending.startCommentSending(
        productCommentReplyTargetsOf(productId, commentBody),
        creatingRequestId,
        ScreenOperation.SEND_COMMENT,
      ),
      platformsForNaming,
    );
    if (start.isFinished) return start.outcome;
    const readStep = async () =>
      productCommentReplyStepOfItems(
        await bulkOperationItems.readBulkOperationItems(start.bulkOperationId, 0, 1, false),
        productId,
      );
    return (
      (await outcomeOfRepeatedReading(REPLY_ITEM_READING_LIMIT, replyRereading, readStep)) ?? {
        kind: ProductCommentReplyOutcomeKind.STILL_WAITING,
        notice: noticeOfError(ProductCommentsScreenErrorNumber.PRODUCT_COMMENT_REPLY_STILL_WAITING),
      }
    );
  };
}
