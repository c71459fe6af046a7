import {
  type IntervalShortening,
  shortenedMilliseconds,
} from '#executor/jobs/intervalJobs/intervalShortening.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import type { JobQueue } from '#executor/jobs/queue/jobQueue.ts';
import {
  type ReconcileJobsAnswer,
  ReconcileJobsRequests,
} from '#executor/jobs/reconcile/reconcileJobsRequests.ts';
import type { RequestedReconcileList } from '#executor/jobs/reconcile/reconcileRoundJobPolicy.ts';
import type { PcClock } from '../shared/pcClock.ts';
import {
  CONFIRMATION_NOT_BROUGHT_FORWARD,
  type ConfirmationAnswer,
  type ConfirmationBringingForward,
  ConfirmationBringingForwardStep,
  decideConfirmationBringingForward,
  decideJobsByConfirmationResponse,
  isPeriodicConfirmationDue,
  lastServerReadsAfter,
  lastServerReadsToRepeat,
  type PeriodicConfirmationWait,
  SERVER_READS_AT_START,
  type ServerRead,
} from './confirmationPolicy.ts';
import type { ConfirmedAccounts } from './confirmedAccounts.ts';

export type ConfirmationServer = {
  readonly confirm: (request: {
    readonly requestedReconcileLists: readonly RequestedReconcileList[];
  }) => Promise<
    | { readonly isDelivered: true; readonly answer: ConfirmationAnswer }
    | { readonly isDelivered: false; readonly refusedErrorNumber?: string }
  >;
};

export type ConfirmationPollPorts = Pick<JobPorts, 'delayTimer' | 'jobFailures'> & {
  readonly clock: Pick<PcClock, 'now' | 'serverNow' | 'receiveServerNow'>;
  readonly confirmationServer: ConfirmationServer;
  /** Has the screens read again; gives whether they were told. */
  readonly serverReads: { readonly startServerRead: (serverRead: ServerRead) => boolean };
  readonly accounts: Pick<ConfirmedAccounts, 'loggedInAccountIds' | 'replace'>;
  readonly jobQueue: {
    readonly current: () => JobQueue;
    readonly addJobs: (jobs: readonly QueuedJob[]) => void;
  };
  readonly intervalJobs: {
    /** Gives each queued login check the account that its marketplace has now. */
    readonly reassignAccountsOfQueuedJobs: () => void;
    readonly bringCategoryInferenceForward: () => void;
    readonly planIntervalJobs: () => void;
  };
  readonly executorState: {
    readonly isRunning: () => boolean;
    readonly isRefusingNewWork: () => boolean;
    /** Grows with every start. */
    readonly operatingDeviceGeneration: () => number;
  };
};

/** Asks the server what there is to do, and has it done. */
export class ConfirmationPoll {
  readonly #ports: ConfirmationPollPorts;
  readonly #intervalShortening: IntervalShortening;
  readonly #reconcileJobsRequests = new ReconcileJobsRequests();
  #isConfirming = false;
  #periodicWait: PeriodicConfirmationWait | null = null;
  #cancelPeriodicConfirmation = () => {};
  #bringingForward: ConfirmationBringingForward = CONFIRMATION_NOT_BROUGHT_FORWARD;
  #cancelIntervalWait = () => {};
  #lastServerReads = SERVER_READS_AT_START;
  #productListVersionSeenByCategoryInference: string | null = null;

  constructor(ports: ConfirmationPollPorts, intervalShortening: IntervalShortening) {
    this.#ports = ports;
    this.#intervalShortening = intervalShortening;
  }

