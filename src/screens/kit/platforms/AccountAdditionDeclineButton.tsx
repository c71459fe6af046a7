import {
  type AccountQuestion,
  accountAdditionDeclineWarningOf,
} from '#screens/catalogue/attentions/accountQuestions.ts';
import type { LoginReportedAccountQuestions } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { DECLINE_ACCOUNT_ADDITION_LABEL } from '#screens/catalogue/product/productScreenWords.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';

type AccountAdditionDeclineButtonInputs = {
  readonly loggedInAccountPort:
    | Pick<LoginReportedAccountQuestions, 'declineAccountQuestion'>
    | null
    | undefined;
  readonly platformCode: string;
  readonly platformName: string;
  readonly askedQuestion: AccountQuestion;
  readonly label?: string;
};

/** Leaves the account with which the seller is logged in out of Selvio, once the risk is understood. */
export function AccountAdditionDeclineButton({
  loggedInAccountPort,
  platformCode,
  platformName,
  askedQuestion,
  label = DECLINE_ACCOUNT_ADDITION_LABEL,
}: AccountAdditionDeclineButtonInputs) {
  const decline = async () => {
    const warning = accountAdditionDeclineWarningOf({
      platformName,
      accountDisplayName: askedQuestion.askedAccount.displayName,
    });
    if (await askConfirmation(warning)) {
      loggedInAccountPort?.declineAccountQuestion(platformCode, askedQuestion);
    }
  };
  return (
    <button type="button" className={buttonQuietClass} onClick={decline}>
      {label}
    </button>
  );
}
