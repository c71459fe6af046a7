import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { PlatformOperationButton } from '#screens/session/platformLogin/platformLogin.ts';

export enum RelinquishmentStepKind {
  RELINQUISHED = 'RELINQUISHED',
  CONFIRMATION_ASKED = 'CONFIRMATION_ASKED',
  REFUSAL_NOTICED = 'REFUSAL_NOTICED',
}

export type RelinquishmentStep =
  | { readonly kind: RelinquishmentStepKind.RELINQUISHED }
  | {
      readonly kind: RelinquishmentStepKind.CONFIRMATION_ASKED;
      /** Greetings to buyers that would never be sent. */
      readonly unsentPurchaseGreetingCount: number;
      /** Since the seller confirmed. */
      readonly isCountChanged: boolean;
    }
  | { readonly kind: RelinquishmentStepKind.REFUSAL_NOTICED; readonly notice: CustomerNotice };

export type RelinquishmentAnswer = ServerAnswer<
  unknown,
  { readonly unsentPurchaseGreetingCount: number }
>;

export type RelinquishedAccount = { readonly platformName: string; readonly accountText: string };

/** The server decides whether the seller has to confirm. */
export function nextStepOfRelinquishmentAnswer(
  answer: RelinquishmentAnswer,
  platformName: string,
): RelinquishmentStep {
  if (answer.kind === ServerAnswerKind.DONE) return { kind: RelinquishmentStepKind.RELINQUISHED };
  if (answer.kind !== ServerAnswerKind.REFUSED) {
    const notice = noticeOfFailedAnswer(answer, { platformName });
    return { kind: RelinquishmentStepKind.REFUSAL_NOTICED, notice };
  }
  switch (answer.refusalReason) {
    case 'RELINQUISHMENT_NOT_CONFIRMED':
    case 'UNSENT_PURCHASE_GREETING_COUNT_CHANGED':
      return {
        kind: RelinquishmentStepKind.CONFIRMATION_ASKED,
        unsentPurchaseGreetingCount: answer.unsentPurchaseGreetingCount,
        isCountChanged: answer.refusalReason === 'UNSENT_PURCHASE_GREETING_COUNT_CHANGED',
      };
    default:
      return {
        kind: RelinquishmentStepKind.REFUSAL_NOTICED,
        notice: failureNoticeOf(answer, { platformName }),
      };
  }
}

export function relinquishmentConfirmationOf(
  { platformName, accountText }: RelinquishedAccount,
  {
    unsentPurchaseGreetingCount: count,
    isCountChanged,
  }: Extract<RelinquishmentStep, { readonly kind: RelinquishmentStepKind.CONFIRMATION_ASKED }>,
): Confirmation {
  const lines = [
    ...(isCountChanged
      ? ['解除すると送られない購入のあいさつの数が変わりました。再度ご確認ください。']
      : []),
    '解除すると、このアカウントの出品は未登録アカウントの出品になります。出品はフリマに残ります。',
    '未登録アカウントの出品が売れても、Selvio は在庫を減らしません。ほかのフリマにも同じ商品を出しているなら、先にこのフリマの出品を取り消してください。',
    ...(count > 0
      ? [`まだ送っていない購入のあいさつが ${count} 件あります。解除すると送られません。`]
      : []),
  ];
  return {
    title: `${platformName}のアカウント「${accountText}」を解除しますか？`,
    description: lines.join('\n'),
    sections: [],
    confirmLabel: '解除する',
  };
}

export function relinquishmentButtonOf(isRelinquishing: boolean): PlatformOperationButton {
  return {
    label: isRelinquishing ? '解除しています…' : 'このアカウントを解除する',
    isDisabled: isRelinquishing,
  };
}
