import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { type IntervalJob, JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { isJobWaitingOrInProgress, type JobQueue } from '#executor/jobs/queue/jobQueue.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { isStillAhead } from '../shared/notedTimes.ts';
import { queuedJobOfIntervalJob } from './intervalJobs.ts';
import { NO_INTERVAL_SHORTENING, shortenedSeconds } from './intervalShortening.ts';

export enum IntervalJobRunOutcome {
  SUCCEEDED = 'SUCCEEDED',
  FAILED = 'FAILED',
}

export enum IntervalJobStatusKind {
  WAITING_FOR_NEXT_START = 'WAITING_FOR_NEXT_START',
  QUEUED_OR_RUNNING = 'QUEUED_OR_RUNNING',
}

type WaitingState = {
  readonly kind: IntervalJobStatusKind.WAITING_FOR_NEXT_START;
  readonly intervalJob: IntervalJob;
  readonly nextStartTime: Date;
  readonly consecutiveFailureCount: number;
};

type RunningState = {
  readonly kind: IntervalJobStatusKind.QUEUED_OR_RUNNING;
  readonly intervalJob: IntervalJob;
  readonly consecutiveFailureCount: number;
  readonly isBroughtForwardWhileRunning: boolean;
  readonly isBroughtForwardUnlessFailingWhileRunning: boolean;
  /** Started without an account, and so never in the queue, also when it gets one meanwhile. */
  readonly isStartedOutsideQueue: boolean;
};

export type IntervalJobState = WaitingState | RunningState;

type Timing = {
  readonly baseSeconds: number;
  readonly firstWaitSeconds: number;
  readonly failureCapSeconds: number;
};

const TIMINGS: Partial<Record<JobKind, Timing>> = {
  [JobKind.LOGIN_CHECK]: { baseSeconds: 60, firstWaitSeconds: 0, failureCapSeconds: 300 },
  [JobKind.RECONCILE]: { baseSeconds: 300, firstWaitSeconds: 0, failureCapSeconds: 300 },
  [JobKind.INBOX_POLL]: { baseSeconds: 120, firstWaitSeconds: 0, failureCapSeconds: 3600 },
  [JobKind.CATEGORY_INFERENCE]: { baseSeconds: 60, firstWaitSeconds: 0, failureCapSeconds: 3600 },
  [JobKind.RESULT_RESEND]: { baseSeconds: 300, firstWaitSeconds: 20, failureCapSeconds: 3600 },
  [JobKind.APP_METRICS_SEND]: {
    baseSeconds: 900,
    firstWaitSeconds: 900,
    failureCapSeconds: 3600,
  },
};
const OTHER_TIMING: Timing = { baseSeconds: 300, firstWaitSeconds: 0, failureCapSeconds: 3600 };
const FIRST_FAILURE_WAIT_SECONDS = 300;

/** Each current job keeps its former state; a run whose job is gone stays until it has ended. */
export function attachIntervalJobStates(
  intervalJobs: readonly IntervalJob[],
  formerStates: readonly IntervalJobState[],
  now: Date,
): readonly IntervalJobState[] {
  const identities = intervalJobs.map(({ jobIdentity }) => jobIdentity);
  const twice = identities.find((identity, index) => identities.indexOf(identity) !== index);
  if (twice !== undefined) {
    throw new CallerMistakeError(JobErrorNumber.INTERVAL_JOB_APPEARS_TWICE, {
      jobIdentity: twice,
      appearanceCount: identities.filter((identity) => identity === twice).length,
    });
  }
  const isCurrent = new Set(identities);
  return [
    ...intervalJobs.map((intervalJob): IntervalJobState => {
      const former = stateOf(formerStates, intervalJob.jobIdentity);
      if (former) return { ...former, intervalJob };
      const { firstWaitSeconds } = timingOf(intervalJob);
      return waitingFor(intervalJob, secondsAfter(now, firstWaitSeconds), 0);
    }),
    ...formerStates.filter(
      (state) =>
        state.kind === IntervalJobStatusKind.QUEUED_OR_RUNNING &&
        !isCurrent.has(state.intervalJob.jobIdentity),
    ),
  ];
}

export function decideIntervalJobsToStart(
  states: readonly IntervalJobState[],
  now: Date,
): {
  readonly intervalJobsToStart: readonly IntervalJob[];
  readonly intervalJobStates: readonly IntervalJobState[];
} {
  const intervalJobsToStart: IntervalJob[] = [];
  const intervalJobStates = states.map((state): IntervalJobState => {
    if (state.kind === IntervalJobStatusKind.QUEUED_OR_RUNNING) return state;
    const { consecutiveFailureCount, intervalJob, nextStartTime } = state;
    const longestWait = waitSecondsOf(intervalJob, consecutiveFailureCount) * 1000;
    if (isStillAhead(nextStartTime, longestWait, now)) return state;
    intervalJobsToStart.push(intervalJob);
    return {
      kind: IntervalJobStatusKind.QUEUED_OR_RUNNING,
      intervalJob,
      consecutiveFailureCount,
      isBroughtForwardWhileRunning: false,
      isBroughtForwardUnlessFailingWhileRunning: false,
      isStartedOutsideQueue: queuedJobOfIntervalJob(intervalJob) === null,
    };
  });
  return { intervalJobsToStart, intervalJobStates };
}

export function finishIntervalJobRun(
  states: readonly IntervalJobState[],
  run: {
    readonly jobIdentity: string;
    readonly outcome: IntervalJobRunOutcome;
    readonly finishedAt: Date;
  },
  intervalShortening = NO_INTERVAL_SHORTENING,
): readonly IntervalJobState[] {
  const { finishedAt, jobIdentity } = run;
  const running = stateOf(states, jobIdentity);
  if (running?.kind !== IntervalJobStatusKind.QUEUED_OR_RUNNING) {
    throw new CallerMistakeError(JobErrorNumber.FINISHED_INTERVAL_JOB_NOT_STARTED, { jobIdentity });
  }
  const { intervalJob } = running;
  const isSucceeded = run.outcome === IntervalJobRunOutcome.SUCCEEDED;
  const failureCount = isSucceeded ? 0 : running.consecutiveFailureCount + 1;
  const isDueAgain =
    running.isBroughtForwardWhileRunning ||
    (running.isBroughtForwardUnlessFailingWhileRunning && isSucceeded);
  const waitSeconds = waitSecondsOf(intervalJob, failureCount);
  const nextWaitSeconds =
    intervalJob.jobKind === JobKind.RECONCILE
      ? shortenedSeconds(waitSeconds, intervalShortening)
      : waitSeconds;
  const finished = waitingFor(
    intervalJob,
    isDueAgain ? finishedAt : secondsAfter(finishedAt, nextWaitSeconds),
    failureCount,
  );
  const isAccountRecovered =
    isSucceeded &&
    running.consecutiveFailureCount > 0 &&
    intervalJob.platformAccountId !== undefined;
  return states.map((state) => {
    if (state === running) return finished;
    const isOfRecoveredAccount =
      isAccountRecovered && state.intervalJob.platformAccountId === intervalJob.platformAccountId;
    return isOfRecoveredAccount ? dueAt(state, finishedAt) : state;
  });
}

/** A running job starts again right after its run. */
export function bringIntervalJobForward(
  states: readonly IntervalJobState[],
  jobIdentity: string,
  now: Date,
): readonly IntervalJobState[] {
  return changeState(states, jobIdentity, (state) =>
    state.kind === IntervalJobStatusKind.QUEUED_OR_RUNNING
      ? { ...state, isBroughtForwardWhileRunning: true }
      : dueAt(state, now),
  );
}

/** Leaves the wait after a failure as it is. */
export function bringIntervalJobForwardUnlessFailing(
  states: readonly IntervalJobState[],
  jobIdentity: string,
  now: Date,
): readonly IntervalJobState[] {
  return changeState(states, jobIdentity, (state) => {
    if (state.kind === IntervalJobStatusKind.QUEUED_OR_RUNNING) {
      return { ...state, isBroughtForwardUnlessFailingWhileRunning: true };
    }
    return state.consecutiveFailureCount > 0 ? state : dueAt(state, now);
  });
}

export function stateWaitingWithoutRun(
  { consecutiveFailureCount, intervalJob }: IntervalJobState,
  now: Date,
): IntervalJobState {
  const { baseSeconds } = timingOf(intervalJob);
  return waitingFor(intervalJob, secondsAfter(now, baseSeconds), consecutiveFailureCount);
}

/** The queue drops the jobs of accounts that are logged out. */
export function returnIntervalJobsLeftQueue(
  states: readonly IntervalJobState[],
  jobQueue: JobQueue,
  now: Date,
): readonly IntervalJobState[] {
  return states.map((state) => {
    if (state.kind !== IntervalJobStatusKind.QUEUED_OR_RUNNING || state.isStartedOutsideQueue) {
      return state;
    }
    const queuedJob = queuedJobOfIntervalJob(state.intervalJob);
    return queuedJob && !isJobWaitingOrInProgress(jobQueue, queuedJob)
      ? stateWaitingWithoutRun(state, now)
      : state;
  });
}

function changeState(
  states: readonly IntervalJobState[],
  jobIdentity: string,
  change: (state: IntervalJobState) => IntervalJobState,
): readonly IntervalJobState[] {
  const changed = stateOf(states, jobIdentity);
  if (!changed) {
    throw new CallerMistakeError(JobErrorNumber.BROUGHT_FORWARD_INTERVAL_JOB_UNKNOWN, {
      jobIdentity,
    });
  }
  return states.map((state) => (state === changed ? change(state) : state));
}

function stateOf(
  states: readonly IntervalJobState[],
  jobIdentity: string,
): IntervalJobState | undefined {
  return states.find(({ intervalJob }) => intervalJob.jobIdentity === jobIdentity);
}

function dueAt(state: IntervalJobState, time: Date): IntervalJobState {
  return state.kind === IntervalJobStatusKind.WAITING_FOR_NEXT_START && state.nextStartTime > time
    ? { ...state, nextStartTime: time }
    : state;
}

function waitingFor(
  intervalJob: IntervalJob,
  nextStartTime: Date,
  consecutiveFailureCount: number,
): IntervalJobState {
  const kind = IntervalJobStatusKind.WAITING_FOR_NEXT_START;
  return { kind, intervalJob, nextStartTime, consecutiveFailureCount };
}

function waitSecondsOf(intervalJob: IntervalJob, failureCount: number): number {
  const { baseSeconds, failureCapSeconds } = timingOf(intervalJob);
  if (failureCount === 0) return baseSeconds;
  const backOffSeconds = FIRST_FAILURE_WAIT_SECONDS * 2 ** (failureCount - 1);
  return Math.max(baseSeconds, Math.min(backOffSeconds, failureCapSeconds));
}

function timingOf({ jobKind }: IntervalJob): Timing {
  return TIMINGS[jobKind] ?? OTHER_TIMING;
}

const secondsAfter = (time: Date, seconds: number): Date =>
  new Date(time.getTime() + seconds * 1000);
