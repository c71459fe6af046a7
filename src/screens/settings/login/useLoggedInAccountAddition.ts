import { useState } from 'react';
import {
  isRefusedForChangedQuestion,
  isSameAccountQuestion,
} from '#screens/catalogue/attentions/accountQuestions.ts';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import type { ReportedAccountQuestion } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import { TAKEOVER_CONSEQUENCE_TEXTS } from '#screens/catalogue/product/productScreenWords.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';

export type AccountAdditionPorts = {
  readonly serverPort: Pick<SelvioSettingsScreenServer, 'addPlatformAccount'>;
  readonly loggedInAccountPort?: Pick<
    LoginReportedAccountQuestions,
    'readReportedAccountQuestion' | 'closeAccountQuestion'
  > | null;
};

type UnaddedAccount = Pick<
  ReportedAccountQuestion,
  'externalAccountId' | 'displayName' | 'question'
>;

/**
 * Adds the account with which the seller is logged in to a marketplace, or takes it over. Asks before a
 * takeover, unless its consequences stand beside the button.
 */
export function useLoggedInAccountAddition(
  { serverPort, loggedInAccountPort }: AccountAdditionPorts,
  { platformCode, platformName }: { readonly platformCode: string; readonly platformName: string },
  reread: () => unknown,
  { areConsequencesShown = false }: { readonly areConsequencesShown?: boolean } = {},
) {
  const [isAdding, setIsAdding] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);

  const addAccount = async (account: UnaddedAccount): Promise<void> => {
    if (
      account.question === PlatformAccountQuestion.TAKEOVER &&
      !areConsequencesShown &&
      !(await askConfirmation(takeoverConfirmationOf(platformName, account)))
    ) {
      return;
    }
    setIsAdding(true);
    setNotice(null);
    const { externalAccountId, displayName, question } = account;
    const shownQuestion = { askedAccount: { externalAccountId, displayName }, question };
    const reportedQuestion = loggedInAccountPort?.readReportedAccountQuestion(platformCode);
    const answeredQuestion =
      reportedQuestion && isSameAccountQuestion(reportedQuestion, shownQuestion)
        ? reportedQuestion
        : shownQuestion;
    const answer = await serverPort.addPlatformAccount(
      platformCode,
      answeredQuestion,
      ScreenOperation.ADD_PLATFORM_ACCOUNT,
    );
    const isAdded = answer.kind === ServerAnswerKind.DONE;
    if (isAdded) await reread();
    else setNotice(noticeOfSettingsAnswer(answer, { platformName }));
    if (isAdded || isRefusedForChangedQuestion(answer)) {
      loggedInAccountPort?.closeAccountQuestion(platformCode, answeredQuestion);
    }
    setIsAdding(false);
  };

  return { isAdding, notice, addAccount };
}

function takeoverConfirmationOf(
  platformName: string,
  { displayName }: UnaddedAccount,
): Confirmation {
  return {
    title: `${platformName}のアカウント「${displayName}」をこちらに引き継ぎますか？`,
    description: TAKEOVER_CONSEQUENCE_TEXTS.join('\n'),
    sections: [],
    confirmLabel: '引き継ぐ',
    cancelLabel: '戻る',
  };
}
