import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { JobErrorNumber } from '../errors/jobErrorNumber.ts';
import { JobKind, type QueuedJob } from '../queue/jobKinds.ts';
import { isJobWaitingOrInProgress, type JobQueue } from '../queue/jobQueue.ts';

/** The kinds of marketplace work that the server hands out. */
export enum TaskKind {
  PAGE_SYNC_TASK = 'PAGE_SYNC_TASK',
  LISTING_TASK = 'LISTING_TASK',
  SALE_INTAKE = 'SALE_INTAKE',
  IMPORT_REQUEST = 'IMPORT_REQUEST',
  COMMENT_TASK = 'COMMENT_TASK',
  BUNDLE_ACCEPT_TASK = 'BUNDLE_ACCEPT_TASK',
  PURCHASE_GREETING_TASK = 'PURCHASE_GREETING_TASK',
}

/** How many tasks of one kind the server would give for one account. */
export type ClaimableTaskCount = {
  readonly platformAccountId: string;
  readonly taskKind: TaskKind;
  readonly claimableCount: number;
};

const JOB_KINDS_BY_TASK_KIND: Readonly<Record<TaskKind, readonly JobKind[]>> = {
  // What keeps an item from being sold twice goes first.
  [TaskKind.PAGE_SYNC_TASK]: [JobKind.PAGE_SYNC_TASKS_PROTECT, JobKind.PAGE_SYNC_TASKS_SELL],
  [TaskKind.LISTING_TASK]: [JobKind.LISTING_TASKS],
  [TaskKind.SALE_INTAKE]: [JobKind.SALE_INTAKES],
  [TaskKind.IMPORT_REQUEST]: [JobKind.IMPORT_DETAILS],
  [TaskKind.COMMENT_TASK]: [JobKind.COMMENT_TASKS],
  [TaskKind.BUNDLE_ACCEPT_TASK]: [JobKind.BUNDLE_ACCEPT],
  [TaskKind.PURCHASE_GREETING_TASK]: [JobKind.PURCHASE_GREETING],
};

export function taskSendingJobOf(platformAccountId: string, jobKind: JobKind): QueuedJob {
  return { platformAccountId, jobKind, jobIdentity: `${jobKind}:${platformAccountId}` };
}

export function decideTaskSendingJobsToQueue(
  claimableTaskCounts: readonly ClaimableTaskCount[],
  loggedInAccountIds: ReadonlySet<string>,
  jobQueue: JobQueue,
): readonly QueuedJob[] {
  checkEachCountedOnce(claimableTaskCounts);
  return claimableTaskCounts
    .filter(
      ({ claimableCount, platformAccountId }) =>
        claimableCount > 0 && loggedInAccountIds.has(platformAccountId),
    )
    .flatMap(({ platformAccountId, taskKind }) =>
      JOB_KINDS_BY_TASK_KIND[taskKind].map((jobKind) =>
        taskSendingJobOf(platformAccountId, jobKind),
      ),
    )
    .filter((job) => !isJobWaitingOrInProgress(jobQueue, job));
}

function checkEachCountedOnce(claimableTaskCounts: readonly ClaimableTaskCount[]): void {
  for (const { platformAccountId, taskKind } of claimableTaskCounts) {
    const appearanceCount = claimableTaskCounts.filter(
      (count) => count.platformAccountId === platformAccountId && count.taskKind === taskKind,
    ).length;
    if (appearanceCount === 1) continue;
    throw new CallerMistakeError(JobErrorNumber.CLAIMABLE_TASK_COUNT_APPEARS_TWICE, {
      platformAccountId,
      taskKind,
      appearanceCount,
    });
  }
}
