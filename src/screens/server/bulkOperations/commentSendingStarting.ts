import * as z from 'zod/mini';
import {
  type CommentSendingPlan,
  type CommentSendingTargets,
  commentSendingPlan,
  STARTED_BULK_OPERATION,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { CommentSendingRefusalReason } from '#screens/catalogue/productList/productListEnums.ts';
import {
  answeredOperationOf,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { askServer, bodyAs, type ScreenServerPortParts } from '../screenServerPort.ts';
import { targetProductsBodyOf } from './targetProductsBody.ts';

export type CommentSendingPreview = {
  readonly commentSendingPlan: CommentSendingPlan;
  /** What stands in the way, apart from the seller's confirmation. */
  readonly blockingRefusal: {
    readonly refusalReason: CommentSendingRefusalReason;
    readonly errorNumber: string;
  } | null;
};

/**
 * The server tells its plan when it refuses a start without the confirmation that a comment can't be taken
 * back.
 */
export async function previewCommentSending(
  parts: ScreenServerPortParts,
  targets: CommentSendingTargets,
  creatingRequestId: string,
  screenOperation: ScreenOperationReference,
): Promise<ServerAnswer<CommentSendingPreview>> {
  const request = { targets, creatingRequestId, isIrrevocabilityConfirmed: false };
  const answer = await askForCommentSending(parts, request, screenOperation);
  switch (answer.kind) {
    case ServerAnswerKind.DONE:
      return startedWithoutConfirmation(parts);
    case ServerAnswerKind.REFUSED: {
      const { commentSendingPlan, errorNumber, refusalReason, refusalReasonKind } = answer;
      if (!commentSendingPlan) {
        return { kind: answer.kind, refusalReason, errorNumber, ...answeredOperationOf(answer) };
      }
      const isOnlyUnconfirmed =
        refusalReasonKind === CommentSendingRefusalReason.IRREVOCABILITY_NOT_CONFIRMED;
      const blockingRefusal = isOnlyUnconfirmed
        ? null
        : { refusalReason: refusalReasonKind, errorNumber };
      return { kind: ServerAnswerKind.DONE, doneBody: { commentSendingPlan, blockingRefusal } };
    }
    default:
      return answer;
  }
}

export function startCommentSending(
  parts: ScreenServerPortParts,
  targets: CommentSendingTargets,
  creatingRequestId: string,
  screenOperation: ScreenOperationReference,
) {
  const request = { targets, creatingRequestId, isIrrevocabilityConfirmed: true };
  return askForCommentSending(parts, request, screenOperation);
}

function askForCommentSending(
  parts: ScreenServerPortParts,
  {
    creatingRequestId,
    isIrrevocabilityConfirmed,
    targets: { commentBody, ...targets },
  }: {
    readonly targets: CommentSendingTargets;
    readonly creatingRequestId: string;
    readonly isIrrevocabilityConfirmed: boolean;
  },
  screenOperation: ScreenOperationReference,
) {
  return askServer(parts, {
    operationId: OPERATION_ID,
    screenOperation,
    post: 'api/bulk-operations/start-comment-sending/',
    body: {
      ...targetProductsBodyOf(targets),
      comment_body: commentBody,
      is_irrevocability_confirmed: isIrrevocabilityConfirmed,
      creating_request_id: creatingRequestId,
    },
    readDoneBody: bodyAs(record({ ...STARTED_BULK_OPERATION, ...TOLD_PLAN })),
    readRefusalDetails: bodyAs(
      record(
        { ...TOLD_PLAN, refusalReasonKind: z.enum(CommentSendingRefusalReason) },
        { refusalReasonKind: 'refusal_reason' },
      ),
    ),
  });
}

const OPERATION_ID = 'start_comment_sending';

const TOLD_PLAN = { commentSendingPlan: z.nullable(commentSendingPlan) };

function startedWithoutConfirmation({ contractMismatches }: ScreenServerPortParts) {
  const mistake = ServerPortErrorNumber.SCREEN_ANSWER_NOT_MATCHING_CONTRACT;
  contractMismatches.logContractMismatch(
    new CallerMistakeError(mistake, {
      operationId: OPERATION_ID,
      httpStatus: 200,
      mismatch:
        '取り消せない旨を確かめた印を付けずに送ったのに、断らずに済んだ（コメント送信を始めてしまった）',
    }),
  );
  return { kind: ServerAnswerKind.SERVER_MISTAKE, errorNumber: mistake.number } as const;
}
