import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { BulkOperationResumeAnswer } from './resumeQuestionPolicy.ts';

export const RESUME_ANSWER_SCREEN_OPERATIONS: Readonly<
  Record<BulkOperationResumeAnswer, ScreenOperation>
> = {
  [BulkOperationResumeAnswer.CONTINUE_SENDING]: ScreenOperation.RESUME_STOPPED_BULK_OPERATION,
  [BulkOperationResumeAnswer.ABORT]: ScreenOperation.ABORT_STOPPED_BULK_OPERATION,
};
