import type { SalesListPageReading } from '../adapterPorts/adapterPortHelpers.ts';
import {
  type JobAttempt,
  jobAttemptOfSalesListPageReading,
} from '../failureStreaks/jobFailureStreaks.ts';
import {
  attachSalesListReadingStatuses,
  decideSalesListReadingPlan,
  rememberFinishedSalesListReading,
  type SalesListOfAccount,
  type SalesListWithStatus,
  salesListReadingJobOf,
} from '../intervalJobs/salesListReadingPlan.ts';
import {
  decideActionAfterSalesListPage,
  type SalesListPageAcceptance,
  type SalesListPageAction,
  SalesListPageActionKind,
  type SalesListPageOutcome,
  SalesListPageOutcomeKind,
  SalesListReadFailureKind,
  type SalesListReadPosition,
  type StopReason,
  saleMarkOf,
} from '../marketplaceLists/salesListPageDecision.ts';
import type { SalesListPageContent, SoldListing } from '../marketplaceLists/salesListRecords.ts';
import type { JobPorts } from '../ports/jobPorts.ts';
import type { ChangesUnderWay } from '../queue/changesUnderWay.ts';
import { type QueuedJob, QueuedJobEnding } from '../queue/jobKinds.ts';
import {
  addJobsToQueue,
  createEmptyJobQueue,
  decideJobsToStart,
  finishJob,
  type JobQueue,
  reassignAccountsOfQueuedJobs,
  returnJobToQueueToContinue,
  withoutWaitingDirectWrites,
} from '../queue/jobQueue.ts';

export type SalesListReadingServer = {
  readonly acceptSalesListPage: (page: {
    readonly salesList: SalesListOfAccount;
    /** Null with the first page of a reading. */
    readonly readStartedAt: string | null;
    readonly pageContent: SalesListPageContent;
    readonly nextPagePosition: string | null;
  }) => Promise<
    | { readonly isDelivered: false }
    | { readonly isDelivered: true; readonly isSkipped: true }
    | {
        readonly isDelivered: true;
        readonly isSkipped: false;
        readonly acceptance: SalesListPageAcceptance;
      }
  >;
  readonly finishSalesListRead: (
    salesList: SalesListOfAccount,
    end: {
      readonly readStartedAt: string;
      readonly finishedAt: Date;
      readonly stopReason: StopReason | null;
    },
  ) => Promise<void>;
  readonly reportFailedSalesListRead: (
    salesList: SalesListOfAccount,
    failedRead: {
      readonly failureKind: SalesListReadFailureKind;
      readonly readStartedAt: string | null;
    },
  ) => Promise<void>;
};

export type SalesListReadingLoopPorts = Pick<JobPorts, 'clock' | 'jobFailures' | 'newWork'> & {
  readonly platformSendingHolds: Pick<JobPorts['platformSendingHolds'], 'isSendingHeld'>;
  readonly planningTimer: {
    /** Gives the function that stops the repetition. */
    readonly repeatEvery: (milliseconds: number, action: () => void) => () => void;
  };
  readonly accountSalesLists: {
    readonly listSalesListReadingIntervalsOfAccounts: () => readonly SalesListOfAccount[];
    readonly listLoggedInAccountIds: () => ReadonlySet<string>;
    readonly listLoginBeingCheckedAccountIds?: () => ReadonlySet<string>;
  };
  readonly salesListReader: {
    readonly readSalesListPage: (
      salesList: SalesListOfAccount,
      pagePosition: string | null,
    ) => Promise<SalesListPageReading>;
  };
  readonly salesListReadingServer: SalesListReadingServer;
  readonly persistentJobFailures: { readonly countJobAttempt: (attempt: JobAttempt) => void };
  /** Runs every job that reads no sales list. */
  readonly taskSending: { readonly sendTasks: (job: QueuedJob) => Promise<QueuedJobEnding> };
  readonly changesUnderWay: ChangesUnderWay;
};

type LoopJob = QueuedJob & { readonly salesList?: SalesListOfAccount };

const PLANNING_INTERVAL_MILLISECONDS = 15_000;

/** Holds the executor's one job queue, runs it, and reads the sales lists itself, page by page. */
export class SalesListReadingLoop {
  readonly #ports: SalesListReadingLoopPorts;
  #jobQueue: JobQueue<LoopJob> = createEmptyJobQueue();
  #rememberedLists: readonly SalesListWithStatus[] = [];
  readonly #positionByJobIdentity = new Map<string, SalesListReadPosition>();
  readonly #seenSaleMarksByAccountId = new Map<string, Set<string>>();
  #stopPlanning: (() => void) | null = null;

