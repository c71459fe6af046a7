import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  inboxReadFailureOf,
  intervalJobRunOutcomeOfInboxRead,
} from '#executor/jobs/inboxReading/inboxListReadingPolicy.ts';
import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { DirectPlatformCallKind } from '#executor/jobs/queue/directPlatformCallPolicy.ts';
import { JobKind, type QueuedJob, QueuedJobEnding } from '#executor/jobs/queue/jobKinds.ts';
import {
  decideEndingOfTaskSendingJob,
  isLaterStartingJobWaitingFor,
  isYieldingToLaterStartingJob,
  type JobQueue,
} from '#executor/jobs/queue/jobQueue.ts';
import { ReconcileJobStepKind } from '#executor/jobs/reconcile/reconcileRoundJobPolicy.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { TaskSendingRunEnding } from '../shared/claimedTaskPolicy.ts';
import type { ConfirmationPoll } from './confirmationPoll.ts';
import type { IntervalJobPlanning } from './intervalJobPlanning.ts';
import type { JobRunners } from './jobRunners.ts';

export type QueuedJobDispatchPorts = Pick<JobPorts, 'delayTimer' | 'jobFailures'> & {
  readonly confirmationBringingForward: Pick<ConfirmationPoll, 'requestConfirmationNow'>;
  readonly accounts: Pick<JobPorts['accounts'], 'platformCodeOf'>;
  readonly platformSendingHolds: Pick<JobPorts['platformSendingHolds'], 'isSendingHeld'>;
  readonly runners: JobRunners;
  readonly intervalJobs: Pick<
    IntervalJobPlanning,
    'finishIntervalJob' | 'platformCodeToCheckLogin' | 'runIntervalJob'
  >;
  readonly runLoginCheckAndReport: (platformCode: string) => Promise<void>;
  readonly readJobQueue: () => JobQueue;
  readonly isExecutorRunning: () => boolean;
};

const { FINISHED, CONTINUE } = QueuedJobEnding;

/**
 * During a hold no request goes out, and a task claimed all the same ends as a failed try: a buyer gets no
 * greeting, a sale is left to the seller. Listing and page sync jobs look for a hold themselves.
 */
const KINDS_WAITING_FOR_END_OF_HOLD: ReadonlySet<QueuedJob['jobKind']> = new Set([
  JobKind.SALE_INTAKES,
  JobKind.IMPORT_DETAILS,
  JobKind.COMMENT_TASKS,
  JobKind.BUNDLE_ACCEPT,
  JobKind.PURCHASE_GREETING,
]);

/** Hands each job of the queue to its runner, and tells the queue how it goes on. */
export class QueuedJobDispatch {
  readonly #ports: QueuedJobDispatchPorts;
  #newWorkCount = 0;
  #possibleWithdrawalCount = 0;

  constructor(ports: QueuedJobDispatchPorts) {
    this.#ports = ports;
  }

  /** Called after a sale, or a change that the seller made: listings may have to be withdrawn or changed. */
  readonly receiveNewWork = (): void => {
    this.#possibleWithdrawalCount += 1;
    this.receiveNewPrices();
  };

  /** Called for new prices, which come by the thousand: they withdraw nothing, so no page sync makes way. */
  readonly receiveNewPrices = (): void => {
    this.#newWorkCount += 1;
    this.#ports.confirmationBringingForward.requestConfirmationNow();
  };

