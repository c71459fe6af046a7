import {
  type BulkOperationResumeAnswer,
  confirmationOfBulkAbort,
  confirmationOfResumeAnswer,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { askConfirmation } from './confirmDialog.ts';

/** Whether the seller stands by an answer to a bulk operation that stopped half-sent. */
export async function isResumeAnswerConfirmed(
  answer: BulkOperationResumeAnswer,
  ask = askConfirmation,
): Promise<boolean> {
  const question = confirmationOfResumeAnswer(answer);
  return question === null || (await ask(question));
}

export function isBulkAbortConfirmed(ask = askConfirmation): Promise<boolean> {
  return ask(confirmationOfBulkAbort());
}
