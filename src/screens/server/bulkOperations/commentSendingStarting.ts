import type {
  CommentSendingPlan,
  CommentSendingTargets,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import {
  CommentSendingDeclineReason,
  CommentSendingRefusalReason,
} from '#screens/catalogue/productList/productListEnums.ts';
import {
  answeredOperationOf,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { askServer, type BodyReader, type ScreenServerPortParts } from '../screenServerPort.ts';
import { waitingProductsOfPlan } from './bulkItemsPlanReading.ts';
import { startedBulkOperationOf } from './bulkOperationStarting.ts';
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
    readDoneBody: (body, reading) => ({
      ...startedBulkOperationOf(body, reading),
      commentSendingPlan: commentSendingPlanOf(body, reading),
    }),
    readRefusalDetails: (body, reading) => ({
      commentSendingPlan: commentSendingPlanOf(body, reading),
      refusalReasonKind: reading.choiceOf(body, 'refusal_reason', CommentSendingRefusalReason),
    }),
  });
}

const OPERATION_ID = 'start_comment_sending';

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

const commentSendingPlanOf: BodyReader<EveryFieldOf<CommentSendingPlan> | null> = (
  body,
  reading,
) => {
  const plan = reading.nullableObjectOf(body, 'comment_sending_plan');
  return (
    plan && {
      items: objectsOf(reading, plan, 'items').map((item) => ({
        productId: reading.integerOf(item, 'product_id'),
        targetName: reading.textOf(item, 'target_name'),
        declinedReason: reading.nullableChoiceOf(
          item,
          'declined_reason',
          CommentSendingDeclineReason,
        ),
        errorNumber: reading.nullableTextOf(item, 'error_number'),
        listingPageIds: reading.integerListOf(item, 'listing_page_ids'),
        platformCodes: reading.textListOf(item, 'platform_codes'),
      })),
      productsWaitingInOtherBulkOperation: waitingProductsOfPlan(plan, reading),
      exceededCommentLimits: objectsOf(reading, plan, 'exceeded_comment_limits').map((limit) => ({
        platformCode: reading.textOf(limit, 'platform_code'),
        maxCommentLength: reading.integerOf(limit, 'max_comment_length'),
        commentBodyLength: reading.integerOf(limit, 'comment_body_length'),
      })),
      applicableItemCount: reading.integerOf(plan, 'applicable_item_count'),
      targetPageCount: reading.integerOf(plan, 'target_page_count'),
      targetPlatformCodes: reading.textListOf(plan, 'target_platform_codes'),
    }
  );
};
