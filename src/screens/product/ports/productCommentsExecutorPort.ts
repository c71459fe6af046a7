import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { ProductCommentsScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from '#screens/session/executorRequests/sendExecutorRequest.ts';
import {
  type ProductCommentDeletionOutcome,
  ProductCommentDeletionOutcomeKind,
  type ProductCommentsReading,
} from './productCommentOutcomes.ts';
import {
  outcomeOfRepeatedReading,
  productCommentDeletionStepOfAcceptance,
  productCommentDeletionStepOfState,
  productCommentsReadingOf,
  type RereadingWait,
} from './productCommentSteps.ts';

export const DELETION_STATE_READING_LIMIT = 150;

type CommentedPage = { readonly platformAccountId: number; readonly externalItemId: string };

type CommentsPorts = {
  readonly requestSending: ExecutorRequestSending;
  readonly deletionStateRereading: RereadingWait;
};

/** Reads and deletes the public comments of a marketplace's page through this PC's executor. */
export class ExecutorProductCommentsPort {
  readonly #ports: CommentsPorts;

  constructor(ports: CommentsPorts) {
    this.#ports = ports;
  }

  readonly readPublicComments = async ({
    platformAccountId,
    externalItemId,
  }: CommentedPage): Promise<ProductCommentsReading> =>
    productCommentsReadingOf(
      await sendExecutorRequestAndReadResult(this.#ports.requestSending, {
        requestKind: ExecutorRequestKind.READ_PUBLIC_COMMENTS,
        platformAccountId,
        externalItemId,
      }),
    );

  /** Sent again under the same deletion id, it deletes nothing more. */
  readonly deletePublicComment = async (
    { platformAccountId, externalItemId }: CommentedPage,
    externalCommentId: string,
    deletionId: string,
  ): Promise<ProductCommentDeletionOutcome> => {
    const { requestSending, deletionStateRereading } = this.#ports;
    const acceptance = productCommentDeletionStepOfAcceptance(
      await sendExecutorRequestAndReadResult(requestSending, {
        requestKind: ExecutorRequestKind.DELETE_PUBLIC_COMMENT,
        platformAccountId,
        externalItemId,
        externalCommentId,
        deletionId,
      }),
    );
    if (acceptance.isFinished) return acceptance.outcome;
    const readStep = async () =>
      productCommentDeletionStepOfState(
        await sendExecutorRequestAndReadResult(requestSending, {
          requestKind: ExecutorRequestKind.READ_PUBLIC_COMMENT_DELETION,
          deletionId,
        }),
      );
    return (
      (await outcomeOfRepeatedReading(
        DELETION_STATE_READING_LIMIT,
        deletionStateRereading,
        readStep,
      )) ?? {
        kind: ProductCommentDeletionOutcomeKind.RESULT_UNKNOWN,
        failureNotice: noticeOfError(
          ProductCommentsScreenErrorNumber.PRODUCT_COMMENT_DELETION_STILL_WAITING,
        ),
      }
    );
  };
}
