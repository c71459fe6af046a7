import type { TaskKind } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import {
  type ExecutorRequest,
  ExecutorRequestKind,
} from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorPorts,
  type ExecutorStart,
  MarketplaceRequestKind,
  PageSyncSide,
} from './executorPorts.ts';
import { PLATFORM_ACCOUNTS, type PlatformAccount } from './platformAccounts.ts';
import { ReferenceListingNotes } from './referenceListingNotes.ts';
import { ReferenceListingTasks } from './referenceListingTasks.ts';
import { ReferenceMarketplaceWork } from './referenceMarketplaceWork.ts';
import { ReferencePageWork } from './referencePageWork.ts';
import { REFERENCE_RULES, type ReferenceRules } from './referenceRules.ts';

/** In the order in which the waiting jobs of an account start. */
enum Job {
  LOGIN_CHECK = 'LOGIN_CHECK',
  PAGE_SYNC_TASKS_PROTECT = 'PAGE_SYNC_TASKS_PROTECT',
  SALE_INTAKES = 'SALE_INTAKES',
  SALES_LIST_READ = 'SALES_LIST_READ',
  RECONCILE = 'RECONCILE',
  PAGE_SYNC_TASKS_SELL = 'PAGE_SYNC_TASKS_SELL',
  LISTING_TASKS = 'LISTING_TASKS',
}

const JOBS_OF_TASK_KIND: Readonly<Partial<Record<TaskKind, readonly Job[]>>> = {
  PAGE_SYNC_TASK: [Job.PAGE_SYNC_TASKS_PROTECT, Job.PAGE_SYNC_TASKS_SELL],
  SALE_INTAKE: [Job.SALE_INTAKES],
  LISTING_TASK: [Job.LISTING_TASKS],
};

type AccountWork = { readonly waitingJobs: Set<Job>; isBusy: boolean };

const JOBS_IN_STARTING_ORDER = Object.values(Job);
const CONFIRMATION_SPACING_MILLISECONDS = 5000;
const RETRY_MILLISECONDS = 30_000;

export function startReferenceExecutor(changedRules: Partial<ReferenceRules> = {}): ExecutorStart {
  return (ports) => new ReferenceExecutor(ports, { ...REFERENCE_RULES, ...changedRules });
}

