import {
  PlatformOperationUnitKind,
  runInPlatformOperationUnit,
} from '#executor/jobs/adapterPorts/platformOperationUnitPort.ts';
import {
  keepClaimedTask,
  type LeaseKeepingPorts,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { takeClaim } from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import { LeaseRenewalBesideWork } from '#executor/jobs/claimedTasks/leaseRenewalBesideWork.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { adapterOfAccount } from '#executor/jobs/ports/platformCallReporting.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import {
  type ClaimedTask,
  ClaimedTaskAction,
  ClaimedTaskEnding,
  claimLimitedRunEndingOf,
  type TaskClaimAnswer,
  type TaskReportAnswer,
  TaskSendingRunEnding,
} from '../shared/claimedTaskPolicy.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import type { ClaimedPageSync } from '../shared/pageSyncRecords.ts';
import { type PageSyncReport, PageSyncReportKind } from '../shared/pageSyncReport.ts';
import { type PageSyncAttemptPorts, type PageSyncRun, syncPage } from './pageSyncAttempt.ts';
import { shouldGiveBackAsLoggedOut } from './pageSyncSendingPolicy.ts';
import { reportToSendAgain } from './pageSyncStepPolicy.ts';

type PageSyncJob = {
  readonly platformAccountId: string;
  readonly jobKind: JobKind.PAGE_SYNC_TASKS_PROTECT | JobKind.PAGE_SYNC_TASKS_SELL;
};

type PageSyncRunOfJob = PageSyncJob & {
  /** Something was sold or changed since the job began. */
  readonly isWithdrawalExpected: () => boolean;
};

export type PageSyncTaskServer = LeaseKeepingPorts['taskServer'] & {
  readonly claimPageSyncTasks: (
    claim: PageSyncJob & { readonly loggedInAccountIds: readonly string[] },
  ) => Promise<TaskClaimAnswer<ClaimedPageSync>>;
  readonly giveBackAsLoggedOut: (claimedTask: ClaimedTask) => Promise<unknown>;
  readonly reportPageSyncResult: (
    claimedTask: ClaimedTask,
    report: PageSyncReport,
  ) => Promise<TaskReportAnswer>;
};

type PageSyncTaskSendingPorts = PageSyncAttemptPorts &
  JobPorts & { readonly taskServer: PageSyncTaskServer };

type ReportedRun = Pick<PageSyncRun, 'claimedTask' | 'hasSentToPlatform' | 'report'>;

const CLAIM_LIMIT = 10;

/** Changes and withdraws listings. What keeps a product from being sold twice goes out first. */
export class PageSyncTaskSending {
  readonly #ports: PageSyncTaskSendingPorts;

  constructor(ports: PageSyncTaskSendingPorts) {
    this.#ports = ports;
  }

