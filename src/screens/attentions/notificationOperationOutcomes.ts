import {
  outcomeOfFailedAnswer,
  type ScreenOutcome,
} from '#screens/catalogue/notifications/screenOutcome.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { RetryScope } from './notificationDescription.ts';

type RetryAnswer = ServerAnswer<{ readonly retriedCount: number }>;

export function outcomeOfFailureRetry(answer: RetryAnswer): ScreenOutcome {
  if (answer.kind !== ServerAnswerKind.DONE) {
    return outcomeOfFailedAnswer(answer, RETRY_REFUSAL_TEXTS);
  }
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

export function outcomeOfOneFailureRetry(answer: RetryAnswer): ScreenOutcome {
  return answer.kind === ServerAnswerKind.DONE && answer.doneBody.retriedCount > 0
    ? { isDone: true, text: '再試行します。', shouldReread: true }
    : outcomeOfFailureRetry(answer);
}

/** One after the other. After a failure the rest isn't sent. */
export async function retryScopesInTurn(
  retryScopes: readonly RetryScope[],
  retry: (scope: RetryScope) => Promise<RetryAnswer>,
): Promise<ScreenOutcome> {
  let retriedCount = 0;
  for (const [doneScopeCount, scope] of retryScopes.entries()) {
    const answer = await retry(scope);
    if (answer.kind !== ServerAnswerKind.DONE) {
      const outcome = outcomeOfFailureRetry(answer);
      return { ...outcome, shouldReread: outcome.shouldReread || doneScopeCount > 0 };
    }
    retriedCount += answer.doneBody.retriedCount;
  }
  return outcomeOfFailureRetry({ kind: ServerAnswerKind.DONE, doneBody: { retriedCount } });
}

/** What came of the seller's answer to a bulk operation that had stopped. */
export function outcomeOfResumeAnswer(
  answer: ServerAnswer<{ readonly wasAborted: boolean }>,
): ScreenOutcome {
  return answer.kind === ServerAnswerKind.DONE
    ? {
        isDone: true,
        text: answer.doneBody.wasAborted ? '一括操作を中止しました。' : '続きを送ります。',
        shouldReread: true,
      }
    : outcomeOfFailedAnswer(answer, RESUME_REFUSAL_TEXTS);
}

const RETRY_REFUSAL_TEXTS = {
  byReason: new Map([
    ['RETRY_TARGET_ABSENT', '再試行するものが見つかりません。'],
    ['PLATFORM_ACCOUNT_ABSENT', 'フリマのアカウントが見つかりません。'],
    ['PLATFORM_ACCOUNT_RELEASED', 'このフリマのアカウントは解除されています。'],
    ['IMPORT_REQUEST_OF_ABORTED_BULK_OPERATION', '中止した取り込みは再試行できません。'],
    ['IMPORT_REQUEST_OF_RUNNING_BULK_OPERATION', '取り込みの途中です。終わるまでお待ちください。'],
    ['RETRY_TARGET_NOT_IN_FAILED_STATE', 'もう失敗の状態ではありません。'],
  ]),
  otherwise: '再試行できませんでした。',
};

const RESUME_REFUSAL_TEXTS = {
  byReason: new Map([
    ['BULK_OPERATION_ABSENT', '一括操作が見つかりません。'],
    ['NOT_AWAITING_RESUME_ANSWER', 'ほかの画面ですでに対応済みです。'],
  ]),
  otherwise: '選んだ内容を送信できませんでした。',
};
