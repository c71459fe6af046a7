import { valuesByAttentionLineOf } from '#screens/attentions/attentionsByLine.ts';
import { outcomeOfOneFailureRetry } from '#screens/attentions/notificationOperationOutcomes.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { FailureRetryOperationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

/** A failure that the server can run again. */
export type FailureRetryTarget = {
  readonly operationKind: FailureRetryOperationKind;
  readonly retryTargetId: number;
};

export const FAILURE_RETRY_ACTION_LABEL = '再試行';

export function failureRetryTargetOf({
  kind,
  subjectKind,
  subjectId,
  isFailureRetryable,
}: Pick<
  Attention,
  'kind' | 'subjectKind' | 'subjectId' | 'isFailureRetryable'
>): FailureRetryTarget | null {
  const operationKind = OPERATION_KINDS.get(`${kind}:${subjectKind}`);
  return isFailureRetryable && operationKind ? { operationKind, retryTargetId: subjectId } : null;
}

export function failureRetryTargetsByLineOf(
  attentions: readonly Attention[] | undefined,
  accountPlatforms: readonly AccountPlatform[],
): ReadonlyMap<string, readonly FailureRetryTarget[]> {
  return valuesByAttentionLineOf(attentions, accountPlatforms, failureRetryTargetOf);
}

type RetryAnswers = readonly ServerAnswer<{ readonly retriedCount: number }>[];

/** What the retries of one line came to. None is sent after the first that failed. */
export function outcomeOfLineRetries(lineText: string, answers: RetryAnswers): ScreenOutcome {
  const outcomes = answers.map(outcomeOfOneFailureRetry);
  const shouldReread = outcomes.some((outcome) => outcome.shouldReread);
  const failed = outcomes.find((outcome) => !outcome.isDone);
  if (failed) {
    const { notice } = failed;
    return {
      isDone: false,
      notice: { ...notice, text: `「${lineText}」: ${notice.text}` },
      shouldReread,
    };
  }
  return {
    isDone: true,
    text: isAnyRetried(answers)
      ? `「${lineText}」を再試行します。`
      : `「${lineText}」: 再試行するものはありませんでした。`,
    shouldReread,
  };
}

export function isAnyRetried(answers: RetryAnswers): boolean {
  return answers.some(
    (answer) => answer.kind === ServerAnswerKind.DONE && answer.doneBody.retriedCount > 0,
  );
}

const OPERATION_KINDS: ReadonlyMap<string, FailureRetryOperationKind> = new Map([
  [
    `${AttentionKind.LISTING_FAILED}:${AttentionSubjectKind.LISTING_TASK}`,
    FailureRetryOperationKind.LISTING_TASK,
  ],
  [
    `${AttentionKind.CONTENT_SYNC_FAILED}:${AttentionSubjectKind.LISTING_PAGE}`,
    FailureRetryOperationKind.REJECTED_CONTENT,
  ],
  [
    `${AttentionKind.BUNDLE_ACCEPT_FAILED}:${AttentionSubjectKind.BUNDLE_REQUEST}`,
    FailureRetryOperationKind.BUNDLE_ACCEPT_TASK,
  ],
]);
