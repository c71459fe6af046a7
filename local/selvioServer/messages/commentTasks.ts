import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

const commentTaskRecord = z.object({
  commentTaskId: z.int(),
  platformAccountId: z.int(),
  state: z.enum(['WAITING', 'FAILED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
});

export type CommentTask = z.infer<typeof commentTaskRecord>;

export const commentTasksOf = sellerPart(
  'commentTasks',
  z.object({ tasks: z.array(commentTaskRecord).default([]) }),
);

/** The accounts of those that the executor may have, one for each task. */
export function dueCommentTasksOf(seller: SellerState, now: Date): readonly number[] {
  return commentTasksOf(seller)
    .tasks.filter((one) => one.state === 'WAITING' && !isLeased(one, now))
    .map(({ platformAccountId }) => platformAccountId);
}
