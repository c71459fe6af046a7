import { LoginStatus } from '../shared/loginStatePolicy.ts';
import type { SettlementImportHistory } from './settlementImportPlan.ts';

export type SettlementSourceAccounts = {
  readonly accountIdsInUseOf: (platformCode: string) => readonly string[];
  readonly listLoggedInAccountIds: () => ReadonlySet<string>;
  readonly listLoginBeingCheckedAccountIds: () => ReadonlySet<string>;
};

export type SourceLogin = {
  readonly platformAccountId: string | null;
  readonly loginStatus: LoginStatus;
};

/** A source may be used with several accounts, of one marketplace or of those that share it. One is logged in. */
export class SettlementSourceLogins {
  readonly #accounts: SettlementSourceAccounts;
  readonly #histories: () => readonly SettlementImportHistory[];

  constructor(
    accounts: SettlementSourceAccounts,
    histories: () => readonly SettlementImportHistory[],
  ) {
    this.#accounts = accounts;
    this.#histories = histories;
  }

  /** Any of the accounts reads the source, and shows the settlements of its own login alone. */
  loginOf(sourcePlatformCode: string): SourceLogin {
    const logins = this.accountIdsOf(sourcePlatformCode).map((platformAccountId) => ({
      platformAccountId,
      loginStatus: this.statusOf(platformAccountId),
    }));
    return (
      logins.find(({ loginStatus }) => loginStatus !== LoginStatus.LOGGED_OUT) ??
      logins[0] ?? { platformAccountId: null, loginStatus: LoginStatus.LOGGED_OUT }
    );
  }

  /** Accounts on all marketplaces that share the source, its own first. */
  accountIdsOf(sourcePlatformCode: string): readonly string[] {
    const sharing = this.#histories()
      .filter(({ representativePlatformCode }) => representativePlatformCode === sourcePlatformCode)
      .map(({ platformCode }) => platformCode);
    return [...new Set([sourcePlatformCode, ...sharing])].flatMap((platformCode) =>
      this.#accounts.accountIdsInUseOf(platformCode),
    );
  }

  /** The marketplace is used with another account than the one that is logged in. */
  isReadByAnotherLogin(platformCode: string, sourcePlatformCode: string): boolean {
    const ownAccountIds = this.#accounts.accountIdsInUseOf(platformCode);
    return (
      ownAccountIds.length > 0 &&
      ownAccountIds.every((one) => this.statusOf(one) === LoginStatus.LOGGED_OUT) &&
      this.loginOf(sourcePlatformCode).loginStatus === LoginStatus.LOGGED_IN
    );
  }

  statusOf(accountId: string | null): LoginStatus {
    if (accountId === null) return LoginStatus.LOGGED_OUT;
    if (this.#accounts.listLoggedInAccountIds().has(accountId)) return LoginStatus.LOGGED_IN;
    return this.#accounts.listLoginBeingCheckedAccountIds().has(accountId)
      ? LoginStatus.UNDETERMINED
      : LoginStatus.LOGGED_OUT;
  }
}
