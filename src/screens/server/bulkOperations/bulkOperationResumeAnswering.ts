import * as z from 'zod/mini';
import { BulkOperationResumeAnswer } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { askServer, bodyAs, type ScreenServerPortParts } from '../screenServerPort.ts';
import { abortBulkOperation, readBulkOperationOutcome } from './bulkOperationStarting.ts';

/** The seller says what becomes of a bulk operation that stopped halfway. */
export async function answerBulkOperationResumeQuestion(
  parts: ScreenServerPortParts,
  bulkOperationId: string,
  answer: BulkOperationResumeAnswer,
  /** Null when the window does not know its PC. */
  answeringDeviceId: string | null,
  screenOperation: ScreenOperationReference,
) {
  const operationId = 'answer_bulk_operation_resume_question';
  const given = await askServer(parts, () => ({
    operationId,
    screenOperation,
    post: `api/bulk-operations/${serverIdOf(operationId, 'bulkOperationId', bulkOperationId)}/resume-answer/`,
    body: { answer, answering_device_id: answeringDeviceId },
    readDoneBody: bodyAs(record({ wasAborted: z.boolean() })),
  }));
  const isOver =
    given.kind === ServerAnswerKind.REFUSED && given.refusalReason === 'NOT_AWAITING_RESUME_ANSWER';
  if (answer !== BulkOperationResumeAnswer.ABORT || !isOver) return given;
  // Another PC or a phone has let the operation go on. Its rest is to be stopped all the same.
  const aborted = await abortBulkOperation(parts, bulkOperationId);
  if (aborted.kind !== ServerAnswerKind.DONE) return aborted;
  const outcome = await readBulkOperationOutcome(parts, bulkOperationId);
  const wasNothingLeft = outcome.kind === ServerAnswerKind.DONE && !outcome.doneBody.wasAborted;
  return wasNothingLeft ? given : outcome;
}
