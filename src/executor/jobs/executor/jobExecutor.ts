import { adapterTellingAnswers } from '#executor/jobs/adapterPorts/adapterOperationUnits.ts';
import { withAppMetricsCounting } from '#executor/jobs/appMetrics/appMetricsCounting.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { inboxListKindsDeclaredOf } from '#executor/jobs/inboxReading/inboxListReadingPolicy.ts';
import { shortenedMilliseconds } from '#executor/jobs/intervalJobs/intervalShortening.ts';
import { LISTING_CREATION_HOLD_MILLISECONDS_AFTER_LISTING_LIMITS } from '#executor/jobs/listingTasks/accountListingLimit.ts';
import { LoginNotConfirmedReasonCounting } from '#executor/jobs/login/loginNotConfirmedReasonCounting.ts';
import {
  loginCheckWaitingOf,
  PlatformLoginStates,
} from '#executor/jobs/login/platformLoginStates.ts';
import { ChangesUnderWay } from '#executor/jobs/queue/changesUnderWay.ts';
import { isJobWaitingOrInProgress } from '#executor/jobs/queue/jobQueue.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { salesListReadingIntervalsOfAccounts } from '../intervalJobs/salesListReadingPlan.ts';
import { SalesListPageReader } from '../salesLists/salesListPageReader.ts';
import { SalesListReadingLoop } from '../salesLists/salesListReadingLoop.ts';
import { BreakdownsOverContent } from '../shared/breakdownsOverContent.ts';
import {
  isSellingHeldByWritingRefusal,
  LoginStatus,
  SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
} from '../shared/loginStatePolicy.ts';
import { PlatformAnswers } from '../shared/platformAnswers.ts';
import type { ServerRead } from './confirmationPolicy.ts';
import { ConfirmationPoll } from './confirmationPoll.ts';
import { ConfirmedAccounts } from './confirmedAccounts.ts';
import { IntervalJobPlanning } from './intervalJobPlanning.ts';
import { JobExecutorStartOutcome, OperatingDeviceSwitchAnswerKind } from './jobExecutorOutcomes.ts';
import type { JobExecutorPorts, JobExecutorSettings } from './jobExecutorPorts.ts';
import { withJobPopulationReadingWatched } from './jobPopulationWatch.ts';
import { JobRunners, type RunnerPorts } from './jobRunners.ts';
import { LoginCheckReporting } from './loginCheckReporting.ts';
import {
  DeviceContactAnswerKind,
  OperatingDeviceSignalSending,
} from './operatingDeviceSignalSending.ts';
import { QueuedJobDispatch } from './queuedJobDispatch.ts';
import { ScreenOperationsOfExecutor } from './screenOperations.ts';

const PLANNING_INTERVAL_MILLISECONDS = 15_000;
const CONFIRMATION_CHECK_INTERVAL_MILLISECONDS = 30_000;
const START_RETRY_MILLISECONDS = 30_000;

/** Does everything that the server has to do at the marketplaces, while this PC is the main one. */
export class JobExecutor {
  /** What the screens ask for. */
  readonly screenOperations: ScreenOperationsOfExecutor;
  readonly #ports: JobExecutorPorts;
  readonly #settings: JobExecutorSettings;
  readonly #accounts: ConfirmedAccounts;
  readonly #loginStates: PlatformLoginStates;
  readonly #loginChecks: LoginCheckReporting;
  readonly #intervalJobs: IntervalJobPlanning;
  readonly #confirmationPoll: ConfirmationPoll;
  readonly #salesListLoop: SalesListReadingLoop;
  readonly #runners: JobRunners;
  readonly #dispatch: QueuedJobDispatch;
  readonly #signalSending: OperatingDeviceSignalSending;
  readonly #planningTimer: JobExecutorPorts['planningTimer'];
  readonly #changesUnderWay = new ChangesUnderWay();
  readonly #platformAnswers = new PlatformAnswers();
  readonly #stopWatchingForRequiredUpdate: () => void;

  #isStarted = false;
  #startingRound: Promise<JobExecutorStartOutcome> | null = null;
  /** Counts the starts, so that an answer from before the newest one can be told. */
  #operatingDeviceGeneration = 0;
  #isStopping = false;
  #isHaltedForUpdate = false;
  #stopRepeating: readonly (() => void)[] = [];

