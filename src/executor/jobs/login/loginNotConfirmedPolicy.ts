import { endpointShapedErrorNumber } from '#executor/jobs/appMetrics/appMetric.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { japanDayOf } from '#shared/japanDay.ts';
import { fits } from '#shared/relayedValues.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  LoginStatus,
} from '../shared/loginStatePolicy.ts';
import { isWithin } from '../shared/notedTimes.ts';

/** First part of a reason. */
export enum LoginStatusAfterCheck {
  LOGGED_OUT = 'OUT',
  UNDETERMINED = 'WAIT',
  UNDETERMINED_PAST_LIMIT = 'LATE',
}

/** Second part of a reason, beside `HTTP_` with a status. */
export enum LoginCheckFinding {
  CREDENTIALS_MISSING = 'NO_CREDENTIAL',
  NO_ACCOUNT_IN_SESSION = 'NO_ACCOUNT',
  CANCELLED_FOR_LOGIN_OPERATION = 'CANCELLED',
  AUTHENTICATION_REFUSED = 'AUTH_REFUSED',
  NOT_REACHED = 'NOT_REACHED',
  OTHER_FAILURE = 'OTHER_FAILURE',
}

export type ConcludedLoginCheck = {
  readonly checkOutcome: LoginCheckOutcome;
  /** After the check. */
  readonly loginStatus: LoginStatus;
  readonly isLoginCheckOverdue: boolean;
};

export type LoginNotConfirmedReason = {
  readonly outcomeKind: string;
  readonly errorNumber: string | null;
};

/** What was counted of one marketplace. */
export type LoginNotConfirmedCounts = {
  /** Since the last confirmed login. */
  readonly lastCountedReason: LoginNotConfirmedReason | null;
  readonly lastCountedAt: Date | null;
  /** In Japan, "YYYY-MM-DD". */
  readonly countingDate: string | null;
  readonly countedOnCountingDate: number;
};

export const LOGIN_NOT_CONFIRMED_COUNTS_AT_START: LoginNotConfirmedCounts = {
  lastCountedReason: null,
  lastCountedAt: null,
  countingDate: null,
  countedOnCountingDate: 0,
};
export const LOGIN_NOT_CONFIRMED_COUNT_LIMIT_PER_DAY = 20;
export const LOGIN_NOT_CONFIRMED_RECOUNT_MILLISECONDS = 6 * 60 * 60 * 1000;
export const UNREADABLE_LOGIN_PAGE_SNAPSHOT_KIND = 'F_X_T_X_K_X_AT_X';
const SNAPSHOT_KIND_MAX_LENGTH = 32;

export function decideLoginNotConfirmedCounting(
  counts: LoginNotConfirmedCounts,
  concludedCheck: ConcludedLoginCheck,
  now: Date,
): {
  readonly counts: LoginNotConfirmedCounts;
  readonly reasonToCount: LoginNotConfirmedReason | null;
  readonly isConfirmedAfterCountedReason: boolean;
} {
  if (concludedCheck.checkOutcome.kind === LoginCheckOutcomeKind.CONFIRMED) {
    return {
      counts: { ...counts, lastCountedReason: null },
      reasonToCount: null,
      isConfirmedAfterCountedReason: counts.lastCountedReason !== null,
    };
  }
  const today = japanDayOf(now);
  const isNewDate = counts.countingDate === null || today > counts.countingDate;
  const countedToday = isNewDate ? 0 : counts.countedOnCountingDate;
  const reason = loginNotConfirmedReasonOf(concludedCheck);
  if (
    reason === null ||
    countedToday >= LOGIN_NOT_CONFIRMED_COUNT_LIMIT_PER_DAY ||
    (isSameReason(reason, counts.lastCountedReason) && wasCountedLately(counts, now))
  ) {
    return { counts, reasonToCount: null, isConfirmedAfterCountedReason: false };
  }
  return {
    counts: {
      lastCountedReason: reason,
      lastCountedAt: now,
      countingDate: isNewDate ? today : counts.countingDate,
      countedOnCountingDate: countedToday + 1,
    },
    reasonToCount: reason,
    isConfirmedAfterCountedReason: false,
  };
}

