import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  LoginStatus,
  type PlatformLoginState,
} from '../shared/loginStatePolicy.ts';
import type { LoginCheckSteps } from './loginCheckSchedule.ts';

/** The token refresh that follows a failed check. */
export enum TokenRefreshAttempt {
  NOT_ATTEMPTED = 'NOT_ATTEMPTED',
  SUCCEEDED = 'SUCCEEDED',
  FAILED = 'FAILED',
}

export enum LoginCheckActionKind {
  REFRESH_TOKEN_ON_SCHEDULE = 'REFRESH_TOKEN_ON_SCHEDULE',
  REFRESH_TOKEN = 'REFRESH_TOKEN',
  CHECK_LOGIN = 'CHECK_LOGIN',
  WAIT_AND_CHECK_LOGIN = 'WAIT_AND_CHECK_LOGIN',
  DECIDE_BY_CHECK_OUTCOME = 'DECIDE_BY_CHECK_OUTCOME',
}

export type LoginCheckAction =
  | {
      readonly kind:
        | LoginCheckActionKind.REFRESH_TOKEN_ON_SCHEDULE
        | LoginCheckActionKind.REFRESH_TOKEN
        | LoginCheckActionKind.CHECK_LOGIN;
    }
  | {
      readonly kind: LoginCheckActionKind.WAIT_AND_CHECK_LOGIN;
      readonly waitMilliseconds: number;
    }
  | {
      readonly kind: LoginCheckActionKind.DECIDE_BY_CHECK_OUTCOME;
      readonly checkOutcome: LoginCheckOutcome;
    };

/** How far one run has come. */
export type LoginCheckRun = {
  readonly isTokenRefreshDue: boolean;
  readonly isRecoveryRefreshDue: boolean;
  readonly hasRefreshedTokenOnSchedule: boolean;
  /** Before this run. */
  readonly consecutiveUndeterminedChecks: number;
  readonly tokenRefreshAttempt: TokenRefreshAttempt;
  /** Null again after a token refresh: what was said before tells nothing of the new token. */
  readonly lastCheckOutcome: LoginCheckOutcome | null;
  readonly checksAfterTokenRefresh: number;
};

const WAIT_BETWEEN_CHECKS_MILLISECONDS = 5000;
/** A marketplace may take a while to accept a new token. */
const CHECKS_AFTER_TOKEN_REFRESH: Readonly<Record<TokenRefreshMeans, number>> = {
  [TokenRefreshMeans.REFRESH_REQUEST]: 6,
  [TokenRefreshMeans.PLATFORM_PAGE_REOPENING]: 1,
  [TokenRefreshMeans.NONE]: 1,
};
const UNDETERMINED_CHECKS_BEFORE_TOKEN_REFRESH: Readonly<Record<TokenRefreshMeans, number>> = {
  [TokenRefreshMeans.REFRESH_REQUEST]: 3,
  [TokenRefreshMeans.PLATFORM_PAGE_REOPENING]: Number.POSITIVE_INFINITY,
  [TokenRefreshMeans.NONE]: Number.POSITIVE_INFINITY,
};

export function loginCheckRunAtStart(
  steps: LoginCheckSteps,
  consecutiveUndeterminedChecks = 0,
): LoginCheckRun {
  return {
    isTokenRefreshDue: steps.shouldRefreshToken,
    isRecoveryRefreshDue: steps.isRecoveryRefreshDue,
    hasRefreshedTokenOnSchedule: false,
    consecutiveUndeterminedChecks,
    tokenRefreshAttempt: TokenRefreshAttempt.NOT_ATTEMPTED,
    lastCheckOutcome: null,
    checksAfterTokenRefresh: 0,
  };
}

export function loginCheckRunAfterScheduledTokenRefresh(run: LoginCheckRun): LoginCheckRun {
  return { ...run, hasRefreshedTokenOnSchedule: true };
}

export function loginCheckRunAfterTokenRefresh(
  run: LoginCheckRun,
  tokenRefreshAttempt: TokenRefreshAttempt,
): LoginCheckRun {
  return { ...run, tokenRefreshAttempt, lastCheckOutcome: null };
}

