import type { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { AccountQuestion } from '#screens/catalogue/attentions/accountQuestions.ts';
import type { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';

export type ReportedAccountQuestion = {
  readonly externalAccountId: string;
  readonly displayName: string;
  readonly question: PlatformAccountQuestion;
  /** The seller declined this very question on this PC. */
  readonly isAdditionDeclined: boolean;
};

export type ReloginRequest = {
  /** The account in use, with which the seller should log in again. */
  readonly inUseDisplayName: string | null;
};

/** What the executor reported about one marketplace. */
export type ReportedPlatformLogin = {
  readonly accountQuestion: ReportedAccountQuestion | null;
  readonly reloginRequest: ReloginRequest | null;
  readonly loginStatus: LoginStatus | null;
  /** The marketplace refused a write although the account seemed logged in. */
  readonly writingRefusalErrorNumber?: string;
};

/** By platform code. */
export type ReportedPlatformLogins = ReadonlyMap<string, ReportedPlatformLogin>;

export const NO_REPORTED_PLATFORM_LOGINS: ReportedPlatformLogins = new Map();

/** The main window's store of the executor's login reports, as far as it is read here. */
type LoginReportStore = {
  readonly readReportedAccountQuestion: (platformCode: string) => AccountQuestion | null;
  /** The open question, unless the seller has declined it on this PC. */
  readonly readAccountQuestion: (platformCode: string) => AccountQuestion | null;
  readonly readReloginRequest: (platformCode: string) => ReloginRequest | null;
  readonly readLoginStatus?: (platformCode: string) => LoginStatus | null;
  readonly readWritingRefusalErrorNumber?: (platformCode: string) => string | null;
};

export function reportedPlatformLoginsOf(
  store: LoginReportStore | null | undefined,
  platformCodes: readonly string[],
): ReportedPlatformLogins {
  if (!store) return NO_REPORTED_PLATFORM_LOGINS;
  return new Map(
    platformCodes
      .map((platformCode) => [platformCode, reportedLoginIn(store, platformCode)] as const)
      .filter(([, login]) => login.accountQuestion || login.reloginRequest || login.loginStatus),
  );
}

/** Equal for equal contents, whatever their order. */
export function reportedPlatformLoginsIdentityOf(logins: ReportedPlatformLogins): string {
  return JSON.stringify([...logins].sort(([one], [other]) => (one < other ? -1 : 1)));
}

function reportedLoginIn(store: LoginReportStore, platformCode: string): ReportedPlatformLogin {
  const reported = store.readReportedAccountQuestion(platformCode);
  const writingRefusalErrorNumber = store.readWritingRefusalErrorNumber?.(platformCode);
  return {
    accountQuestion: reported && {
      externalAccountId: reported.askedAccount.externalAccountId,
      displayName: reported.askedAccount.displayName,
      question: reported.question,
      isAdditionDeclined: store.readAccountQuestion(platformCode) === null,
    },
    reloginRequest: store.readReloginRequest(platformCode),
    loginStatus: store.readLoginStatus?.(platformCode) ?? null,
    ...(writingRefusalErrorNumber && { writingRefusalErrorNumber }),
  };
}
