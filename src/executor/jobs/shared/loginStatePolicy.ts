import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { LoginErrorNumber } from '../errors/loginErrorNumber.ts';
import { isStillAhead } from './notedTimes.ts';

/** The executor's view of one marketplace's login on this PC. */
export enum LoginStatus {
  LOGGED_IN = 'LOGGED_IN',
  LOGGED_OUT = 'LOGGED_OUT',
  UNDETERMINED = 'UNDETERMINED',
}

export enum LoginEvidenceProcessing {
  LOGIN_CHECK = 'LOGIN_CHECK',
  TOKEN_REFRESH = 'TOKEN_REFRESH',
  READING = 'READING',
  WRITING = 'WRITING',
}

export enum LoginCheckOutcomeKind {
  CONFIRMED = 'CONFIRMED',
  FAILED = 'FAILED',
  CREDENTIALS_MISSING = 'CREDENTIALS_MISSING',
  NO_ACCOUNT_IN_SESSION = 'NO_ACCOUNT_IN_SESSION',
  CANCELLED_FOR_LOGIN_OPERATION = 'CANCELLED_FOR_LOGIN_OPERATION',
}

export type LoginCheckOutcome =
  | { readonly kind: LoginCheckOutcomeKind.CONFIRMED; readonly sessionAccount: SessionAccount }
  | {
      readonly kind: LoginCheckOutcomeKind.FAILED;
      readonly triage: PlatformTriage;
      readonly httpStatus?: number;
    }
  | {
      readonly kind:
        | LoginCheckOutcomeKind.CREDENTIALS_MISSING
        | LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION
        | LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION;
    };

export type SessionAccount = {
  /** The marketplace's own id of the account, never empty. */
  readonly externalAccountId: string;
  readonly displayName: string;
};

export type PlatformLoginState = {
  readonly loginStatus: LoginStatus;
  /** Since the last check that confirmed the login. */
  readonly consecutiveAuthenticationFailures: number;
  readonly sessionAccount: SessionAccount | null;
  readonly writingRefusal: WritingRefusal | null;
};

/** The marketplace refuses writes although the login looks valid. */
export type WritingRefusal = {
  readonly refusalsAfterLoginConfirmed: number;
  readonly nextSellingAttemptAt: Date;
  readonly errorNumber: string;
};

export const PLATFORM_LOGIN_STATE_AT_START: PlatformLoginState = {
  loginStatus: LoginStatus.UNDETERMINED,
  consecutiveAuthenticationFailures: 0,
  sessionAccount: null,
  writingRefusal: null,
};

export const WRITING_REFUSALS_TO_HOLD_SELLING = 2;
export const SELLING_ATTEMPT_INTERVAL_MILLISECONDS = 30 * 60 * 1000;
const AUTHENTICATION_FAILURES_FOR_LOGOUT = 2;

/** The outcome of one marketplace call. */
export type LoginEvidence = { readonly processing: LoginEvidenceProcessing } & (
  | { readonly isSucceeded: true }
  | { readonly isSucceeded: false; readonly triage: PlatformTriage }
);

export type LoginEvidenceTiming = {
  readonly receivedAt: Date;
  readonly sellingAttemptIntervalMilliseconds: number;
};

/** What a login window that asked for a check is told. */
export enum LoginWindowCheckVerdict {
  CONFIRMED = 'CONFIRMED',
  LOGGED_OUT = 'LOGGED_OUT',
  UNDETERMINED = 'UNDETERMINED',
}

/** Evidence alone never decides the login: it counts, and asks for a check. */
export function addLoginEvidence(
  state: PlatformLoginState,
  evidence: LoginEvidence,
  timing: LoginEvidenceTiming,
): { readonly state: PlatformLoginState; readonly shouldBringLoginCheckForward: boolean } {
  const isWriting = evidence.processing === LoginEvidenceProcessing.WRITING;
  if (evidence.isSucceeded) {
    return {
      state: isWriting ? { ...state, writingRefusal: null } : state,
      shouldBringLoginCheckForward: false,
    };
  }
  if (evidence.triage.meaning !== PlatformResponseMeaning.AUTHENTICATION) {
    return { state, shouldBringLoginCheckForward: false };
  }
  return {
    state: {
      ...state,
      consecutiveAuthenticationFailures: state.consecutiveAuthenticationFailures + 1,
      writingRefusal:
        isWriting && state.loginStatus === LoginStatus.LOGGED_IN
          ? writingRefusalAfter(state, evidence.triage.errorNumber, timing)
          : state.writingRefusal,
    },
    shouldBringLoginCheckForward:
      isWriting || evidence.processing === LoginEvidenceProcessing.READING,
  };
}

