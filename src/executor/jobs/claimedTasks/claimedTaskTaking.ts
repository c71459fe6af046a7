import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import {
  ClaimedTaskEnding,
  TaskClaimAnswerKind,
  type UnclaimedTaskClaimAnswer,
} from '../shared/claimedTaskPolicy.ts';

/** The job for which the server was asked. */
export type ClaimingJob = {
  readonly platformAccountId: string;
  readonly jobKind: JobKind;
};

/** Null when the server gave nothing out. */
export function takeClaim<Claim extends { readonly kind: TaskClaimAnswerKind.CLAIMED }>(
  { claimRefusals }: Pick<JobPorts, 'claimRefusals'>,
  { jobKind, platformAccountId }: ClaimingJob,
  answer: Claim | UnclaimedTaskClaimAnswer,
): Claim | null {
  switch (answer.kind) {
    case TaskClaimAnswerKind.CLAIMED:
      return answer;
    case TaskClaimAnswerKind.REFUSED:
      claimRefusals.reportTaskClaimRefused(platformAccountId, jobKind, answer.errorNumber);
      return null;
    case TaskClaimAnswerKind.NOT_DELIVERED:
      return null;
  }
}

/** One after another; an unexpected failure ends only its own task. */
export async function carryOutEach<Claimed>(
  { jobFailures }: Pick<JobPorts, 'jobFailures'>,
  claimedTasks: readonly Claimed[],
  carryOut: (claimed: Claimed) => Promise<ClaimedTaskEnding>,
): Promise<readonly ClaimedTaskEnding[]> {
  const endings: ClaimedTaskEnding[] = [];
  for (const claimed of claimedTasks) {
    try {
      endings.push(await carryOut(claimed));
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
      endings.push(ClaimedTaskEnding.NOT_DONE);
    }
  }
  return endings;
}
