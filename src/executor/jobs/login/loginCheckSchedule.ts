import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { LoginErrorNumber } from '#executor/jobs/errors/loginErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import { isStillAhead, isWithin } from '../shared/notedTimes.ts';
import type { JobClock } from '../shared/pcClock.ts';
import type { LoginDeclaration } from './loginDeclarations.ts';

/** When one marketplace's token is refreshed, and what the seller does with the login. */
export type LoginCheckSchedule = {
  readonly nextTokenRefreshAt: Date | null;
  /** The earliest try to get a lost login back. Null: at once. */
  readonly nextRecoveryRefreshAt: Date | null;
  /** The seller has logged out, and not logged in since. */
  readonly isLoggedOutByUser: boolean;
  readonly loginWindowOpenedAt: Date | null;
};

export const LOGIN_CHECK_SCHEDULE_AT_START: LoginCheckSchedule = {
  nextTokenRefreshAt: null,
  nextRecoveryRefreshAt: null,
  isLoggedOutByUser: false,
  loginWindowOpenedAt: null,
};

/** What a check run starts with. */
export type LoginCheckSteps = {
  readonly shouldRefreshToken: boolean;
  readonly isRecoveryRefreshDue: boolean;
};

const MINUTE = 60 * 1000;
export const LOGIN_CHECK_LIMIT_MILLISECONDS = 5 * MINUTE;
export const LOGGED_OUT_LOGIN_CHECK_INTERVAL_MILLISECONDS = 30 * MINUTE;
const LOGIN_WINDOW_OPEN_MILLISECONDS = 30 * MINUTE;

const RECOVERY_REFRESH: Readonly<
  Record<
    TokenRefreshMeans,
    { readonly intervalMilliseconds: number; readonly isStoppedByLogout: boolean }
  >
> = {
  [TokenRefreshMeans.REFRESH_REQUEST]: {
    intervalMilliseconds: 10 * MINUTE,
    // The request may bring back a login that the seller has just ended.
    isStoppedByLogout: true,
  },
  [TokenRefreshMeans.PLATFORM_PAGE_REOPENING]: {
    intervalMilliseconds: 30 * MINUTE,
    isStoppedByLogout: false,
  },
  [TokenRefreshMeans.NONE]: { intervalMilliseconds: 30 * MINUTE, isStoppedByLogout: false },
};

export function decideLoginCheckSteps(
  declaration: LoginDeclaration,
  schedule: LoginCheckSchedule,
  now: Date,
): LoginCheckSteps {
  requireWholeRefreshInterval('decideLoginCheckSteps', declaration);
  const { tokenRefreshIntervalSeconds, tokenRefreshMeans } = declaration;
  const { isLoggedOutByUser, nextRecoveryRefreshAt, nextTokenRefreshAt } = schedule;
  const { intervalMilliseconds, isStoppedByLogout } = RECOVERY_REFRESH[tokenRefreshMeans];
  return {
    shouldRefreshToken:
      tokenRefreshIntervalSeconds !== null &&
      nextTokenRefreshAt !== null &&
      !isStillAhead(nextTokenRefreshAt, tokenRefreshIntervalSeconds * 1000, now),
    isRecoveryRefreshDue:
      !(isStoppedByLogout && isLoggedOutByUser) &&
      (nextRecoveryRefreshAt === null ||
        !isStillAhead(nextRecoveryRefreshAt, intervalMilliseconds, now)),
  };
}

export function scheduleAfterLoginCheck(
  declaration: LoginDeclaration,
  schedule: LoginCheckSchedule,
  hasAttemptedTokenRefresh: boolean,
  runStartedAt: Date,
): LoginCheckSchedule {
  requireWholeRefreshInterval('scheduleAfterLoginCheck', declaration);
  const { nextRecoveryRefreshAt, nextTokenRefreshAt } = schedule;
  const { intervalMilliseconds } = RECOVERY_REFRESH[declaration.tokenRefreshMeans];
  return {
    ...schedule,
    nextTokenRefreshAt: nextTokenRefreshAfter(declaration, nextTokenRefreshAt, runStartedAt),
    nextRecoveryRefreshAt: hasAttemptedTokenRefresh
      ? after(runStartedAt, intervalMilliseconds)
      : nextRecoveryRefreshAt,
  };
}

