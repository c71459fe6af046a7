import type { AccountWithPlatform } from '../intervalJobs/intervalJobs.ts';
import { LoginStatus, type PlatformLoginState } from '../shared/loginStatePolicy.ts';

export type ConfirmedAccount = AccountWithPlatform & {
  /** Null while the server doesn't know it. */
  readonly externalAccountId: string | null;
};

type LoginStateByPlatformCode = ReadonlyMap<
  string,
  Pick<PlatformLoginState, 'loginStatus' | 'sessionAccount'>
>;

/** A session of another account of the same marketplace logs nobody else in. */
export function findLoggedInAccountIds(
  accounts: readonly ConfirmedAccount[],
  loginStates: LoginStateByPlatformCode,
): ReadonlySet<string> {
  return idsOf(accounts, ({ externalAccountId, platformCode }) => {
    const state = loginStates.get(platformCode);
    return (
      state?.loginStatus === LoginStatus.LOGGED_IN &&
      state.sessionAccount?.externalAccountId === externalAccountId
    );
  });
}

export function findLoginBeingCheckedAccountIds(
  accounts: readonly ConfirmedAccount[],
  loginStates: LoginStateByPlatformCode,
): ReadonlySet<string> {
  return idsOf(
    accounts,
    ({ platformCode }) => loginStates.get(platformCode)?.loginStatus === LoginStatus.UNDETERMINED,
  );
}

function idsOf(
  accounts: readonly ConfirmedAccount[],
  isSought: (account: ConfirmedAccount) => boolean,
): ReadonlySet<string> {
  return new Set(
    accounts
      .filter((account) => account.externalAccountId !== null && isSought(account))
      .map(({ platformAccountId }) => platformAccountId),
  );
}
