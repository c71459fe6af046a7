import { z } from 'zod';
import type { findPage } from '../listings/listingLookup.ts';
import { newId, type SellerState, type ServerState, sellerPart } from '../sellerState.ts';
import { taskClaimRecord } from '../taskClaim.ts';

const commentTaskRecord = z.object({
  commentTaskId: z.int(),
  platformAccountId: z.int(),
  /** The listing that gets the comment. */
  externalItemId: z.string(),
  urlId: z.string().nullable(),
  body: z.string(),
  /** A comment that was sent is gone. */
  state: z.enum(['WAITING', 'FAILED']).default('WAITING'),
  errorNumber: z.string().nullable().default(null),
  /** Where it wasn't the marketplace that failed: trying again helps nobody. */
  failureReason: z.enum(['LISTING_PAGE_ENDED', 'LISTING_STATE_CHANGED']).optional(),
  retriedFrom: z.iso.datetime().nullable().default(null),
  /** The claim under which it was perhaps sent: first the page is looked at. */
  perhapsSentFrom: z.iso.datetime().nullable().default(null),
  claim: taskClaimRecord.nullable().default(null),
});

export type CommentTask = z.infer<typeof commentTaskRecord>;

export const commentTasksOf = sellerPart(
  'commentTasks',
  z.object({ tasks: z.array(commentTaskRecord).default([]) }),
);

/** The executor posts it. Gives the task's id. */
export function sendComment(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  { page, setting }: Pick<NonNullable<ReturnType<typeof findPage>>, 'page' | 'setting'>,
  body: string,
): number {
  const task = commentTaskRecord.parse({
    commentTaskId: newId(state),
    platformAccountId: setting.platformAccountId,
    externalItemId: page.externalItemId,
    urlId: page.urlId,
    body,
  });
  commentTasksOf(seller).tasks.push(task);
  return task.commentTaskId;
}