  readonly sendQueuedJob = async (job: QueuedJob): Promise<QueuedJobEnding> => {
    const { runners } = this.#ports;
    const { jobKind, platformAccountId } = job;
    // The next confirmation queues the job again.
    if (this.#isWaitingForEndOfHold(job)) return FINISHED;
    switch (jobKind) {
      case JobKind.RECONCILE:
        return this.#reconcile({ ...job, jobKind });
      case JobKind.SETTLEMENT_IMPORT:
        return runners.settlementImportRun.runSettlementImportOf(job);
      case JobKind.SNAPSHOT_REFRESH:
        return runners.snapshotRefreshRun.refreshSnapshotsOf(job);
      case JobKind.CATEGORY_INFERENCE:
        return this.#inferCategories({ ...job, jobKind });
      case JobKind.LISTING_TASKS:
        return this.#askAgainForNewWork(() =>
          this.#sendTasks(job, runners.listingTaskSending.runListingJob(job)),
        );
      case JobKind.PAGE_SYNC_TASKS_PROTECT:
      case JobKind.PAGE_SYNC_TASKS_SELL: {
        const countBefore = this.#possibleWithdrawalCount;
        const isWithdrawalExpected = () => this.#possibleWithdrawalCount !== countBefore;
        const pageSyncJob = { platformAccountId, jobKind, isWithdrawalExpected };
        return this.#askAgainForNewWork(() =>
          this.#sendTasks(
            job,
            runners.pageSyncTaskSending.sendPageSyncTasksOf(pageSyncJob),
            // What was sold meanwhile is withdrawn next: no confirmation has to tell of it first.
            () => jobKind === JobKind.PAGE_SYNC_TASKS_PROTECT && isWithdrawalExpected(),
          ),
        );
      }
      case JobKind.SALE_INTAKES:
        return this.#sendTasks(
          job,
          runners.saleIntakeConfirmationRun.confirmSaleIntakesOf({ platformAccountId, jobKind }),
        );
      case JobKind.IMPORT_DETAILS:
        return this.#askAgainForNewWork(() =>
          this.#sendTasks(
            job,
            runners.importDetailsFetchRun.fetchImportDetailsOf({ platformAccountId, jobKind }),
          ),
        );
      default:
        await this.#runToItsEnd(job);
        return FINISHED;
    }
  };

  #isWaitingForEndOfHold({ jobKind, platformAccountId }: QueuedJob): boolean {
    const { accounts, platformSendingHolds } = this.#ports;
    const platformCode = accounts.platformCodeOf(platformAccountId);
    return (
      KINDS_WAITING_FOR_END_OF_HOLD.has(jobKind) &&
      platformCode !== undefined &&
      platformSendingHolds.isSendingHeld(platformCode)
    );
  }

  async #runToItsEnd(job: QueuedJob): Promise<void> {
    const { intervalJobs, runLoginCheckAndReport, runners } = this.#ports;
    const { jobIdentity, jobKind } = job;
    switch (jobKind) {
      case JobKind.LOGIN_CHECK:
        return intervalJobs.runIntervalJob({ jobIdentity, jobKind }, async () => {
          const platformCode = intervalJobs.platformCodeToCheckLogin(job);
          if (platformCode !== null) await runLoginCheckAndReport(platformCode);
          return IntervalJobRunOutcome.SUCCEEDED;
        });
      case JobKind.INBOX_POLL:
        return intervalJobs.runIntervalJob({ jobIdentity, jobKind }, () => this.#readInbox(job));
      case JobKind.COMMENT_TASKS:
        return runners.commentTaskSending.sendCommentTaskOf(job);
      case JobKind.BUNDLE_ACCEPT:
        return runners.bundleAcceptSending.sendBundleAcceptOf(job);
      case JobKind.PURCHASE_GREETING:
        return runners.purchaseGreetingSending.sendPurchaseGreetingOf(job);
      case DirectPlatformCallKind.DIRECT_PLATFORM_WRITE:
        return runners.publicComments.ownsWaitingDeletion(job)
          ? runners.publicComments.deleteWaitingComment(job)
          : runners.platformMessages.sendWaitingTradeMessage(job);
      default:
        throw new CallerMistakeError(JobErrorNumber.JOB_KIND_WITHOUT_RUNNER, {
          jobIdentity,
          jobKind,
        });
    }
  }

  async #sendTasks(
    job: QueuedJob,
    run: Promise<TaskSendingRunEnding>,
    isMoreExpected = () => false,
  ): Promise<QueuedJobEnding> {
    const ending = await run;
    const { confirmationBringingForward, delayTimer, isExecutorRunning, readJobQueue } =
      this.#ports;
    if (ending === TaskSendingRunEnding.ASK_WHAT_FOLLOWS) {
      confirmationBringingForward.requestConfirmationNow();
    }
    const facts = {
      hasMoreToClaim: ending === TaskSendingRunEnding.ALL_CLAIMED_TASKS_DONE || isMoreExpected(),
      isExecutorRunning: isExecutorRunning(),
    };
    if (isYieldingToLaterStartingJob(readJobQueue(), job, facts)) {
      // A job that keeps items from being sold twice lets one waiting job pass, any other job lets all pass.
      const isProtecting = job.jobKind === JobKind.PAGE_SYNC_TASKS_PROTECT;
      // Waits until this job has left the queue: only then the server's answer can bring it back.
      delayTimer.runAfter(0, () => {
        if (!isProtecting && isLaterStartingJobWaitingFor(readJobQueue(), job)) return;
        confirmationBringingForward.requestConfirmationNow();
      });
    }
    return decideEndingOfTaskSendingJob(readJobQueue(), job, facts);
  }

  /** Asks again after the run: before, no confirmation queues this job or withdraws a page in its hands. */
  async #askAgainForNewWork(run: () => Promise<QueuedJobEnding>): Promise<QueuedJobEnding> {
    const countBefore = this.#newWorkCount;
    try {
      return await run();
    } finally {
      if (this.#newWorkCount !== countBefore) {
        this.#ports.confirmationBringingForward.requestConfirmationNow();
      }
    }
  }

  async #reconcile(job: QueuedJob & { readonly jobKind: JobKind }): Promise<QueuedJobEnding> {
    const { intervalJobs, runners } = this.#ports;
    const step = await runners.reconcileRoundJob.runReconcileJobOf(job);
    if (step.kind !== ReconcileJobStepKind.FINISH_JOB) return CONTINUE;
    intervalJobs.finishIntervalJob(job, step.intervalJobRunOutcome);
    return FINISHED;
  }

  async #inferCategories(job: QueuedJob & { readonly jobKind: JobKind }): Promise<QueuedJobEnding> {
    const { intervalJobs, isExecutorRunning, jobFailures, runners } = this.#ports;
    let outcome = IntervalJobRunOutcome.FAILED;
    try {
      const ending = await runners.categoryInferenceRun.inferCategoriesOf(job);
      if (ending.hasContinuation && isExecutorRunning()) return CONTINUE;
      outcome = ending.intervalJobRunOutcome;
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
    intervalJobs.finishIntervalJob(job, outcome);
    return FINISHED;
  }

  async #readInbox({ platformAccountId }: QueuedJob): Promise<IntervalJobRunOutcome> {
    const { jobFailures, runners } = this.#ports;
    const outcome = await runners.inboxBundleRequestReading.readInboxOf({ platformAccountId });
    const failure = inboxReadFailureOf(platformAccountId, outcome);
    if (failure) jobFailures.reportUnexpectedJobFailure(failure);
    return intervalJobRunOutcomeOfInboxRead(outcome);
  }
}
