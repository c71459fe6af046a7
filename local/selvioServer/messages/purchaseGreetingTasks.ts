import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

const purchaseGreetingTaskRecord = z.object({
  purchaseGreetingTaskId: z.int(),
  platformAccountId: z.int(),
  state: z.enum(['WAITING', 'FAILED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
});

export type PurchaseGreetingTask = z.infer<typeof purchaseGreetingTaskRecord>;

export const purchaseGreetingTasksOf = sellerPart(
  'purchaseGreetingTasks',
  z.object({ tasks: z.array(purchaseGreetingTaskRecord).default([]) }),
);

/** The accounts of those that the executor may have, one for each task. */
export function duePurchaseGreetingTasksOf(seller: SellerState, now: Date): readonly number[] {
  return purchaseGreetingTasksOf(seller)
    .tasks.filter((one) => one.state === 'WAITING' && !isLeased(one, now))
    .map(({ platformAccountId }) => platformAccountId);
}
