import {
  isLoginCheckOverdue,
  shouldRunPeriodicLoginCheck,
} from '#executor/jobs/login/loginCheckSchedule.ts';
import type { LoginNotConfirmedReasonCounting } from '#executor/jobs/login/loginNotConfirmedReasonCounting.ts';
import {
  type LoginReportOutcomeKind,
  loginReportForScreenOfOutcomes,
  loginStatusReportForScreenOf,
  type PlatformLoginReportForScreen,
} from '#executor/jobs/login/loginReportsForScreen.ts';
import { LoginWindowCheckRequests } from '#executor/jobs/login/loginWindowCheckRequests.ts';
import type { PlatformLoginStates } from '#executor/jobs/login/platformLoginStates.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  isWritingRefused,
  LoginStatus,
  LoginWindowCheckVerdict,
  loginWindowCheckVerdictOf,
} from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import type { ConfirmationPoll } from './confirmationPoll.ts';

const SHORT_LOGIN_RECHECK_MILLISECONDS = 45_000;

export type LoginReportServer = {
  readonly reportLogins: (
    logins: readonly { readonly platformCode: string; readonly externalAccountId: string }[],
  ) => Promise<
    | {
        readonly isDelivered: true;
        readonly outcomes: readonly {
          readonly platformCode: string;
          readonly externalAccountId: string;
          readonly outcomeKind: LoginReportOutcomeKind;
          readonly inUseDisplayName: string | null;
        }[];
      }
    | { readonly isDelivered: false }
  >;
};

export type LoginCheckReportingPorts = Pick<JobPorts, 'delayTimer' | 'jobFailures'> & {
  readonly confirmationBringingForward: Pick<ConfirmationPoll, 'requestConfirmationNow'>;
  readonly clock: Pick<JobClock, 'now' | 'nowAfter'>;
  readonly loginStates: Pick<
    PlatformLoginStates,
    'isLoginWindowOpen' | 'loginStateOf' | 'loginUnknownSince' | 'runLoginCheck'
  >;
  readonly loginReports: LoginReportServer;
  readonly loginReportsForScreen: {
    readonly sendLoginReportForScreen: (report: PlatformLoginReportForScreen) => void;
  };
  readonly notConfirmedReasons: Pick<LoginNotConfirmedReasonCounting, 'countAfterLoginCheck'>;
  readonly loginChecks: {
    readonly isLoginCheckQueuedOrRunning: (platformCode: string) => boolean;
    readonly bringLoginCheckForward: (platformCode: string) => void;
  };
  readonly settlementImports: { readonly replanSourcesAwaitingLogin: () => void };
  readonly isRunning: () => boolean;
};

/** Checks the logins of the marketplaces, and tells the screens, the server and waiting login windows. */
export class LoginCheckReporting {
  readonly #ports: LoginCheckReportingPorts;
  readonly #windowRequests: LoginWindowCheckRequests;
  readonly #firstCheckStartedAt = new Map<string, Date>();
  readonly #lastCheckStartedAt = new Map<string, Date>();
  readonly #statusAfterLastCheck = new Map<string, LoginStatus>();
  readonly #requestedBySeller = new Set<string>();
  readonly #awaitingConfirmation = new Set<string>();
  /** Marketplaces where the seller has logged in since their last check began. */
  readonly #loginsCompleted = new Set<string>();
  readonly #shortRecheckCancels = new Map<string, () => void>();

  constructor(ports: LoginCheckReportingPorts) {
    this.#ports = ports;
    this.#windowRequests = new LoginWindowCheckRequests(ports.delayTimer);
  }

