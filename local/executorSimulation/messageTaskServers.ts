import type { BundleAcceptResultKind } from '#executor/jobs/bundleAccept/bundleAcceptPolicy.ts';
import {
  CommentTaskPurpose,
  type CommentTaskReportKind,
} from '#executor/jobs/commentTask/commentTaskPolicy.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { PurchaseGreetingSendingOutcome } from '#executor/jobs/purchaseGreeting/purchaseGreetingPolicy.ts';
import { type ClaimedTask, TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { asClaimed, claimedTaskOf, leaseRenewalOf, reportAnswerOf } from './claimsOfServer.ts';
import {
  type ExecutorPorts,
  type MessageTaskClaim,
  type MessageTaskKind,
  MessageTaskResult,
} from './executorPorts.ts';

const RESULT_OF_COMMENT: Readonly<Record<CommentTaskReportKind, MessageTaskResult>> = {
  SENT: MessageTaskResult.SENT,
  COMMENT_SEEN_ON_CONFIRMATION: MessageTaskResult.SENT,
  FAILED_BEFORE_SENDING: MessageTaskResult.NOT_SENT,
  COMMENT_NOT_SEEN_ON_CONFIRMATION: MessageTaskResult.NOT_SENT,
  RESULT_UNCERTAIN: MessageTaskResult.PERHAPS_SENT,
  BODY_REJECTED: MessageTaskResult.GIVEN_UP,
  FAILED: MessageTaskResult.GIVEN_UP,
  PAGE_ENDED_ON_SENDING: MessageTaskResult.GIVEN_UP,
  LISTING_STATE_CHANGED: MessageTaskResult.GIVEN_UP,
};

const RESULT_OF_ACCEPT: Readonly<Record<BundleAcceptResultKind, MessageTaskResult>> = {
  ACCEPTED: MessageTaskResult.SENT,
  RELEASED: MessageTaskResult.NOT_SENT,
  FAILED: MessageTaskResult.GIVEN_UP,
  UNCERTAIN: MessageTaskResult.PERHAPS_SENT,
};

/** Where the executor gets its comments, greetings and accepts. */
export function messageTaskServersOf({
  clock,
  server,
}: ExecutorPorts): Pick<
  JobExecutorPorts,
  'bundleAcceptTaskServer' | 'commentTaskServer' | 'purchaseGreetingTaskServer'
> {
  const claim = async <Claimed>(
    taskKind: MessageTaskKind,
    platformAccountId: string,
    claimedOf: (claimedTask: ClaimedTask, claimed: MessageTaskClaim) => Claimed,
  ) => {
    const sentAt = clock.now();
    const answer = await server.claimMessageTask(taskKind, platformAccountId);
    if (answer?.kind !== TaskClaimAnswerKind.CLAIMED) {
      return { kind: TaskClaimAnswerKind.NOT_DELIVERED } as const;
    }
    const claimedTasks = answer.claimed.map((claimed) =>
      claimedOf(claimedTaskOf(taskKind, platformAccountId, claimed, sentAt), claimed),
    );
    return { kind: TaskClaimAnswerKind.CLAIMED, claimedTasks } as const;
  };
  const report = async (task: ClaimedTask, result: MessageTaskResult) =>
    reportAnswerOf(await server.reportMessageTask(asClaimed(task), result));
  const leaseRenewal = leaseRenewalOf({ clock, server });

  return {
    commentTaskServer: {
      ...leaseRenewal,
      claimCommentTask: (accountId) =>
        claim(
          TaskKind.COMMENT_TASK,
          accountId,
          (claimedTask, { claimedAt, isToConfirm, text }) => ({
            claimedTask,
            purpose: isToConfirm ? CommentTaskPurpose.CONFIRM : CommentTaskPurpose.SEND,
            claimedAt: new Date(claimedAt),
            commentToSend: { page: { externalItemId: 'item', urlId: null }, body: text },
          }),
        ),
      reportCommentTaskResult: ({ claimedTask }, { kind }) =>
        report(claimedTask, RESULT_OF_COMMENT[kind]),
    },
    purchaseGreetingTaskServer: {
      claimPurchaseGreetingTask: (accountId) =>
        claim(TaskKind.PURCHASE_GREETING_TASK, accountId, (claimedTask, { text }) => ({
          claimedTask,
          tradeToMessage: {
            externalItemId: 'item',
            urlId: 'item',
            externalVariantId: '',
            externalSaleId: null,
          },
          purchaseGreeting: text,
        })),
      reportPurchaseGreetingResult: ({ claimedTask }, outcome) =>
        report(
          claimedTask,
          outcome === PurchaseGreetingSendingOutcome.SENT
            ? MessageTaskResult.SENT
            : MessageTaskResult.GIVEN_UP,
        ),
    },
    bundleAcceptTaskServer: {
      ...leaseRenewal,
      claimBundleAcceptTask: (accountId) =>
        claim(TaskKind.BUNDLE_ACCEPT_TASK, accountId, (claimedTask, { text }) => ({
          claimedTask,
          bundleAcceptToSend: {
            externalBundleRequestId: text,
            price: 1000,
            shipping: {
              payer: 'SELLER',
              duration: 'WITHIN_1_2_DAYS',
              originPrefecture: '東京都',
            },
            shippingMethod: 'ANONYMOUS',
          },
        })),
      reportBundleAcceptResult: (task, { kind }) => report(task, RESULT_OF_ACCEPT[kind]),
    },
  };
}
