import { JobKind, type QueuedJob, QueuedJobEnding } from '#executor/jobs/queue/jobKinds.ts';
import { CallerMistakeError, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import { taskSendingJobOf } from '../shared/taskSendingJobs.ts';
import { SettlementImportErrorNumber } from './settlementImportErrorNumber.ts';
import {
  decideSettlementImportPlan,
  isSettlementSourceHistory,
  type SettlementImportHistory,
  SettlementImportPlanKind,
  SettlementImportTrigger,
} from './settlementImportPlan.ts';
import {
  type ImportedStatus,
  isStatusAwaitingLogin,
  notImportedStatusOf,
  SETTLEMENT_AWAITING_LOGIN_CHECK,
  SETTLEMENT_IMPORTING,
  SettlementImportGuidance,
  type SettlementImportStatus,
  SettlementImportStatusKind,
  statusOfNotRunPlan,
  statusWithinInterval,
  statusWithOrderedDatesLeft,
} from './settlementImportStatus.ts';
import {
  SettlementImportOrderedDateReading,
  type SettlementOrderedDateReadingPorts,
  type SettlementOrderedDateServer,
} from './settlementOrderedDateReading.ts';
import {
  importSettlementSource,
  type PlannedSettlementImport,
  type SettlementSourceImportPorts,
} from './settlementSourceImport.ts';
import {
  type SettlementSourceAccounts,
  SettlementSourceLogins,
  type SourceLogin,
} from './settlementSourceLogins.ts';

export type SettlementImportServer = SettlementOrderedDateServer &
  SettlementSourceImportPorts['settlementImportServer'];

export type SettlementImportPorts = SettlementOrderedDateReadingPorts &
  SettlementSourceImportPorts & {
    readonly settlementImportServer: SettlementImportServer;
    readonly clock: Pick<JobClock, 'serverNow'>;
    readonly sourceAccounts: SettlementSourceAccounts;
    readonly settlementImportQueue: {
      readonly addQueuedJobs: (jobs: readonly QueuedJob[]) => void;
      readonly isJobWaitingOrInProgress: (job: QueuedJob) => boolean;
    };
  };

export type SettlementImportStatuses = {
  readonly historyReadingErrorNumber: string | null;
  readonly statusesByPlatform: ReadonlyMap<string, SettlementImportStatus>;
};

type PlannedImport = PlannedSettlementImport & { readonly trigger: SettlementImportTrigger };

export function settlementImportJobOf(platformAccountId: string): QueuedJob {
  return taskSendingJobOf(platformAccountId, JobKind.SETTLEMENT_IMPORT);
}

/** Brings the marketplaces' settlements to the server. Marketplaces that share a login share a source. */
export class SettlementImportRun {
  readonly #ports: SettlementImportPorts;
  readonly #logins: SettlementSourceLogins;
  readonly #orderedDateReading: SettlementImportOrderedDateReading;
  readonly #statusBySource = new Map<string, SettlementImportStatus>();
  readonly #latestImportBySource = new Map<string, ImportedStatus>();
  readonly #triggerAwaitingLoginBySource = new Map<string, SettlementImportTrigger>();
  readonly #loginAtPlanBySource = new Map<string, SourceLogin>();
  readonly #accountIdAtReadingBySource = new Map<string, string | null>();
  readonly #lastImportedAccountIdBySource = new Map<string, string>();
  readonly #plannedImportByAccountId = new Map<string, PlannedImport>();
  readonly #accountIdsInTurn = new Set<string>();
  /** Their jobs may still wait in the queue, with nothing to do. */
  readonly #accountIdsEndedByStop = new Set<string>();
  #lastImportHistories: readonly SettlementImportHistory[] = [];
  #historyReadingErrorNumber: string | null = null;
  #callersWaitingForResults: (() => void)[] = [];
  #isExecutorStopped = false;

  constructor(ports: SettlementImportPorts) {
    this.#ports = ports;
    this.#logins = new SettlementSourceLogins(
      ports.sourceAccounts,
      () => this.#lastImportHistories,
    );
    this.#orderedDateReading = new SettlementImportOrderedDateReading(ports);
  }

  /** Ends when all is planned; the imports follow as jobs. */
  async requestSettlementImportNow(trigger: SettlementImportTrigger): Promise<void> {
    const reading = this.#isExecutorStopped
      ? null
      : await this.#ports.settlementImportServer.readSettlementImportHistories();
    // The stop may have come during the reading.
    if (!reading || this.#isExecutorStopped) {
      this.#historyReadingErrorNumber =
        SettlementImportErrorNumber.EXECUTOR_STOPPED_BEFORE_SETTLEMENT_IMPORT.number;
      return;
    }
    if (!reading.isDelivered) {
      this.#historyReadingErrorNumber =
        reading.refusedErrorNumber ??
        SettlementImportErrorNumber.IMPORT_HISTORY_NOT_DELIVERED.number;
      return;
    }
    this.#historyReadingErrorNumber = null;
    this.#lastImportHistories = reading.historiesOfPlatforms;
    for (const history of this.#sourceHistories()) {
      const { platformCode } = history;
      const { platformAccountId } = this.#logins.loginOf(platformCode);
      this.#accountIdAtReadingBySource.set(platformCode, platformAccountId);
      this.#planSource(trigger, history);
    }
  }

  /** After a change of a marketplace's login. */
  replanSourcesAwaitingLogin(): void {
    for (const history of this.#sourcesAwaitingLogin()) this.#replanSource(history);
  }

  resumeImportsBecauseExecutorStarted(): void {
    this.#isExecutorStopped = false;
  }

  endImportsBecauseExecutorStopped(): void {
    this.#isExecutorStopped = true;
    const readingAccountIds = this.#orderedDateReading.readingAccountIds();
    for (const accountId of [...readingAccountIds, ...this.#plannedImportByAccountId.keys()]) {
      if (!this.#accountIdsInTurn.has(accountId)) this.#accountIdsEndedByStop.add(accountId);
    }
    for (const accountId of readingAccountIds) this.#endOrderedDateReadingOf(accountId);
    for (const accountId of [...this.#plannedImportByAccountId.keys()]) {
      this.#endPlannedImportOf(
        accountId,
        SettlementImportGuidance.IMPORT_AGAIN,
        SettlementImportErrorNumber.EXECUTOR_STOPPED_BEFORE_SETTLEMENT_IMPORT,
      );
    }
  }

  /** Waits as long as it takes; a stop of the executor ends every import. */
  async importAllBeforeTaxExport(): Promise<SettlementImportStatuses> {
    await this.requestSettlementImportNow(SettlementImportTrigger.BEFORE_TAX_EXPORT);
    this.settleRunsOfJobsLeftQueue();
    while (this.#isImporting()) {
      await new Promise<void>((resolve) => this.#callersWaitingForResults.push(resolve));
    }
    return this.readSettlementImportStatuses();
  }

  readSettlementImportStatuses(): SettlementImportStatuses {
    this.settleRunsOfJobsLeftQueue();
    const leftCounts = this.#orderedDateReading.orderedDatesLeftCountsBySource();
    const statusesByPlatform = new Map<string, SettlementImportStatus>();
    for (const { platformCode, representativePlatformCode } of this.#lastImportHistories) {
      const status = this.#statusBySource.get(representativePlatformCode);
      if (!status) continue;
      const shownStatus = statusWithOrderedDatesLeft(status, leftCounts.get(platformCode));
      statusesByPlatform.set(
        platformCode,
        this.#logins.isReadByAnotherLogin(platformCode, representativePlatformCode)
          ? notImportedStatusOf(
              { lastCleanImport: null },
              SettlementImportGuidance.LOG_IN_AGAIN,
              SettlementImportErrorNumber.SOURCE_LOGGED_OUT_ON_THIS_DEVICE.number,
            )
          : shownStatus,
      );
    }
    return { historyReadingErrorNumber: this.#historyReadingErrorNumber, statusesByPlatform };
  }

  /** The queue drops the jobs of an account that is logged out. */
  settleRunsOfJobsLeftQueue(): void {
    const hasLeftQueue = (accountId: string): boolean => !this.#isJobQueuedOf(accountId);
    for (const accountId of this.#orderedDateReading.readingAccountIds().filter(hasLeftQueue)) {
      this.#endOrderedDateReadingOf(accountId);
    }
    for (const accountId of [...this.#plannedImportByAccountId.keys()].filter(hasLeftQueue)) {
      this.#endPlannedImportOf(
        accountId,
        SettlementImportGuidance.LOG_IN_AGAIN,
        SettlementImportErrorNumber.SOURCE_LOGGED_OUT_ON_THIS_DEVICE,
      );
    }
    if (this.#isExecutorStopped) return;
    // A new account counts as logged in only from the confirmation after its login on.
    for (const history of this.#sourceHistories()) {
      if (this.#hasLoginChangedSincePlan(history)) this.#replanSource(history);
    }
  }

  async runSettlementImportOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<QueuedJobEnding> {
    this.#accountIdsInTurn.add(platformAccountId);
    try {
      return this.#orderedDateReading.isReadingOrderedDatesOf(platformAccountId)
        ? await this.#readNextSliceOf(platformAccountId)
        : await this.#runPlannedImportOf(platformAccountId);
    } finally {
      this.#accountIdsInTurn.delete(platformAccountId);
    }
  }

  readonly #isJobQueuedOf = (accountId: string): boolean =>
    this.#ports.settlementImportQueue.isJobWaitingOrInProgress(settlementImportJobOf(accountId));

  #sourceHistories(): readonly SettlementImportHistory[] {
    return this.#lastImportHistories.filter(isSettlementSourceHistory);
  }

  #sourcesAwaitingLogin(): readonly SettlementImportHistory[] {
    if (this.#isExecutorStopped) return [];
    return this.#sourceHistories().filter(({ platformCode }) =>
      isStatusAwaitingLogin(this.#statusBySource.get(platformCode)),
    );
  }

  #hasLoginChangedSincePlan({ platformCode }: SettlementImportHistory): boolean {
    const atPlan = this.#loginAtPlanBySource.get(platformCode);
    if (!atPlan) return false;
    const { loginStatus, platformAccountId } = this.#logins.loginOf(platformCode);
    const isOtherLogin =
      loginStatus === LoginStatus.LOGGED_IN &&
      platformAccountId !== atPlan.platformAccountId &&
      this.#logins.statusOf(atPlan.platformAccountId) === LoginStatus.LOGGED_OUT;
    return (
      isOtherLogin ||
      // A source that refused a login which still holds would refuse it again and again.
      (isStatusAwaitingLogin(this.#statusBySource.get(platformCode)) &&
        atPlan.loginStatus !== LoginStatus.LOGGED_IN &&
        loginStatus !== atPlan.loginStatus)
    );
  }

  #replanSource(history: SettlementImportHistory): void {
    const trigger = this.#triggerAwaitingLoginBySource.get(history.platformCode);
    this.#planSource(trigger ?? SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED, history);
  }

  /** What was imported from another account says nothing about the settlements of this one. */
  #historyOfAccount(
    history: SettlementImportHistory,
    platformAccountId: string | null,
  ): SettlementImportHistory {
    const { platformCode } = history;
    const hasOtherLogin = this.#logins
      .accountIdsOf(platformCode)
      .some((accountId) => this.#logins.statusOf(accountId) === LoginStatus.LOGGED_OUT);
    // The server doesn't tell by which of the logins its latest import came.
    const importedAccountId = hasOtherLogin
      ? this.#lastImportedAccountIdBySource.get(platformCode)
      : (this.#accountIdAtReadingBySource.get(platformCode) ?? platformAccountId);
    return importedAccountId === platformAccountId
      ? history
      : { ...history, lastImport: null, lastCleanImport: null };
  }

  #planSource(trigger: SettlementImportTrigger, history: SettlementImportHistory): void {
    const { clock } = this.#ports;
    const { platformCode } = history;
    const queuedAccountIds = this.#logins.accountIdsOf(platformCode).filter(this.#isJobQueuedOf);
    if (queuedAccountIds.some((one) => !this.#accountIdsEndedByStop.has(one))) return;
    const login = this.#logins.loginOf(platformCode);
    this.#loginAtPlanBySource.set(platformCode, login);
    const importHistory = this.#historyOfAccount(history, login.platformAccountId);
    const plan = decideSettlementImportPlan({
      trigger,
      importHistoryOfSource: importHistory,
      activePlatformAccountId: login.platformAccountId,
      sourceLoginStatus: login.loginStatus,
      now: clock.serverNow(),
    });
    this.#triggerAwaitingLoginBySource.delete(platformCode);
    switch (plan.kind) {
      case SettlementImportPlanKind.RUN:
        this.#queueImport({ ...plan, importHistory, trigger });
        return;
      case SettlementImportPlanKind.WITHIN_INTERVAL:
        this.#keepStatus(
          platformCode,
          statusWithinInterval(history, this.#latestImportBySource.get(platformCode)),
        );
        return;
      case SettlementImportPlanKind.AWAITING_LOGIN_CHECK:
        this.#triggerAwaitingLoginBySource.set(platformCode, trigger);
        this.#keepStatus(platformCode, SETTLEMENT_AWAITING_LOGIN_CHECK);
        return;
      case SettlementImportPlanKind.NOT_RUN:
        this.#keepStatus(platformCode, statusOfNotRunPlan(plan, history));
    }
  }

  #queueImport(planned: PlannedImport): void {
    const { importHistory, platformAccountId } = planned;
    this.#plannedImportByAccountId.set(platformAccountId, planned);
    this.#accountIdsEndedByStop.delete(platformAccountId);
    this.#statusBySource.set(importHistory.platformCode, SETTLEMENT_IMPORTING);
    if (this.#isJobQueuedOf(platformAccountId)) return;
    this.#ports.settlementImportQueue.addQueuedJobs([settlementImportJobOf(platformAccountId)]);
  }

  async #runPlannedImportOf(platformAccountId: string): Promise<QueuedJobEnding> {
    const planned = this.#plannedImportByAccountId.get(platformAccountId);
    if (!planned) {
      if (this.#accountIdsEndedByStop.delete(platformAccountId)) return QueuedJobEnding.FINISHED;
      throw new CallerMistakeError(SettlementImportErrorNumber.SETTLEMENT_IMPORT_JOB_WITHOUT_PLAN, {
        platformAccountId,
      });
    }
    const { importHistory } = planned;
    const { platformCode } = importHistory;
    // The server may take it, and its answer get lost: then nobody knows whose import is the latest.
    if (this.#lastImportedAccountIdBySource.get(platformCode) !== platformAccountId) {
      this.#lastImportedAccountIdBySource.delete(platformCode);
    }
    const { isAccepted, status } = await this.#importPlanned(planned);
    if (isAccepted) this.#lastImportedAccountIdBySource.set(platformCode, platformAccountId);
    let isReadingOrderedDates = false;
    try {
      isReadingOrderedDates =
        isAccepted &&
        !this.#isExecutorStopped &&
        (await this.#orderedDateReading.startOrderedDateReading({
          platformAccountId,
          importHistory,
          statusAfterReading: status,
        })) &&
        !this.#isExecutorStopped;
    } finally {
      if (!isReadingOrderedDates) {
        this.#orderedDateReading.endReadingOf(platformAccountId);
        this.#keepStatus(platformCode, status);
      }
    }
    return isReadingOrderedDates ? QueuedJobEnding.CONTINUE : QueuedJobEnding.FINISHED;
  }

  async #importPlanned(planned: PlannedImport): ReturnType<typeof importSettlementSource> {
    const { importHistory, platformAccountId } = planned;
    try {
      const isLoggedIn = () => this.#logins.statusOf(platformAccountId) === LoginStatus.LOGGED_IN;
      const imported = await importSettlementSource(this.#ports, planned, isLoggedIn);
      if (imported.status === SETTLEMENT_AWAITING_LOGIN_CHECK) this.#planAgainAfterLogin(planned);
      return imported;
    } catch (failure) {
      const { number } = SettlementImportErrorNumber.SETTLEMENT_IMPORT_FAILED_UNEXPECTEDLY;
      this.#keepStatus(
        importHistory.platformCode,
        notImportedStatusOf(importHistory, SettlementImportGuidance.BEING_FIXED, number),
      );
      throw failure;
    } finally {
      this.#plannedImportByAccountId.delete(platformAccountId);
    }
  }

  #planAgainAfterLogin({ importHistory, platformAccountId, trigger }: PlannedImport): void {
    const { platformCode } = importHistory;
    const loginStatus = LoginStatus.UNDETERMINED;
    this.#loginAtPlanBySource.set(platformCode, { platformAccountId, loginStatus });
    this.#triggerAwaitingLoginBySource.set(platformCode, trigger);
  }

  async #readNextSliceOf(platformAccountId: string): Promise<QueuedJobEnding> {
    try {
      const finished = await this.#orderedDateReading.readNextSliceOf(platformAccountId);
      if (!finished) return QueuedJobEnding.CONTINUE;
      this.#keepStatus(finished.sourcePlatformCode, finished.statusAfterReading);
      return QueuedJobEnding.FINISHED;
    } catch (failure) {
      this.#endOrderedDateReadingOf(platformAccountId);
      throw failure;
    }
  }

  #endOrderedDateReadingOf(platformAccountId: string): void {
    const ended = this.#orderedDateReading.endReadingOf(platformAccountId);
    if (ended) this.#keepStatus(ended.sourcePlatformCode, ended.statusAfterReading);
  }

  #endPlannedImportOf(
    platformAccountId: string,
    guidance: SettlementImportGuidance,
    { number }: ErrorNumberEntry,
  ): void {
    const planned = this.#plannedImportByAccountId.get(platformAccountId);
    if (!planned) return;
    const { importHistory } = planned;
    this.#plannedImportByAccountId.delete(platformAccountId);
    this.#keepStatus(
      importHistory.platformCode,
      notImportedStatusOf(importHistory, guidance, number),
    );
  }

  #keepStatus(sourcePlatformCode: string, status: SettlementImportStatus): void {
    this.#statusBySource.set(sourcePlatformCode, status);
    if (status.kind === SettlementImportStatusKind.IMPORTED) {
      this.#latestImportBySource.set(sourcePlatformCode, status);
    }
    if (this.#isImporting()) return;
    const callers = this.#callersWaitingForResults;
    this.#callersWaitingForResults = [];
    for (const release of callers) release();
  }

  #isImporting(): boolean {
    return [...this.#statusBySource.values()].some(
      ({ kind }) => kind === SettlementImportStatusKind.IMPORTING,
    );
  }
}
