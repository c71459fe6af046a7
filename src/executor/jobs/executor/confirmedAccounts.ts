import type { AccountView } from '#executor/jobs/ports/jobPorts.ts';
import {
  type ConfirmedAccount,
  findLoggedInAccountIds,
  findLoginBeingCheckedAccountIds,
} from '../login/loggedInAccounts.ts';
import { LoginStatus, type PlatformLoginState } from '../shared/loginStatePolicy.ts';

type LoginView = {
  /** Null for a marketplace whose login the executor doesn't keep. */
  readonly loginStateOf: (platformCode: string) => PlatformLoginState | null;
  readonly isLoginCheckOverdue: (platformCode: string) => boolean;
  readonly isLoginAboutToChange: (platformCode: string) => boolean;
};

/** The next confirmation may have been sent before the server knew the account. */
const CONFIRMATIONS_TO_TELL_OF_ACCOUNT = 2;

/** The seller's accounts as the last confirmation told them, and which of them can be worked for. */
export class ConfirmedAccounts implements AccountView {
  readonly #logins: LoginView;
  #accounts: readonly ConfirmedAccount[] = [];
  /** By account id: after how many more confirmations the account is no longer waited for. */
  #awaitedAccounts: ReadonlyMap<string, number> = new Map();

  constructor(logins: LoginView) {
    this.#logins = logins;
  }

  get all(): readonly ConfirmedAccount[] {
    return this.#accounts;
  }

  replace(accounts: readonly ConfirmedAccount[]): void {
    this.#accounts = accounts;
    this.#awaitedAccounts = new Map(
      [...this.#awaitedAccounts].flatMap(([accountId, count]) =>
        count > 1 ? [[accountId, count - 1] as const] : [],
      ),
    );
  }

  /** For an account that a screen knows before a confirmation has told of it: its jobs wait. */
  awaitAccount(platformAccountId: string): void {
    this.#awaitedAccounts = new Map([
      ...this.#awaitedAccounts,
      [platformAccountId, CONFIRMATIONS_TO_TELL_OF_ACCOUNT],
    ]);
  }

  readonly platformCodeOf = (platformAccountId: string): string | undefined =>
    this.#accounts.find((account) => account.platformAccountId === platformAccountId)?.platformCode;

  /** Whether a confirmation has told of it, and of who it is on its marketplace. */
  readonly isConfirmed = (platformAccountId: string): boolean =>
    this.#accounts.some(
      (account) =>
        account.platformAccountId === platformAccountId && account.externalAccountId !== null,
    );

  readonly listLoggedInAccountIds = (): readonly string[] => [...this.loggedInAccountIds()];

  readonly listLoginBeingCheckedAccountIds = (): readonly string[] => [
    ...this.loginBeingCheckedAccountIds(),
  ];

  loggedInAccountIds(): ReadonlySet<string> {
    return findLoggedInAccountIds(this.#accounts, this.#loginStates());
  }

  loginBeingCheckedAccountIds(): ReadonlySet<string> {
    return findLoginBeingCheckedAccountIds(this.#accounts, this.#loginStates());
  }

  /** Without accounts whose login may change: their jobs could end up in another account. */
  accountIdsToWorkFor(): ReadonlySet<string> {
    const loggedInAccountIds = this.loggedInAccountIds();
    const lasting = this.#accounts.filter(
      ({ platformAccountId, platformCode }) =>
        loggedInAccountIds.has(platformAccountId) &&
        !this.#logins.isLoginAboutToChange(platformCode),
    );
    return new Set(lasting.map(({ platformAccountId }) => platformAccountId));
  }

  /** Also those whose jobs wait for a login check, or for a confirmation that tells of them. */
  accountIdsToWorkForSoon(): ReadonlySet<string> {
    return new Set([
      ...this.#awaitedAccounts.keys(),
      ...this.loginBeingCheckedAccountIds(),
      ...this.loggedInAccountIds(),
    ]);
  }

  /** A check that leads nowhere for too long counts as a logout, so that its jobs don't wait for ever. */
  effectiveLoginStateOf(platformCode: string): PlatformLoginState | null {
    const state = this.#logins.loginStateOf(platformCode);
    return state && this.#logins.isLoginCheckOverdue(platformCode)
      ? { ...state, loginStatus: LoginStatus.LOGGED_OUT }
      : state;
  }

  #loginStates(): ReadonlyMap<string, PlatformLoginState> {
    const platformCodes = new Set(this.#accounts.map(({ platformCode }) => platformCode));
    return new Map(
      [...platformCodes].flatMap((platformCode) => {
        const state = this.effectiveLoginStateOf(platformCode);
        return state ? [[platformCode, state] as const] : [];
      }),
    );
  }
}
