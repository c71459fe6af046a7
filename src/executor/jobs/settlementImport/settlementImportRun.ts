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

type SourceState = {
  status: SettlementImportStatus | null;
  latestImport: ImportedStatus | null;
  loginAtPlan: SourceLogin | null;
  triggerAwaitingLogin: SettlementImportTrigger | null;
  accountIdAtReading: string | null;
  /** Undefined while nobody knows; null would match a source that has no account. */
  lastImportedAccountId: string | undefined;
};

type AccountState = {
  plannedImport: PlannedImport | null;
  isInTurn: boolean;
  /** The import's job may still wait in the queue, with nothing to do. */
  isEndedByStop: boolean;
};

export function settlementImportJobOf(platformAccountId: string): QueuedJob {
  return taskSendingJobOf(platformAccountId, JobKind.SETTLEMENT_IMPORT);
}

/** Brings the marketplaces' settlements to the server. Marketplaces that share a login share a source. */
export class SettlementImportRun {
  readonly #ports: SettlementImportPorts;
  readonly #logins: SettlementSourceLogins;
  readonly #orderedDateReading: SettlementImportOrderedDateReading;
  readonly #sources = new Map<string, SourceState>();
  readonly #accounts = new Map<string, AccountState>();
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
      this.#sourceOf(platformCode).accountIdAtReading = platformAccountId;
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
    const plannedAccountIds = this.#plannedAccountIds();
    for (const accountId of [...readingAccountIds, ...plannedAccountIds]) {
      const account = this.#accountOf(accountId);
      if (!account.isInTurn) account.isEndedByStop = true;
    }
    for (const accountId of readingAccountIds) this.#endOrderedDateReadingOf(accountId);
    for (const accountId of plannedAccountIds) {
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
      const { status } = this.#sourceOf(representativePlatformCode);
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
    for (const accountId of this.#plannedAccountIds().filter(hasLeftQueue)) {
      const { plannedImport } = this.#accountOf(accountId);
      // The import is planned again, since no source has refused it.
      if (plannedImport) this.#planAgainAfterLogin(plannedImport);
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
    const account = this.#accountOf(platformAccountId);
    account.isInTurn = true;
    try {
      return this.#orderedDateReading.isReadingOrderedDatesOf(platformAccountId)
        ? await this.#readNextSliceOf(platformAccountId)
        : await this.#runPlannedImportOf(platformAccountId);
    } finally {
      account.isInTurn = false;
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
      isStatusAwaitingLogin(this.#sourceOf(platformCode).status),
    );
  }

  #hasLoginChangedSincePlan({ platformCode }: SettlementImportHistory): boolean {
    const { loginAtPlan: atPlan, status } = this.#sourceOf(platformCode);
    if (!atPlan) return false;
    const { loginStatus, platformAccountId } = this.#logins.loginOf(platformCode);
    const isOtherLogin =
      loginStatus === LoginStatus.LOGGED_IN &&
      platformAccountId !== atPlan.platformAccountId &&
      this.#logins.statusOf(atPlan.platformAccountId) === LoginStatus.LOGGED_OUT;
    return (
      isOtherLogin ||
      // A source that refused a login which still holds would refuse it again and again.
      (isStatusAwaitingLogin(status) &&
        atPlan.loginStatus !== LoginStatus.LOGGED_IN &&
        loginStatus !== atPlan.loginStatus)
    );
  }

  #replanSource(history: SettlementImportHistory): void {
    const { triggerAwaitingLogin } = this.#sourceOf(history.platformCode);
    this.#planSource(
      triggerAwaitingLogin ?? SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED,
      history,
    );
  }

  /** What was imported from another account says nothing about the settlements of this one. */
  #historyOfAccount(
    history: SettlementImportHistory,
    platformAccountId: string | null,
  ): SettlementImportHistory {
    const { platformCode } = history;
    const { accountIdAtReading, lastImportedAccountId } = this.#sourceOf(platformCode);
    const hasOtherLogin = this.#logins
      .accountIdsOf(platformCode)
      .some((accountId) => this.#logins.statusOf(accountId) === LoginStatus.LOGGED_OUT);
    // The server doesn't tell by which of the logins its latest import came.
    const importedAccountId = hasOtherLogin
      ? lastImportedAccountId
      : (accountIdAtReading ?? platformAccountId);
    return importedAccountId === platformAccountId
      ? history
      : { ...history, lastImport: null, lastCleanImport: null };
  }

  #planSource(trigger: SettlementImportTrigger, history: SettlementImportHistory): void {
    const { clock } = this.#ports;
    const { platformCode } = history;
    const queuedAccountIds = this.#logins.accountIdsOf(platformCode).filter(this.#isJobQueuedOf);
    if (queuedAccountIds.some((one) => !this.#accountOf(one).isEndedByStop)) return;
    const login = this.#logins.loginOf(platformCode);
    const source = this.#sourceOf(platformCode);
    source.loginAtPlan = login;
    const importHistory = this.#historyOfAccount(history, login.platformAccountId);
    const plan = decideSettlementImportPlan({
      trigger,
      importHistoryOfSource: importHistory,
      activePlatformAccountId: login.platformAccountId,
      sourceLoginStatus: login.loginStatus,
      now: clock.serverNow(),
    });
    source.triggerAwaitingLogin = null;
    switch (plan.kind) {
      case SettlementImportPlanKind.RUN:
        this.#queueImport({ ...plan, importHistory, trigger });
        return;
      case SettlementImportPlanKind.WITHIN_INTERVAL:
        this.#keepStatus(platformCode, statusWithinInterval(history, source.latestImport));
        return;
      case SettlementImportPlanKind.AWAITING_LOGIN_CHECK:
        source.triggerAwaitingLogin = trigger;
        this.#keepStatus(platformCode, SETTLEMENT_AWAITING_LOGIN_CHECK);
        return;
      case SettlementImportPlanKind.NOT_RUN:
        this.#keepStatus(platformCode, statusOfNotRunPlan(plan, history));
    }
  }

  #queueImport(planned: PlannedImport): void {
    const { importHistory, platformAccountId } = planned;
    const account = this.#accountOf(platformAccountId);
    account.plannedImport = planned;
    account.isEndedByStop = false;
    this.#sourceOf(importHistory.platformCode).status = SETTLEMENT_IMPORTING;
    if (this.#isJobQueuedOf(platformAccountId)) return;
    this.#ports.settlementImportQueue.addQueuedJobs([settlementImportJobOf(platformAccountId)]);
  }

  async #runPlannedImportOf(platformAccountId: string): Promise<QueuedJobEnding> {
    const account = this.#accountOf(platformAccountId);
    const planned = account.plannedImport;
    if (!planned) {
      if (account.isEndedByStop) {
        account.isEndedByStop = false;
        return QueuedJobEnding.FINISHED;
      }
      throw new CallerMistakeError(SettlementImportErrorNumber.SETTLEMENT_IMPORT_JOB_WITHOUT_PLAN, {
        platformAccountId,
      });
    }
    const { importHistory } = planned;
    const { platformCode } = importHistory;
    // If the server's answer gets lost, nobody knows whose import is the latest.
    const source = this.#sourceOf(platformCode);
    if (source.lastImportedAccountId !== platformAccountId) {
      source.lastImportedAccountId = undefined;
    }
    const { isAccepted, status } = await this.#importPlanned(planned);
    if (isAccepted) source.lastImportedAccountId = platformAccountId;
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
      this.#accountOf(platformAccountId).plannedImport = null;
    }
  }

  #planAgainAfterLogin({ importHistory, platformAccountId, trigger }: PlannedImport): void {
    const source = this.#sourceOf(importHistory.platformCode);
    source.loginAtPlan = { platformAccountId, loginStatus: LoginStatus.UNDETERMINED };
    source.triggerAwaitingLogin = trigger;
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
    const account = this.#accountOf(platformAccountId);
    if (!account.plannedImport) return;
    const { importHistory } = account.plannedImport;
    account.plannedImport = null;
    this.#keepStatus(
      importHistory.platformCode,
      notImportedStatusOf(importHistory, guidance, number),
    );
  }

  #keepStatus(sourcePlatformCode: string, status: SettlementImportStatus): void {
    const source = this.#sourceOf(sourcePlatformCode);
    source.status = status;
    if (status.kind === SettlementImportStatusKind.IMPORTED) source.latestImport = status;
    if (this.#isImporting()) return;
    const callers = this.#callersWaitingForResults;
    this.#callersWaitingForResults = [];
    for (const release of callers) release();
  }

  #isImporting(): boolean {
    return [...this.#sources.values()].some(
      ({ status }) => status?.kind === SettlementImportStatusKind.IMPORTING,
    );
  }

  #plannedAccountIds(): readonly string[] {
    return [...this.#accounts].flatMap(([id, { plannedImport }]) => (plannedImport ? id : []));
  }

  #sourceOf(platformCode: string): SourceState {
    const known = this.#sources.get(platformCode);
    if (known) return known;
    const source: SourceState = {
      status: null,
      latestImport: null,
      loginAtPlan: null,
      triggerAwaitingLogin: null,
      accountIdAtReading: null,
      lastImportedAccountId: undefined,
    };
    this.#sources.set(platformCode, source);
    return source;
  }

  #accountOf(platformAccountId: string): AccountState {
    const known = this.#accounts.get(platformAccountId);
    if (known) return known;
    const account: AccountState = { plannedImport: null, isInTurn: false, isEndedByStop: false };
    this.#accounts.set(platformAccountId, account);
    return account;
  }
}
