import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ScreenOutcome } from './screenOutcome.ts';

type RetryAnswer = ServerAnswer<{ readonly retriedCount: number }>;

export function outcomeOfFailureRetry(answer: RetryAnswer): ScreenOutcome {
  if (answer.kind === ServerAnswerKind.DONE) {
    const { retriedCount } = answer.doneBody;
    return {
      isDone: true,
      text:
        retriedCount > 0
          ? `${retriedCount} 件を再試行します。`
          : '再試行するものはありませんでした。',
      shouldReread: true,
    };
  }
  if (answer.kind === ServerAnswerKind.REFUSED) {
    const text = TEXT_BY_REFUSAL_REASON.get(answer.refusalReason) ?? '再試行できませんでした。';
    return {
      isDone: false,
      notice: { text, errorNumber: answer.errorNumber },
      shouldReread: true,
    };
  }
  return {
    isDone: false,
    notice: noticeOfFailedAnswer(answer),
    shouldReread: answer.kind === ServerAnswerKind.ABSENT,
  };
}

export function outcomeOfOneFailureRetry(answer: RetryAnswer): ScreenOutcome {
  return answer.kind === ServerAnswerKind.DONE && answer.doneBody.retriedCount > 0
    ? { isDone: true, text: '再試行します。', shouldReread: true }
    : outcomeOfFailureRetry(answer);
}

const TEXT_BY_REFUSAL_REASON: ReadonlyMap<string, string> = new Map([
  ['RETRY_TARGET_ABSENT', '再試行するものが見つかりません。'],
  ['PLATFORM_ACCOUNT_ABSENT', 'フリマのアカウントが見つかりません。'],
  ['PLATFORM_ACCOUNT_RELEASED', 'このフリマのアカウントは解除されています。'],
  ['IMPORT_REQUEST_OF_ABORTED_BULK_OPERATION', '中止した取り込みは再試行できません。'],
  ['IMPORT_REQUEST_OF_RUNNING_BULK_OPERATION', '取り込みの途中です。終わるまでお待ちください。'],
  ['RETRY_TARGET_NOT_IN_FAILED_STATE', 'もう失敗の状態ではありません。'],
]);
