import {
  type ClaimedCommentTask,
  CommentTaskPurpose,
  type CommentTaskReport,
} from '#executor/jobs/commentTask/commentTaskPolicy.ts';
import type { CommentTaskServer } from '#executor/jobs/commentTask/commentTaskSending.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { BodyObject } from '#shared/serverClient/serverBodyReading.ts';
import {
  atMostOneObjectOf,
  type ClaimReading,
  claimedTaskOf,
  ownUrlIdOf,
} from './claimedTaskReading.ts';
import { SelvioLeaseExtension } from './leaseExtension.ts';
import { failureFieldsOf } from './taskServerPort.ts';

export class SelvioCommentTaskServer extends SelvioLeaseExtension implements CommentTaskServer {
  claimCommentTask(platformAccountId: string) {
    return this.claim({
      operationId: 'claim_comment_task',
      post: 'api/comment-tasks/claim/',
      platformAccountId,
      readClaimed: (body, claim) =>
        atMostOneObjectOf(claim.reading, body, 'claimed_comment_task').map((task) =>
          claimedCommentTaskOf(task, claim),
        ),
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

function claimedCommentTaskOf(task: BodyObject, claim: ClaimReading): ClaimedCommentTask {
  const { reading } = claim;
  const externalItemId = reading.textOf(task, 'external_item_id');
  const urlId = ownUrlIdOf(reading.textOf(task, 'url_id'), externalItemId);
  return {
    claimedTask: claimedTaskOf(TaskKind.COMMENT_TASK, task, claim),
    purpose: reading.choiceOf(task, 'purpose', CommentTaskPurpose),
    claimedAt: reading.timeOf(task, 'claimed_at'),
    commentToSend: { page: { externalItemId, urlId }, body: reading.textOf(task, 'body') },
  };
}
