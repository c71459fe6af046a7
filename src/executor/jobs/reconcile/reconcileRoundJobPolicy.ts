import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import type { AccountWithPlatform } from '#executor/jobs/intervalJobs/intervalJobs.ts';
import {
  type IntervalJob,
  intervalJobOf,
  JobKind,
  QueuedJobEnding,
} from '#executor/jobs/queue/jobKinds.ts';
import type { ReconcileAssignment, ReconcileListKind } from '../shared/reconcileRecords.ts';

export enum ReconcileJobStepKind {
  START_ROUND = 'START_ROUND',
  RETURN_TO_QUEUE = 'RETURN_TO_QUEUE',
  FINISH_JOB = 'FINISH_JOB',
}

type ReturningStep = {
  readonly kind: ReconcileJobStepKind.RETURN_TO_QUEUE;
  readonly queuedJobEnding: QueuedJobEnding.CONTINUE;
};

type FinishingStep = {
  readonly kind: ReconcileJobStepKind.FINISH_JOB;
  readonly queuedJobEnding: QueuedJobEnding.FINISHED;
  readonly intervalJobRunOutcome: IntervalJobRunOutcome;
};

export type ReconcileJobStep =
  | {
      readonly kind: ReconcileJobStepKind.START_ROUND;
      /** Never empty. */
      readonly assignments: readonly ReconcileAssignment[];
    }
  | ReturningStep
  | FinishingStep;

export type RequestedReconcileList = {
  readonly platformAccountId: string;
  readonly reconcileListKind: ReconcileListKind;
};

export function reconcileIntervalJobsOf(
  accounts: readonly AccountWithPlatform[],
  reconcilingPlatformCodes: ReadonlySet<string>,
  loggedInAccountIds: ReadonlySet<string>,
): readonly IntervalJob[] {
  return accounts
    .filter(
      ({ platformAccountId, platformCode }) =>
        reconcilingPlatformCodes.has(platformCode) && loggedInAccountIds.has(platformAccountId),
    )
    .map(({ platformAccountId }) => intervalJobOf(JobKind.RECONCILE, platformAccountId));
}

export function requestedReconcileListsOf(
  platformAccountId: string,
  reconcileListKinds: readonly ReconcileListKind[],
): readonly RequestedReconcileList[] {
  return reconcileListKinds.map((reconcileListKind) => ({ platformAccountId, reconcileListKind }));
}

/** Several accounts may ask with one confirmation; each takes only its own assignments. */
export function reconcileJobsOfRequest(
  assignments: readonly ReconcileAssignment[],
  requestedLists: readonly RequestedReconcileList[],
): readonly ReconcileAssignment[] {
  return assignments.filter((assignment) =>
    requestedLists.some(
      ({ platformAccountId, reconcileListKind }) =>
        assignment.platformAccountId === platformAccountId &&
        assignment.reconcileListKind === reconcileListKind,
    ),
  );
}

/** Null is a confirmation that was not delivered. */
export function reconcileJobStepEndingAfterRequest(
  assignments: readonly ReconcileAssignment[] | null,
): ReconcileJobStep {
  if (!assignments) return finishedReconcileJobOnFailure();
  if (assignments.length === 0) return finishedReconcileJob(IntervalJobRunOutcome.SUCCEEDED);
  return { kind: ReconcileJobStepKind.START_ROUND, assignments };
}

export function reconcileJobStepEndingAfterSlice({
  isRead,
  isRoundEnded,
}: {
  readonly isRoundEnded: boolean;
  readonly isRead: boolean;
}): ReturningStep | FinishingStep {
  if (!isRoundEnded) {
    return {
      kind: ReconcileJobStepKind.RETURN_TO_QUEUE,
      queuedJobEnding: QueuedJobEnding.CONTINUE,
    };
  }
  return finishedReconcileJob(
    isRead ? IntervalJobRunOutcome.SUCCEEDED : IntervalJobRunOutcome.FAILED,
  );
}

export function finishedReconcileJobOnFailure(): FinishingStep {
  return finishedReconcileJob(IntervalJobRunOutcome.FAILED);
}

function finishedReconcileJob(intervalJobRunOutcome: IntervalJobRunOutcome): FinishingStep {
  return {
    kind: ReconcileJobStepKind.FINISH_JOB,
    queuedJobEnding: QueuedJobEnding.FINISHED,
    intervalJobRunOutcome,
  };
}