  async sendPageSyncTasksOf({
    isWithdrawalExpected,
    ...job
  }: PageSyncRunOfJob): Promise<TaskSendingRunEnding> {
    const { accounts, taskServer } = this.#ports;
    if (this.#isHeld(job)) return TaskSendingRunEnding.WAIT_FOR_NEXT_CONFIRMATION;
    const answer = await taskServer.claimPageSyncTasks({
      ...job,
      loggedInAccountIds: accounts.listLoggedInAccountIds(),
    });
    const pageSyncs = takeClaim(this.#ports, job, answer)?.claimedTasks ?? [];
    const endings = await this.#sendAll({ ...job, isWithdrawalExpected }, pageSyncs);
    return claimLimitedRunEndingOf(endings, CLAIM_LIMIT);
  }

  #isHeld({ jobKind, platformAccountId }: PageSyncJob): boolean {
    const { accounts, platformSendingHolds } = this.#ports;
    const platformCode = accounts.platformCodeOf(platformAccountId);
    if (platformCode === undefined) return false;
    return (
      platformSendingHolds.isSendingHeld(platformCode) ||
      (jobKind === JobKind.PAGE_SYNC_TASKS_SELL &&
        platformSendingHolds.isSellingHeldByWritingRefusal(platformCode))
    );
  }

  async #sendAll(
    { isWithdrawalExpected, jobKind, platformAccountId }: PageSyncRunOfJob,
    claimed: readonly ClaimedPageSync[],
  ): Promise<readonly ClaimedTaskEnding[]> {
    const { changesUnderWay } = this.#ports;
    const isProtecting = jobKind === JobKind.PAGE_SYNC_TASKS_PROTECT;
    // What protects from a second sale waits for no server while its lease runs.
    const leaseKeeping: LeaseKeepingPorts = isProtecting
      ? { ...this.#ports, taskServer: new LeaseRenewalBesideWork(this.#ports) }
      : this.#ports;
    const reportedEndings: Promise<ClaimedTaskEnding>[] = [];
    let waiting = claimed;
    let hasAuthenticationFailure = false;
    while (waiting.length > 0) {
      const isPageSent = reportedEndings.length > 0;
      if (!isProtecting && isPageSent && isWithdrawalExpected()) {
        // The server can't give out the withdrawal of a page that this claim has in hand.
        reportedEndings.push(...waiting.map((one) => this.#giveBack(one)));
        break;
      }
      waiting = await this.#keepLeasesOf(waiting, leaseKeeping);
      const [next, ...later] = waiting;
      if (!next) break;
      // A change that has begun is sent before Selvio ends.
      if (!isProtecting && !changesUnderWay.beginChange(platformAccountId)) break;
      const run = await this.#sendClaimed(next, leaseKeeping, hasAuthenticationFailure);
      reportedEndings.push(
        run ? this.#report(run, next) : Promise.resolve(ClaimedTaskEnding.NOT_DONE),
      );
      hasAuthenticationFailure ||= run?.hasAuthenticationFailure ?? false;
      waiting = later;
    }
    return Promise.all(reportedEndings);
  }

  /**
   * The last tasks of a claim would lose their lease while the first are sent, and a withdrawal
   * with it. All are renewed at once: one by one, a silent server would hold them up for an hour.
   */
  async #keepLeasesOf(
    waiting: readonly ClaimedPageSync[],
    leaseKeeping: LeaseKeepingPorts,
  ): Promise<readonly ClaimedPageSync[]> {
    const kept = await Promise.all(
      waiting.map(async (claimed) => {
        try {
          const { action, claimedTask } = await keepClaimedTask(leaseKeeping, claimed.claimedTask);
          const isLost = action === ClaimedTaskAction.DISCARD_WITHOUT_CALLING;
          return isLost ? [] : [{ ...claimed, claimedTask }];
        } catch (failure) {
          this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
          return [claimed];
        }
      }),
    );
    return kept.flat();
  }

  /** Null when there is nothing to report. */
  async #sendClaimed(
    claimed: ClaimedPageSync,
    leaseKeeping: LeaseKeepingPorts,
    hasAuthenticationFailureInClaim: boolean,
  ): Promise<PageSyncRun | null> {
    try {
      const { action, claimedTask } = await keepClaimedTask(leaseKeeping, claimed.claimedTask);
      if (action === ClaimedTaskAction.DISCARD_WITHOUT_CALLING) return null;
      const isAccountLoggedIn = action !== ClaimedTaskAction.GIVE_BACK_AS_LOGGED_OUT;
      if (shouldGiveBackAsLoggedOut({ isAccountLoggedIn, hasAuthenticationFailureInClaim })) {
        await this.#ports.taskServer.giveBackAsLoggedOut(claimedTask);
        return null;
      }
      return await this.#sync({ ...claimed, claimedTask });
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
      return null;
    }
  }

  #sync({ claimedTask, listingPage, pageSyncToSend }: ClaimedPageSync): Promise<PageSyncRun> {
    const { platformAccountId } = claimedTask;
    const target = adapterOfAccount(this.#ports, platformAccountId, 'PageSyncTaskSending');
    const { externalItemId, listedVariations, productId, urlId } = listingPage;
    const page = { platformAccountId, externalItemId, urlId, listedVariations, pageSyncToSend };
    return runInPlatformOperationUnit(
      this.#ports.platformOperationUnits,
      { platformCode: target.platformCode, unitKind: PlatformOperationUnitKind.PAGE_SYNC },
      () =>
        syncPage(this.#ports, {
          target,
          page,
          productId,
          claimedTask,
        }),
    );
  }

  #giveBack(claimed: ClaimedPageSync): Promise<ClaimedTaskEnding> {
    const { claimedTask } = claimed;
    const report = reportToSendAgain();
    return this.#report({ claimedTask, report, hasSentToPlatform: false }, claimed);
  }

  async #report(run: ReportedRun, claimed: ClaimedPageSync): Promise<ClaimedTaskEnding> {
    try {
      return await this.#sendReport(run, claimed);
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
      return ClaimedTaskEnding.NOT_DONE;
    }
  }

  async #sendReport(
    { claimedTask, hasSentToPlatform, report }: ReportedRun,
    { pageSyncToSend }: Pick<ClaimedPageSync, 'pageSyncToSend'>,
  ): Promise<ClaimedTaskEnding> {
    const { newWork, taskServer } = this.#ports;
    const answer = await taskServer.reportPageSyncResult(claimedTask, report);
    if (!answer.isDelivered || answer.isSkipped) return ClaimedTaskEnding.NOT_DONE;
    // What was sold here is still on sale elsewhere.
    const isSold =
      report.kind === PageSyncReportKind.PAGE_OBSERVED &&
      report.observationKind === PageObservationKind.SOLD;
    // What can't be deleted sells on until it is stopped.
    const isToBeStopped =
      report.kind === PageSyncReportKind.RELEASED &&
      report.lastFailure !== null &&
      pageSyncToSend.shouldDeleteProduct;
    if (isSold || isToBeStopped) newWork.receiveNewWork();
    if (report.kind !== PageSyncReportKind.FINISHED || report.shouldSendAgain) {
      return ClaimedTaskEnding.NOT_DONE;
    }
    return hasSentToPlatform ? ClaimedTaskEnding.DONE : ClaimedTaskEnding.DONE_WITHOUT_SENDING;
  }
}
