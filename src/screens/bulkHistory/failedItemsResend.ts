import { md5HexOf } from '#executor/platforms/answerValues/md5.ts';
import type {
  BulkOperationItemsPage,
  FailedItemsResend,
} from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { canSendAgainAfter } from '#screens/catalogue/bulkOperations/bulkStart.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { japanTimeTextOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import type { OperationResultPhrasing } from '#screens/catalogue/notices/operationResultPolicy.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { Ordered } from '#screens/server/bulkOperations/windowOrders.ts';

export enum FailedItemsResendStep {
  READY = 'READY',
  PREVIEWING = 'PREVIEWING',
  CONFIRMING = 'CONFIRMING',
  SENDING = 'SENDING',
  STARTED = 'STARTED',
  NOT_STARTED = 'NOT_STARTED',
}

/** Holds what was previewed: that, and nothing newer, is what the seller confirms. */
export type FailedItemsResendProgress =
  | { readonly step: FailedItemsResendStep.READY }
  | {
      readonly step: FailedItemsResendStep.PREVIEWING | FailedItemsResendStep.SENDING;
      readonly resend: FailedItemsResend;
    }
  | {
      readonly step: FailedItemsResendStep.CONFIRMING;
      readonly resend: FailedItemsResend;
      readonly itemsPlan: BulkItemsPlan;
    }
  | {
      readonly step: FailedItemsResendStep.STARTED;
      readonly resend: FailedItemsResend;
      readonly isFromEarlierWindow: boolean;
    }
  | {
      readonly step: FailedItemsResendStep.NOT_STARTED;
      readonly notice: CustomerNotice;
      /** A confirmed resend that may be running. Only the same request once more can tell. */
      readonly unansweredResend: FailedItemsResend | null;
    };

export type FailedItemsResendView = {
  readonly buttonLabel: string;
  readonly isWaitingForAnswer: boolean;
  readonly doneText: string | null;
  readonly notice: CustomerNotice | null;
};

/** Gives the same id for the same failures, whenever and wherever they are sent again. */
export function failedItemsResendCreatingRequestIdOf(
  bulkOperationId: string,
  productIds: readonly number[],
): string {
  const sortedIds = [...new Set(productIds)].sort((one, other) => one - other);
  return `resend-failed-items-of-${bulkOperationId}-${md5HexOf(sortedIds.join(',')).slice(0, 16)}`;
}

/** Null where the server allows no resend, or where every failed product has been sent again. */
export function failedItemsResendOf(
  page: BulkOperationItemsPage,
  resentProductIds: readonly number[],
): FailedItemsResend | null {
  const failedProductIds = page.failedProductIds.filter((id) => !resentProductIds.includes(id));
  if (!page.canResendFailedItems || failedProductIds.length === 0) return null;
  const { operationKind, operationKindText, operationParameters } = page;
  return { operationKind, operationKindText, operationParameters, failedProductIds };
}

export function failedItemsResendProgressOfPreview(
  resend: FailedItemsResend,
  answer: ServerAnswer<{ readonly itemsPlan: BulkItemsPlan }>,
): FailedItemsResendProgress {
  return answer.kind === ServerAnswerKind.DONE
    ? {
        step: FailedItemsResendStep.CONFIRMING,
        resend,
        itemsPlan: answer.doneBody.itemsPlan,
      }
    : {
        step: FailedItemsResendStep.NOT_STARTED,
        notice: noticeOfFailedAnswer(answer),
        unansweredResend: null,
      };
}

export function failedItemsResendProgressOfAnswer(
  resend: FailedItemsResend,
  { answer, isFromEarlierWindow }: Ordered<ServerAnswer>,
): FailedItemsResendProgress {
  return answer.kind === ServerAnswerKind.DONE
    ? { step: FailedItemsResendStep.STARTED, resend, isFromEarlierWindow }
    : {
        step: FailedItemsResendStep.NOT_STARTED,
        notice: noticeOfFailedAnswer(answer),
        unansweredResend: canSendAgainAfter(answer) ? resend : null,
      };
}

