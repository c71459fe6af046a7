import {
  isLoginStatusReportForScreen,
  type LoginReportForScreen,
  type LoginStatusReportForScreen,
  type PlatformLoginReportForScreen,
} from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import {
  type AccountQuestion,
  isSameAccountQuestion,
} from '#screens/catalogue/attentions/accountQuestions.ts';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import {
  accountQuestionOfLoginReport,
  reloginRequestOfLoginReport,
} from './platformAccountSetup.ts';
import type { ReloginRequest } from './reportedPlatformLogins.ts';

export type DeclinedAccount = {
  readonly platformCode: string;
  readonly externalAccountId: string;
};

/** Keeps, on this PC, the accounts that the seller did not want to add. */
type DeclinedAccountMemory = {
  readonly readDeclinedAccounts: () => readonly DeclinedAccount[];
  readonly writeDeclinedAccounts: (accounts: readonly DeclinedAccount[]) => void;
};

export const NO_DECLINED_ACCOUNT_MEMORY: DeclinedAccountMemory = {
  readDeclinedAccounts: () => [],
  writeDeclinedAccounts: () => {},
};

/** What the main window remembers of the executor's login reports, by platform code. */
export class LoginReportedAccountQuestions {
  readonly #memory: DeclinedAccountMemory;
  readonly #questions = new Map<string, AccountQuestion>();
  readonly #declinedQuestions = new Map<string, AccountQuestion>();
  readonly #reloginRequests = new Map<string, ReloginRequest>();
  readonly #loginStatuses = new Map<string, LoginStatus>();
  readonly #writingRefusalErrorNumbers = new Map<string, string>();
  readonly #listeners = new ChangeListeners('[accountQuestions] 聞き手が投げた');

  constructor(memory: DeclinedAccountMemory = NO_DECLINED_ACCOUNT_MEMORY) {
    this.#memory = memory;
    this.#restoreDeclinedQuestions();
  }

  rememberLoginReport(report: PlatformLoginReportForScreen): void {
    if (isLoginStatusReportForScreen(report)) this.#rememberLoginStatus(report);
    else this.#rememberLoggedInAccount(report);
    this.#listeners.tellAll();
  }

  /** The open question, unless the seller has declined it on this PC. */
  readAccountQuestion(platformCode: string): AccountQuestion | null {
    const question = this.readReportedAccountQuestion(platformCode);
    const declined = this.#declinedQuestions.get(platformCode);
    return question && declined && isSameAccountQuestion(question, declined) ? null : question;
  }

  readReportedAccountQuestion(platformCode: string): AccountQuestion | null {
    return this.#questions.get(platformCode) ?? null;
  }

  readReloginRequest(platformCode: string): ReloginRequest | null {
    return this.#reloginRequests.get(platformCode) ?? null;
  }

  readLoginStatus(platformCode: string): LoginStatus | null {
    return this.#loginStatuses.get(platformCode) ?? null;
  }

  readWritingRefusalErrorNumber(platformCode: string): string | null {
    return this.#writingRefusalErrorNumbers.get(platformCode) ?? null;
  }

  rememberWritingRefusal({
    platformCode,
    writingRefusalErrorNumber,
  }: Pick<LoginStatusReportForScreen, 'platformCode' | 'writingRefusalErrorNumber'>): void {
    setOrDelete(this.#writingRefusalErrorNumbers, platformCode, writingRefusalErrorNumber ?? null);
  }

  listenForAccountQuestionChange(tell: () => void): () => void {
    return this.#listeners.add(tell);
  }

  declineAccountQuestion(platformCode: string, question: AccountQuestion): void {
    this.#declinedQuestions.set(platformCode, question);
    this.#saveDeclinedQuestions();
    this.#listeners.tellAll();
  }

  forgetDeclinedAccounts(): void {
    this.#declinedQuestions.clear();
    this.#saveDeclinedQuestions();
    this.#listeners.tellAll();
  }

  closeAccountQuestion(platformCode: string, question: AccountQuestion): void {
    const declined = this.#declinedQuestions.get(platformCode);
    if (declined && isSameAccountQuestion(declined, question)) {
      this.#declinedQuestions.delete(platformCode);
      this.#saveDeclinedQuestions();
    }
    // The same record, not an equal one: a question reported again since it was read stays open.
    if (this.#questions.get(platformCode) === question) this.#questions.delete(platformCode);
    this.#listeners.tellAll();
  }

  #rememberLoginStatus(report: LoginStatusReportForScreen): void {
    const { platformCode, loginStatus } = report;
    this.rememberWritingRefusal(report);
    setOrDelete(this.#loginStatuses, platformCode, loginStatus);
    if (loginStatus === LoginStatus.LOGGED_OUT) {
      this.#questions.delete(platformCode);
      this.#reloginRequests.delete(platformCode);
    }
  }

  #rememberLoggedInAccount(report: LoginReportForScreen): void {
    const { platformCode, loggedInAccount, outcomeKind } = report;
    this.#loginStatuses.set(platformCode, LoginStatus.LOGGED_IN);
    this.#writingRefusalErrorNumbers.delete(platformCode);
    setOrDelete(this.#reloginRequests, platformCode, reloginRequestOfLoginReport(report));
    const declined = this.#declinedQuestions.get(platformCode);
    if (declined && declined.askedAccount.externalAccountId !== loggedInAccount.externalAccountId) {
      this.#declinedQuestions.delete(platformCode);
      this.#saveDeclinedQuestions();
    }
    setOrDelete(
      this.#questions,
      platformCode,
      accountQuestionOfLoginReport(loggedInAccount, outcomeKind),
    );
  }

  // A broken memory must not keep the seller from being asked, or from answering.
  #restoreDeclinedQuestions(): void {
    try {
      for (const { platformCode, externalAccountId } of this.#memory.readDeclinedAccounts()) {
        this.#declinedQuestions.set(platformCode, {
          askedAccount: { externalAccountId, displayName: '' },
          question: PlatformAccountQuestion.ADDITION,
        });
      }
    } catch {}
  }

  #saveDeclinedQuestions(): void {
    try {
      this.#memory.writeDeclinedAccounts(
        [...this.#declinedQuestions].map(([platformCode, { askedAccount }]) => ({
          platformCode,
          externalAccountId: askedAccount.externalAccountId,
        })),
      );
    } catch {}
  }
}

/** For screens without login reports. */
export const NO_LOGIN_REPORTED_ACCOUNT_QUESTIONS: Pick<
  LoginReportedAccountQuestions,
  | 'readAccountQuestion'
  | 'readReportedAccountQuestion'
  | 'readReloginRequest'
  | 'readLoginStatus'
  | 'readWritingRefusalErrorNumber'
  | 'listenForAccountQuestionChange'
  | 'declineAccountQuestion'
  | 'closeAccountQuestion'
> = {
  readAccountQuestion: () => null,
  readReportedAccountQuestion: () => null,
  readReloginRequest: () => null,
  readLoginStatus: () => null,
  readWritingRefusalErrorNumber: () => null,
  listenForAccountQuestionChange: () => () => {},
  declineAccountQuestion: () => {},
  closeAccountQuestion: () => {},
};

function setOrDelete<Value>(map: Map<string, Value>, key: string, value: Value | null): void {
  if (value === null) map.delete(key);
  else map.set(key, value);
}
