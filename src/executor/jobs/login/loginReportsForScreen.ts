import {
  type Check,
  isAnyText,
  isNonEmptyText,
  nullOr,
  oneOf,
  rebuilt,
  recordOf,
} from '#shared/relayedValues.ts';
import {
  isWritingRefused,
  LoginStatus,
  type PlatformLoginState,
  type SessionAccount,
} from '../shared/loginStatePolicy.ts';

/** What the server made of a login that the executor reported. */
export enum LoginReportOutcomeKind {
  REGISTERED = 'REGISTERED',
  ADDABLE = 'ADDABLE',
  OTHER_ACCOUNT_IN_USE = 'OTHER_ACCOUNT_IN_USE',
  IN_USE_BY_OTHER_SELLER = 'IN_USE_BY_OTHER_SELLER',
  PLATFORM_NOT_SELECTED = 'PLATFORM_NOT_SELECTED',
}

/** Sent from the executor window to the main window, one way. */
export type PlatformLoginReportForScreen = LoginStatusReportForScreen | LoginReportForScreen;

export type LoginStatusReportForScreen = {
  readonly platformCode: string;
  /** Null makes the screens forget the last status. */
  readonly loginStatus: LoginStatus | null;
  readonly writingRefusalErrorNumber?: string | null;
};

export type LoginReportForScreen = {
  readonly platformCode: string;
  readonly loggedInAccount: SessionAccount;
  readonly outcomeKind: LoginReportOutcomeKind;
  readonly inUseDisplayName: string | null;
};

const IN_USE_DISPLAY_NAME_MAX_LENGTH = 128;

/** To the seller, a login whose check is overdue or whose writes are refused is no login. */
export function loginStatusReportForScreenOf(
  platformCode: string,
  state: PlatformLoginState,
  isLoginCheckOverdue = false,
): LoginStatusReportForScreen {
  if (isLoginCheckOverdue) return { platformCode, loginStatus: LoginStatus.LOGGED_OUT };
  return isWritingRefused(state)
    ? {
        platformCode,
        loginStatus: LoginStatus.LOGGED_OUT,
        writingRefusalErrorNumber: state.writingRefusal?.errorNumber ?? null,
      }
    : { platformCode, loginStatus: state.loginStatus };
}

export function loginReportForScreenOfOutcomes(
  platformCode: string,
  loggedInAccount: SessionAccount,
  outcomes: readonly {
    readonly platformCode: string;
    readonly externalAccountId: string;
    readonly outcomeKind: LoginReportOutcomeKind;
    readonly inUseDisplayName: string | null;
  }[],
): LoginReportForScreen | null {
  const outcome = outcomes.find(
    (one) =>
      one.platformCode === platformCode &&
      one.externalAccountId === loggedInAccount.externalAccountId,
  );
  if (outcome === undefined) return null;
  const { outcomeKind, inUseDisplayName } = outcome;
  return { platformCode, loggedInAccount, outcomeKind, inUseDisplayName };
}

export function isLoginStatusReportForScreen(
  report: PlatformLoginReportForScreen,
): report is LoginStatusReportForScreen {
  return 'loginStatus' in report;
}

export const receivedLoginReportForScreenOf: (value: unknown) => LoginReportForScreen | null =
  rebuilt({
    platformCode: isNonEmptyText,
    loggedInAccount: recordOf({ externalAccountId: isNonEmptyText, displayName: isAnyText }),
    outcomeKind: oneOf(LoginReportOutcomeKind),
    inUseDisplayName: nullOr(
      (value): value is string =>
        isAnyText(value) && value.length <= IN_USE_DISPLAY_NAME_MAX_LENGTH,
    ),
  });

export function receivedPlatformLoginReportForScreenOf(
  value: unknown,
): PlatformLoginReportForScreen | null {
  const statusReport = receivedLoginStatus(value);
  if (statusReport === null) return receivedLoginReportForScreenOf(value);
  // A malformed number is dropped alone: the status still matters to the seller.
  return { ...statusReport, ...receivedWritingRefusal(value) };
}

const receivedLoginStatus = rebuilt({
  platformCode: isNonEmptyText,
  loginStatus: nullOr(oneOf(LoginStatus)),
});

const isErrorNumber: Check<string> = (value): value is string =>
  isAnyText(value) && /^E-[A-Z]+-\d{3}$/.test(value);
const receivedWritingRefusal = rebuilt({ writingRefusalErrorNumber: isErrorNumber });