/** The smallest executor that does no harm. It gives the simulation something to run. */
class ReferenceExecutor {
  readonly #ports: ExecutorPorts;
  readonly #rules: ReferenceRules;
  readonly #work: ReferenceMarketplaceWork;
  readonly #notes: ReferenceListingNotes;
  readonly #listingTasks: ReferenceListingTasks;
  readonly #pageWork: ReferencePageWork;
  readonly #workOfAccount = new Map<PlatformAccount, AccountWork>(
    PLATFORM_ACCOUNTS.map((account) => [account, { waitingJobs: new Set(), isBusy: false }]),
  );
  #isOperating = false;
  #startCount = 0;
  #newSaleCount = 0;
  #isConfirming = false;
  #isConfirmationWanted = false;
  #lastConfirmedAt = 0;
  #cancelNextConfirmation = (): void => {};

  constructor(ports: ExecutorPorts, rules: ReferenceRules) {
    this.#ports = ports;
    this.#rules = rules;
    this.#work = new ReferenceMarketplaceWork(ports, rules);
    this.#notes = new ReferenceListingNotes(ports.deviceStorage);
    this.#listingTasks = new ReferenceListingTasks({
      ports,
      rules,
      work: this.#work,
      notes: this.#notes,
    });
    this.#pageWork = new ReferencePageWork(ports, this.#work, () => this.#takeNewSale());
  }

  start(): void {
    this.#operate();
    this.#repeatEvery(30_000, () => this.#signal());
    this.#repeatEvery(30_000, () => {
      for (const account of this.#listingTasks.accountsOfTasksInHand()) {
        this.#queue(account, Job.LISTING_TASKS);
      }
    });
    this.#repeatEvery(60_000, () => this.#queueForAll(Job.LOGIN_CHECK));
    this.#repeatEvery(120_000, () => this.#queueForAll(Job.SALES_LIST_READ));
    this.#repeatEvery(300_000, () => this.#queueForAll(Job.RECONCILE));
    this.#repeatEvery(300_000, () => this.#listingTasks.resendReports());
    this.#ports.delayTimer.runAfter(20_000, () => this.#listingTasks.resendReports());
  }

  takeExecutorRequest(request: ExecutorRequest): void {
    switch (request.requestKind) {
      case ExecutorRequestKind.START_AS_OPERATING_DEVICE:
        this.#operate();
        break;
      case ExecutorRequestKind.REQUEST_CONFIRMATION_NOW:
        this.#confirmSoon();
        break;
      case ExecutorRequestKind.READ_LISTING_VARIATIONS: {
        // A screen waits for it, so it passes by the queue.
        const accountId = String(request.platformAccountId);
        const account = PLATFORM_ACCOUNTS.find((one) => one.platformAccountId === accountId);
        if (account && this.#isOperating) this.#pageWork.readPage(account, request.externalItemId);
      }
    }
  }

  async #operate(): Promise<void> {
    this.#startCount += 1;
    const answer = await this.#ports.server.switchOperatingDevice();
    if (answer === null) {
      this.#ports.delayTimer.runAfter(RETRY_MILLISECONDS, () => this.#operate());
    } else if (answer === OperatingDeviceSwitchAnswerKind.SWITCHED) {
      const now = this.#ports.clock.now().getTime();
      this.#listingTasks.tookOverAt = await this.#notes.keepThatThisOperates(now);
      this.#isOperating = true;
      this.#confirmSoon();
      this.#queueForAll(Job.SALES_LIST_READ);
    } else {
      await this.#standDown();
    }
  }

  async #signal(): Promise<void> {
    const startCount = this.#startCount;
    const answer = await this.#ports.server.registerDeviceContact();
    // An answer from before the newest start says nothing about it.
    const isAnswerOld = startCount !== this.#startCount;
    if (answer?.isOperatingDevice === false && !isAnswerOld && this.#isOperating) {
      await this.#standDown();
    }
  }

  async #standDown(): Promise<void> {
    this.#isOperating = false;
    await this.#notes.keepThatOtherOperates();
  }

  #confirmSoon(): void {
    this.#isConfirmationWanted = true;
    if (this.#isConfirming) return;
    const sinceLast = this.#ports.clock.now().getTime() - this.#lastConfirmedAt;
    this.#confirmAfter(Math.max(0, CONFIRMATION_SPACING_MILLISECONDS - sinceLast));
  }

  #confirmAfter(milliseconds: number): void {
    this.#cancelNextConfirmation();
    this.#cancelNextConfirmation = this.#ports.delayTimer.runAfter(milliseconds, () =>
      this.#confirm(),
    );
  }

  async #confirm(): Promise<void> {
    if (!this.#isOperating) return;
    this.#isConfirming = true;
    this.#isConfirmationWanted = false;
    const confirmation = await this.#ports.server.confirm();
    this.#isConfirming = false;
    this.#lastConfirmedAt = this.#ports.clock.now().getTime();
    for (const count of confirmation?.claimableTaskCounts ?? []) {
      const account = PLATFORM_ACCOUNTS.find(
        (one) => one.platformAccountId === count.platformAccountId,
      );
      if (!account || count.claimableCount === 0) continue;
      for (const job of JOBS_OF_TASK_KIND[count.taskKind] ?? []) this.#queue(account, job);
    }
    if (this.#isConfirmationWanted) this.#confirmSoon();
    else this.#confirmAfter(confirmation?.waitMilliseconds ?? RETRY_MILLISECONDS);
  }

  #queueForAll(job: Job): void {
    for (const account of PLATFORM_ACCOUNTS) this.#queue(account, job);
  }

  #queue(account: PlatformAccount, job: Job): void {
    if (!this.#isOperating) return;
    this.#workOfAccount.get(account)?.waitingJobs.add(job);
    this.#startNext(account);
  }

  async #startNext(account: PlatformAccount): Promise<void> {
    const work = this.#workOfAccount.get(account);
    if (!work || work.isBusy || work.waitingJobs.size === 0 || !this.#isOperating) return;
    const job = JOBS_IN_STARTING_ORDER.find(
      (one) =>
        work.waitingJobs.has(one) && (one === Job.LOGIN_CHECK || this.#work.isLoggedIn(account)),
    );
    if (!job) return;
    work.waitingJobs.delete(job);
    work.isBusy = true;
    const saleCount = this.#newSaleCount;
    const shouldRunAgain = await this.#run(account, job);
    work.isBusy = false;
    // The server could not give out the withdrawal of a page that this job had in hand.
    if (saleCount !== this.#newSaleCount) this.#confirmAfterSale();
    if (shouldRunAgain) work.waitingJobs.add(job);
    this.#startNext(account);
  }

  /** True when the job has more to do. */
  async #run(account: PlatformAccount, job: Job): Promise<boolean> {
    switch (job) {
      case Job.LOGIN_CHECK:
        if (!this.#work.isLoggedIn(account)) {
          await this.#work.ask(account, { kind: MarketplaceRequestKind.CHECK_LOGIN });
        }
        break;
      case Job.PAGE_SYNC_TASKS_PROTECT:
        await this.#pageWork.syncPages(account, PageSyncSide.PROTECT);
        break;
      case Job.SALE_INTAKES:
        await this.#pageWork.confirmSales(account);
        break;
      case Job.SALES_LIST_READ:
        await this.#pageWork.readSalesList(account);
        break;
      case Job.RECONCILE:
        await this.#pageWork.findUncertainListings(account);
        break;
      case Job.PAGE_SYNC_TASKS_SELL:
        await this.#pageWork.syncPages(account, PageSyncSide.SELL);
        break;
      case Job.LISTING_TASKS:
        return this.#listingTasks.run(account);
    }
    return false;
  }

  #takeNewSale(): void {
    this.#newSaleCount += 1;
    this.#confirmAfterSale();
  }

  #confirmAfterSale(): void {
    if (this.#rules.isSaleBringingConfirmationForward) this.#confirmSoon();
  }

  #repeatEvery(milliseconds: number, run: () => void): void {
    this.#ports.delayTimer.runAfter(milliseconds, () => {
      run();
      this.#repeatEvery(milliseconds, run);
    });
  }
}
