import { type CustomerNotice, noticeOfFailedAnswer } from '../serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  isEndOpen,
  ServerAnswerKind,
} from '../serverAnswers/serverAnswer.ts';

/** What an operation came to, as the seller sees it. */
export type ScreenOutcome = {
  /** The screen's list may have changed. */
  readonly shouldReread: boolean;
} & (
  | { readonly isDone: true; readonly text: string }
  | {
      readonly isDone: false;
      readonly notice: CustomerNotice;
      /** The operation may have been carried out although nothing came back. */
      readonly isEndOpen?: boolean;
    }
);

/** For an operation with refusal texts of its own. */
export type RefusalTexts = {
  readonly byReason: ReadonlyMap<string, string>;
  readonly otherwise: string;
};

export function outcomeOfFailedAnswer(
  answer: FailedServerAnswer,
  refusalTexts?: RefusalTexts,
): ScreenOutcome {
  const notice =
    refusalTexts && answer.kind === ServerAnswerKind.REFUSED
      ? {
          text: refusalTexts.byReason.get(answer.refusalReason) ?? refusalTexts.otherwise,
          errorNumber: answer.errorNumber,
        }
      : noticeOfFailedAnswer(answer);
  const isSettledElsewhere =
    answer.kind === ServerAnswerKind.REFUSED || answer.kind === ServerAnswerKind.ABSENT;
  return {
    isDone: false,
    notice,
    isEndOpen: isEndOpen(answer),
    shouldReread: isSettledElsewhere || isEndOpen(answer),
  };
}