  constructor(givenPorts: JobExecutorPorts, settings: JobExecutorSettings) {
    const platformAdapters = new Map(
      [...givenPorts.platformAdapters].map(([platformCode, adapter]) => [
        platformCode,
        adapterTellingAnswers(adapter, (code) =>
          this.#platformAnswers.receiveAnswer(code, givenPorts.clock.now()),
        ),
      ]),
    );
    const ports = withJobPopulationReadingWatched(
      withAppMetricsCounting({ ...givenPorts, platformAdapters }),
    );
    const { clock, delayTimer, jobFailures } = ports;
    const { deviceId, intervalShortening, loginDeclarations } = settings;
    this.#ports = ports;
    this.#settings = settings;
    this.#planningTimer = {
      repeatEvery: (milliseconds, run) =>
        ports.planningTimer.repeatEvery(
          shortenedMilliseconds(milliseconds, intervalShortening),
          run,
        ),
    };
    const confirmationBringingForward = {
      requestConfirmationNow: () => this.#confirmationPoll.requestConfirmationNow(),
      confirmAnew: () => this.#confirmationPoll.confirmAnew(),
    };
    const jobQueue = {
      current: () => this.#salesListLoop.readJobQueue(),
      addJobs: (jobs: Parameters<SalesListReadingLoop['addQueuedJobs']>[0]) =>
        this.#salesListLoop.addQueuedJobs(jobs),
    };

