import type {
  LeaseKeepingPorts,
  LeaseRenewalAnswer,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { ClaimOfServer, ExecutorPorts, TakenReport } from './executorPorts.ts';

export function claimedTaskOf(
  taskKind: TaskKind,
  platformAccountId: string,
  { claimId, leaseDurationSeconds, taskId }: ClaimOfServer,
  leaseRequestSentAt: Date,
): ClaimedTask {
  return {
    taskKind,
    taskId,
    platformAccountId,
    // The task's id goes along in it: a success report names nothing but the claim, also after a restart.
    claimId: `${claimId}|${taskId}`,
    leaseDurationSeconds,
    leaseRequestSentAt,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  };
}

/** With the claim id as the server knows it. */
export function asClaimed(task: ClaimedTask): ClaimedTask {
  return { ...task, claimId: task.claimId.split('|')[0] ?? '' };
}

export function leaseRenewalOf({
  clock,
  server,
}: Pick<ExecutorPorts, 'clock' | 'server'>): LeaseKeepingPorts['taskServer'] {
  return {
    renewLease: async (task): Promise<LeaseRenewalAnswer> => {
      const leaseRequestSentAt = clock.now();
      const answer = await server.renewLease(asClaimed(task));
      if (!answer) return { isDelivered: false };
      const { leaseDurationSeconds } = task;
      return answer.isRenewed
        ? { isDelivered: true, isRenewed: true, leaseDurationSeconds, leaseRequestSentAt }
        : { isDelivered: true, isRenewed: false };
    },
  };
}

export function reportAnswerOf(taken: TakenReport | null) {
  return taken
    ? ({ isDelivered: true, isSkipped: taken.isSkipped } as const)
    : ({ isDelivered: false } as const);
}
