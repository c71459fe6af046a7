import { expect, test, vi } from 'vitest';
import { BulkOperationResumeAnswer } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { isResumeAnswerConfirmed } from './bulkStopConfirmations.ts';

test('only stopping the rest is asked about', async () => {
  const ask = vi.fn(async () => false);
  expect(await isResumeAnswerConfirmed(BulkOperationResumeAnswer.CONTINUE_SENDING, ask)).toBe(true);
  expect(ask).not.toHaveBeenCalled();
  expect(await isResumeAnswerConfirmed(BulkOperationResumeAnswer.ABORT, ask)).toBe(false);
  expect(ask).toHaveBeenCalledOnce();
});
