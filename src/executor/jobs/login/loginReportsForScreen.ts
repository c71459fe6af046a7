import * as z from 'zod/mini';
import { nonEmptyText, readAs, textMatching } from '#shared/relayedValues.ts';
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

const loginReport = z.object({
  platformCode: nonEmptyText,
  loggedInAccount: z.object({ externalAccountId: nonEmptyText, displayName: z.string() }),
  outcomeKind: z.enum(LoginReportOutcomeKind),
  inUseDisplayName: z.nullable(z.string().check(z.maxLength(IN_USE_DISPLAY_NAME_MAX_LENGTH))),
});

const loginStatusReport = z.object({
  platformCode: nonEmptyText,
  loginStatus: z.nullable(z.enum(LoginStatus)),
  // A malformed number is dropped alone: the status still matters to the seller.
  writingRefusalErrorNumber: z.catch(z.optional(textMatching(/^E-[A-Z]+-\d{3}$/)), undefined),
});

export const receivedLoginReportForScreenOf = readAs<LoginReportForScreen>(loginReport);
export const receivedPlatformLoginReportForScreenOf = readAs<PlatformLoginReportForScreen>(
  z.union([loginStatusReport, loginReport]),
);
