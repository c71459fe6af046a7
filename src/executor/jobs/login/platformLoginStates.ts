import type {
  LoginCheckPort,
  UserLoginOperations,
} from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { LoginErrorNumber } from '#executor/jobs/errors/loginErrorNumber.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  addLoginEvidence,
  decideLoginStateByCheck,
  isLoginDecidedByCheck,
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  type LoginEvidence,
  PLATFORM_LOGIN_STATE_AT_START,
  type PlatformLoginState,
  registerLoginOperationCompleted,
  registerLogoutFromPlatform,
  SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
} from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import {
  consecutiveUndeterminedChecksAfterRun,
  decideLoginCheckAction,
  hasAttemptedTokenRefresh,
  LoginCheckActionKind,
  type LoginCheckRun,
  loginCheckRunAfterCheck,
  loginCheckRunAfterScheduledTokenRefresh,
  loginCheckRunAfterTokenRefresh,
  loginCheckRunAtStart,
  TokenRefreshAttempt,
} from './loginCheckRun.ts';
import {
  decideLoginCheckSteps,
  isLoginWindowOpen,
  LOGIN_CHECK_SCHEDULE_AT_START,
  type LoginCheckSchedule,
  scheduleAfterLoggedIn,
  scheduleAfterLoginCheck,
  scheduleAfterLoginOperation,
  scheduleAfterLoginWindowOpened,
  scheduleAfterLogoutByUser,
} from './loginCheckSchedule.ts';
import type { LoginDeclaration } from './loginDeclarations.ts';

export type PlatformLoginStatesPorts = {
  readonly clock: Pick<JobClock, 'now' | 'nowAfter'>;
  readonly loginCheck: Pick<LoginCheckPort, 'checkLogin'> & {
    readonly refreshToken: (platformCode: string) => Promise<{ readonly isSucceeded: boolean }>;
  };
  readonly loginCheckBringingForward: {
    readonly bringLoginCheckForward: (platformCode: string) => void;
  };
  readonly loginCheckWaiting: {
    readonly waitMilliseconds: (milliseconds: number) => Promise<void>;
  };
  readonly cookieWriting: { readonly writeCookiesToDisk: (platformCode: string) => Promise<void> };
};

export type LoginCheckRunResult = {
  readonly isLoginDecided: boolean;
  readonly checkOutcome: LoginCheckOutcome;
};

type PlatformLogin = {
  readonly state: PlatformLoginState;
  readonly schedule: LoginCheckSchedule;
  readonly consecutiveUndeterminedChecks: number;
  readonly logoutCount: number;
  /** How often the seller has opened a login window or logged in. */
  readonly loginOperationCount: number;
  /** From the seller's last login or login window on, until a check has told whose login it is. */
  readonly isCheckAwaited: boolean;
  /**
   * Since when nobody knows whose login it is: since the seller logged in, or since the first check in vain
   * after a login window whose closing nobody told.
   */
  readonly unknownSince: Date | null;
};

const PLATFORM_LOGIN_AT_START: PlatformLogin = {
  state: PLATFORM_LOGIN_STATE_AT_START,
  schedule: LOGIN_CHECK_SCHEDULE_AT_START,
  consecutiveUndeterminedChecks: 0,
  logoutCount: 0,
  loginOperationCount: 0,
  isCheckAwaited: false,
  unknownSince: null,
};

/**
 * The one place that knows whether the seller is logged in to each marketplace. Nothing is stored: a
 * restarted executor checks anew.
 */
export class PlatformLoginStates {
  readonly #declarations: ReadonlyMap<string, LoginDeclaration>;
  readonly #ports: PlatformLoginStatesPorts;
  readonly #sellingAttemptIntervalMilliseconds: number;
  readonly #logins = new Map<string, PlatformLogin>();

  constructor(
    declarations: readonly LoginDeclaration[],
    ports: PlatformLoginStatesPorts,
    sellingAttemptIntervalMilliseconds = SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
  ) {
    for (const { platformCode } of declarations) {
      if (this.#logins.has(platformCode)) {
        throw new CallerMistakeError(LoginErrorNumber.LOGIN_DECLARATION_REPEATED, { platformCode });
      }
      this.#logins.set(platformCode, PLATFORM_LOGIN_AT_START);
    }
    this.#declarations = new Map(declarations.map((one) => [one.platformCode, one]));
    this.#ports = ports;
    this.#sellingAttemptIntervalMilliseconds = sellingAttemptIntervalMilliseconds;
  }

