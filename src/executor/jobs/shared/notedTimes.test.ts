import { expect, test } from 'vitest';
import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { intervalJobOf, JobKind } from '#executor/jobs/queue/jobKinds.ts';
import {
  decideIntervalJobsToStart,
  type IntervalJobState,
  IntervalJobStatusKind,
} from '../intervalJobs/intervalJobStates.ts';
import {
  decideLoginCheckSteps,
  LOGIN_CHECK_SCHEDULE_AT_START,
  shouldRunPeriodicLoginCheck,
} from '../login/loginCheckSchedule.ts';
import {
  isSellingHeldByWritingRefusal,
  LoginStatus,
  PLATFORM_LOGIN_STATE_AT_START,
  SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
  WRITING_REFUSALS_TO_HOLD_SELLING,
} from './loginStatePolicy.ts';

const notedAt = new Date('2026-04-01T12:00:00Z');
const halfAnHourLater = new Date(notedAt.getTime() + 30 * 60_000);
const declaration = {
  platformCode: 'MERCARI_SHOPS',
  tokenRefreshIntervalSeconds: 30 * 60,
  tokenRefreshMeans: TokenRefreshMeans.PLATFORM_PAGE_REOPENING,
};

/** Tells of each of these whether it still waits at the given time. */
const WAITS: Readonly<Record<string, (now: Date) => boolean>> = {
  'selling after refused writes': (now) =>
    isSellingHeldByWritingRefusal(
      {
        ...PLATFORM_LOGIN_STATE_AT_START,
        writingRefusal: {
          refusalsAfterLoginConfirmed: WRITING_REFUSALS_TO_HOLD_SELLING,
          nextSellingAttemptAt: new Date(notedAt.getTime() + SELLING_ATTEMPT_INTERVAL_MILLISECONDS),
          errorNumber: 'E-TEST-001',
        },
      },
      now,
    ),
  'the check of a lost login': (now) =>
    !shouldRunPeriodicLoginCheck({
      loginStatus: LoginStatus.LOGGED_OUT,
      lastLoginCheckStartedAt: notedAt,
      isLoginCheckRequestedByUser: false,
      now,
    }),
  'a job that has failed': (now) => {
    const intervalJob = intervalJobOf(JobKind.RESULT_RESEND);
    const state: IntervalJobState = {
      kind: IntervalJobStatusKind.WAITING_FOR_NEXT_START,
      intervalJob,
      nextStartTime: halfAnHourLater,
      consecutiveFailureCount: 4,
    };
    return decideIntervalJobsToStart([state], now).intervalJobsToStart.length === 0;
  },
  'the renewal of a token': (now) =>
    !decideLoginCheckSteps(
      declaration,
      { ...LOGIN_CHECK_SCHEDULE_AT_START, nextTokenRefreshAt: halfAnHourLater },
      now,
    ).shouldRefreshToken,
  'the next try to get a lost login back': (now) =>
    !decideLoginCheckSteps(
      declaration,
      { ...LOGIN_CHECK_SCHEDULE_AT_START, nextRecoveryRefreshAt: halfAnHourLater },
      now,
    ).isRecoveryRefreshDue,
};

test.each(Object.entries(WAITS))(
  '%s waits for half an hour, and not until a clock that was set back is there again',
  (_name, isWaiting) => {
    const isWaitingAfter = (minutes: number) =>
      isWaiting(new Date(notedAt.getTime() + minutes * 60_000));
    expect([0, 29, 30, -24 * 60].map(isWaitingAfter)).toEqual([true, true, false, false]);
  },
);