/** Null where there is nothing to send again. */
export function failedItemsResendViewOf(
  page: BulkOperationItemsPage,
  resentProductIds: readonly number[],
  progress: FailedItemsResendProgress,
): FailedItemsResendView | null {
  const resend = resendOf(progress) ?? failedItemsResendOf(page, resentProductIds);
  if (!resend) return null;
  const { step } = progress;
  const buttonLabel = resendLabelOf(resend);
  return {
    buttonLabel,
    isWaitingForAnswer:
      step === FailedItemsResendStep.PREVIEWING ||
      step === FailedItemsResendStep.CONFIRMING ||
      step === FailedItemsResendStep.SENDING,
    doneText: step === FailedItemsResendStep.STARTED ? doneTextOf(progress) : null,
    notice: step === FailedItemsResendStep.NOT_STARTED ? progress.notice : null,
  };
}

export function resendLabelOf({ failedProductIds }: FailedItemsResend): string {
  return `できなかった ${failedProductIds.length} 件をもう一度送る`;
}

export function resendPhrasingOf({
  excludedCount,
  includedCount,
}: {
  readonly excludedCount: number;
  readonly includedCount: number;
}): OperationResultPhrasing {
  const count = includedCount + excludedCount;
  return {
    countSentence: `できなかった ${count} 件のうち ${includedCount} 件を送ります`,
    includedNamesLabel: `送る ${includedCount} 件の名前を見る`,
    excludedCountLabel: `送らない ${excludedCount} 件`,
  };
}

/** Null unless the operation was planned for a time that is over. */
export function pastScheduleTextOf(resend: FailedItemsResend, now: Date): string | null {
  const { operationKindText, operationParameters } = resend;
  const parameterName = SCHEDULE_PARAMETER_BY_KIND.get(operationKindText);
  const timeText = parameterName === undefined ? null : operationParameters[parameterName];
  if (typeof timeText !== 'string') return null;
  const scheduledAt = new Date(timeText);
  if (scheduledAt >= now) return null;
  const isAllPast = lastScheduledTimeOf(scheduledAt, resend) < now;
  return `予約の時刻（${japanTimeTextOf(scheduledAt)}）を過ぎているので、${isAllPast ? '' : '初めの分は'}すぐに出品します。`;
}

/** Some products are listed at each scheduled time, and the next ones an interval later. */
function lastScheduledTimeOf(
  firstAt: Date,
  { failedProductIds, operationParameters }: FailedItemsResend,
): Date {
  const {
    products_per_scheduled_time: productsPerTime,
    scheduling_interval_minutes: intervalMinutes,
  } = operationParameters;
  if (typeof productsPerTime !== 'number' || typeof intervalMinutes !== 'number') return firstAt;
  const intervalCount = Math.ceil(failedProductIds.length / productsPerTime) - 1;
  return new Date(firstAt.getTime() + intervalCount * intervalMinutes * 60_000);
}

const SCHEDULE_PARAMETER_BY_KIND: ReadonlyMap<string, string> = new Map([
  ['START_LISTING', 'first_scheduled_at'],
  ['RESCHEDULE', 'scheduled_at'],
]);

function resendOf(progress: FailedItemsResendProgress): FailedItemsResend | null {
  if ('resend' in progress) return progress.resend;
  return 'unansweredResend' in progress ? progress.unansweredResend : null;
}

function doneTextOf({
  isFromEarlierWindow,
  resend,
}: Extract<FailedItemsResendProgress, { step: FailedItemsResendStep.STARTED }>): string {
  return isFromEarlierWindow
    ? 'この一括の失敗は、すでにもう一度送っています。一括の履歴で進み具合を見られます。'
    : `できなかった ${resend.failedProductIds.length} 件を、新しい一括操作として始めました。一括の履歴で進み具合を見られます。`;
}
