import type { TextValues } from '../guides/textValues.ts';
import { type CustomerNotice, failureNoticeOf } from '../serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '../serverAnswers/serverAnswer.ts';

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
