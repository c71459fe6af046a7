import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  attachIntervalJobStates,
  bringIntervalJobForward,
  bringIntervalJobForwardUnlessFailing,
  decideIntervalJobsToStart,
  finishIntervalJobRun,
  IntervalJobRunOutcome,
  type IntervalJobState,
  IntervalJobStatusKind,
  returnIntervalJobsLeftQueue,
} from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import {
  type CategoryInferenceLoginDeclaration,
  categoryInferenceIntervalJobsOf,
  type InboxListDeclaration,
  intervalJobsOfSeller,
  platformCodeToCheckLoginAtRun,
  queuedJobOfIntervalJob,
  queuedJobsOfIntervalJobs,
} from '#executor/jobs/intervalJobs/intervalJobs.ts';
import type { IntervalShortening } from '#executor/jobs/intervalJobs/intervalShortening.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type IntervalJob,
  intervalJobOf,
  JobKind,
  type QueuedJob,
} from '#executor/jobs/queue/jobKinds.ts';
import type { JobQueue } from '#executor/jobs/queue/jobQueue.ts';
import { reconcileIntervalJobsOf } from '#executor/jobs/reconcile/reconcileRoundJobPolicy.ts';
import type { ConfirmedAccounts } from './confirmedAccounts.ts';

export type IntervalJobSettings = {
  /** Marketplaces whose login is checked also without an account. */
  readonly selectedPlatformCodes: readonly string[];
  readonly inboxListDeclarations: readonly InboxListDeclaration[];
  readonly categoryInferenceLoginDeclarations: readonly CategoryInferenceLoginDeclaration[];
  readonly intervalShortening: IntervalShortening;
};

export type IntervalJobPlanningPorts = Pick<
  JobPorts,
  'clock' | 'jobFailures' | 'platformAdapters'
> & {
  readonly accounts: Pick<ConfirmedAccounts, 'all' | 'loggedInAccountIds'>;
  readonly jobQueue: {
    readonly current: () => JobQueue;
    readonly addJobs: (jobs: readonly QueuedJob[]) => void;
  };
  readonly appSessionActivity: { readonly countJobRun: (jobKind: JobKind) => void };
  readonly settlementImports: { readonly settleRunsOfJobsLeftQueue: () => void };
  /** The jobs that run beside the queue. */
  readonly runsWithoutAccount: {
    readonly sendCountedAppMetrics: () => Promise<IntervalJobRunOutcome>;
    readonly runLoginCheckAndReport: (platformCode: string) => Promise<void>;
    readonly resendQueuedReports: () => Promise<void>;
  };
  readonly isRefusingNewWork: () => boolean;
};

/** Starts what is to run again and again, and knows when each is due next. */
export class IntervalJobPlanning {
  readonly #ports: IntervalJobPlanningPorts;
  readonly #settings: IntervalJobSettings;
  #states: readonly IntervalJobState[] = [];

  constructor(ports: IntervalJobPlanningPorts, settings: IntervalJobSettings) {
    this.#ports = ports;
    this.#settings = settings;
  }