  /**
   * A login window closes as soon as a check has told it of the login, while that check still reports. Only
   * one after the closing lets work go on there, and the next one by itself comes a minute later.
   */
  readonly runLoginCheckAndReport = async (platformCode: string): Promise<void> => {
    do {
      this.#loginsCompleted.delete(platformCode);
      await this.#checkForWindowToo(platformCode);
    } while (this.#loginsCompleted.has(platformCode) && this.#ports.isRunning());
  };

  /** Nobody has found out for too long whether the seller is logged in, or as whom. */
  isLoginCheckOverdue(platformCode: string): boolean {
    const { clock, loginStates } = this.#ports;
    const unknownSince = loginStates.loginUnknownSince(platformCode);
    return isLoginCheckOverdue({
      loginStatus: unknownSince
        ? LoginStatus.UNDETERMINED
        : loginStates.loginStateOf(platformCode).loginStatus,
      firstCheckStartedAt: unknownSince ?? this.#firstCheckStartedAt.get(platformCode) ?? null,
      clock,
    });
  }

  /** For a login window that would close itself once the seller is logged in. */
  requestCheckForLoginWindow(platformCode: string): Promise<LoginWindowCheckVerdict> {
    const verdict = this.#windowRequests.waitForVerdict(platformCode);
    this.#loginsCompleted.add(platformCode);
    this.#awaitingConfirmation.add(platformCode);
    this.#requestCheck(platformCode);
    return verdict;
  }

  /** The seller has logged in. */
  bringLoginCheckForwardRequestedByUser(platformCode: string): void {
    this.#loginsCompleted.add(platformCode);
    this.#awaitingConfirmation.add(platformCode);
    this.#requestCheck(platformCode);
  }

  /** Called after each check, and after a logout, which no check has found. */
  receiveLoginStatus(platformCode: string): void {
    const { jobFailures, settlementImports } = this.#ports;
    const loginStatus = this.#effectiveStatusOf(platformCode);
    const former = this.#statusAfterLastCheck.get(platformCode) ?? LoginStatus.UNDETERMINED;
    if (loginStatus !== former) {
      this.#statusAfterLastCheck.set(platformCode, loginStatus);
      try {
        settlementImports.replanSourcesAwaitingLogin();
      } catch (failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
      }
    }
    this.#sendStatus(platformCode);
  }

  stop(): void {
    for (const cancel of this.#shortRecheckCancels.values()) cancel();
    this.#shortRecheckCancels.clear();
    this.#windowRequests.settleAllAsUndetermined();
  }

  async #checkForWindowToo(platformCode: string): Promise<void> {
    let verdict = LoginWindowCheckVerdict.UNDETERMINED;
    try {
      verdict = await this.#check(platformCode);
    } finally {
      this.#tellLoginWindows(platformCode, verdict);
    }
  }

  /** A check that began before the login says nothing against it: the next one tells. */
  #tellLoginWindows(platformCode: string, verdict: LoginWindowCheckVerdict): void {
    const isOfEarlierLogin =
      this.#loginsCompleted.has(platformCode) && verdict !== LoginWindowCheckVerdict.CONFIRMED;
    if (!isOfEarlierLogin) this.#windowRequests.settle(platformCode, verdict);
  }

  async #check(platformCode: string): Promise<LoginWindowCheckVerdict> {
    const { clock, loginStates } = this.#ports;
    const isForLoginWindow = this.#windowRequests.hasWaitersFor(platformCode);
    if (!isForLoginWindow && loginStates.isLoginWindowOpen(platformCode)) {
      return LoginWindowCheckVerdict.UNDETERMINED;
    }
    const { loginStatus } = loginStates.loginStateOf(platformCode);
    const now = clock.now();
    const isDue = shouldRunPeriodicLoginCheck({
      loginStatus,
      lastLoginCheckStartedAt: this.#lastCheckStartedAt.get(platformCode) ?? null,
      isLoginCheckRequestedByUser: this.#requestedBySeller.has(platformCode),
      now,
    });
    if (!isDue) {
      this.#sendStatus(platformCode);
      return LoginWindowCheckVerdict.UNDETERMINED;
    }
    this.#lastCheckStartedAt.set(platformCode, now);
    this.#requestedBySeller.delete(platformCode);
    if (loginStatus === LoginStatus.UNDETERMINED) {
      if (!this.#firstCheckStartedAt.has(platformCode)) {
        this.#firstCheckStartedAt.set(platformCode, now);
      }
      this.#sendStatus(platformCode);
    }

