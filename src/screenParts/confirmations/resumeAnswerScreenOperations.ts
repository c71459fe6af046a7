import { BulkOperationResumeAnswer } from '#screenFrame/bands/resumeQuestionPolicy.ts';
import { ScreenOperation } from '#screenParts/operations/screenOperation.ts';

export const RESUME_ANSWER_SCREEN_OPERATIONS: Readonly<
  Record<BulkOperationResumeAnswer, ScreenOperation>
> = {
  [BulkOperationResumeAnswer.CONTINUE_SENDING]: ScreenOperation.RESUME_STOPPED_BULK_OPERATION,
  [BulkOperationResumeAnswer.ABORT]: ScreenOperation.ABORT_STOPPED_BULK_OPERATION,
};