  constructor(ports: SalesListReadingLoopPorts) {
    this.#ports = ports;
  }

  start(): void {
    if (this.#stopPlanning) return;
    // Another PC was the main one meanwhile: a reply would come hours late, or a second time.
    this.#jobQueue = withoutWaitingDirectWrites(this.#jobQueue);
    this.#stopPlanning = this.#ports.planningTimer.repeatEvery(PLANNING_INTERVAL_MILLISECONDS, () =>
      this.#plan(),
    );
    this.#plan();
  }

  /** Jobs in progress go on; no other starts. */
  stop(): void {
    this.#stopPlanning?.();
    this.#stopPlanning = null;
  }

  /** Ends once nothing is being changed any more. What is only read may be cut off. */
  stopAfterSendingReceivedWithdrawals(): Promise<void> {
    this.stop();
    return this.#ports.changesUnderWay.finish();
  }

  isRunning(): boolean {
    return this.#stopPlanning !== null;
  }

  addQueuedJobs(jobs: readonly QueuedJob[]): void {
    this.#jobQueue = addJobsToQueue(this.#jobQueue, jobs);
    this.#startJobsOfIdleAccounts();
  }

  reassignAccountsOfQueuedJobs(jobs: readonly QueuedJob[]): void {
    this.#jobQueue = reassignAccountsOfQueuedJobs(this.#jobQueue, jobs);
  }

  readJobQueue(): JobQueue {
    return this.#jobQueue;
  }

  #plan(): void {
    try {
      this.#queueDueReadings();
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
    // Also after a failed plan: the withdrawals that wait don't depend on it.
    this.#startJobsOfIdleAccounts();
  }

  #queueDueReadings(): void {
    const { accountSalesLists, clock } = this.#ports;
    const salesLists = attachSalesListReadingStatuses(
      accountSalesLists.listSalesListReadingIntervalsOfAccounts(),
      this.#rememberedLists,
      this.#jobQueue,
    );
    const due = decideSalesListReadingPlan(
      clock.now(),
      salesLists,
      accountSalesLists.listLoggedInAccountIds(),
    );
    const readable = due.filter((salesList) => !this.#isHeld(salesList));
    this.#jobQueue = addJobsToQueue(this.#jobQueue, readable.map(salesListReadingJobOf));
    this.#rememberedLists = salesLists;
  }