export function scheduleAfterLoginOperation(schedule: LoginCheckSchedule): LoginCheckSchedule {
  return { ...schedule, nextRecoveryRefreshAt: null, loginWindowOpenedAt: null };
}

export function scheduleAfterLogoutByUser(schedule: LoginCheckSchedule): LoginCheckSchedule {
  return { ...schedule, isLoggedOutByUser: true };
}

export function scheduleAfterLoggedIn(schedule: LoginCheckSchedule): LoginCheckSchedule {
  return { ...schedule, isLoggedOutByUser: false };
}

export function scheduleAfterLoginWindowOpened(
  schedule: LoginCheckSchedule,
  clock: Pick<JobClock, 'now' | 'nowAfter'>,
): LoginCheckSchedule {
  return isLoginWindowOpen(schedule, clock)
    ? schedule
    : { ...schedule, loginWindowOpenedAt: clock.now() };
}

/**
 * Its closing may never be told, so a window counts as open for a limited time, whoever sets the clock: the seller
 * may be changing to another account.
 */
export function isLoginWindowOpen(
  { loginWindowOpenedAt }: LoginCheckSchedule,
  clock: Pick<JobClock, 'nowAfter'>,
): boolean {
  return (
    loginWindowOpenedAt !== null &&
    isWithin(
      LOGIN_WINDOW_OPEN_MILLISECONDS,
      loginWindowOpenedAt,
      clock.nowAfter(loginWindowOpenedAt),
    )
  );
}

/** To the seller, a login that nothing could decide for this long is none. */
export function isLoginCheckOverdue(check: {
  readonly loginStatus: LoginStatus;
  readonly firstCheckStartedAt: Date | null;
  readonly clock: Pick<JobClock, 'nowAfter'>;
}): boolean {
  const { clock, firstCheckStartedAt, loginStatus } = check;
  return (
    loginStatus === LoginStatus.UNDETERMINED &&
    firstCheckStartedAt !== null &&
    // `nowAfter`: the system may set its clock just after its start, during the first check.
    clock.nowAfter(firstCheckStartedAt) >=
      after(firstCheckStartedAt, LOGIN_CHECK_LIMIT_MILLISECONDS)
  );
}

export function shouldRunPeriodicLoginCheck(check: {
  readonly loginStatus: LoginStatus;
  readonly lastLoginCheckStartedAt: Date | null;
  readonly isLoginCheckRequestedByUser: boolean;
  readonly now: Date;
}): boolean {
  const { isLoginCheckRequestedByUser, lastLoginCheckStartedAt, loginStatus, now } = check;
  return (
    loginStatus !== LoginStatus.LOGGED_OUT ||
    isLoginCheckRequestedByUser ||
    lastLoginCheckStartedAt === null ||
    !isWithin(LOGGED_OUT_LOGIN_CHECK_INTERVAL_MILLISECONDS, lastLoginCheckStartedAt, now)
  );
}

function nextTokenRefreshAfter(
  { tokenRefreshIntervalSeconds }: LoginDeclaration,
  planned: Date | null,
  runStartedAt: Date,
): Date | null {
  if (tokenRefreshIntervalSeconds === null) return null;
  const interval = tokenRefreshIntervalSeconds * 1000;
  return planned && isStillAhead(planned, interval, runStartedAt)
    ? planned
    : after(runStartedAt, interval);
}

function requireWholeRefreshInterval(functionName: string, declaration: LoginDeclaration): void {
  const { platformCode, tokenRefreshIntervalSeconds } = declaration;
  if (tokenRefreshIntervalSeconds === null) return;
  if (Number.isInteger(tokenRefreshIntervalSeconds) && tokenRefreshIntervalSeconds >= 1) return;
  throw new CallerMistakeError(LoginErrorNumber.TOKEN_REFRESH_INTERVAL_NOT_POSITIVE_INTEGER, {
    functionName,
    platformCode,
    tokenRefreshIntervalSeconds,
  });
}

function after(time: Date, milliseconds: number): Date {
  return new Date(time.getTime() + milliseconds);
}