  loginStateOf(platformCode: string): PlatformLoginState {
    return this.#loginOf('loginStateOf', platformCode).state;
  }

  isLoginWindowOpen(platformCode: string): boolean {
    const { schedule } = this.#loginOf('isLoginWindowOpen', platformCode);
    return isLoginWindowOpen(schedule, this.#ports.clock);
  }

  /** The seller may log in as somebody else, or has, and no check has told yet. */
  isLoginAboutToChange(platformCode: string): boolean {
    return this.#loginOf('isLoginAboutToChange', platformCode).isCheckAwaited;
  }

  loginUnknownSince(platformCode: string): Date | null {
    return this.#loginOf('loginUnknownSince', platformCode).unknownSince;
  }

  reportLoginEvidence(platformCode: string, evidence: LoginEvidence): void {
    const login = this.#loginOf('reportLoginEvidence', platformCode);
    const { shouldBringLoginCheckForward, state } = addLoginEvidence(login.state, evidence, {
      receivedAt: this.#ports.clock.now(),
      sellingAttemptIntervalMilliseconds: this.#sellingAttemptIntervalMilliseconds,
    });
    this.#logins.set(platformCode, { ...login, state });
    if (shouldBringLoginCheckForward) {
      this.#ports.loginCheckBringingForward.bringLoginCheckForward(platformCode);
    }
  }

  /** Evidence and what the seller does go on meanwhile, so each step looks at the login anew. */
  async runLoginCheck(
    platformCode: string,
    isRequestedByLoginWindow = false,
  ): Promise<LoginCheckRunResult> {
    const loginNow = (): PlatformLogin => this.#loginOf('runLoginCheck', platformCode);
    const declaration = this.#declarationOf('runLoginCheck', platformCode);
    const startedAt = this.#ports.clock.now();
    const { consecutiveUndeterminedChecks, schedule } = loginNow();
    let run = loginCheckRunAtStart(
      decideLoginCheckSteps(declaration, schedule, startedAt),
      consecutiveUndeterminedChecks,
    );
    const checkLogin = async (): Promise<LoginCheckRun> =>
      loginCheckRunAfterCheck(run, await this.#checkLogin(platformCode, isRequestedByLoginWindow));
    for (;;) {
      const action = decideLoginCheckAction(declaration.tokenRefreshMeans, loginNow().state, run);
      switch (action.kind) {
        case LoginCheckActionKind.REFRESH_TOKEN_ON_SCHEDULE:
          await this.#refreshToken(platformCode);
          run = loginCheckRunAfterScheduledTokenRefresh(run);
          break;
        case LoginCheckActionKind.REFRESH_TOKEN:
          run = loginCheckRunAfterTokenRefresh(run, await this.#refreshToken(platformCode));
          break;
        case LoginCheckActionKind.WAIT_AND_CHECK_LOGIN:
          await this.#ports.loginCheckWaiting.waitMilliseconds(action.waitMilliseconds);
          run = await checkLogin();
          break;
        case LoginCheckActionKind.CHECK_LOGIN:
          run = await checkLogin();
          break;
        case LoginCheckActionKind.DECIDE_BY_CHECK_OUTCOME: {
          const { checkOutcome } = action;
          const login = loginAfterRun(declaration, loginNow(), run, checkOutcome, startedAt);
          const isLoginDecided = isLoginDecidedByCheck(checkOutcome, login.state);
          const isWindowOpen = this.isLoginWindowOpen(platformCode);
          const isKnown = isLoginDecided && !isWindowOpen;
          const isCheckAwaited = login.isCheckAwaited && !isKnown;
          const unknownSince =
            isCheckAwaited && !isWindowOpen ? (login.unknownSince ?? startedAt) : null;
          this.#logins.set(platformCode, { ...login, isCheckAwaited, unknownSince });
          return { isLoginDecided, checkOutcome };
        }
      }
    }
  }

  registerLoginOperationCompleted(platformCode: string): void {
    const login = this.#loginOf('registerLoginOperationCompleted', platformCode);
    this.#awaitCheck(platformCode, {
      ...login,
      state: registerLoginOperationCompleted(login.state, this.#ports.clock.now()),
      schedule: scheduleAfterLoginOperation(login.schedule),
      unknownSince: this.#ports.clock.now(),
    });
  }

  registerLogoutFromPlatform(platformCode: string): void {
    const login = this.#loginOf('registerLogoutFromPlatform', platformCode);
    this.#logins.set(platformCode, {
      ...login,
      state: registerLogoutFromPlatform(login.state),
      schedule: scheduleAfterLogoutByUser(login.schedule),
      logoutCount: login.logoutCount + 1,
    });
  }

