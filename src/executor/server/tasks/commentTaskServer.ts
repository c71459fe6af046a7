import * as z from 'zod/mini';
import {
  type ClaimedCommentTask,
  CommentTaskPurpose,
  type CommentTaskReport,
} from '#executor/jobs/commentTask/commentTaskPolicy.ts';
import type { CommentTaskServer } from '#executor/jobs/commentTask/commentTaskSending.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { fieldOf, ITSELF, record, time } from '#shared/serverClient/serverRecords.ts';
import { atMostOne, leaseOf, ownUrlIdOf } from './leasedTask.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { failureFieldsOf } from './taskServerPort.ts';

export class SelvioCommentTaskServer extends SelvioLeaseExtension implements CommentTaskServer {
  claimCommentTask(platformAccountId: string) {
    return this.claimLeased({
      operationId: 'claim_comment_task',
      post: 'api/comment-tasks/claim/',
      platformAccountId,
      claimed: fieldOf('claimed_comment_task', atMostOne(commentTask)),
    });
  }

  reportCommentTaskResult({ claimedTask }: ClaimedCommentTask, report: CommentTaskReport) {
    return this.report({
      operationId: 'receive_comment_task_report',
      post: (taskId) => `api/comment-tasks/${taskId}/receive-report/`,
      claimedTask,
      fields: {
        report_kind: report.kind,
        ...('releaseReason' in report && { release_reason: report.releaseReason }),
        ...('lastFailure' in report && { last_failure: failureFieldsOf(report.lastFailure) }),
      },
    });
  }
}

const commentTask = record(
  {
    claimedTask: leaseOf(TaskKind.COMMENT_TASK, 'comment_task_id'),
    purpose: z.enum(CommentTaskPurpose),
    claimedAt: time,
    commentToSend: record(
      {
        page: z.pipe(
          record({ externalItemId: z.string(), urlId: z.string() }),
          z.transform((page) => ({ ...page, urlId: ownUrlIdOf(page) })),
        ),
        body: z.string(),
      },
      { page: ITSELF },
    ),
  },
  { claimedTask: ITSELF, commentToSend: ITSELF },
);