export function decideLoginStateByCheck(
  state: PlatformLoginState,
  outcome: LoginCheckOutcome,
): PlatformLoginState {
  switch (outcome.kind) {
    case LoginCheckOutcomeKind.CONFIRMED:
      if (outcome.sessionAccount.externalAccountId === '') {
        throw new CallerMistakeError(LoginErrorNumber.SESSION_ACCOUNT_ID_EMPTY, {
          displayName: outcome.sessionAccount.displayName,
        });
      }
      return {
        ...state,
        loginStatus: LoginStatus.LOGGED_IN,
        consecutiveAuthenticationFailures: 0,
        sessionAccount: outcome.sessionAccount,
      };
    case LoginCheckOutcomeKind.FAILED:
      return loggedOutAfterRepeatedFailures(
        outcome.triage.meaning === PlatformResponseMeaning.AUTHENTICATION
          ? withOneMoreFailure(state)
          : state,
      );
    case LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION:
      return state.loginStatus === LoginStatus.LOGGED_IN
        ? loggedOutAfterRepeatedFailures(withOneMoreFailure(state))
        : loggedOut(state);
    case LoginCheckOutcomeKind.CREDENTIALS_MISSING:
      return loggedOut(state);
    case LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION:
      return state;
  }
}

/** An undecided check is repeated soon. */
export function isLoginDecidedByCheck(
  outcome: LoginCheckOutcome,
  stateAfterCheck: PlatformLoginState,
): boolean {
  switch (outcome.kind) {
    case LoginCheckOutcomeKind.CONFIRMED:
    case LoginCheckOutcomeKind.CREDENTIALS_MISSING:
      return true;
    case LoginCheckOutcomeKind.FAILED:
      return (
        outcome.triage.meaning === PlatformResponseMeaning.AUTHENTICATION &&
        stateAfterCheck.consecutiveAuthenticationFailures >= AUTHENTICATION_FAILURES_FOR_LOGOUT
      );
    case LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION:
      return stateAfterCheck.loginStatus === LoginStatus.LOGGED_OUT;
    case LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION:
      return false;
  }
}

/** The seller has just logged in, so selling may be tried again at once. */
export function registerLoginOperationCompleted(
  state: PlatformLoginState,
  now: Date,
): PlatformLoginState {
  return state.writingRefusal === null
    ? state
    : { ...state, writingRefusal: { ...state.writingRefusal, nextSellingAttemptAt: now } };
}

export function registerLogoutFromPlatform(state: PlatformLoginState): PlatformLoginState {
  return loggedOut(state);
}

export function isWritingRefused(state: PlatformLoginState): boolean {
  const refusals = state.writingRefusal?.refusalsAfterLoginConfirmed ?? 0;
  return refusals >= WRITING_REFUSALS_TO_HOLD_SELLING;
}

export function isSellingHeldByWritingRefusal(state: PlatformLoginState, now: Date): boolean {
  if (state.writingRefusal === null) return false;
  return (
    state.consecutiveAuthenticationFailures > 0 ||
    (isWritingRefused(state) &&
      isStillAhead(
        state.writingRefusal.nextSellingAttemptAt,
        SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
        now,
      ))
  );
}

export function loginWindowCheckVerdictOf(
  outcome: LoginCheckOutcome,
  isLoginDecided: boolean,
  loginStatusAfterCheck: LoginStatus,
): LoginWindowCheckVerdict {
  if (outcome.kind === LoginCheckOutcomeKind.CONFIRMED) return LoginWindowCheckVerdict.CONFIRMED;
  return isLoginDecided && loginStatusAfterCheck === LoginStatus.LOGGED_OUT
    ? LoginWindowCheckVerdict.LOGGED_OUT
    : LoginWindowCheckVerdict.UNDETERMINED;
}

/** Of several refusals without a confirming check between them, only the first counts. */
function writingRefusalAfter(
  state: PlatformLoginState,
  errorNumber: string,
  timing: LoginEvidenceTiming,
): WritingRefusal {
  const isFirstSinceConfirmed = state.consecutiveAuthenticationFailures === 0;
  return {
    refusalsAfterLoginConfirmed:
      (state.writingRefusal?.refusalsAfterLoginConfirmed ?? 0) + (isFirstSinceConfirmed ? 1 : 0),
    nextSellingAttemptAt: new Date(
      timing.receivedAt.getTime() + timing.sellingAttemptIntervalMilliseconds,
    ),
    errorNumber,
  };
}

function withOneMoreFailure(state: PlatformLoginState): PlatformLoginState {
  return {
    ...state,
    consecutiveAuthenticationFailures: state.consecutiveAuthenticationFailures + 1,
  };
}

function loggedOutAfterRepeatedFailures(state: PlatformLoginState): PlatformLoginState {
  return state.consecutiveAuthenticationFailures >= AUTHENTICATION_FAILURES_FOR_LOGOUT
    ? loggedOut(state)
    : state;
}

function loggedOut(state: PlatformLoginState): PlatformLoginState {
  return {
    ...state,
    loginStatus: LoginStatus.LOGGED_OUT,
    sessionAccount: null,
    writingRefusal: null,
  };
}