  /** Does nothing while another confirmation is under way. */
  async confirm(): Promise<void> {
    const { clock, confirmationServer, executorState, jobFailures } = this.#ports;
    if (this.#isConfirming || executorState.isRefusingNewWork()) return;
    this.#isConfirming = true;
    this.#bringingForward = { ...this.#bringingForward, isRequestWaiting: false };
    const generation = executorState.operatingDeviceGeneration();
    const requestedReconcileLists = this.#reconcileJobsRequests.takeRequestedLists();
    const sentAt = clock.now();
    let reconcileJobs: ReconcileJobsAnswer = null;
    try {
      const confirmation = await confirmationServer.confirm({ requestedReconcileLists });
      if (!confirmation.isDelivered) {
        // Makes the next confirmation due at once: a sale or a change may have brought this one forward.
        this.#periodicWait = null;
      } else if (!executorState.isRefusingNewWork()) {
        this.#apply(confirmation.answer, sentAt);
        reconcileJobs = confirmation.answer.reconcileJobs;
      }
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
    this.#reconcileJobsRequests.settleSentRequests(reconcileJobs);
    this.#followUp(generation);
  }

  confirmIfDue(): void {
    if (isPeriodicConfirmationDue(this.#periodicWait, this.#ports.clock.now())) void this.confirm();
  }

  readonly requestConfirmationNow = (): void => {
    this.#bringingForward = { ...this.#bringingForward, isRequestWaiting: true };
    this.#bringForward();
  };

  /** Null when no confirmation brings an answer. */
  requestReconcileJobs(
    requestedLists: readonly RequestedReconcileList[],
  ): Promise<ReconcileJobsAnswer> {
    // No confirmation would answer after the stop, and the waiting job would hold up the end of the executor.
    if (!this.#ports.executorState.isRunning()) return Promise.resolve(null);
    const answer = this.#reconcileJobsRequests.requestReconcileJobs(requestedLists);
    void this.confirm();
    return answer;
  }

  /** Ends once the server has told what it knows now, or can't be asked. */
  async confirmAnew(): Promise<void> {
    await this.requestReconcileJobs([]);
  }

  repeatServerReadAtNextConfirmation(serverRead: ServerRead): void {
    this.#lastServerReads = lastServerReadsToRepeat(this.#lastServerReads, serverRead);
  }

  /** Jobs that wait for a confirmation are told that none came. */
  stop(): void {
    this.#cancelPeriodicConfirmation();
    this.#cancelIntervalWait();
    this.#bringingForward = CONFIRMATION_NOT_BROUGHT_FORWARD;
    this.#reconcileJobsRequests.settleAllAsNotDelivered();
  }

  #apply(answer: ConfirmationAnswer, sentAt: Date): void {
    const { accounts, clock, intervalJobs } = this.#ports;
    // A server that doesn't tell its time leaves this clock to be trusted.
    clock.receiveServerNow(answer.confirmationReceivedAt ?? clock.serverNow(), sentAt);
    this.#periodicWait = this.#periodicWaitOf(answer, sentAt);
    this.#arrangePeriodicConfirmation();
    accounts.replace(answer.platformAccounts);
    intervalJobs.reassignAccountsOfQueuedJobs();
    this.#startByAnswer(answer);
    const { productListVersion } = answer;
    if (
      productListVersion !== undefined &&
      productListVersion !== this.#productListVersionSeenByCategoryInference
    ) {
      this.#productListVersionSeenByCategoryInference = productListVersion;
      intervalJobs.bringCategoryInferenceForward();
    }
    intervalJobs.planIntervalJobs();
  }

  #startByAnswer(answer: ConfirmationAnswer): void {
    const { accounts, jobQueue, serverReads } = this.#ports;
    const { serverReadsToStart, taskSendingJobs } = decideJobsByConfirmationResponse(
      answer,
      this.#lastServerReads,
      accounts.loggedInAccountIds(),
      jobQueue.current(),
    );
    const startedReads = serverReadsToStart.filter((read) => serverReads.startServerRead(read));
    this.#lastServerReads = lastServerReadsAfter(this.#lastServerReads, answer, startedReads);
    jobQueue.addJobs(taskSendingJobs);
  }

  #periodicWaitOf(
    { confirmationReceivedAt, nextConfirmationAllowedAt }: ConfirmationAnswer,
    sentAt: Date,
  ): PeriodicConfirmationWait | null {
    if (!confirmationReceivedAt || !nextConfirmationAllowedAt) return null;
    const wait = nextConfirmationAllowedAt.getTime() - confirmationReceivedAt.getTime();
    return { sentAt, waitMilliseconds: shortenedMilliseconds(wait, this.#intervalShortening) };
  }

  #arrangePeriodicConfirmation(): void {
    const { clock, delayTimer, executorState } = this.#ports;
    this.#cancelPeriodicConfirmation();
    if (!this.#periodicWait || !executorState.isRunning()) return;
    const { sentAt, waitMilliseconds } = this.#periodicWait;
    const left = Math.max(0, sentAt.getTime() + waitMilliseconds - clock.now().getTime());
    this.#cancelPeriodicConfirmation = delayTimer.runAfter(Math.min(waitMilliseconds, left), () =>
      this.confirmIfDue(),
    );
  }

  #followUp(generation: number): void {
    const { clock, executorState } = this.#ports;
    this.#isConfirming = false;
    this.#bringingForward = {
      ...this.#bringingForward,
      lastConfirmationAnsweredAt: clock.now(),
    };
    const wasStartedMeanwhile =
      executorState.isRunning() && generation !== executorState.operatingDeviceGeneration();
    if (this.#reconcileJobsRequests.hasPendingRequests() || wasStartedMeanwhile) {
      void this.confirm();
    }
    this.#bringForward();
  }

  #bringForward(): void {
    const { clock, delayTimer, executorState } = this.#ports;
    if (!executorState.isRunning()) return;
    const decision = decideConfirmationBringingForward(this.#bringingForward, {
      isConfirming: this.#isConfirming,
      now: clock.now(),
    });
    if (decision.step === ConfirmationBringingForwardStep.SEND_CONFIRMATION) void this.confirm();
    if (decision.step !== ConfirmationBringingForwardStep.ARRANGE_INTERVAL_WAIT) return;
    this.#bringingForward = { ...this.#bringingForward, isIntervalWaitArranged: true };
    this.#cancelIntervalWait = delayTimer.runAfter(decision.waitMilliseconds, () => {
      this.#bringingForward = { ...this.#bringingForward, isIntervalWaitArranged: false };
      this.#bringForward();
    });
  }
}