  registerLogoutStarted(platformCode: string): void {
    const login = this.#loginOf('registerLogoutStarted', platformCode);
    this.#logins.set(platformCode, {
      ...login,
      schedule: scheduleAfterLogoutByUser(login.schedule),
    });
  }

  registerLoginWindowOpened(platformCode: string): void {
    const login = this.#loginOf('registerLoginWindowOpened', platformCode);
    this.#awaitCheck(platformCode, {
      ...login,
      schedule: scheduleAfterLoginWindowOpened(login.schedule, this.#ports.clock),
      unknownSince: null,
    });
  }

  /** Requests are held until a check tells whose login it is: another account may be logged in now. */
  #awaitCheck(platformCode: string, login: PlatformLogin): void {
    const loginOperationCount = login.loginOperationCount + 1;
    this.#logins.set(platformCode, { ...login, loginOperationCount, isCheckAwaited: true });
  }

  async #checkLogin(
    platformCode: string,
    isRequestedByLoginWindow: boolean,
  ): Promise<LoginCheckOutcome> {
    const loginNow = (): PlatformLogin => this.#loginOf('runLoginCheck', platformCode);
    const { loginOperationCount, logoutCount } = loginNow();
    const operations: UserLoginOperations = {
      isLoggedOutByUser: () => loginNow().schedule.isLoggedOutByUser,
      isLoginWindowOpen: () => this.isLoginWindowOpen(platformCode),
      isCheckYieldingToLoginWindow: () =>
        !isRequestedByLoginWindow && this.isLoginWindowOpen(platformCode),
    };
    const outcome = await this.#ports.loginCheck.checkLogin(platformCode, operations);
    // A check that began before the seller logged in or out says nothing about the login after that.
    const isLoginUnchanged = loginNow().loginOperationCount === loginOperationCount;
    if (
      loginNow().logoutCount !== logoutCount ||
      (!isLoginUnchanged && this.isLoginWindowOpen(platformCode))
    ) {
      return { kind: LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION };
    }
    return isLoginUnchanged ? outcome : this.#checkLogin(platformCode, isRequestedByLoginWindow);
  }

  async #refreshToken(platformCode: string): Promise<TokenRefreshAttempt> {
    const { cookieWriting, loginCheck } = this.#ports;
    const { isSucceeded } = await loginCheck.refreshToken(platformCode);
    if (!isSucceeded) return TokenRefreshAttempt.FAILED;
    // A power cut must not bring back the former token, which the marketplace takes no more.
    await cookieWriting.writeCookiesToDisk(platformCode);
    return TokenRefreshAttempt.SUCCEEDED;
  }

  #loginOf(methodName: string, platformCode: string): PlatformLogin {
    return this.#logins.get(platformCode) ?? this.#failUndeclared(methodName, platformCode);
  }

  #declarationOf(methodName: string, platformCode: string): LoginDeclaration {
    return this.#declarations.get(platformCode) ?? this.#failUndeclared(methodName, platformCode);
  }

  #failUndeclared(methodName: string, platformCode: string): never {
    throw new CallerMistakeError(LoginErrorNumber.LOGIN_DECLARATION_ABSENT, {
      methodName,
      platformCode,
      declaredPlatformCodes: [...this.#declarations.keys()].join('・'),
    });
  }
}

export function loginCheckWaitingOf(
  delayTimer: JobPorts['delayTimer'],
): PlatformLoginStatesPorts['loginCheckWaiting'] {
  return {
    waitMilliseconds: (milliseconds) =>
      new Promise((resolve) => {
        delayTimer.runAfter(milliseconds, resolve);
      }),
  };
}

function loginAfterRun(
  declaration: LoginDeclaration,
  login: PlatformLogin,
  run: LoginCheckRun,
  checkOutcome: LoginCheckOutcome,
  startedAt: Date,
): PlatformLogin {
  const state = decideLoginStateByCheck(login.state, checkOutcome);
  const schedule = scheduleAfterLoginCheck(
    declaration,
    login.schedule,
    hasAttemptedTokenRefresh(run),
    startedAt,
  );
  return {
    ...login,
    state,
    schedule:
      checkOutcome.kind === LoginCheckOutcomeKind.CONFIRMED
        ? scheduleAfterLoggedIn(schedule)
        : schedule,
    consecutiveUndeterminedChecks: consecutiveUndeterminedChecksAfterRun(
      login.consecutiveUndeterminedChecks,
      run,
      state.loginStatus,
    ),
  };
}
