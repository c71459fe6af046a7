import type { Clock } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  type ClaimedTask,
  ClaimedTaskAction,
  decideClaimedTaskAction,
} from '../shared/claimedTaskPolicy.ts';

export type LeaseRenewalAnswer =
  | { readonly isDelivered: false }
  | { readonly isDelivered: true; readonly isRenewed: false }
  | {
      readonly isDelivered: true;
      readonly isRenewed: true;
      readonly leaseDurationSeconds: number;
      readonly leaseRequestSentAt: Date;
    };

export type LeaseKeepingPorts = {
  readonly clock: Clock;
  readonly taskServer: {
    readonly renewLease: (claimedTask: ClaimedTask) => Promise<LeaseRenewalAnswer>;
  };
  readonly accounts: { readonly listLoggedInAccountIds: () => readonly string[] };
};

/** Asked before each marketplace call. There is no timer: a lease is renewed only here. */
export async function keepClaimedTask(
  ports: LeaseKeepingPorts,
  claimedTask: ClaimedTask,
): Promise<{
  readonly claimedTask: ClaimedTask;
  readonly action: Exclude<ClaimedTaskAction, ClaimedTaskAction.RENEW_LEASE>;
}> {
  const { DISCARD_WITHOUT_CALLING, KEEP, RENEW_LEASE, STOP_CALLING_AND_REPORT } = ClaimedTaskAction;
  const action = actionFor(ports, claimedTask);
  // A lease that looks lost before the first marketplace call is renewed: somebody may have set the clock.
  if (action !== RENEW_LEASE && action !== DISCARD_WITHOUT_CALLING) return { claimedTask, action };
  const renewed = await renewClaimedTask(ports, claimedTask);
  const newAction = actionFor(ports, renewed.claimedTask);
  if (newAction !== RENEW_LEASE) return { claimedTask: renewed.claimedTask, action: newAction };
  // The renewal didn't reach the server. The old lease still runs, unless somebody has set the clock back.
  const isAgeKnown = ports.clock.now() >= renewed.claimedTask.leaseRequestSentAt;
  const isKept = isAgeKnown || !claimedTask.hasCalledPlatform;
  return { claimedTask: renewed.claimedTask, action: isKept ? KEEP : STOP_CALLING_AND_REPORT };
}

/** Asks the server however young the lease is: it may have learnt something a moment ago. */
export async function renewClaimedTask(
  { taskServer }: Pick<LeaseKeepingPorts, 'taskServer'>,
  claimedTask: ClaimedTask,
): Promise<{ readonly claimedTask: ClaimedTask; readonly isRenewed: boolean }> {
  if (claimedTask.isLeaseRenewalRefused) return { claimedTask, isRenewed: false };
  const answer = await taskServer.renewLease(claimedTask);
  if (!answer.isDelivered) return { claimedTask, isRenewed: false };
  if (!answer.isRenewed) {
    return { claimedTask: { ...claimedTask, isLeaseRenewalRefused: true }, isRenewed: false };
  }
  const { leaseDurationSeconds, leaseRequestSentAt } = answer;
  return {
    claimedTask: { ...claimedTask, leaseDurationSeconds, leaseRequestSentAt },
    isRenewed: true,
  };
}

function actionFor(
  { accounts, clock }: LeaseKeepingPorts,
  claimedTask: ClaimedTask,
): ClaimedTaskAction {
  return decideClaimedTaskAction(clock.now(), claimedTask, accounts.listLoggedInAccountIds());
}
