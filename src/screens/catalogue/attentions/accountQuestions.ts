import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { UNCONFIRMED_GUIDE_PREFIX } from '#shared/errors/numberedError.ts';
import type { PlatformAccountQuestion } from './attentionKinds.ts';

export type AccountQuestion = {
  readonly question: PlatformAccountQuestion;
  readonly askedAccount: {
    readonly externalAccountId: string;
    readonly displayName: string;
  };
};

/** The account's use changed after the seller was asked about it. */
export const REFUSAL_REASONS_FOR_CHANGED_QUESTION: readonly string[] = [
  'EXTERNAL_ACCOUNT_IN_USE_BY_ANOTHER_SELLER',
  'EXTERNAL_ACCOUNT_NO_LONGER_IN_USE_BY_ANOTHER_SELLER',
];

export function isSameAccountQuestion(one: AccountQuestion, other: AccountQuestion): boolean {
  return (
    one.question === other.question &&
    one.askedAccount.externalAccountId === other.askedAccount.externalAccountId
  );
}

/** Such a refusal closes the question, so that it is asked again as it now stands. */
export function isRefusedForChangedQuestion(answer: ServerAnswer): boolean {
  return (
    answer.kind === ServerAnswerKind.REFUSED &&
    REFUSAL_REASONS_FOR_CHANGED_QUESTION.includes(answer.refusalReason)
  );
}

export function accountAdditionDeclineWarningOf({
  platformName,
  accountDisplayName,
}: {
  readonly platformName: string;
  readonly accountDisplayName: string;
}): Confirmation {
  return {
    title: `${platformName}のアカウント「${accountDisplayName}」を追加しないでよろしいですか？`,
    description: ListingScreenErrorNumber.ACCOUNT_ADDITION_DECLINE_WARNING.customerGuide.replace(
      UNCONFIRMED_GUIDE_PREFIX,
      '',
    ),
    sections: [],
    confirmLabel: '追加しない',
    cancelLabel: '戻る',
  };
}
