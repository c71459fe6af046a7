import { expect, test } from 'vitest';
import { TaskSendingRunEnding } from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import { taskSendingJobOf } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import { JobKind, QueuedJobEnding } from '#executor/jobs/queue/jobKinds.ts';
import { createEmptyJobQueue } from '#executor/jobs/queue/jobQueue.ts';
import type { JobRunners } from './jobRunners.ts';
import { QueuedJobDispatch, type QueuedJobDispatchPorts } from './queuedJobDispatch.ts';

test.each([
  JobKind.SALE_INTAKES,
  JobKind.IMPORT_DETAILS,
  JobKind.COMMENT_TASKS,
  JobKind.BUNDLE_ACCEPT,
  JobKind.PURCHASE_GREETING,
])('%s claims nothing while the marketplace takes no requests', async (jobKind) => {
  let isHeld = true;
  let runCount = 0;
  const run = async () => {
    runCount += 1;
    return TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION;
  };
  const runners = {
    saleIntakeConfirmationRun: { confirmSaleIntakesOf: run },
    importDetailsFetchRun: { fetchImportDetailsOf: run },
    commentTaskSending: { sendCommentTaskOf: run },
    bundleAcceptSending: { sendBundleAcceptOf: run },
    purchaseGreetingSending: { sendPurchaseGreetingOf: run },
  };
  const ports: Partial<QueuedJobDispatchPorts> = {
    accounts: { platformCodeOf: () => 'MERCARI' },
    platformSendingHolds: { isSendingHeld: () => isHeld },
    runners: runners as unknown as JobRunners, // classes with private parts
    readJobQueue: () => createEmptyJobQueue(),
    isExecutorRunning: () => true,
  };
  const dispatch = new QueuedJobDispatch(ports as QueuedJobDispatchPorts); // the rest is not asked
  const job = taskSendingJobOf('3', jobKind);
  expect(await dispatch.sendQueuedJob(job)).toBe(QueuedJobEnding.FINISHED);
  expect(runCount).toBe(0);
  isHeld = false;
  await dispatch.sendQueuedJob(job);
  expect(runCount).toBe(1);
});
