import { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import { type ClaimedTask, TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  type Claim,
  type Confirmation,
  ListingState,
  type ListingSuccess,
  type ListingTaskClaim,
  ListingTaskReportKind,
  PageSyncSide,
  type PagesToReconcile,
  type SaleIntakeClaim,
  type TakenReport,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import { Leases } from './leases.ts';
import {
  FIRST_ACCOUNTS,
  hasPagesWithStock,
  PLATFORM_ACCOUNTS,
  type PlatformAccount,
  platformCodeOf,
} from './platformAccounts.ts';
import {
  isSoldOut,
  type Lease,
  type ListingTask,
  ListingTaskState,
  type Page,
  type Product,
  stockOf,
  type Variation,
} from './serverRecords.ts';
import { SimulatedBulkPriceChanges } from './simulatedBulkPriceChanges.ts';
import { SimulatedLongWork } from './simulatedLongWork.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import { SimulatedMessageTasks } from './simulatedMessageTasks.ts';
import { SimulatedPages, variationsOn } from './simulatedPages.ts';
import { SimulatedSaleIntakes } from './simulatedSaleIntakes.ts';
import { SimulatedSettlementImports } from './simulatedSettlementImports.ts';
import type { SimulatedTime } from './simulatedTime.ts';

const CONFIRMATION_WAIT_MILLISECONDS = 180_000;
const SELLER_ANSWER_MILLISECONDS = 2 * 60_000;
const SKIPPED: TakenReport = { isSkipped: true };
const TAKEN: TakenReport = { isSkipped: false };

/** Gives out tasks with leases. */
export class SimulatedServer {
  readonly #time: SimulatedTime;
  readonly #invariants: Invariants;
  readonly #marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly #leases: Leases;
  readonly #isInReach: (platformAccountId: string) => boolean;
  readonly pages: SimulatedPages;
  readonly saleIntakes: SimulatedSaleIntakes;
  readonly messageTasks: SimulatedMessageTasks;
  readonly bulkPriceChanges: SimulatedBulkPriceChanges;
  readonly settlementImports: SimulatedSettlementImports;
  readonly longWork: SimulatedLongWork;
  readonly listingTasks: ListingTask[] = [];
  readonly platformAccounts: PlatformAccount[] = [...FIRST_ACCOUNTS];
  /** Otherwise they become uncertain. Selvio is sound with both. */
  areSilentTasksGivenAgain = true;

  constructor(
    world: {
      readonly time: SimulatedTime;
      readonly invariants: Invariants;
      readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
      readonly onSellerAnswer: () => void;
      readonly calmFrom: () => number;
      readonly isInReach: (platformAccountId: string) => boolean;
    },
    operatingDeviceId: string,
  ) {
    this.#time = world.time;
    this.#invariants = world.invariants;
    this.#marketplaceOf = world.marketplaceOf;
    this.#isInReach = world.isInReach;
    this.#leases = new Leases(world.time, operatingDeviceId);
    const parts = { ...world, leases: this.#leases };
    this.pages = new SimulatedPages({
      ...parts,
      onSold: (page) => this.#followSale(page),
      onOpenAgain: (page) => this.#dropListingsInPlaceOf(page),
    });
    this.saleIntakes = new SimulatedSaleIntakes({
      ...world,
      pages: this.pages,
      openPage: (externalItemId, listingTaskId) =>
        this.takeFoundListing(listingTaskId, externalItemId),
    });
    this.messageTasks = new SimulatedMessageTasks(parts);
    this.bulkPriceChanges = new SimulatedBulkPriceChanges(parts);
    this.settlementImports = new SimulatedSettlementImports(parts);
    this.longWork = new SimulatedLongWork(this.#leases);
  }

  get now(): number {
    return this.#time.now();
  }

  get operatingDeviceId(): string {
    return this.#leases.operatingDeviceId;
  }

  set operatingDeviceId(deviceId: string) {
    this.#leases.operatingDeviceId = deviceId;
  }

  startListing(product: Product, platformAccountId: string): void {
    const variations = product.variations.filter((variation) => stockOf(variation) > 0);
    if (hasPagesWithStock(platformCodeOf(platformAccountId))) {
      this.#addListingTask(product, platformAccountId, variations);
    } else {
      for (const one of variations) this.#addListingTask(product, platformAccountId, [one]);
    }
  }

  /** The seller has got new pieces of what was on sale. */
  addPieces(product: Product, variation: Variation, count: number): void {
    variation.pieces = Math.max(variation.pieces, variation.soldPieces) + count;
    this.pages.takeNewPieces(variation);
    for (const { platformAccountId } of PLATFORM_ACCOUNTS) {
      const tasks = this.listingTasks.filter(
        (task) =>
          task.platformAccountId === platformAccountId && task.variations.includes(variation),
      );
      const isUnderWay = tasks.some(
        ({ state }) => state === ListingTaskState.WAITING || state === ListingTaskState.UNCERTAIN,
      );
      const pages = this.pages.openPagesOf(platformAccountId, [variation]);
      const isStaying = pages.some((page) => !page.isReplaced && !page.isEndingClaimed);
      const isPageWithStock =
        pages.length > 0 && hasPagesWithStock(platformCodeOf(platformAccountId));
      if (tasks.length === 0 || isUnderWay || isStaying || isPageWithStock) continue;
      // The new listing waits for the end of the page before it.
      for (const page of pages) page.isReplaced = true;
      this.#addListingTask(product, platformAccountId, [variation]);
    }
  }

  accountIdOfListingTask(listingTaskId: string): string | undefined {
    return this.#listingTaskOf(listingTaskId)?.platformAccountId;
  }

  switchOperatingDevice(deviceId: string): OperatingDeviceSwitchAnswerKind {
    return deviceId === this.operatingDeviceId
      ? OperatingDeviceSwitchAnswerKind.SWITCHED
      : OperatingDeviceSwitchAnswerKind.OTHER_DEVICE_OPERATING;
  }

  confirm(): Confirmation {
    for (const { platformAccountId } of PLATFORM_ACCOUNTS) {
      this.pages.tellWithdrawals(platformAccountId, this.#isInReach(platformAccountId));
    }
    const claimableTaskCounts = PLATFORM_ACCOUNTS.flatMap(({ platformAccountId }) => [
      {
        platformAccountId,
        taskKind: TaskKind.PAGE_SYNC_TASK,
        claimableCount:
          this.pages.claimable(platformAccountId, PageSyncSide.PROTECT).length +
          this.pages.claimable(platformAccountId, PageSyncSide.SELL).length,
      },
      {
        platformAccountId,
        taskKind: TaskKind.SALE_INTAKE,
        claimableCount: this.saleIntakes.countOf(platformAccountId),
      },
      {
        platformAccountId,
        taskKind: TaskKind.LISTING_TASK,
        claimableCount: this.#claimableListingTasks(platformAccountId).length,
      },
    ]);
    claimableTaskCounts.push(
      ...this.messageTasks.claimableCounts(),
      ...this.longWork.claimableCounts(),
    );
    const receivedAt = this.#time.now();
    return {
      platformAccounts: this.platformAccounts,
      claimableTaskCounts,
      receivedAt,
      waitMilliseconds: CONFIRMATION_WAIT_MILLISECONDS,
    };
  }

  renewLease(task: ClaimedTask): { readonly isRenewed: boolean } {
    return this.#leases.renew(this.#leaseOf(task), task);
  }

  claimListingTask(deviceId: string, platformAccountId: string): Claim<ListingTaskClaim> {
    return this.#leases.claim(
      deviceId,
      this.#claimableListingTasks(platformAccountId).slice(0, 1),
      (task, claim) => {
        const title = titleOf(task);
        const now = this.#time.now();
        const isClaimedFirstTime = task.claimedTitles.size === 0;
        task.claimedTitles.add(title);
        task.claimedAt ||= now;
        const hasStock = hasPagesWithStock(platformCodeOf(platformAccountId));
        const variations = task.variations
          .filter((variation) => stockOf(variation) > 0)
          .map((variation) => ({
            variationId: variation.variationId,
            listingSwitchId: listingSwitchIdOf(platformAccountId, variation),
            quantity: hasStock ? stockOf(variation) : 1,
          }));
        for (const { quantity, variationId } of variations) {
          const given = task.givenQuantities.get(variationId) ?? 0;
          task.givenQuantities.set(variationId, Math.max(given, quantity));
        }
        const { price } = task.product;
        return {
          ...claim,
          taskId: task.listingTaskId,
          claimedAt: now,
          isClaimedFirstTime,
          title,
          price,
          variations,
        };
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
    else if (
      isSoldOut(task.variations) ||
      this.pages.areOnSale(task.platformAccountId, task.variations)
    ) {
      task.state = ListingTaskState.CANCELLED;
    }
    return TAKEN;
  }

  /** Also of a lease that has run out: the listing is there all the same. */
  takeCreatedListing({
    externalItemId,
    listedVariations,
    listingTaskId,
  }: ListingSuccess): TakenReport {
    const taken = this.takeFoundListing(listingTaskId, externalItemId);
    const { platformAccountId = '', variations = [] } = this.pages.pageOf(externalItemId) ?? {};
    for (const { externalVariantId, variation } of variations) {
      const switchId = listingSwitchIdOf(platformAccountId, variation);
      const told = listedVariations.find(({ listingSwitchId }) => listingSwitchId === switchId);
      this.#invariants.hold(
        variations.length === 1 || told?.externalVariantId === externalVariantId,
        () => `${externalVariantId} is reported as another variation than ${variation.variationId}`,
      );
    }
    return taken;
  }

  takeFoundListing(listingTaskId: string, externalItemId: string): TakenReport {
    const task = this.#listingTaskOf(listingTaskId);
    if (!task) return SKIPPED;
    const listing = this.#marketplaceOf(task.platformAccountId).listingOf(externalItemId);
    this.#invariants.hold(
      listing?.listingTaskId === listingTaskId,
      () => `listing task ${listingTaskId} is reported as ${externalItemId}, which it is not`,
    );
    task.state = ListingTaskState.LISTED;
    task.lease = null;
    this.pages.open(externalItemId, task);
    return TAKEN;
  }

  /** The listing was found by its title alone, under which another product may be on its way there. */
  takeCandidate(listingTaskId: string, externalItemId: string): TakenReport {
    if (this.pages.pageOf(externalItemId)) return TAKEN;
    const task = this.#listingTaskOf(listingTaskId);
    const isAnyOtherMeant = this.listingTasks.some(
      (other) =>
        other !== task &&
        other.platformAccountId === task?.platformAccountId &&
        other.state === ListingTaskState.WAITING &&
        [...task.claimedTitles].some((title) => other.claimedTitles.has(title)),
    );
    if (!isAnyOtherMeant) return this.takeFoundListing(listingTaskId, externalItemId);
    this.askWhatIsListed(externalItemId);
    return TAKEN;
  }

  /** The seller looks at the marketplace. */
  askWhatIsListed(externalItemId: string): void {
    this.#time.runAfter(SELLER_ANSWER_MILLISECONDS, () => {
      const listing = PLATFORM_ACCOUNTS.map(({ platformAccountId }) =>
        this.#marketplaceOf(platformAccountId).listingOf(externalItemId),
      ).find((one) => one !== undefined);
      if (listing) this.takeFoundListing(listing.listingTaskId, externalItemId);
    });
  }

  claimSaleIntakes(deviceId: string, platformAccountId: string): Claim<SaleIntakeClaim> {
    if (deviceId !== this.operatingDeviceId) return { kind: TaskClaimAnswerKind.REFUSED };
    const claimed = this.saleIntakes.claim(platformAccountId);
    return { kind: TaskClaimAnswerKind.CLAIMED, claimed };
  }

  /** Of the ended pages, those whose trade goes on and those that are back on sale are enough. */
  readPagesToReconcile(platformAccountId: string): PagesToReconcile {
    this.#claimableListingTasks(platformAccountId);
    const isOfAccount = (one: { readonly platformAccountId: string }): boolean =>
      one.platformAccountId === platformAccountId;
    return {
      pages: this.pages.all
        .filter(
          (page) =>
            isOfAccount(page) &&
            (page.state !== ListingState.ENDED ||
              this.#marketplaceOf(platformAccountId).listingOf(page.externalItemId)?.state ===
                ListingState.OPEN),
        )
        .map(({ externalItemId, state }) => ({
          externalItemId,
          isOpen: state === ListingState.OPEN,
        })),
      uncertainListingTasks: this.listingTasks
        .filter(
          (task) =>
            isOfAccount(task) &&
            task.state === ListingTaskState.UNCERTAIN &&
            this.#leases.isFree(task.lease),
        )
        .map((task) => ({
          listingTaskId: task.listingTaskId,
          sentTitles: [...task.claimedTitles],
          claimedAt: task.claimedAt,
        })),
    };
  }

  #addListingTask(
    product: Product,
    platformAccountId: string,
    variations: readonly Variation[],
  ): void {
    this.listingTasks.push({
      listingTaskId: String(this.listingTasks.length + 1),
      platformAccountId,
      product,
      variations,
      claimedTitles: new Set(),
      givenQuantities: new Map(),
      claimedAt: 0,
      state: ListingTaskState.WAITING,
      lease: null,
    });
  }

  /** The next piece is listed where one was sold. */
  #followSale(page: Page): void {
    const { platformAccountId, product, state } = page;
    for (const task of this.listingTasks) {
      const isUntouched = task.state === ListingTaskState.WAITING && task.lease === null;
      if (isUntouched && isSoldOut(task.variations)) task.state = ListingTaskState.CANCELLED;
    }
    const sold = variationsOn(page);
    const isFollowed =
      this.pages.areOnSale(platformAccountId, sold) || this.#tasksInPlaceOf(page).length > 0;
    if (state === ListingState.SOLD && !isSoldOut(sold) && !isFollowed) {
      this.#addListingTask(product, platformAccountId, sold);
    }
  }

  /** The page sells what was to be listed. Perhaps somebody has listed it meanwhile. */
  #dropListingsInPlaceOf(page: Page): void {
    for (const task of this.#tasksInPlaceOf(page)) {
      task.state = task.lease ? ListingTaskState.UNCERTAIN : ListingTaskState.CANCELLED;
    }
  }

  #tasksInPlaceOf(page: Page): readonly ListingTask[] {
    return this.listingTasks.filter(
      ({ platformAccountId, state, variations }) =>
        platformAccountId === page.platformAccountId &&
        state === ListingTaskState.WAITING &&
        variations.some((variation) => variationsOn(page).includes(variation)),
    );
  }

  #claimableListingTasks(platformAccountId: string): ListingTask[] {
    return this.listingTasks.filter((task) => {
      const { lease, state } = task;
      const isWaiting =
        task.platformAccountId === platformAccountId && state === ListingTaskState.WAITING;
      if (!isWaiting || !this.#leases.isFree(lease)) return false;
      if (this.pages.openPagesOf(platformAccountId, task.variations).length > 0) return false;
      const isSilent = lease !== null;
      // Nobody lists what is sold, but perhaps somebody has.
      if (isSilent && (isSoldOut(task.variations) || !this.areSilentTasksGivenAgain)) {
        task.state = ListingTaskState.UNCERTAIN;
      }
      return task.state === ListingTaskState.WAITING;
    });
  }

  #leaseOf({ taskId, taskKind }: ClaimedTask): Lease | null | undefined {
    switch (taskKind) {
      case TaskKind.LISTING_TASK: {
        const task = this.#listingTaskOf(taskId);
        return task?.state === ListingTaskState.WAITING ? task.lease : null;
      }
      case TaskKind.PAGE_SYNC_TASK:
        return this.pages.pageOf(taskId)?.lease;
      case TaskKind.IMPORT_REQUEST:
        return this.longWork.leaseOf(taskId);
      default:
        return this.messageTasks.leaseOf(taskId);
    }
  }

  #listingTaskOf(taskId: string): ListingTask | undefined {
    return this.listingTasks.find(({ listingTaskId }) => listingTaskId === taskId);
  }
}

/** Where a page sells one of several variations, its title names that one. */
function titleOf({ platformAccountId, product, variations }: ListingTask): string {
  const [variation] = variations;
  const isOneOfSeveral =
    product.variations.length > 1 && !hasPagesWithStock(platformCodeOf(platformAccountId));
  return isOneOfSeveral ? `${product.title} ${variation?.variationId}` : product.title;
}

/** Kept by each later listing of the variation on the account. */
const listingSwitchIdOf = (platformAccountId: string, { variationId }: Variation): number =>
  Number(`${platformAccountId}${variationId}`);
