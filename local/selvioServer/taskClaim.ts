import { z } from 'zod';
import { skipped } from './routeAnswer.ts';

const LEASE_SECONDS = 120;

/** The latest one stays with its task: what a report left uncertain is told later under the same id. */
export const taskClaimRecord = z.object({
  claimId: z.string(),
  deviceId: z.string(),
  claimedAt: z.iso.datetime(),
  leaseEndsAt: z.iso.datetime(),
  isReported: z.boolean().default(false),
});

export type TaskClaim = z.infer<typeof taskClaimRecord>;

/** A task of any kind, or what stands for one. */
export type ClaimableTask = { claim: TaskClaim | null };

/** Nobody else gets the task meanwhile. */
export function isLeased({ claim }: ClaimableTask, now: Date): boolean {
  return claim !== null && !claim.isReported && new Date(claim.leaseEndsAt) > now;
}

/** Whether the executor may have it. */
export function isDue(
  task: ClaimableTask & { readonly state: string; readonly retriedFrom: string | null },
  now: Date,
): boolean {
  const isTime = task.retriedFrom === null || new Date(task.retriedFrom) <= now;
  return task.state === 'WAITING' && isTime && !isLeased(task, now);
}

/** For a task that is not leased. The answer is part of what the device gets. */
export function claimTask(
  task: ClaimableTask,
  claimId: string,
  deviceId: string,
  now: Date,
): { readonly claim_id: string; readonly lease_duration_seconds: number } {
  const [claimedAt, leaseEndsAt] = [now.toISOString(), leaseEndOf(now)];
  task.claim = { claimId, deviceId, claimedAt, leaseEndsAt, isReported: false };
  return { claim_id: claimId, lease_duration_seconds: LEASE_SECONDS };
}

export function renewLease(
  task: ClaimableTask,
  claimId: string,
  now: Date,
): { readonly lease_duration_seconds: number } {
  const claim = unreportedClaimOf(task, claimId);
  // A lease that has run out stays so: others see the task as free by now.
  if (!isLeased(task, now)) throw skipped();
  claim.leaseEndsAt = leaseEndOf(now);
  return { lease_duration_seconds: LEASE_SECONDS };
}

/** A late report still counts, as long as nobody else has claimed the task. */
export function endClaim(task: ClaimableTask, claimId: string): void {
  unreportedClaimOf(task, claimId).isReported = true;
}

function unreportedClaimOf({ claim }: ClaimableTask, claimId: string): TaskClaim {
  if (claim?.claimId !== claimId || claim.isReported) throw skipped();
  return claim;
}

function leaseEndOf(now: Date): string {
  return new Date(now.getTime() + LEASE_SECONDS * 1000).toISOString();
}
