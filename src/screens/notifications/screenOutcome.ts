import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** What an operation came to, as the seller sees it. */
export type ScreenOutcome = {
  /** The screen's list may have changed. */
  readonly shouldReread: boolean;
} & (
  | { readonly isDone: true; readonly text: string }
  | { readonly isDone: false; readonly notice: CustomerNotice }
);

/** Of an operation with refusal texts of its own. */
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
  return { isDone: false, notice, shouldReread: KINDS_AFTER_A_CHANGE.has(answer.kind) };
}

/** Somebody else was faster, or the answer got lost after the server had taken the request. */
const KINDS_AFTER_A_CHANGE: ReadonlySet<ServerAnswerKind> = new Set([
  ServerAnswerKind.REFUSED,
  ServerAnswerKind.ABSENT,
  ServerAnswerKind.NOT_REACHED,
  ServerAnswerKind.SERVER_MISTAKE,
]);
