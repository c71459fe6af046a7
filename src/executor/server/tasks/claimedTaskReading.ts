import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { BodyObject, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';

/** What the fields of a claim's answer are read with. */
export type ClaimReading = {
  readonly reading: ServerBodyReading;
  readonly httpStatus: number;
  readonly leaseRequestSentAt: Date;
};

type LeasedTaskKind = Exclude<TaskKind, TaskKind.SALE_INTAKE>;

const ID_NAMES: Readonly<Record<LeasedTaskKind, string>> = {
  [TaskKind.PAGE_SYNC_TASK]: 'page_sync_task_id',
  [TaskKind.LISTING_TASK]: 'listing_task_id',
  [TaskKind.IMPORT_REQUEST]: 'import_request_id',
  [TaskKind.COMMENT_TASK]: 'comment_task_id',
  [TaskKind.BUNDLE_ACCEPT_TASK]: 'bundle_request_id',
  [TaskKind.PURCHASE_GREETING_TASK]: 'purchase_greeting_task_id',
};

export function claimedTaskOf(
  taskKind: LeasedTaskKind,
  task: BodyObject,
  { leaseRequestSentAt, reading }: ClaimReading,
): ClaimedTask {
  return {
    taskKind,
    taskId: idOf(reading, task, ID_NAMES[taskKind]),
    platformAccountId: idOf(reading, task, 'platform_account_id'),
    claimId: reading.textOf(task, 'claim_id'),
    leaseDurationSeconds: reading.integerOf(task, 'lease_duration_seconds'),
    leaseRequestSentAt,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  };
}

export function idOf(reading: ServerBodyReading, object: BodyObject, name: string): string {
  return terminalIdOf(reading.integerOf(object, name));
}

/** For a claim that gives one task or null. */
export function atMostOneObjectOf(
  reading: ServerBodyReading,
  body: BodyObject,
  name: string,
): readonly BodyObject[] {
  const task = reading.nullableObjectOf(body, name);
  return task ? [task] : [];
}

/** Null where the marketplace has no id of its own for the page's address. */
export function ownUrlIdOf(urlId: string | null, externalItemId: string): string | null {
  return urlId === externalItemId ? null : urlId;
}