    this.#loginStates = new PlatformLoginStates(
      loginDeclarations,
      {
        clock,
        loginCheck: {
          refreshToken: (platformCode) =>
            this.#changesUnderWay.refreshToken(platformCode, () =>
              this.#loginCheckOf(platformCode).refreshToken(platformCode),
            ),
          checkLogin: (platformCode, operations) =>
            this.#loginCheckOf(platformCode).checkLogin(platformCode, operations),
        },
        loginCheckBringingForward: {
          bringLoginCheckForward: (platformCode) =>
            this.#intervalJobs.bringLoginCheckForward(platformCode),
        },
        loginCheckWaiting: loginCheckWaitingOf(delayTimer),
        cookieWriting: ports.platformCookieWriting,
      },
      shortenedMilliseconds(SELLING_ATTEMPT_INTERVAL_MILLISECONDS, intervalShortening),
    );
    const declaredPlatformCodes = new Set(
      loginDeclarations.map(({ platformCode }) => platformCode),
    );
    this.#accounts = new ConfirmedAccounts({
      loginStateOf: (platformCode) =>
        declaredPlatformCodes.has(platformCode)
          ? this.#loginStates.loginStateOf(platformCode)
          : null,
      isLoginCheckOverdue: (platformCode) => this.#loginChecks.isLoginCheckOverdue(platformCode),
      isLoginAboutToChange: (platformCode) => this.#loginStates.isLoginAboutToChange(platformCode),
    });
    // A marketplace without an account isn't held: no login check may ever come to end that.
    ports.platformSendingHolds.holdWhile(
      (platformCode) =>
        declaredPlatformCodes.has(platformCode) &&
        this.#loginStates.isLoginAboutToChange(platformCode) &&
        this.#accounts.all.some((account) => account.platformCode === platformCode),
    );
    // What a hold kept waiting may be a withdrawal.
    ports.platformSendingHolds.onHoldEnd(() => this.#dispatch.receiveNewWork());
    this.#runners = new JobRunners(this.#runnerPorts(declaredPlatformCodes), deviceId);
    const settlementImports = this.#runners.settlementImportRun;
    this.#loginChecks = new LoginCheckReporting({
      ...ports,
      confirmationBringingForward,
      loginStates: this.#loginStates,
      notConfirmedReasons: new LoginNotConfirmedReasonCounting({
        ...ports,
        loginPageSnapshotReadingOf: (platformCode) =>
          platformAdapters.get(platformCode)?.loginCheck.loginPageSnapshotReading ?? null,
        hasLoggedInPlatformAccount: (platformCode) =>
          this.#accounts.all.some(
            (account) =>
              account.platformCode === platformCode && account.externalAccountId !== null,
          ),
      }),
      loginChecks: {
        isLoginCheckQueuedOrRunning: (platformCode) =>
          this.#intervalJobs.isLoginCheckQueuedOrRunning(platformCode),
        bringLoginCheckForward: (platformCode) =>
          this.#intervalJobs.bringLoginCheckForward(platformCode),
      },
      settlementImports,
      isRunning: () => this.isRunning(),
    });
    this.#intervalJobs = new IntervalJobPlanning(
      {
        ...ports,
        accounts: this.#accounts,
        jobQueue,
        settlementImports,
        runsWithoutAccount: {
          sendCountedAppMetrics: () => ports.appMetricsSending.sendCountedAppMetrics(),
          runLoginCheckAndReport: this.#loginChecks.runLoginCheckAndReport,
          resendQueuedReports: () => ports.listingReportDelivery.resendQueuedReports(),
        },
        isRefusingNewWork: () => this.isRefusingNewWork(),
      },
      settings,
    );
    this.#confirmationPoll = new ConfirmationPoll(
      {
        ...ports,
        confirmationServer: { confirm: this.#confirm },
        accounts: this.#accounts,
        jobQueue,
        intervalJobs: {
          reassignAccountsOfQueuedJobs: () =>
            this.#salesListLoop.reassignAccountsOfQueuedJobs(
              this.#intervalJobs.currentQueuedJobs(),
            ),
          bringCategoryInferenceForward: () => this.#intervalJobs.bringCategoryInferenceForward(),
          planIntervalJobs: () => this.#intervalJobs.planIntervalJobs(),
        },
        executorState: {
          isRunning: () => this.isRunning(),
          isRefusingNewWork: () => this.isRefusingNewWork(),
          operatingDeviceGeneration: () => this.#operatingDeviceGeneration,
        },
      },
      intervalShortening,
    );
    this.#dispatch = new QueuedJobDispatch({
      ...ports,
      accounts: this.#accounts,
      confirmationBringingForward,
      runners: this.#runners,
      intervalJobs: this.#intervalJobs,
      runLoginCheckAndReport: this.#loginChecks.runLoginCheckAndReport,
      readJobQueue: jobQueue.current,
      isExecutorRunning: () => this.isRunning(),
    });
    this.#salesListLoop = new SalesListReadingLoop({
      ...ports,
      newWork: this.#dispatch,
      planningTimer: this.#planningTimer,
      accountSalesLists: {
        listSalesListReadingIntervalsOfAccounts: () =>
          salesListReadingIntervalsOfAccounts(
            this.#accounts.all,
            settings.declaredSalesLists,
            intervalShortening,
          ),
        listLoggedInAccountIds: () => this.#accounts.accountIdsToWorkFor(),
        listLoginBeingCheckedAccountIds: () => this.#accounts.accountIdsToWorkForSoon(),
      },
      salesListReader: new SalesListPageReader({
        ...ports,
        accounts: this.#accounts,
        loginEvidence: this.#loginStates,
      }),
      taskSending: { sendTasks: this.#dispatch.sendQueuedJob },
      changesUnderWay: this.#changesUnderWay,
    });
    this.#signalSending = new OperatingDeviceSignalSending(
      {
        signalTimer: ports.signalTimer,
        jobFailures,
        operatingDeviceSignalServer: { registerDeviceContact: this.#registerDeviceContact },
        operatingDeviceTakeovers: { reportOperatingDeviceTakenOver: this.#standDown },
      },
      deviceId,
    );
    this.screenOperations = new ScreenOperationsOfExecutor({
      ...ports,
      confirmationBringingForward,
      accounts: this.#accounts,
      runners: this.#runners,
      loginStates: this.#loginStates,
      loginEvidence: this.#loginStates,
      loginChecks: this.#loginChecks,
      intervalJobs: this.#intervalJobs,
      jobQueue,
      declaredPlatformCodes,
      declaredSalesLists: settings.declaredSalesLists,
      isRunning: () => this.isRunning(),
    });
    this.#stopWatchingForRequiredUpdate = ports.updateRequirement.onUpdateRequired(() =>
      this.#haltForUpdate(),
    );
  }

  isRunning(): boolean {
    return this.#isStarted && !this.isRefusingNewWork();
  }

  isRefusingNewWork(): boolean {
    return this.#isStopping || this.#isHaltedForUpdate;
  }

  /** Makes this PC the main one on the server first. One request serves all who ask meanwhile. */
  start({ shouldTakeOver = false } = {}): Promise<JobExecutorStartOutcome> {
    this.#operatingDeviceGeneration += 1;
    if (this.#isStarted) {
      // A refused bulk sending stops by itself, and another PC may have been the main one for a moment.
      if (this.isRunning()) this.#runners.bulkOperationItemSending.startSending();
      return Promise.resolve(JobExecutorStartOutcome.STARTED);
    }
    this.#startingRound ??= this.#switchAndStart(shouldTakeOver).finally(() => {
      this.#startingRound = null;
    });
    return this.#startingRound;
  }

  /** Ends at once unless a start is under way. */
  async untilStartIsDecided(): Promise<void> {
    await this.#startingRound;
  }

  /** For the main window, when it has changed something on the server. */
  requestConfirmationNow(): void {
    this.#dispatch.receiveNewWork();
  }

  /** For a screen that could not read again after all. */
  repeatServerReadAtNextConfirmation(serverRead: ServerRead): void {
    this.#confirmationPoll.repeatServerReadAtNextConfirmation(serverRead);
  }

  /** Ends once the jobs in progress have sent what has to go out. The rest is given out again. */
  async stopAfterSendingReceivedWithdrawals(): Promise<void> {
    this.#isStopping = true;
    this.#stopWatchingForRequiredUpdate();
    this.#stopRepeatingWork();
    await this.#salesListLoop.stopAfterSendingReceivedWithdrawals();
    await this.#guarded(() => this.#runners.platformMessages.giveUpWaitingTradeMessages());
    await this.#ports.appMetricsSending.keepCountedAppMetrics();
  }

  async #switchAndStart(shouldTakeOver: boolean): Promise<JobExecutorStartOutcome> {
    if (this.#isHaltedForUpdate) return JobExecutorStartOutcome.UPDATE_REQUIRED;
    const { delayTimer, jobFailures } = this.#ports;
    const { deviceId, deviceName } = this.#settings;
    const generation = this.#operatingDeviceGeneration;
    const answer = await this.#ports.platformOperatingDeviceServer
      .switchPlatformOperatingDevice({ deviceId, deviceName, shouldTakeOver })
      .catch((failure: unknown) => {
        // An answer that nobody understands settles nothing: it is asked for again.
        jobFailures.reportUnexpectedJobFailure(failure);
        return OperatingDeviceSwitchAnswerKind.NOT_DELIVERED;
      });
    if (this.#isHaltedForUpdate) return JobExecutorStartOutcome.UPDATE_REQUIRED;
    switch (answer) {
      case OperatingDeviceSwitchAnswerKind.OTHER_DEVICE_OPERATING:
        // The seller may have made this PC the main one since it was asked.
        if (generation !== this.#operatingDeviceGeneration) {
          return this.#switchAndStart(shouldTakeOver);
        }
        await this.#keepThatAnotherOperates();
        return JobExecutorStartOutcome.OTHER_DEVICE_OPERATING;
      case OperatingDeviceSwitchAnswerKind.NOT_DELIVERED:
        delayTimer.runAfter(START_RETRY_MILLISECONDS, () => {
          if (this.#isStopping) return;
          this.start({ shouldTakeOver }).catch((failure: unknown) =>
            jobFailures.reportUnexpectedJobFailure(failure),
          );
        });
        return JobExecutorStartOutcome.NOT_DELIVERED;
      case OperatingDeviceSwitchAnswerKind.SWITCHED:
        this.#startLoops();
        return JobExecutorStartOutcome.STARTED;
    }
  }

  #startLoops(): void {
    if (this.#isStopping) return;
    this.#isStarted = true;
    this.#checkLoginsOfBefore();
    this.#runners.settlementImportRun.resumeImportsBecauseExecutorStarted();
    void this.#guarded(() => this.#ports.appMetricsSending.beginAppSession());
    this.#salesListLoop.start();
    this.#stopRepeating = [
      this.#planningTimer.repeatEvery(PLANNING_INTERVAL_MILLISECONDS, () => this.#plan()),
      this.#planningTimer.repeatEvery(CONFIRMATION_CHECK_INTERVAL_MILLISECONDS, () =>
        this.#confirmationPoll.confirmIfDue(),
      ),
      this.#signalSending.startSending(),
      this.#runners.bulkOperationItemSending.startSending(),
    ];
    void this.#confirmationPoll.confirm();
  }

  /** While another PC was the main one, nobody checked here whether the seller logged in as somebody else. */
  #checkLoginsOfBefore(): void {
    for (const { platformCode } of this.#settings.loginDeclarations) {
      const { loginStatus } = this.#loginStates.loginStateOf(platformCode);
      const isOfBefore =
        loginStatus !== LoginStatus.UNDETERMINED ||
        this.#loginStates.isLoginAboutToChange(platformCode);
      // Whoever logs in right now has not finished.
      if (isOfBefore && !this.#loginStates.isLoginWindowOpen(platformCode)) {
        this.screenOperations.registerLoginOperationCompleted(platformCode);
      }
    }
  }

  #plan(): void {
    const { appSessionActivity, jobFailures, persistentJobFailures } = this.#ports;
    try {
      appSessionActivity.observeAppActivity(
        this.#settings.loginDeclarations.map(({ platformCode }) => ({
          platformCode,
          loginStatus: this.#loginStates.loginStateOf(platformCode).loginStatus,
        })),
      );
      persistentJobFailures.reportPersistentJobFailure(
        this.#accounts.listLoggedInAccountIds(),
        jobFailures,
      );
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
    this.#intervalJobs.planReportingFailure();
  }

  #keepThatAnotherOperates(): Promise<void> {
    return this.#guarded(async () => {
      await this.#ports.operatingDeviceTakeover.keepThatAnotherOperates();
    });
  }

  readonly #confirm: JobExecutorPorts['confirmationServer']['confirm'] = async (request) => {
    const { clock, confirmationServer, operatingDeviceTakeover } = this.#ports;
    const { firstCreationRequestTimes, perhapsDoneTasks } = this.#ports;
    const confirmation = await confirmationServer.confirm(request);
    if (confirmation.isDelivered && this.isRunning()) {
      const serverNow = confirmation.answer.confirmationReceivedAt ?? clock.serverNow();
      // A takeover is noted before its first jobs: another PC may have sent what looks unsent here.
      await this.#guarded(async () => {
        const notes = [firstCreationRequestTimes.notes, perhapsDoneTasks.notes];
        await operatingDeviceTakeover.replaceUnreadableNotes(notes);
        await operatingDeviceTakeover.keepThatThisOperates(serverNow);
      });
    }
    return confirmation;
  };

  /** An answer from before a newer start must not stand the executor down. */
  readonly #registerDeviceContact: JobExecutorPorts['operatingDeviceSignalServer']['registerDeviceContact'] =
    async (deviceId) => {
      const generation = this.#operatingDeviceGeneration;
      const answer = await this.#ports.operatingDeviceSignalServer.registerDeviceContact(deviceId);
      return generation === this.#operatingDeviceGeneration
        ? answer
        : { kind: DeviceContactAnswerKind.NOT_DELIVERED };
    };

  readonly #standDown = (operatingDeviceName: string | null): void => {
    this.#stopRepeatingWork();
    this.#salesListLoop.stop();
    this.#isStarted = false;
    void this.#keepThatAnotherOperates();
    this.#ports.operatingDeviceTakeovers.reportOperatingDeviceTakenOver(operatingDeviceName);
  };

  #haltForUpdate(): void {
    if (this.#isHaltedForUpdate) return;
    this.#isHaltedForUpdate = true;
    this.#stopRepeatingWork();
    this.#salesListLoop.stop();
  }

  #stopRepeatingWork(): void {
    for (const stop of this.#stopRepeating) stop();
    this.#stopRepeating = [];
    this.#loginChecks.stop();
    this.#runners.settlementImportRun.endImportsBecauseExecutorStopped();
    const { jobFailures, loginReportsForScreen } = this.#ports;
    for (const { platformCode } of this.#settings.loginDeclarations) {
      try {
        loginReportsForScreen.sendLoginReportForScreen({ platformCode, loginStatus: null });
      } catch (failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
      }
    }
    this.#confirmationPoll.stop();
  }

  async #guarded(run: () => Promise<void>): Promise<void> {
    try {
      await run();
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  #loginCheckOf(platformCode: string) {
    const adapter = this.#ports.platformAdapters.get(platformCode);
    if (adapter) return adapter.loginCheck;
    throw new CallerMistakeError(JobErrorNumber.PLATFORM_ADAPTER_ABSENT, {
      componentName: 'JobExecutor',
      platformCode,
      platformAccountId: null,
    });
  }

  #runnerPorts(declaredPlatformCodes: ReadonlySet<string>): RunnerPorts {
    const ports = this.#ports;
    const {
      categoryInferenceLoginDeclarations,
      declaredSalesLists,
      inboxListDeclarations,
      intervalShortening,
    } = this.#settings;
    const queue: RunnerPorts['settlementImportQueue'] = {
      addQueuedJobs: (jobs) => this.#salesListLoop.addQueuedJobs(jobs),
      isJobWaitingOrInProgress: (job) =>
        isJobWaitingOrInProgress(this.#salesListLoop.readJobQueue(), job),
    };
    const stateOf = (platformCode: string) =>
      declaredPlatformCodes.has(platformCode) ? this.#loginStates.loginStateOf(platformCode) : null;
    return {
      ...ports,
      planningTimer: this.#planningTimer,
      accounts: this.#accounts,
      changesUnderWay: this.#changesUnderWay,
      platformAnswers: this.#platformAnswers,
      breakdownsOverContent: new BreakdownsOverContent({
        deviceStorage: ports.deviceStorage,
        platformAnswers: this.#platformAnswers,
      }),
      confirmedAccounts: { listConfirmedAccounts: () => this.#accounts.all },
      loginEvidence: this.#loginStates,
      sessionAccounts: {
        sellerExternalAccountIdOf: (platformCode) =>
          stateOf(platformCode)?.sessionAccount?.externalAccountId ?? null,
      },
      platformSendingHolds: {
        isSendingHeld: (platformCode) => ports.platformSendingHolds.isSendingHeld(platformCode),
        isSellingHeldByWritingRefusal: (platformCode) => {
          const state = stateOf(platformCode);
          return state !== null && isSellingHeldByWritingRefusal(state, ports.clock.now());
        },
      },
      newWork: { receiveNewWork: () => this.#dispatch.receiveNewWork() },
      newPrices: { receiveNewPrices: () => this.#dispatch.receiveNewPrices() },
      queuedJobs: queue,
      commentTaskJobQueue: queue,
      settlementImportQueue: queue,
      directWrites: {
        addDirectWrite: (job) => queue.addQueuedJobs([job]),
        isDirectWriteQueued: queue.isJobWaitingOrInProgress,
      },
      listingSuccessReports: ports.listingReportDelivery,
      declaredSalesLists,
      holdMillisecondsAfterListingLimits:
        LISTING_CREATION_HOLD_MILLISECONDS_AFTER_LISTING_LIMITS.map((milliseconds) =>
          shortenedMilliseconds(milliseconds, intervalShortening),
        ),
      inboxListDeclarations: {
        inboxListKindsToReadOf: (platformCode) =>
          inboxListKindsDeclaredOf(inboxListDeclarations, platformCode),
      },
      categoryInferenceLoginRequirements: {
        requiresLoginForCategoryInference: (platformCode) =>
          categoryInferenceLoginDeclarations.find((one) => one.platformCode === platformCode)
            ?.requiresLoginForCategoryInference ?? null,
      },
      reconcileJobsRequest: {
        requestReconcileJobs: (lists) => this.#confirmationPoll.requestReconcileJobs(lists),
      },
      sourceAccounts: {
        accountIdsInUseOf: (platformCode) =>
          this.#accounts.all
            .filter((one) => one.platformCode === platformCode && one.externalAccountId !== null)
            .map(({ platformAccountId }) => platformAccountId),
        listLoggedInAccountIds: () => this.#accounts.accountIdsToWorkFor(),
        listLoginBeingCheckedAccountIds: () => this.#accounts.accountIdsToWorkForSoon(),
      },
    };
  }
}
