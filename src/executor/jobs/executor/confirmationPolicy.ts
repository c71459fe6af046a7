import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import type { JobQueue } from '#executor/jobs/queue/jobQueue.ts';
import type { ConfirmedAccount } from '../login/loggedInAccounts.ts';
import type { ReconcileAssignment } from '../shared/reconcileRecords.ts';
import {
  type ClaimableTaskCount,
  decideTaskSendingJobsToQueue,
} from '../shared/taskSendingJobs.ts';

/** What the server says there is to do now. */
export type ConfirmationAnswer = {
  readonly unreadNotificationCount: number;
  readonly notificationVersion?: string;
  readonly productListVersion?: string;
  /** Like `confirmationReceivedAt`, a time of the server, whose clock may differ from the PC's. */
  readonly nextConfirmationAllowedAt?: Date;
  readonly confirmationReceivedAt?: Date;
  readonly claimableTaskCounts: readonly ClaimableTaskCount[];
  readonly platformAccounts: readonly ConfirmedAccount[];
  readonly reconcileJobs: readonly ReconcileAssignment[];
};

/** Counted from the PC's own clock. */
export type PeriodicConfirmationWait = {
  readonly sentAt: Date;
  readonly waitMilliseconds: number;
};

/** Timers are not exact. */
const EARLY_CONFIRMATION_MILLISECONDS = 1000;

export function isPeriodicConfirmationDue(
  wait: PeriodicConfirmationWait | null,
  now: Date,
): boolean {
  if (!wait) return true;
  const elapsed = now.getTime() - wait.sentAt.getTime();
  return elapsed < 0 || elapsed + EARLY_CONFIRMATION_MILLISECONDS >= wait.waitMilliseconds;
}

export const CONFIRMATION_BRINGING_FORWARD_INTERVAL_MILLISECONDS = 5000;

export type ConfirmationBringingForward = {
  readonly isRequestWaiting: boolean;
  readonly lastConfirmationAnsweredAt: Date | null;
  readonly isIntervalWaitArranged: boolean;
};

export const CONFIRMATION_NOT_BROUGHT_FORWARD: ConfirmationBringingForward = {
  isRequestWaiting: false,
  lastConfirmationAnsweredAt: null,
  isIntervalWaitArranged: false,
};

export enum ConfirmationBringingForwardStep {
  DO_NOTHING = 'DO_NOTHING',
  SEND_CONFIRMATION = 'SEND_CONFIRMATION',
  ARRANGE_INTERVAL_WAIT = 'ARRANGE_INTERVAL_WAIT',
}

type BringingForwardDecision =
  | {
      readonly step:
        | ConfirmationBringingForwardStep.DO_NOTHING
        | ConfirmationBringingForwardStep.SEND_CONFIRMATION;
    }
  | {
      readonly step: ConfirmationBringingForwardStep.ARRANGE_INTERVAL_WAIT;
      readonly waitMilliseconds: number;
    };

/** Many requests in a short time are served by one confirmation. */
export function decideConfirmationBringingForward(
  {
    isIntervalWaitArranged,
    isRequestWaiting,
    lastConfirmationAnsweredAt,
  }: ConfirmationBringingForward,
  { isConfirming, now }: { readonly isConfirming: boolean; readonly now: Date },
): BringingForwardDecision {
  if (!isRequestWaiting || isConfirming) {
    return { step: ConfirmationBringingForwardStep.DO_NOTHING };
  }
  const elapsed = lastConfirmationAnsweredAt
    ? Math.max(0, now.getTime() - lastConfirmationAnsweredAt.getTime())
    : Number.POSITIVE_INFINITY;
  const waitMilliseconds = CONFIRMATION_BRINGING_FORWARD_INTERVAL_MILLISECONDS - elapsed;
  if (waitMilliseconds <= 0) return { step: ConfirmationBringingForwardStep.SEND_CONFIRMATION };
  return isIntervalWaitArranged
    ? { step: ConfirmationBringingForwardStep.DO_NOTHING }
    : { step: ConfirmationBringingForwardStep.ARRANGE_INTERVAL_WAIT, waitMilliseconds };
}

/** A reading that only the screens do. */
export enum ScreenOnlyServerRead {
  PRODUCT_LIST_READ = 'PRODUCT_LIST_READ',
}

export type ServerRead = JobKind.NOTIFICATION_POLL | ScreenOnlyServerRead;

/** What the screens were last told to read again for. */
export type LastServerReads = {
  readonly unreadNotificationCount: number | null;
  readonly notificationVersion: string | null;
  readonly productListVersion: string | null;
};

export const SERVER_READS_AT_START: LastServerReads = {
  unreadNotificationCount: null,
  notificationVersion: null,
  productListVersion: null,
};

export function decideJobsByConfirmationResponse(
  answer: ConfirmationAnswer,
  lastServerReads: LastServerReads,
  loggedInAccountIds: ReadonlySet<string>,
  jobQueue: JobQueue,
): {
  readonly serverReadsToStart: readonly ServerRead[];
  readonly taskSendingJobs: readonly QueuedJob[];
} {
  const { notificationVersion, productListVersion, unreadNotificationCount } = answer;
  const areNotificationsNew =
    notificationVersion === undefined
      ? unreadNotificationCount !== lastServerReads.unreadNotificationCount
      : notificationVersion !== lastServerReads.notificationVersion;
  const isProductListNew =
    productListVersion !== undefined && productListVersion !== lastServerReads.productListVersion;
  return {
    serverReadsToStart: [
      ...(areNotificationsNew ? [JobKind.NOTIFICATION_POLL as const] : []),
      ...(isProductListNew ? [ScreenOnlyServerRead.PRODUCT_LIST_READ] : []),
    ],
    taskSendingJobs: decideTaskSendingJobsToQueue(
      answer.claimableTaskCounts,
      loggedInAccountIds,
      jobQueue,
    ),
  };
}

/** A reading that could not be started keeps its old values, so that the next answer starts it. */
export function lastServerReadsAfter(
  former: LastServerReads,
  answer: ConfirmationAnswer,
  startedReads: readonly ServerRead[],
): LastServerReads {
  const { notificationVersion, productListVersion, unreadNotificationCount } = answer;
  return {
    ...former,
    ...(startedReads.includes(JobKind.NOTIFICATION_POLL)
      ? { unreadNotificationCount, notificationVersion: notificationVersion ?? null }
      : {}),
    ...(startedReads.includes(ScreenOnlyServerRead.PRODUCT_LIST_READ)
      ? { productListVersion: productListVersion ?? null }
      : {}),
  };
}

export function lastServerReadsToRepeat(
  former: LastServerReads,
  serverRead: ServerRead,
): LastServerReads {
  return serverRead === JobKind.NOTIFICATION_POLL
    ? { ...former, unreadNotificationCount: null, notificationVersion: null }
    : { ...former, productListVersion: null };
}