export function loginNotConfirmedReasonOf(
  concludedCheck: ConcludedLoginCheck,
): LoginNotConfirmedReason | null {
  const { checkOutcome } = concludedCheck;
  const status = statusAfter(concludedCheck);
  const finding = findingOf(checkOutcome);
  if (status === null || finding === null) return null;
  const errorNumber =
    checkOutcome.kind === LoginCheckOutcomeKind.FAILED ? checkOutcome.triage.errorNumber : null;
  return {
    outcomeKind: `${status}_${finding}`,
    errorNumber: fits(endpointShapedErrorNumber, errorNumber) ? errorNumber : null,
  };
}

export function loginNotConfirmedLogLineOf(
  platformCode: string,
  reason: LoginNotConfirmedReason,
  snapshotKind: string | null,
): string {
  const snapshot = snapshotKind === null ? '' : `/ ${snapshotKind}`;
  return `ログインを確かめられなかった ${platformCode}: ${reason.outcomeKind}（エラー番号 ${reason.errorNumber ?? 'なし'}）${snapshot}`;
}

export function loginNotConfirmedLogLineOfNeverLoggedInPlatform(
  platformCode: string,
  { errorNumber, outcomeKind }: LoginNotConfirmedReason,
): string {
  return `まだログインしたことの無いフリマのログインを確かめられなかった ${platformCode}: ${outcomeKind}（エラー番号 ${errorNumber ?? 'なし'}。計測に送らない）`;
}

export function loginConfirmedAgainLogLineOf(platformCode: string): string {
  return `ログインを確かめた ${platformCode}`;
}

/** The value comes from a marketplace's page, so only the known form leaves the PC. */
export function loginPageSnapshotKindToCount(value: unknown): string {
  return typeof value === 'string' &&
    value.length <= SNAPSHOT_KIND_MAX_LENGTH &&
    /^F_[A-Z]+_T_[A-Z]+_K_[A-Z0-9]+_AT_[A-Z]+$/.test(value)
    ? value
    : UNREADABLE_LOGIN_PAGE_SNAPSHOT_KIND;
}

function statusAfter(concludedCheck: ConcludedLoginCheck): LoginStatusAfterCheck | null {
  switch (concludedCheck.loginStatus) {
    case LoginStatus.LOGGED_IN:
      return null;
    case LoginStatus.LOGGED_OUT:
      return LoginStatusAfterCheck.LOGGED_OUT;
    case LoginStatus.UNDETERMINED:
      return concludedCheck.isLoginCheckOverdue
        ? LoginStatusAfterCheck.UNDETERMINED_PAST_LIMIT
        : LoginStatusAfterCheck.UNDETERMINED;
  }
}

function findingOf(outcome: LoginCheckOutcome): LoginCheckFinding | `HTTP_${number}` | null {
  switch (outcome.kind) {
    case LoginCheckOutcomeKind.CONFIRMED:
      return null;
    case LoginCheckOutcomeKind.CREDENTIALS_MISSING:
      return LoginCheckFinding.CREDENTIALS_MISSING;
    case LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION:
      return LoginCheckFinding.NO_ACCOUNT_IN_SESSION;
    case LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION:
      return LoginCheckFinding.CANCELLED_FOR_LOGIN_OPERATION;
    case LoginCheckOutcomeKind.FAILED: {
      const { httpStatus = 0, triage } = outcome;
      if (triage.meaning === PlatformResponseMeaning.AUTHENTICATION) {
        return LoginCheckFinding.AUTHENTICATION_REFUSED;
      }
      if (triage.meaning === PlatformResponseMeaning.NETWORK) return LoginCheckFinding.NOT_REACHED;
      return Number.isInteger(httpStatus) && httpStatus >= 100 && httpStatus <= 599
        ? `HTTP_${httpStatus}`
        : LoginCheckFinding.OTHER_FAILURE;
    }
  }
}

function isSameReason(
  reason: LoginNotConfirmedReason,
  other: LoginNotConfirmedReason | null,
): boolean {
  return reason.outcomeKind === other?.outcomeKind && reason.errorNumber === other.errorNumber;
}

function wasCountedLately({ lastCountedAt }: LoginNotConfirmedCounts, now: Date): boolean {
  return (
    lastCountedAt !== null && isWithin(LOGIN_NOT_CONFIRMED_RECOUNT_MILLISECONDS, lastCountedAt, now)
  );
}
