import * as z from 'zod/mini';
import type { BulkOperationResumeAnswer } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { record } from '#shared/serverClient/serverRecords.ts';
import { askServer, bodyAs, type ScreenServerPortParts } from '../screenServerPort.ts';

/** The seller says what becomes of a bulk operation that stopped halfway. */
export function answerBulkOperationResumeQuestion(
  parts: ScreenServerPortParts,
  bulkOperationId: string,
  answer: BulkOperationResumeAnswer,
  /** Null when the window does not know its PC. */
  answeringDeviceId: string | null,
  screenOperation: ScreenOperationReference,
) {
  const operationId = 'answer_bulk_operation_resume_question';
  return askServer(parts, () => ({
    operationId,
    screenOperation,
    post: `api/bulk-operations/${serverIdOf(operationId, 'bulkOperationId', bulkOperationId)}/resume-answer/`,
    body: { answer, answering_device_id: answeringDeviceId },
    readDoneBody: bodyAs(record({ wasAborted: z.boolean() })),
  }));
}