    const { checkOutcome, isLoginDecided } = await loginStates
      .runLoginCheck(platformCode, isForLoginWindow)
      .catch((failure: unknown) => {
        this.#requestedBySeller.add(platformCode);
        throw failure;
      });
    if (!isLoginDecided) {
      // The seller is still owed a check, even if this PC stops being the main one meanwhile.
      this.#requestedBySeller.add(platformCode);
      this.#arrangeShortRecheck(platformCode);
    }
    this.receiveLoginStatus(platformCode);
    const state = loginStates.loginStateOf(platformCode);
    const verdict = loginWindowCheckVerdictOf(checkOutcome, isLoginDecided, state.loginStatus);
    // The login window is told first: it need not wait for what follows.
    this.#tellLoginWindows(platformCode, verdict);
    const isConfirmed = verdict === LoginWindowCheckVerdict.CONFIRMED;
    if (this.#ports.isRunning() && (!isForLoginWindow || isConfirmed)) {
      await this.#ports.notConfirmedReasons.countAfterLoginCheck(platformCode, {
        checkOutcome,
        loginStatus: state.loginStatus,
        isLoginCheckOverdue: this.isLoginCheckOverdue(platformCode),
      });
    }
    await this.#reportLogin(platformCode);
    return verdict;
  }

  async #reportLogin(platformCode: string): Promise<void> {
    const { confirmationBringingForward, isRunning, jobFailures, loginReports, loginStates } =
      this.#ports;
    const state = loginStates.loginStateOf(platformCode);
    const { sessionAccount } = state;
    if (!sessionAccount) return;
    if (!isWritingRefused(state)) {
      try {
        const { externalAccountId } = sessionAccount;
        const answer = await loginReports.reportLogins([{ platformCode, externalAccountId }]);
        const report = answer.isDelivered
          ? loginReportForScreenOfOutcomes(platformCode, sessionAccount, answer.outcomes)
          : null;
        if (report && isRunning()) this.#sendToScreen(report);
      } catch (failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
      }
    }
    if (this.#awaitingConfirmation.delete(platformCode)) {
      confirmationBringingForward.requestConfirmationNow();
    }
  }

  #arrangeShortRecheck(platformCode: string): void {
    if (this.#shortRecheckCancels.has(platformCode) || !this.#ports.isRunning()) return;
    const cancel = this.#ports.delayTimer.runAfter(SHORT_LOGIN_RECHECK_MILLISECONDS, () => {
      this.#shortRecheckCancels.delete(platformCode);
      this.#requestCheck(platformCode);
    });
    this.#shortRecheckCancels.set(platformCode, cancel);
  }

  #requestCheck(platformCode: string): void {
    const { loginChecks } = this.#ports;
    this.#requestedBySeller.add(platformCode);
    if (!loginChecks.isLoginCheckQueuedOrRunning(platformCode)) {
      loginChecks.bringLoginCheckForward(platformCode);
    }
  }

  #effectiveStatusOf(platformCode: string): LoginStatus {
    return this.isLoginCheckOverdue(platformCode)
      ? LoginStatus.LOGGED_OUT
      : this.#ports.loginStates.loginStateOf(platformCode).loginStatus;
  }

  #sendStatus(platformCode: string): void {
    if (!this.#ports.isRunning()) return;
    const state = this.#ports.loginStates.loginStateOf(platformCode);
    const isOverdue = this.isLoginCheckOverdue(platformCode);
    this.#sendToScreen(loginStatusReportForScreenOf(platformCode, state, isOverdue));
  }

  #sendToScreen(report: PlatformLoginReportForScreen): void {
    const { jobFailures, loginReportsForScreen } = this.#ports;
    try {
      loginReportsForScreen.sendLoginReportForScreen(report);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
  }
}