export function loginCheckRunAfterCheck(
  run: LoginCheckRun,
  lastCheckOutcome: LoginCheckOutcome,
): LoginCheckRun {
  return {
    ...run,
    lastCheckOutcome,
    checksAfterTokenRefresh: run.checksAfterTokenRefresh + (hasAttemptedTokenRefresh(run) ? 1 : 0),
  };
}

export function decideLoginCheckAction(
  means: TokenRefreshMeans,
  state: PlatformLoginState,
  run: LoginCheckRun,
): LoginCheckAction {
  const { lastCheckOutcome } = run;
  if (
    run.isTokenRefreshDue &&
    !run.hasRefreshedTokenOnSchedule &&
    state.loginStatus === LoginStatus.LOGGED_IN
  ) {
    return { kind: LoginCheckActionKind.REFRESH_TOKEN_ON_SCHEDULE };
  }
  if (!hasAttemptedTokenRefresh(run) && needsTokenRefresh(means, state, run)) {
    return { kind: LoginCheckActionKind.REFRESH_TOKEN };
  }
  if (lastCheckOutcome === null) return { kind: LoginCheckActionKind.CHECK_LOGIN };
  if (
    hasAttemptedTokenRefresh(run) &&
    lastCheckOutcome.kind !== LoginCheckOutcomeKind.CONFIRMED &&
    run.checksAfterTokenRefresh < CHECKS_AFTER_TOKEN_REFRESH[means]
  ) {
    return {
      kind: LoginCheckActionKind.WAIT_AND_CHECK_LOGIN,
      waitMilliseconds: WAIT_BETWEEN_CHECKS_MILLISECONDS,
    };
  }
  return {
    kind: LoginCheckActionKind.DECIDE_BY_CHECK_OUTCOME,
    checkOutcome: lastCheckOutcome,
  };
}

export function consecutiveUndeterminedChecksAfterRun(
  countBeforeRun: number,
  run: LoginCheckRun,
  loginStatusAfterRun: LoginStatus,
): number {
  const { lastCheckOutcome } = run;
  if (hasAttemptedTokenRefresh(run) || lastCheckOutcome?.kind === LoginCheckOutcomeKind.CONFIRMED) {
    return 0;
  }
  return loginStatusAfterRun === LoginStatus.LOGGED_IN && isUndetermined(lastCheckOutcome)
    ? countBeforeRun + 1
    : countBeforeRun;
}

export function hasAttemptedTokenRefresh({ tokenRefreshAttempt }: LoginCheckRun): boolean {
  return tokenRefreshAttempt !== TokenRefreshAttempt.NOT_ATTEMPTED;
}

function needsTokenRefresh(
  means: TokenRefreshMeans,
  state: PlatformLoginState,
  run: LoginCheckRun,
): boolean {
  const { consecutiveAuthenticationFailures, loginStatus } = state;
  const { consecutiveUndeterminedChecks, isRecoveryRefreshDue, lastCheckOutcome } = run;
  if (means === TokenRefreshMeans.NONE) return false;
  const isLoggedOut = loginStatus === LoginStatus.LOGGED_OUT;
  if (lastCheckOutcome === null) return !isLoggedOut && consecutiveAuthenticationFailures > 0;
  if (isExpiredSession(lastCheckOutcome, loginStatus)) return !isLoggedOut || isRecoveryRefreshDue;
  return (
    loginStatus === LoginStatus.LOGGED_IN &&
    isUndetermined(lastCheckOutcome) &&
    consecutiveUndeterminedChecks + 1 >= UNDETERMINED_CHECKS_BEFORE_TOKEN_REFRESH[means]
  );
}

function isExpiredSession(outcome: LoginCheckOutcome, loginStatus: LoginStatus): boolean {
  return outcome.kind === LoginCheckOutcomeKind.FAILED
    ? outcome.triage.meaning === PlatformResponseMeaning.AUTHENTICATION
    : outcome.kind === LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION &&
        loginStatus === LoginStatus.LOGGED_IN;
}

/** The check failed without saying anything about the login. */
function isUndetermined(outcome: LoginCheckOutcome | null): boolean {
  return (
    outcome?.kind === LoginCheckOutcomeKind.FAILED &&
    outcome.triage.meaning !== PlatformResponseMeaning.AUTHENTICATION
  );
}