  planIntervalJobs(): void {
    const { clock, isRefusingNewWork, jobQueue, settlementImports } = this.#ports;
    if (isRefusingNewWork()) return;
    const now = clock.now();
    const returned = returnIntervalJobsLeftQueue(this.#states, jobQueue.current(), now);
    const attached = attachIntervalJobStates(this.#currentIntervalJobs(), returned, now);
    const { intervalJobStates, intervalJobsToStart } = decideIntervalJobsToStart(attached, now);
    this.#states = intervalJobStates;
    for (const intervalJob of intervalJobsToStart) this.#startIntervalJob(intervalJob);
    settlementImports.settleRunsOfJobsLeftQueue();
  }

  planReportingFailure(): void {
    try {
      this.planIntervalJobs();
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  /** The interval jobs that run in the queue, each with the account that it has now. */
  currentQueuedJobs(): readonly QueuedJob[] {
    return queuedJobsOfIntervalJobs(this.#currentIntervalJobs());
  }

  /** Runs it, and decides by its outcome when it is due again. */
  async runIntervalJob(
    { jobIdentity, jobKind }: Pick<IntervalJob, 'jobIdentity' | 'jobKind'>,
    run: () => Promise<IntervalJobRunOutcome>,
  ): Promise<void> {
    const { jobFailures } = this.#ports;
    try {
      let outcome = IntervalJobRunOutcome.FAILED;
      try {
        outcome = await run();
      } catch (failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
      }
      this.finishIntervalJob({ jobIdentity, jobKind }, outcome);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  finishIntervalJob(
    { jobIdentity, jobKind }: Pick<IntervalJob, 'jobIdentity' | 'jobKind'>,
    outcome: IntervalJobRunOutcome,
  ): void {
    const { appSessionActivity, clock } = this.#ports;
    appSessionActivity.countJobRun(jobKind);
    this.#states = finishIntervalJobRun(
      this.#states,
      { jobIdentity, outcome, finishedAt: clock.now() },
      this.#settings.intervalShortening,
    );
  }

  /** Null when no account of the marketplace is left. */
  platformCodeToCheckLogin({ jobIdentity }: Pick<QueuedJob, 'jobIdentity'>): string | null {
    return platformCodeToCheckLoginAtRun(this.#ports.accounts.all, this.#states, jobIdentity);
  }

  hasLoginCheckOf(platformCode: string): boolean {
    return this.#states.some(({ intervalJob }) => isLoginCheckOf(intervalJob, platformCode));
  }

  isLoginCheckQueuedOrRunning(platformCode: string): boolean {
    return this.#states.some(
      ({ intervalJob, kind }) =>
        kind === IntervalJobStatusKind.QUEUED_OR_RUNNING &&
        isLoginCheckOf(intervalJob, platformCode),
    );
  }

  readonly bringLoginCheckForward = (platformCode: string): void => {
    this.#bringForward(
      (intervalJob) => isLoginCheckOf(intervalJob, platformCode),
      bringIntervalJobForward,
    );
    this.planReportingFailure();
  };

  /** For every marketplace, unless one is named. */
  bringCategoryInferenceForward(platformCode?: string): void {
    const accountIds = new Set(
      this.#ports.accounts.all
        .filter((account) => platformCode === undefined || account.platformCode === platformCode)
        .map(({ platformAccountId }) => platformAccountId),
    );
    this.#bringForward(
      ({ jobKind, platformAccountId = '' }) =>
        jobKind === JobKind.CATEGORY_INFERENCE && accountIds.has(platformAccountId),
      bringIntervalJobForwardUnlessFailing,
    );
  }

  #bringForward(
    isConcerned: (intervalJob: IntervalJob) => boolean,
    bringForward: typeof bringIntervalJobForward,
  ): void {
    const now = this.#ports.clock.now();
    for (const { intervalJob } of this.#states) {
      if (isConcerned(intervalJob)) {
        this.#states = bringForward(this.#states, intervalJob.jobIdentity, now);
      }
    }
  }

  #currentIntervalJobs(): readonly IntervalJob[] {
    const { accounts, jobQueue, platformAdapters } = this.#ports;
    const { categoryInferenceLoginDeclarations, inboxListDeclarations, selectedPlatformCodes } =
      this.#settings;
    const loggedInAccountIds = accounts.loggedInAccountIds();
    // A job may go on for an account that the seller has logged out of.
    const accountIdsAtWork = jobQueue
      .current()
      .jobsInProgress.filter(({ isStartedWithoutLogin }) => !isStartedWithoutLogin)
      .map(({ platformAccountId }) => platformAccountId);
    return [
      ...intervalJobsOfSeller(accounts.all, selectedPlatformCodes, inboxListDeclarations, [
        ...accountIdsAtWork,
        ...loggedInAccountIds,
      ]),
      ...categoryInferenceIntervalJobsOf(
        accounts.all,
        categoryInferenceLoginDeclarations,
        loggedInAccountIds,
      ),
      ...reconcileIntervalJobsOf(
        accounts.all,
        platformCodesWithReconcile(platformAdapters),
        loggedInAccountIds,
      ),
      intervalJobOf(JobKind.APP_METRICS_SEND),
    ];
  }

  /** Doesn't throw when the queue refuses a job: the other due ones count as started already. */
  #startIntervalJob(intervalJob: IntervalJob): void {
    const { jobFailures, jobQueue } = this.#ports;
    const queuedJob = queuedJobOfIntervalJob(intervalJob);
    if (!queuedJob) {
      void this.runIntervalJob(intervalJob, () => this.#runWithoutAccount(intervalJob));
      return;
    }
    try {
      jobQueue.addJobs([queuedJob]);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  async #runWithoutAccount({ jobKind, platformCode }: IntervalJob): Promise<IntervalJobRunOutcome> {
    const { runsWithoutAccount } = this.#ports;
    if (jobKind === JobKind.APP_METRICS_SEND) return runsWithoutAccount.sendCountedAppMetrics();
    if (jobKind === JobKind.RESULT_RESEND) await runsWithoutAccount.resendQueuedReports();
    if (jobKind === JobKind.LOGIN_CHECK && platformCode !== undefined) {
      await runsWithoutAccount.runLoginCheckAndReport(platformCode);
    }
    return IntervalJobRunOutcome.SUCCEEDED;
  }
}

function isLoginCheckOf(intervalJob: IntervalJob, platformCode: string): boolean {
  return intervalJob.jobKind === JobKind.LOGIN_CHECK && intervalJob.platformCode === platformCode;
}

function platformCodesWithReconcile(
  platformAdapters: ReadonlyMap<string, PlatformAdapter>,
): ReadonlySet<string> {
  return new Set(
    [...platformAdapters]
      .filter(([, { reconcileReading }]) => reconcileReading !== null)
      .map(([platformCode]) => platformCode),
  );
}