  #startJobsOfIdleAccounts(): void {
    if (!this.isRunning()) return;
    try {
      const { accountSalesLists } = this.#ports;
      const decision = decideJobsToStart(
        this.#jobQueue,
        accountSalesLists.listLoggedInAccountIds(),
        accountSalesLists.listLoginBeingCheckedAccountIds?.(),
      );
      this.#jobQueue = decision.jobQueue;
      for (const { jobIdentity } of decision.jobsOfLoggedOutAccounts) {
        this.#positionByJobIdentity.delete(jobIdentity);
      }
      for (const job of decision.jobsToStart) this.#runJob(job);
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
    }
  }

  async #runJob(job: LoopJob): Promise<void> {
    const { changesUnderWay, taskSending } = this.#ports;
    changesUnderWay.receiveJobStart(job);
    const ending = await this.#guarded(QueuedJobEnding.FINISHED, () =>
      job.salesList
        ? this.#readNextPage(job.jobIdentity, job.salesList)
        : taskSending.sendTasks(job),
    );
    changesUnderWay.receiveJobEnd(job);
    this.#jobQueue =
      ending === QueuedJobEnding.CONTINUE
        ? returnJobToQueueToContinue(this.#jobQueue, job)
        : finishJob(this.#jobQueue, job);
    this.#startJobsOfIdleAccounts();
  }

  async #readNextPage(
    jobIdentity: string,
    salesList: SalesListOfAccount,
  ): Promise<QueuedJobEnding> {
    const position = this.#positionByJobIdentity.get(jobIdentity) ?? null;
    const outcome = await this.#readAndOfferPage(salesList, position);
    const action = await this.#guarded(null, async () =>
      decideActionAfterSalesListPage(outcome, position),
    );
    const isLastPage = action?.kind !== SalesListPageActionKind.CONTINUE_READING;
    const attempt = jobAttemptOfSalesListPageReading(salesList, outcome, isLastPage);
    if (attempt) this.#ports.persistentJobFailures.countJobAttempt(attempt);
    if (action?.kind === SalesListPageActionKind.CONTINUE_READING) {
      this.#positionByJobIdentity.set(jobIdentity, action.currentReadPosition);
      return QueuedJobEnding.CONTINUE;
    }
    const finishedAt = this.#ports.clock.now();
    if (action) {
      await this.#guarded(undefined, () => this.#tellServerOfEnd(salesList, action, finishedAt));
    }
    this.#positionByJobIdentity.delete(jobIdentity);
    const isRead = outcome.kind !== SalesListPageOutcomeKind.NOT_READ_FROM_PLATFORM;
    // The list stays due until the marketplace lets it be read.
    if (!isRead && this.#isHeld(salesList)) return QueuedJobEnding.FINISHED;
    this.#rememberedLists = rememberFinishedSalesListReading(
      this.#rememberedLists,
      { salesList, finishedAt },
      finishedAt,
    );
    return QueuedJobEnding.FINISHED;
  }

  #isHeld({ salesListSpec }: SalesListOfAccount): boolean {
    return this.#ports.platformSendingHolds.isSendingHeld(salesListSpec.platformCode);
  }

  async #readAndOfferPage(
    salesList: SalesListOfAccount,
    position: SalesListReadPosition | null,
  ): Promise<SalesListPageOutcome> {
    const { salesListReader, salesListReadingServer } = this.#ports;
    const notRead = { isRead: false, failureKind: SalesListReadFailureKind.UNKNOWN } as const;
    const reading = await this.#guarded<SalesListPageReading>(notRead, () =>
      salesListReader.readSalesListPage(salesList, position?.nextPagePosition ?? null),
    );
    if (!reading.isRead) {
      const { failureKind } = reading;
      return { kind: SalesListPageOutcomeKind.NOT_READ_FROM_PLATFORM, failureKind };
    }
    const { nextPagePosition, pageContent } = reading;
    const readStartedAt = position?.readStartedAt ?? null;
    const answer = await this.#guarded({ isDelivered: false }, () =>
      salesListReadingServer.acceptSalesListPage({
        salesList,
        readStartedAt,
        pageContent,
        nextPagePosition,
      }),
    );
    if (!answer.isDelivered) return { kind: SalesListPageOutcomeKind.NOT_DELIVERED_TO_SERVER };
    if (answer.isSkipped) return { kind: SalesListPageOutcomeKind.SKIPPED_BY_SERVER };
    this.#noteAcceptedSales(salesList.platformAccountId, pageContent.soldListings);
    const kind = SalesListPageOutcomeKind.ACCEPTED_BY_SERVER;
    return { ...answer.acceptance, kind, nextPagePosition };
  }

  /** A new sale may have withdrawals to send elsewhere: they shouldn't wait for minutes. */
  #noteAcceptedSales(platformAccountId: string, soldListings: readonly SoldListing[]): void {
    const seenMarks = this.#seenSaleMarksByAccountId.get(platformAccountId) ?? new Set();
    const newMarks = soldListings.map(saleMarkOf).filter((mark) => !seenMarks.has(mark));
    if (newMarks.length === 0) return;
    this.#seenSaleMarksByAccountId.set(platformAccountId, new Set([...seenMarks, ...newMarks]));
    this.#ports.newWork.receiveNewWork();
  }

  async #tellServerOfEnd(
    salesList: SalesListOfAccount,
    action: SalesListPageAction,
    finishedAt: Date,
  ): Promise<void> {
    const { salesListReadingServer } = this.#ports;
    if (action.kind === SalesListPageActionKind.FINISH_READING) {
      const { readStartedAt, stopReason } = action;
      const end = { readStartedAt, finishedAt, stopReason };
      await salesListReadingServer.finishSalesListRead(salesList, end);
    }
    if (action.kind === SalesListPageActionKind.REPORT_FAILURE) {
      await salesListReadingServer.reportFailedSalesListRead(salesList, action.failedRead);
    }
  }

  /** One bad page or job never stops the loop. */
  async #guarded<Result>(otherwise: Result, step: () => Promise<Result>): Promise<Result> {
    try {
      return await step();
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
      return otherwise;
    }
  }
}
