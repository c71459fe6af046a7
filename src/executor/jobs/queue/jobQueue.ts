import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { CallerMistakeError, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { DirectPlatformCallKind } from './directPlatformCallPolicy.ts';
import { JobKind, type QueuedJob, QueuedJobEnding } from './jobKinds.ts';

/** A plain record; each operation gives a new one. */
export type JobQueue<Job extends QueuedJob = QueuedJob> = {
  /** The order breaks ties between jobs of equal priority. */
  readonly waitingJobs: readonly Job[];
  readonly jobsInProgress: readonly Job[];
};

/** Smaller starts first: what protects from a double sale goes before what sells. */
const PRIORITIES: Readonly<Record<QueuedJob['jobKind'], number>> = {
  [DirectPlatformCallKind.DIRECT_PLATFORM_WRITE]: 0,
  [JobKind.LOGIN_CHECK]: 1,
  [JobKind.PAGE_SYNC_TASKS_PROTECT]: 2,
  [JobKind.SALE_INTAKES]: 3,
  [JobKind.SALES_LIST_READ]: 4,
  [JobKind.RECONCILE]: 5,
  [JobKind.PAGE_SYNC_TASKS_SELL]: 6,
  [JobKind.LISTING_TASKS]: 7,
  [JobKind.COMMENT_TASKS]: 8,
  [JobKind.BUNDLE_ACCEPT]: 8,
  [JobKind.PURCHASE_GREETING]: 8,
  [JobKind.RESULT_RESEND]: 9,
  [JobKind.INBOX_POLL]: 10,
  [JobKind.SNAPSHOT_REFRESH]: 10,
  [JobKind.IMPORT_DETAILS]: 10,
  [JobKind.SETTLEMENT_IMPORT]: 10,
  [JobKind.CATEGORY_INFERENCE]: 10,
  [JobKind.APP_METRICS_SEND]: 10,
  [JobKind.NOTIFICATION_POLL]: 10,
};

/** A continued job of these kinds lets the other waiting jobs go first. */
const KINDS_CONTINUED_LAST: ReadonlySet<QueuedJob['jobKind']> = new Set([
  JobKind.SETTLEMENT_IMPORT,
  JobKind.LISTING_TASKS,
  JobKind.IMPORT_DETAILS,
  JobKind.CATEGORY_INFERENCE,
]);

export function createEmptyJobQueue<Job extends QueuedJob = QueuedJob>(): JobQueue<Job> {
  return { waitingJobs: [], jobsInProgress: [] };
}

/** Adds all of them or, when one is there already, none. */
export function addJobsToQueue<Job extends QueuedJob>(
  queue: JobQueue<Job>,
  jobs: readonly Job[],
): JobQueue<Job> {
  const all = [...queue.jobsInProgress, ...queue.waitingJobs, ...jobs];
  for (const { jobIdentity } of jobs) {
    const appearanceCount = all.filter((job) => job.jobIdentity === jobIdentity).length;
    if (appearanceCount > 1) {
      throw new CallerMistakeError(JobErrorNumber.JOB_ADDED_TO_QUEUE_TWICE, {
        jobIdentity,
        appearanceCount,
      });
    }
  }
  return { ...queue, waitingJobs: [...queue.waitingJobs, ...jobs] };
}

/** Adds those that aren't there yet. */
export function addQueuedJobs<Job extends QueuedJob>(
  queue: JobQueue<Job>,
  jobs: readonly Job[],
): JobQueue<Job> {
  return addJobsToQueue(
    queue,
    jobs.filter((job) => !isJobWaitingOrInProgress(queue, job)),
  );
}

export function isJobWaitingOrInProgress(
  { jobsInProgress, waitingJobs }: JobQueue,
  { jobIdentity }: Pick<QueuedJob, 'jobIdentity'>,
): boolean {
  return [...waitingJobs, ...jobsInProgress].some((job) => job.jobIdentity === jobIdentity);
}

/** Jobs that see what is sold, and take it off sale elsewhere. */
const KINDS_AGAINST_SECOND_SALE: ReadonlySet<QueuedJob['jobKind']> = new Set([
  JobKind.PAGE_SYNC_TASKS_PROTECT,
  JobKind.SALE_INTAKES,
  JobKind.SALES_LIST_READ,
]);

/**
 * What keeps a product from being sold twice waits for no other work of its account, however long that takes.
 * A login check is alone: it may find another account.
 */
export function lanesOf({ jobKind, platformAccountId }: QueuedJob): readonly string[] {
  const laneAgainstSecondSale = `${platformAccountId} against a second sale`;
  if (KINDS_AGAINST_SECOND_SALE.has(jobKind)) return [laneAgainstSecondSale];
  return jobKind === JobKind.LOGIN_CHECK
    ? [platformAccountId, laneAgainstSecondSale]
    : [platformAccountId];
}

/** Starts the jobs whose lanes are free, and drops those of accounts that are logged out. */
export function decideJobsToStart<Job extends QueuedJob>(
  queue: JobQueue<Job>,
  loggedInAccountIds: ReadonlySet<string>,
  loginBeingCheckedAccountIds: ReadonlySet<string> = new Set(),
): {
  readonly jobsToStart: readonly Job[];
  readonly jobsOfLoggedOutAccounts: readonly Job[];
  readonly jobQueue: JobQueue<Job>;
} {
  const isStartable = ({ isStartedWithoutLogin, jobKind, platformAccountId }: Job): boolean =>
    loggedInAccountIds.has(platformAccountId) ||
    jobKind === JobKind.LOGIN_CHECK ||
    isStartedWithoutLogin === true;
  const jobsOfLoggedOutAccounts = queue.waitingJobs.filter(
    (job) => !isStartable(job) && !loginBeingCheckedAccountIds.has(job.platformAccountId),
  );
  const busyLanes = new Set(queue.jobsInProgress.flatMap(lanesOf));
  const jobsToStart: Job[] = [];
  for (const job of queue.waitingJobs.filter(isStartable).toSorted(byPriority)) {
    const lanes = lanesOf(job);
    const isStarted = !lanes.some((lane) => busyLanes.has(lane));
    if (isStarted) jobsToStart.push(job);
    // A waiting login check holds up later jobs of its account, but none that protects from a second sale.
    for (const lane of isStarted ? lanes : lanes.slice(0, 1)) busyLanes.add(lane);
  }
  const leaving = new Set([...jobsToStart, ...jobsOfLoggedOutAccounts]);
  return {
    jobsToStart,
    jobsOfLoggedOutAccounts,
    jobQueue: {
      waitingJobs: queue.waitingJobs.filter((job) => !leaving.has(job)),
      jobsInProgress: [...queue.jobsInProgress, ...jobsToStart],
    },
  };
}

/** Drops what the seller wrote on this PC, as far as it has not gone out. */
export function withoutWaitingDirectWrites<Job extends QueuedJob>(
  queue: JobQueue<Job>,
): JobQueue<Job> {
  const { DIRECT_PLATFORM_WRITE } = DirectPlatformCallKind;
  const waitingJobs = queue.waitingJobs.filter(({ jobKind }) => jobKind !== DIRECT_PLATFORM_WRITE);
  return { ...queue, waitingJobs };
}

export function finishJob<Job extends QueuedJob>(
  queue: JobQueue<Job>,
  { jobIdentity }: Pick<QueuedJob, 'jobIdentity'>,
): JobQueue<Job> {
  jobInProgress(queue, jobIdentity, JobErrorNumber.FINISHED_JOB_NOT_IN_PROGRESS);
  return withoutJobInProgress(queue, jobIdentity);
}

export function returnJobToQueueToContinue<Job extends QueuedJob>(
  queue: JobQueue<Job>,
  { jobIdentity }: Pick<QueuedJob, 'jobIdentity'>,
): JobQueue<Job> {
  // The queue's own record of the job, which may have got another account meanwhile.
  const job = jobInProgress(queue, jobIdentity, JobErrorNumber.CONTINUED_JOB_NOT_IN_PROGRESS);
  const { waitingJobs } = queue;
  return {
    ...withoutJobInProgress(queue, jobIdentity),
    waitingJobs: KINDS_CONTINUED_LAST.has(job.jobKind)
      ? [...waitingJobs, job]
      : [job, ...waitingJobs],
  };
}

export function isLaterStartingJobWaitingFor({ waitingJobs }: JobQueue, job: QueuedJob): boolean {
  const [lane] = lanesOf(job);
  return waitingJobs.some(
    (waiting) =>
      lanesOf(waiting)[0] === lane && PRIORITIES[waiting.jobKind] > PRIORITIES[job.jobKind],
  );
}

type TaskSendingRunFacts = {
  readonly hasMoreToClaim: boolean;
  readonly isExecutorRunning: boolean;
};

/** A run that did all its tasks claims again, unless it would keep others from their turn. */
export function decideEndingOfTaskSendingJob(
  queue: JobQueue,
  job: QueuedJob,
  facts: TaskSendingRunFacts,
): QueuedJobEnding {
  const isContinuing = facts.hasMoreToClaim && facts.isExecutorRunning;
  return isContinuing && !isLaterStartingJobWaitingFor(queue, job)
    ? QueuedJobEnding.CONTINUE
    : QueuedJobEnding.FINISHED;
}

export function isYieldingToLaterStartingJob(
  queue: JobQueue,
  job: QueuedJob,
  { hasMoreToClaim, isExecutorRunning }: TaskSendingRunFacts,
): boolean {
  return hasMoreToClaim && isExecutorRunning && isLaterStartingJobWaitingFor(queue, job);
}

/** A marketplace's login check runs with the account that the newest confirmation gives. */
export function reassignAccountsOfQueuedJobs<Job extends QueuedJob>(
  { jobsInProgress, waitingJobs }: JobQueue<Job>,
  jobs: readonly QueuedJob[],
): JobQueue<Job> {
  const accountIdByIdentity = new Map(
    jobs.map(({ jobIdentity, platformAccountId }) => [jobIdentity, platformAccountId]),
  );
  const reassigned = (job: Job): Job => ({
    ...job,
    platformAccountId: accountIdByIdentity.get(job.jobIdentity) ?? job.platformAccountId,
  });
  return {
    waitingJobs: waitingJobs.map(reassigned),
    jobsInProgress: jobsInProgress.map(reassigned),
  };
}

const byPriority = (one: QueuedJob, other: QueuedJob): number =>
  PRIORITIES[one.jobKind] - PRIORITIES[other.jobKind];

function jobInProgress<Job extends QueuedJob>(
  { jobsInProgress }: JobQueue<Job>,
  jobIdentity: string,
  error: ErrorNumberEntry,
): Job {
  const job = jobsInProgress.find((one) => one.jobIdentity === jobIdentity);
  if (!job) throw new CallerMistakeError(error, { jobIdentity });
  return job;
}

function withoutJobInProgress<Job extends QueuedJob>(
  queue: JobQueue<Job>,
  jobIdentity: string,
): JobQueue<Job> {
  const jobsInProgress = queue.jobsInProgress.filter((job) => job.jobIdentity !== jobIdentity);
  return { ...queue, jobsInProgress };
}
