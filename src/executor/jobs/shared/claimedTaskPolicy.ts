import type { TaskKind } from './taskSendingJobs.ts';

/** A task that the server gives to no other device while its lease lasts. */
export type ClaimedTask = {
  readonly taskKind: TaskKind;
  readonly taskId: string;
  readonly platformAccountId: string;
  /** Goes back with every lease extension and report. */
  readonly claimId: string;
  readonly leaseDurationSeconds: number;
  /** Taken before the claim, or the last renewal that the server answered, was sent. */
  readonly leaseRequestSentAt: Date;
  /** Set before the first marketplace call for the task. */
  readonly hasCalledPlatform: boolean;
  readonly isLeaseRenewalRefused: boolean;
};

export enum TaskClaimAnswerKind {
  CLAIMED = 'CLAIMED',
  REFUSED = 'REFUSED',
  /** Nothing was claimed; a later run asks again. */
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type UnclaimedTaskClaimAnswer =
  | { readonly kind: TaskClaimAnswerKind.REFUSED; readonly errorNumber: string }
  | { readonly kind: TaskClaimAnswerKind.NOT_DELIVERED };

export type TaskClaimAnswer<Claimed> =
  | { readonly kind: TaskClaimAnswerKind.CLAIMED; readonly claimedTasks: readonly Claimed[] }
  | UnclaimedTaskClaimAnswer;

export type TaskReportAnswer =
  { readonly isDelivered: false } | { readonly isDelivered: true; readonly isSkipped: boolean };

/** What a runner does next with a claimed task. */
export enum ClaimedTaskAction {
  KEEP = 'KEEP',
  RENEW_LEASE = 'RENEW_LEASE',
  GIVE_BACK_AS_LOGGED_OUT = 'GIVE_BACK_AS_LOGGED_OUT',
  /** The server gives the task out again after the lease. */
  DISCARD_WITHOUT_CALLING = 'DISCARD_WITHOUT_CALLING',
  STOP_CALLING_AND_REPORT = 'STOP_CALLING_AND_REPORT',
}

export enum ClaimedTaskEnding {
  DONE = 'DONE',
  DONE_WITHOUT_SENDING = 'DONE_WITHOUT_SENDING',
  NOT_DONE = 'NOT_DONE',
}

export enum TaskSendingRunEnding {
  ALL_CLAIMED_TASKS_DONE = 'ALL_CLAIMED_TASKS_DONE',
  /** What was done may bring more to do: only a listing that has ended makes room for the next one. */
  ASK_WHAT_FOLLOWS = 'ASK_WHAT_FOLLOWS',
  WAIT_FOR_NEXT_CONFIRMATION = 'WAIT_FOR_NEXT_CONFIRMATION',
}

const LEASE_RENEWAL_INTERVAL_MILLISECONDS = 30_000;

/** Once a marketplace was called, only the lease decides. */
export function decideClaimedTaskAction(
  now: Date,
  task: ClaimedTask,
  loggedInAccountIds: readonly string[],
): ClaimedTaskAction {
  const elapsed = now.getTime() - task.leaseRequestSentAt.getTime();
  if (task.isLeaseRenewalRefused || elapsed >= task.leaseDurationSeconds * 1000) {
    return task.hasCalledPlatform
      ? ClaimedTaskAction.STOP_CALLING_AND_REPORT
      : ClaimedTaskAction.DISCARD_WITHOUT_CALLING;
  }
  if (!task.hasCalledPlatform && !loggedInAccountIds.includes(task.platformAccountId)) {
    return ClaimedTaskAction.GIVE_BACK_AS_LOGGED_OUT;
  }
  // Below 0 the clock went back, and nobody knows how old the lease is.
  return elapsed < 0 || elapsed >= LEASE_RENEWAL_INTERVAL_MILLISECONDS
    ? ClaimedTaskAction.RENEW_LEASE
    : ClaimedTaskAction.KEEP;
}

/** Whether no other PC can get the task before the wait is over, if the lease isn't renewed. */
export function isLeaseLongEnoughToWait(
  now: Date,
  {
    leaseDurationSeconds,
    leaseRequestSentAt,
  }: Pick<ClaimedTask, 'leaseDurationSeconds' | 'leaseRequestSentAt'>,
  waitMilliseconds: number,
): boolean {
  const elapsed = now.getTime() - leaseRequestSentAt.getTime();
  return elapsed >= 0 && leaseDurationSeconds * 1000 - elapsed >= waitMilliseconds;
}

export function taskSendingRunEndingOf(
  endings: readonly ClaimedTaskEnding[],
): TaskSendingRunEnding {
  if (!endings.includes(ClaimedTaskEnding.DONE)) {
    return TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION;
  }
  return endings.includes(ClaimedTaskEnding.NOT_DONE)
    ? TaskSendingRunEnding.ASK_WHAT_FOLLOWS
    : TaskSendingRunEnding.ALL_CLAIMED_TASKS_DONE;
}

/** Fewer tasks than asked for mean that the server has no more to give. */
export function claimLimitedRunEndingOf(
  endings: readonly ClaimedTaskEnding[],
  claimLimit: number,
): TaskSendingRunEnding {
  const ending = taskSendingRunEndingOf(endings);
  return ending === TaskSendingRunEnding.ALL_CLAIMED_TASKS_DONE && endings.length < claimLimit
    ? TaskSendingRunEnding.ASK_WHAT_FOLLOWS
    : ending;
}
