import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { Confirmation } from './confirmation.ts';

/** The seller's answer to a bulk operation that stopped half-sent with the main PC's application. */
export enum BulkOperationResumeAnswer {
  CONTINUE_SENDING = 'CONTINUE_SENDING',
  /** What was sent stays. */
  ABORT = 'ABORT',
}

export enum ResumeAnswerStep {
  ANSWERING = 'ANSWERING',
  ANSWERED = 'ANSWERED',
  NOT_ANSWERED = 'NOT_ANSWERED',
}

export type ResumeAnswerProgress =
  | { readonly kind: ResumeAnswerStep.ANSWERING | ResumeAnswerStep.ANSWERED }
  | { readonly kind: ResumeAnswerStep.NOT_ANSWERED; readonly notice: CustomerNotice };

export enum ResumeQuestionViewKind {
  NONE = 'NONE',
  ASKING = 'ASKING',
  ANSWERING = 'ANSWERING',
}

export const RESUME_QUESTION_TEXTS = {
  stoppedText: '止まっています',
  continueLabel: '続きを送る',
  abortLabel: '中止する',
  hintText:
    'メイン PC の Selvio が止まる前に途中だった一括です。「続きを送る」で残りを送り、「中止する」で残りを止めます（送った分はそのままです）。',
} as const;

export type ResumeQuestionView =
  | { readonly kind: ResumeQuestionViewKind.NONE }
  | ({
      readonly kind: ResumeQuestionViewKind.ASKING | ResumeQuestionViewKind.ANSWERING;
    } & typeof RESUME_QUESTION_TEXTS);

export function resumeQuestionViewOf(
  isAwaitingResumeAnswer: boolean,
  progress?: ResumeAnswerProgress,
): ResumeQuestionView {
  if (!isAwaitingResumeAnswer || progress?.kind === ResumeAnswerStep.ANSWERED) {
    return { kind: ResumeQuestionViewKind.NONE };
  }
  return {
    kind:
      progress?.kind === ResumeAnswerStep.ANSWERING
        ? ResumeQuestionViewKind.ANSWERING
        : ResumeQuestionViewKind.ASKING,
    ...RESUME_QUESTION_TEXTS,
  };
}

export function resumeAnswerProgressOfAnswer(
  answer: ServerAnswer,
  bandName: string,
): ResumeAnswerProgress {
  return answer.kind === ServerAnswerKind.DONE
    ? { kind: ResumeAnswerStep.ANSWERED }
    : { kind: ResumeAnswerStep.NOT_ANSWERED, notice: noticeOfFailedAnswer(answer, { bandName }) };
}

/** Null when the answer needs no question. */
export function confirmationOfResumeAnswer(answer: BulkOperationResumeAnswer): Confirmation | null {
  return answer === BulkOperationResumeAnswer.ABORT ? confirmationOfBulkAbort() : null;
}

export function confirmationOfBulkAbort(): Confirmation {
  return {
    title: '一括を中止しますか？',
    description:
      'まだ送っていない残りは送られません（送った分はそのままです）。中止した一括は元に戻せません。',
    sections: [],
    confirmLabel: '残りを中止する',
  };
}
