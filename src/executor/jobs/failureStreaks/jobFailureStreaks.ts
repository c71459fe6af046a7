import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  type ServerReportResponse,
  ServerReportResponseKind,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import {
  type SalesListPageOutcome,
  SalesListPageOutcomeKind,
  SalesListReadFailureKind,
} from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import type { SalesListOfAccount } from '../intervalJobs/salesListReadingPlan.ts';
import { isWithin } from '../shared/notedTimes.ts';

type JobOfAccount = {
  readonly jobName: string;
  /** Null for a job without account. */
  readonly platformAccountId: string | null;
};

export type JobAttempt = JobOfAccount &
  ({ readonly isSucceeded: true } | { readonly isSucceeded: false; readonly errorNumber: string });

type JobFailureStreak = JobOfAccount & {
  /** Of the latest failure. */
  readonly errorNumber: string;
  readonly firstFailedAt: Date;
  readonly lastFailedAt: Date;
  readonly failureCount: number;
};

/** What failed again and again since it last succeeded, by job and account. */
export type JobFailureStreaks = ReadonlyMap<string, JobFailureStreak>;

export type PersistentJobFailure = JobOfAccount & { readonly errorNumber: string };

/** What the main window is told of a failure that does not mend itself. */
type PersistentJobFailureForScreen = { readonly errorNumber: string };

type ReceivedPersistentJobFailure =
  | {
      readonly isReceived: true;
      readonly persistentJobFailure: PersistentJobFailureForScreen | null;
    }
  | { readonly isReceived: false };

export const NO_JOB_FAILURE_STREAKS: JobFailureStreaks = new Map();
export const LISTING_RESULT_REPORT_JOB_NAME = 'LISTING_RESULT_REPORT';

const PERSISTENT_FAILURE_COUNT = 3;
const PERSISTENT_FAILURE_MILLISECONDS = 10 * 60_000;
const STREAK_END_MILLISECONDS = 2 * 60 * 60_000;

export function jobAttemptSucceeded(jobName: string, platformAccountId: string | null): JobAttempt {
  return { jobName, platformAccountId, isSucceeded: true };
}

export function jobAttemptFailed(
  jobName: string,
  platformAccountId: string | null,
  errorNumber: string,
): JobAttempt {
  return { jobName, platformAccountId, isSucceeded: false, errorNumber };
}

export function jobFailureStreaksAfterAttempt(
  streaks: JobFailureStreaks,
  attempt: JobAttempt,
  now: Date,
): JobFailureStreaks {
  const { jobName, platformAccountId } = attempt;
  const key = `${jobName}@${platformAccountId ?? 'NO_ACCOUNT'}`;
  const next = new Map(streaks);
  if (attempt.isSucceeded) {
    next.delete(key);
    return next;
  }
  const { errorNumber } = attempt;
  const former = streaks.get(key);
  const isContinued = former !== undefined && !isOver(former, now);
  return next.set(key, {
    jobName,
    platformAccountId,
    errorNumber,
    firstFailedAt: isContinued ? former.firstFailedAt : now,
    lastFailedAt: now,
    failureCount: isContinued ? former.failureCount + 1 : 1,
  });
}

/** Streaks of jobs without account are kept as well. */
export function jobFailureStreaksOfLoggedInAccounts(
  streaks: JobFailureStreaks,
  loggedInAccountIds: readonly string[],
): JobFailureStreaks {
  return new Map(
    [...streaks].filter(
      ([, { platformAccountId }]) =>
        platformAccountId === null || loggedInAccountIds.includes(platformAccountId),
    ),
  );
}

/** The one that began first. */
export function persistentJobFailureOf(
  streaks: JobFailureStreaks,
  now: Date,
): PersistentJobFailure | null {
  const [first] = [...streaks.values()]
    .filter(
      (streak) =>
        streak.failureCount >= PERSISTENT_FAILURE_COUNT &&
        millisecondsBetween(streak.firstFailedAt, streak.lastFailedAt) >=
          PERSISTENT_FAILURE_MILLISECONDS &&
        !isOver(streak, now),
    )
    .sort((one, other) => millisecondsBetween(other.firstFailedAt, one.firstFailedAt));
  if (!first) return null;
  const { errorNumber, jobName, platformAccountId } = first;
  return { errorNumber, jobName, platformAccountId };
}

/**
 * Null for a login that has run out, since the login states tell of it, and for a page that others
 * follow: only the last page makes the reading a success.
 */
export function jobAttemptOfSalesListPageReading(
  {
    platformAccountId,
    salesListSpec,
  }: Pick<SalesListOfAccount, 'platformAccountId' | 'salesListSpec'>,
  outcome: SalesListPageOutcome,
  isLastPage: boolean,
): JobAttempt | null {
  const jobName = `SALES_LIST_READ:${salesListSpec.listKind}`;
  if (outcome.kind !== SalesListPageOutcomeKind.NOT_READ_FROM_PLATFORM) {
    return isLastPage ? jobAttemptSucceeded(jobName, platformAccountId) : null;
  }
  return outcome.failureKind === SalesListReadFailureKind.AUTHENTICATION
    ? null
    : jobAttemptFailed(
        jobName,
        platformAccountId,
        JobErrorNumber.SALES_LIST_NOT_READ_FROM_PLATFORM.number,
      );
}

/** Null for a report that the server rejected, which is told as a lost report. */
export function jobAttemptOfListingReportResponse(
  response: ServerReportResponse,
): JobAttempt | null {
  const isAnswered = response.kind === ServerReportResponseKind.ANSWERED;
  if (isAnswered && (response.isSkippedByServer || response.httpStatus < 300)) {
    return jobAttemptSucceeded(LISTING_RESULT_REPORT_JOB_NAME, null);
  }
  return isAnswered && response.httpStatus < 500
    ? null
    : jobAttemptFailed(
        LISTING_RESULT_REPORT_JOB_NAME,
        null,
        JobErrorNumber.LISTING_RESULT_REPORT_NOT_DELIVERED.number,
      );
}

/** Reads what came over a channel. Null says that there is no such failure. */
export function receivedPersistentJobFailureOf(value: unknown): ReceivedPersistentJobFailure {
  if (value === null) return { isReceived: true, persistentJobFailure: null };
  const { errorNumber }: Readonly<Record<string, unknown>> = Object(value);
  return typeof errorNumber === 'string' && /^E-[A-Z]+-\d+$/.test(errorNumber)
    ? { isReceived: true, persistentJobFailure: { errorNumber } }
    : { isReceived: false };
}

function isOver({ lastFailedAt }: JobFailureStreak, now: Date): boolean {
  return !isWithin(STREAK_END_MILLISECONDS, lastFailedAt, now);
}

const millisecondsBetween = (start: Date, end: Date): number => end.getTime() - start.getTime();
