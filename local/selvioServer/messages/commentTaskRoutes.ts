import { z } from 'zod';
import { leaseExtensionRoute } from '../executor/leaseExtensionRoute.ts';
import { retryTimeAfter } from '../executor/listingTaskSendingRoutes.ts';
import { requireMainPc } from '../executor/mainPc.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { claimTask, endClaim, isDue } from '../taskClaim.ts';
import { type CommentTask, commentTasksOf } from './commentTasks.ts';

export const commentTaskRoutes: readonly Route[] = [
  route(
    'POST api/comment-tasks/claim/',
    {
      body: { platform_account_id: z.int(), device_id: z.string() },
      answer: {
        claimed_comment_task: z
          .strictObject({
            comment_task_id: z.int(),
            claim_id: z.string(),
            lease_duration_seconds: z.int(),
            platform_account_id: z.int(),
            purpose: z.enum(['SEND', 'CONFIRM']),
            claimed_at: z.iso.datetime(),
            external_item_id: z.string(),
            url_id: z.string(),
            body: z.string(),
          })
          .nullable(),
      },
    },
    ({ body, now, seller, state }) => {
      requireMainPc(seller, body.device_id);
      const task = commentTasksOf(seller).tasks.find(
        (one) => one.platformAccountId === body.platform_account_id && isDue(one, now),
      );
      if (!task) return { claimed_comment_task: null };
      // Whoever had it before and never reported may have sent it.
      if (task.claim && !task.claim.isReported) task.perhapsSentFrom ??= task.claim.claimedAt;
      return {
        claimed_comment_task: {
          comment_task_id: task.commentTaskId,
          ...claimTask(task, String(newId(state)), body.device_id, now),
          platform_account_id: task.platformAccountId,
          purpose: task.perhapsSentFrom ? ('CONFIRM' as const) : ('SEND' as const),
          claimed_at: task.perhapsSentFrom ?? now.toISOString(),
          external_item_id: task.externalItemId,
          url_id: task.urlId ?? task.externalItemId,
          body: task.body,
        },
      };
    },
  ),

  leaseExtensionRoute('comment-tasks', claimedTaskOf),

  route(
    'POST api/comment-tasks/{comment_task_id}/receive-report/',
    {
      body: {
        claim_id: z.string(),
        report_kind: z.enum([
          'SENT',
          'FAILED_BEFORE_SENDING',
          'RESULT_UNCERTAIN',
          'COMMENT_SEEN_ON_CONFIRMATION',
          'COMMENT_NOT_SEEN_ON_CONFIRMATION',
          'BODY_REJECTED',
          'FAILED',
          'PAGE_ENDED_ON_SENDING',
          'LISTING_STATE_CHANGED',
        ]),
        release_reason: z.enum(['LOGGED_OUT', 'TRANSIENT_FAILURE']).optional(),
        last_failure: z
          .strictObject({ error_number: z.string(), platform_message: z.string().nullable() })
          .nullable()
          .optional(),
      },
    },
    ({ body, now, seller, slots }) => {
      const task = claimedTaskOf(seller, slots.comment_task_id);
      const claimedAt = task.claim?.claimedAt ?? null;
      endClaim(task, body.claim_id);
      switch (body.report_kind) {
        case 'SENT':
        case 'COMMENT_SEEN_ON_CONFIRMATION': {
          const kept = commentTasksOf(seller);
          kept.tasks = kept.tasks.filter((one) => one.commentTaskId !== task.commentTaskId);
          break;
        }
        case 'FAILED_BEFORE_SENDING':
          task.retriedFrom =
            body.release_reason === 'TRANSIENT_FAILURE' ? retryTimeAfter(now) : null;
          break;
        case 'RESULT_UNCERTAIN':
          task.perhapsSentFrom ??= claimedAt;
          task.retriedFrom = retryTimeAfter(now);
          break;
        case 'COMMENT_NOT_SEEN_ON_CONFIRMATION':
          task.perhapsSentFrom = null;
          task.retriedFrom = null;
          break;
        case 'BODY_REJECTED':
        case 'FAILED':
          task.state = 'FAILED';
          task.errorNumber = body.last_failure?.error_number ?? null;
          break;
        case 'PAGE_ENDED_ON_SENDING':
        case 'LISTING_STATE_CHANGED':
          task.state = 'FAILED';
          task.errorNumber = NOT_ON_SALE;
          task.failureReason =
            body.report_kind === 'LISTING_STATE_CHANGED' ? body.report_kind : 'LISTING_PAGE_ENDED';
          break;
      }
      return {};
    },
  ),
];

/** Also the number of `NO_LISTED_VARIATION_ON_PAGE`, which is found before the comment is sent. */
const NOT_ON_SALE = 'E-COMMENT-187';

/** A task that is gone was settled by somebody else. */
function claimedTaskOf(seller: SellerState, id: number): CommentTask {
  const task = commentTasksOf(seller).tasks.find(({ commentTaskId }) => commentTaskId === id);
  if (task?.state !== 'WAITING') throw skipped();
  return task;
}
