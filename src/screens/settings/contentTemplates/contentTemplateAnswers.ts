import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** Somebody has deleted the template that was chosen. */
export function isContentTemplateAbsentAnswer(answer: ServerAnswer<unknown>): boolean {
  return (
    answer.kind === ServerAnswerKind.REFUSED && answer.refusalReason === 'CONTENT_TEMPLATE_ABSENT'
  );
}

export function noticeOfContentTemplateAnswer(
  answer: FailedServerAnswer,
  textValues: TextValues = {},
): CustomerNotice {
  return failureNoticeOf(answer, textValues);
}
