import { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import { type ClaimedTask, TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  type Claim,
  type Confirmation,
  type ListingShown,
  ListingState,
  type ListingSuccess,
  type ListingTaskClaim,
  ListingTaskReportKind,
  type PageSyncClaim,
  PageSyncSide,
  type PagesToReconcile,
  type SaleIntakeClaim,
  type TakenReport,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import { Leases } from './leases.ts';
import { PLATFORM_ACCOUNTS } from './platformAccounts.ts';
import {
  type Lease,
  type ListingTask,
  ListingTaskState,
  type Page,
  type Product,
} from './serverRecords.ts';
import { SimulatedBulkPriceChanges } from './simulatedBulkPriceChanges.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import { SimulatedMessageTasks } from './simulatedMessageTasks.ts';
import { SimulatedSaleIntakes } from './simulatedSaleIntakes.ts';
import { SimulatedSettlementImports } from './simulatedSettlementImports.ts';
import type { SimulatedTime } from './simulatedTime.ts';

const CONFIRMATION_WAIT_MILLISECONDS = 180_000;
const CLAIM_LIMIT = 10;
const SKIPPED: TakenReport = { isSkipped: true };
const TAKEN: TakenReport = { isSkipped: false };

/** Gives out tasks with leases. */
export class SimulatedServer {
  readonly #time: SimulatedTime;
  readonly #invariants: Invariants;
  readonly #marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly #leases: Leases;
  readonly saleIntakes: SimulatedSaleIntakes;
  readonly messageTasks: SimulatedMessageTasks;
  readonly bulkPriceChanges: SimulatedBulkPriceChanges;
  readonly settlementImports: SimulatedSettlementImports;
  readonly listingTasks: ListingTask[] = [];
  readonly pages = new Map<string, Page>();
  /** Otherwise they become uncertain. Selvio is sound with both. */
  areSilentTasksGivenAgain = true;

  constructor(
    world: {
      readonly time: SimulatedTime;
      readonly invariants: Invariants;
      readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
      readonly onSellerAnswer: () => void;
    },
    operatingDeviceId: string,
  ) {
    this.#time = world.time;
    this.#invariants = world.invariants;
    this.#marketplaceOf = world.marketplaceOf;
    this.saleIntakes = new SimulatedSaleIntakes({
      ...world,
      pages: this.pages,
      takeListing: (listing) => this.takeListing(listing),
      onSold: (page) => this.#takePageState(page, ListingState.SOLD),
    });
    this.#leases = new Leases(world.time, operatingDeviceId);
    const parts = { ...world, leases: this.#leases };
    this.messageTasks = new SimulatedMessageTasks(parts);
    this.bulkPriceChanges = new SimulatedBulkPriceChanges(parts);
    this.settlementImports = new SimulatedSettlementImports(parts);
  }

  get operatingDeviceId(): string {
    return this.#leases.operatingDeviceId;
  }

  set operatingDeviceId(deviceId: string) {
    this.#leases.operatingDeviceId = deviceId;
  }

  startListing(product: Product, platformAccountId: string): void {
    this.listingTasks.push({
      listingTaskId: String(this.listingTasks.length + 1),
      platformAccountId,
      product,
      claimedTitles: new Set(),
      claimedAt: 0,
      state: ListingTaskState.WAITING,
      lease: null,
    });
  }

  switchOperatingDevice(deviceId: string): OperatingDeviceSwitchAnswerKind {
    return deviceId === this.operatingDeviceId
      ? OperatingDeviceSwitchAnswerKind.SWITCHED
      : OperatingDeviceSwitchAnswerKind.OTHER_DEVICE_OPERATING;
  }

  confirm(): Confirmation {
    const claimableTaskCounts = PLATFORM_ACCOUNTS.flatMap(({ platformAccountId }) => [
      {
        platformAccountId,
        taskKind: TaskKind.PAGE_SYNC_TASK,
        claimableCount:
          this.#pagesToSync(platformAccountId, PageSyncSide.PROTECT).length +
          this.#pagesToSync(platformAccountId, PageSyncSide.SELL).length,
      },
      {
        platformAccountId,
        taskKind: TaskKind.SALE_INTAKE,
        claimableCount: this.saleIntakes.ofAccount(platformAccountId).length,
      },
      {
        platformAccountId,
        taskKind: TaskKind.LISTING_TASK,
        claimableCount: this.#claimableListingTasks(platformAccountId).length,
      },
    ]);
    claimableTaskCounts.push(...this.messageTasks.claimableCounts());
    return { claimableTaskCounts, waitMilliseconds: CONFIRMATION_WAIT_MILLISECONDS };
  }

  renewLease(task: ClaimedTask): { readonly isRenewed: boolean } {
    return this.#leases.renew(this.#leaseOf(task), task);
  }

  claimListingTask(deviceId: string, platformAccountId: string): Claim<ListingTaskClaim> {
    return this.#leases.claim(
      deviceId,
      this.#claimableListingTasks(platformAccountId).slice(0, 1),
      (task, claim) => {
        task.claimedTitles.add(task.product.title);
        task.claimedAt ||= this.#time.now();
        const { price, title } = task.product;
        return { ...claim, taskId: task.listingTaskId, title, price };
      },
    );
  }

  reportListingTask({ claimId, taskId }: ClaimedTask, report: ListingTaskReportKind): TakenReport {
    const task = this.#listingTaskOf(taskId);
    if (task?.lease?.claimId !== claimId) return SKIPPED;
    task.lease = null;
    if (report === ListingTaskReportKind.UNCERTAIN) {
      task.state = ListingTaskState.UNCERTAIN;
      return TAKEN;
    }
    const isListed = this.#marketplaceOf(task.platformAccountId).listings.some(
      ({ listingTaskId }) => listingTaskId === taskId,
    );
    this.#invariants.hold(!isListed, () => `listing task ${taskId} is ${report}, but it is listed`);
    if (report === ListingTaskReportKind.FAILED) task.state = ListingTaskState.FAILED;
    else if (task.product.isSold) task.state = ListingTaskState.CANCELLED;
    return TAKEN;
  }

  /** Also of a lease that has run out: the listing is there all the same. */
  takeListing({ externalItemId, listingTaskId }: Omit<ListingSuccess, 'claimId'>): TakenReport {
    const task = this.#listingTaskOf(listingTaskId);
    if (!task) return SKIPPED;
    const listing = this.#marketplaceOf(task.platformAccountId).listingOf(externalItemId);
    this.#invariants.hold(
      listing?.listingTaskId === listingTaskId,
      () => `listing task ${listingTaskId} is reported as ${externalItemId}, which it is not`,
    );
    task.state = ListingTaskState.LISTED;
    task.lease = null;
    if (!this.pages.has(externalItemId)) {
      this.pages.set(externalItemId, {
        externalItemId,
        platformAccountId: task.platformAccountId,
        product: task.product,
        knownSince: this.#time.now(),
        state: ListingState.OPEN,
        price: listing?.price ?? 0,
        lease: null,
      });
    }
    return TAKEN;
  }

  claimPageSyncs(
    deviceId: string,
    platformAccountId: string,
    side: PageSyncSide,
  ): Claim<PageSyncClaim> {
    return this.#leases.claim(
      deviceId,
      this.#pagesToSync(platformAccountId, side).slice(0, CLAIM_LIMIT),
      ({ externalItemId, price, product }, claim) => ({
        ...claim,
        taskId: externalItemId,
        externalItemId,
        price: product.price,
        knownPrice: price,
      }),
    );
  }

  reportPageSync({ claimId, taskId }: ClaimedTask, seen: ListingShown): TakenReport {
    const page = this.pages.get(taskId);
    if (page?.lease?.claimId !== claimId) return SKIPPED;
    const real = this.#marketplaceOf(page.platformAccountId).listingOf(taskId);
    this.#invariants.hold(
      seen.state === ListingState.OPEN || real?.state !== ListingState.OPEN,
      () => `${taskId} is reported as ${seen.state}, but it is open`,
    );
    page.lease = null;
    page.price = seen.price;
    this.#takePageState(page, seen.state);
    return TAKEN;
  }

  giveBackPageSync({ claimId, taskId }: ClaimedTask): TakenReport {
    const page = this.pages.get(taskId);
    if (page?.lease?.claimId !== claimId) return SKIPPED;
    page.lease = null;
    return TAKEN;
  }

  claimSaleIntakes(deviceId: string, platformAccountId: string): Claim<SaleIntakeClaim> {
    if (deviceId !== this.operatingDeviceId) return { kind: TaskClaimAnswerKind.REFUSED };
    const claimed = this.saleIntakes.ofAccount(platformAccountId).slice(0, CLAIM_LIMIT);
    return { kind: TaskClaimAnswerKind.CLAIMED, claimed };
  }

  readPagesToReconcile(platformAccountId: string): PagesToReconcile {
    this.#claimableListingTasks(platformAccountId);
    const isOfAccount = (one: { readonly platformAccountId: string }): boolean =>
      one.platformAccountId === platformAccountId;
    return {
      externalItemIds: [...this.pages.values()]
        .filter(isOfAccount)
        .map(({ externalItemId }) => externalItemId),
      uncertainListingTasks: this.listingTasks
        .filter((task) => isOfAccount(task) && task.state === ListingTaskState.UNCERTAIN)
        .map((task) => ({
          listingTaskId: task.listingTaskId,
          sentTitles: [...task.claimedTitles],
          claimedAt: task.claimedAt,
        })),
    };
  }

  #takePageState(page: Page, state: ListingState): void {
    page.state = state;
    if (state !== ListingState.SOLD) return;
    page.product.isSold = true;
    for (const task of this.listingTasks) {
      const isUntouched = task.state === ListingTaskState.WAITING && task.lease === null;
      if (task.product === page.product && isUntouched) task.state = ListingTaskState.CANCELLED;
    }
  }

  #pagesToSync(platformAccountId: string, side: PageSyncSide): Page[] {
    return [...this.pages.values()].filter(
      (page) =>
        page.platformAccountId === platformAccountId &&
        page.state === ListingState.OPEN &&
        this.#leases.isFree(page.lease) &&
        (side === PageSyncSide.PROTECT
          ? page.product.isSold
          : !page.product.isSold && page.price !== page.product.price),
    );
  }

  #claimableListingTasks(platformAccountId: string): ListingTask[] {
    return this.listingTasks.filter((task) => {
      const { lease, product, state } = task;
      const isWaiting =
        task.platformAccountId === platformAccountId && state === ListingTaskState.WAITING;
      if (!isWaiting || !this.#leases.isFree(lease)) return false;
      const isSilent = lease !== null;
      // Nobody lists what is sold, but perhaps somebody has.
      if (isSilent && (product.isSold || !this.areSilentTasksGivenAgain)) {
        task.state = ListingTaskState.UNCERTAIN;
      }
      return task.state === ListingTaskState.WAITING;
    });
  }

  #leaseOf({ taskId, taskKind }: ClaimedTask): Lease | null | undefined {
    switch (taskKind) {
      case TaskKind.LISTING_TASK:
        return this.#listingTaskOf(taskId)?.lease;
      case TaskKind.PAGE_SYNC_TASK:
        return this.pages.get(taskId)?.lease;
      default:
        return this.messageTasks.leaseOf(taskId);
    }
  }

  #listingTaskOf(taskId: string): ListingTask | undefined {
    return this.listingTasks.find(({ listingTaskId }) => listingTaskId === taskId);
  }
}
