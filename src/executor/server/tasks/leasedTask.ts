import * as z from 'zod/mini';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { idText, type Read, record } from '#shared/serverClient/serverRecords.ts';

/** The answer doesn't tell since when the lease counts. */
export type LeasedTask = { readonly claimedTask: Omit<ClaimedTask, 'leaseRequestSentAt'> };

/** Stands among a task's own fields. `idName` is the server's name for the task's id. */
export const leaseOf = (taskKind: TaskKind, idName: string): Read<LeasedTask['claimedTask']> =>
  z.pipe(
    record(
      {
        taskId: idText,
        platformAccountId: idText,
        claimId: z.string(),
        leaseDurationSeconds: z.int(),
      },
      { taskId: idName },
    ),
    z.transform((lease) => ({
      ...lease,
      taskKind,
      hasCalledPlatform: false,
      isLeaseRenewalRefused: false,
    })),
  );

/** For a claim that gives one task or null. */
export const atMostOne = <Task>(task: Read<Task>): Read<readonly Task[]> =>
  z.pipe(
    z.nullable(task),
    z.transform((claimed) => (claimed === null ? [] : [claimed])),
  );

/** Null where the marketplace has no id of its own for the page's address. */
export function ownUrlIdOf(page: {
  readonly externalItemId: string;
  readonly urlId: string | null;
}): string | null {
  return page.urlId === page.externalItemId ? null : page.urlId;
}

/** The server's names for the fields of a shipping. */
export const SHIPPING_NAMES = {
  payer: 'shipping_payer',
  duration: 'shipping_duration',
  originPrefecture: 'shipping_origin_prefecture',
};
