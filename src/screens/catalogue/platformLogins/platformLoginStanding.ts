import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { PlatformAccount } from '#screens/catalogue/product/productDetail.ts';
import type {
  ReloginRequest,
  ReportedAccountQuestion,
  ReportedPlatformLogin,
  ReportedPlatformLogins,
} from './reportedPlatformLogins.ts';

export enum PlatformLoginStanding {
  LOGGED_IN = 'LOGGED_IN',
  /** Logged in with an account to be added to the seller, or taken over from another one. */
  LOGGED_IN_ACCOUNT_UNADDED = 'LOGGED_IN_ACCOUNT_UNADDED',
  LOGGED_IN_WITH_OTHER_ACCOUNT = 'LOGGED_IN_WITH_OTHER_ACCOUNT',
  LOGIN_NEEDED = 'LOGIN_NEEDED',
  LOGIN_BEING_CHECKED = 'LOGIN_BEING_CHECKED',
}

export type StandingOfPlatform = {
  readonly standing: PlatformLoginStanding;
  /** Only with `LOGGED_IN_ACCOUNT_UNADDED`. */
  readonly unaddedAccount: ReportedAccountQuestion | null;
  /** Only with `LOGGED_IN_WITH_OTHER_ACCOUNT`. */
  readonly reloginRequest: ReloginRequest | null;
  readonly isLoggedOutReported: boolean;
  /** Nobody has told of the login; only with `LOGGED_IN`. */
  readonly isAssumed?: true;
  /** Only with a reported logout. */
  readonly writingRefusalErrorNumber?: string;
};

export function platformLoginStandingsOf({
  selectedPlatformCodes,
  platformAccounts,
  reportedLoginByPlatformCode,
  loginWaitingAccountIds,
}: {
  readonly selectedPlatformCodes: readonly string[];
  readonly platformAccounts: readonly Omit<PlatformAccount, 'displayName'>[];
  readonly reportedLoginByPlatformCode: ReportedPlatformLogins;
  readonly loginWaitingAccountIds: ReadonlySet<number>;
}): ReadonlyMap<string, StandingOfPlatform> {
  const standingOf = (platformCode: string): StandingOfPlatform => {
    const accounts = platformAccounts.filter((account) => account.platformCode === platformCode);
    const login = reportedLoginByPlatformCode.get(platformCode);
    const isAccountOfSeller = accounts.some(
      (account) => account.externalAccountId === login?.accountQuestion?.externalAccountId,
    );
    const isLoginAwaited =
      accounts.length === 0 ||
      accounts.some((account) => account.accountState === PlatformAccountState.AWAITING_LOGIN);
    const isMarkedAsWaiting = accounts.some((account) =>
      loginWaitingAccountIds.has(account.platformAccountId),
    );
    return (
      standingToMend(login, isAccountOfSeller) ??
      (isLoginAwaited ? plainStanding(PlatformLoginStanding.LOGIN_NEEDED) : null) ??
      standingOfLoginStatus(login) ??
      (isMarkedAsWaiting
        ? { ...plainStanding(PlatformLoginStanding.LOGIN_NEEDED), isLoggedOutReported: true }
        : { ...plainStanding(PlatformLoginStanding.LOGGED_IN), isAssumed: true })
    );
  };
  return new Map(selectedPlatformCodes.map((code) => [code, standingOf(code)]));
}

/** For marketplaces known to wait for a login: only what the executor reported decides. */
export function loginWaitingPlatformStandingsOf(
  platformCodes: readonly string[],
  reportedLogins: ReportedPlatformLogins,
): ReadonlyMap<string, StandingOfPlatform> {
  const standingOf = (platformCode: string): StandingOfPlatform => {
    const login = reportedLogins.get(platformCode);
    return (
      standingToMend(login, false) ??
      standingOfLoginStatus(login) ??
      plainStanding(PlatformLoginStanding.LOGIN_NEEDED)
    );
  };
  return new Map(platformCodes.map((code) => [code, standingOf(code)]));
}

/** A fresh login alone doesn't help such a marketplace: the seller has to log out of it first. */
export function isLogoutNeededFirst(
  standingOfPlatform: StandingOfPlatform | null | undefined,
): boolean {
  return (
    standingOfPlatform?.writingRefusalErrorNumber !== undefined ||
    standingOfPlatform?.standing === PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT
  );
}

/** What the executor saw that the seller has to act on; it wins over the seller's account list. */
function standingToMend(
  login: ReportedPlatformLogin | undefined,
  isAccountOfSeller: boolean,
): StandingOfPlatform | null {
  if (!login) return null;
  const { accountQuestion, reloginRequest, writingRefusalErrorNumber } = login;
  if (login.loginStatus === LoginStatus.LOGGED_OUT) {
    return {
      ...plainStanding(PlatformLoginStanding.LOGIN_NEEDED),
      isLoggedOutReported: true,
      ...(writingRefusalErrorNumber && { writingRefusalErrorNumber }),
    };
  }
  if (reloginRequest) {
    return {
      ...plainStanding(PlatformLoginStanding.LOGGED_IN_WITH_OTHER_ACCOUNT),
      reloginRequest,
    };
  }
  if (accountQuestion && !isAccountOfSeller) {
    return {
      ...plainStanding(PlatformLoginStanding.LOGGED_IN_ACCOUNT_UNADDED),
      unaddedAccount: accountQuestion,
    };
  }
  return null;
}

function standingOfLoginStatus(
  login: ReportedPlatformLogin | undefined,
): StandingOfPlatform | null {
  switch (login?.loginStatus) {
    case LoginStatus.LOGGED_IN:
      return plainStanding(PlatformLoginStanding.LOGGED_IN);
    case LoginStatus.UNDETERMINED:
      return plainStanding(PlatformLoginStanding.LOGIN_BEING_CHECKED);
    default:
      return null;
  }
}

function plainStanding(standing: PlatformLoginStanding): StandingOfPlatform {
  return { standing, unaddedAccount: null, reloginRequest: null, isLoggedOutReported: false };
}
