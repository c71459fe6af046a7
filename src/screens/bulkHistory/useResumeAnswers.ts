import { useState } from 'react';
import { RESUME_ANSWER_SCREEN_OPERATIONS } from '#screens/catalogue/confirmations/resumeAnswerScreenOperations.ts';
import {
  type BulkOperationResumeAnswer,
  type ResumeAnswerProgress,
  ResumeAnswerStep,
  resumeAnswerProgressOfAnswer,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import { isResumeAnswerConfirmed } from '#screens/kit/confirmDialog/bulkStopConfirmations.ts';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { useFrameCountReread } from '#screens/navigation/rereads/frameCountReread.ts';
import type { BulkHistoryLine } from './bulkHistory.ts';
import type { BulkHistoryScreenPorts } from './createBulkHistoryScreenPorts.ts';

export type ResumeAnswering = (
  operation: Pick<BulkHistoryLine, 'bulkOperationId' | 'label'>,
  answer: BulkOperationResumeAnswer,
) => Promise<void>;

type KeptAnswer = {
  readonly progress: ResumeAnswerProgress;
  /** The first reading that knows the answer. After it the operation may stop and ask again. */
  readonly readingNumber: number;
};

/** The seller decides whether operations that have stopped go on. */
export function useResumeAnswers(
  { serverPort, thisDeviceId }: BulkHistoryScreenPorts,
  reread: () => Promise<void>,
): {
  readonly resumeAnswerOf: (
    bulkOperationId: string,
    shownReadingNumber: number,
  ) => ResumeAnswerProgress | undefined;
  readonly answerResumeQuestion: ResumeAnswering;
} {
  const [answers, setAnswers] = useState<ReadonlyMap<string, KeptAnswer>>(new Map());
  const rereadFrameBands = useFrameBandsReadingRequest();
  const rereadFrameCounts = useFrameCountReread();
  const keep = (bulkOperationId: string, progress: ResumeAnswerProgress) => {
    const answer = { progress, readingNumber: nextReadingNumber() };
    setAnswers((all) => new Map(all).set(bulkOperationId, answer));
  };
  return {
    resumeAnswerOf: (bulkOperationId, shownReadingNumber) => {
      const kept = answers.get(bulkOperationId);
      const isOutdated =
        kept?.progress.kind === ResumeAnswerStep.ANSWERED &&
        shownReadingNumber >= kept.readingNumber;
      return isOutdated ? undefined : kept?.progress;
    },
    answerResumeQuestion: async ({ bulkOperationId, label }, answer) => {
      if (!(await isResumeAnswerConfirmed(answer))) return;
      keep(bulkOperationId, { kind: ResumeAnswerStep.ANSWERING });
      const serverAnswer = await serverPort.answerResumeQuestion(
        bulkOperationId,
        answer,
        thisDeviceId,
        RESUME_ANSWER_SCREEN_OPERATIONS[answer],
      );
      keep(bulkOperationId, resumeAnswerProgressOfAnswer(serverAnswer, label));
      rereadFrameBands();
      rereadFrameCounts();
      await reread();
    },
  };
}
