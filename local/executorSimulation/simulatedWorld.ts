import { OperatingDeviceTakeover } from '#executor/jobs/claimedTasks/operatingDeviceTakeover.ts';
import { PERHAPS_DONE_TASKS_STORAGE_NAME } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import type { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type ExecutorStart,
  ListingState,
  type SellingRequest,
  type SimulatedExecutor,
} from './executorPorts.ts';
import { Invariants } from './invariants.ts';
import { FIRST_ACCOUNTS, hasPagesWithStock, platformCodeOf } from './platformAccounts.ts';
import { portsOfPc } from './portsOfPc.ts';
import type { SeededRandom } from './seededRandom.ts';
import {
  isSoldOut,
  ListingTaskState,
  type Page,
  type Product,
  stockOf,
  type Variation,
} from './serverRecords.ts';
import { SimulatedLine } from './simulatedLine.ts';
import { SimulatedMarketplace } from './simulatedMarketplace.ts';
import { variationsOn } from './simulatedPages.ts';
import { PcInterruption, SimulatedPc } from './simulatedPc.ts';
import { SimulatedServer } from './simulatedServer.ts';
import { SimulatedTime } from './simulatedTime.ts';

const MINUTE = 60_000;
const RUN_MILLISECONDS = 100 * MINUTE;
const CALM_AT_END_MILLISECONDS = 50 * MINUTE;
/** Nobody sets a PC's clock right: by seconds, by minutes, and by a wrong time zone. */
const CLOCK_OFFSETS = [0, 0, 0, 2000, -2000, 10 * MINUTE, -3 * MINUTE, 9 * 60 * MINUTE];
/** Leases, holds and the server's dates that a trouble leaves behind. */
const AFTERMATH_MILLISECONDS = 10 * MINUTE;
/** For a dozen answers that take up to ten times as long as a marketplace's usual ones. */
const SLOW_ANSWERS_MILLISECONDS = 20_000;
/** From a buyer's press until nobody else can buy the same piece, whatever else Selvio does. */
const WITHDRAWAL_LIMIT_MILLISECONDS = 2.5 * MINUTE + SLOW_ANSWERS_MILLISECONDS;
/** With the next confirmation, where the server hears of a page, or that it is back on sale, after the sale. */
const LATE_PAGE_WITHDRAWAL_LIMIT_MILLISECONDS = 4 * MINUTE;
const UNKNOWN_LISTING_LIMIT_MILLISECONDS = 15 * MINUTE;
const BACK_ON_SALE_LIMIT_MILLISECONDS = 20 * MINUTE;

/** One seller with two PCs, five marketplaces and the Selvio server. */
export class SimulatedWorld {
  readonly time = new SimulatedTime();
  readonly invariants = new Invariants();
  readonly random: SeededRandom;
  readonly line: SimulatedLine;
  readonly marketplaces: ReadonlyMap<string, SimulatedMarketplace>;
  readonly server: SimulatedServer;
  readonly pcs: readonly SimulatedPc[];
  readonly log: ((text: string) => void) | undefined;
  readonly #startExecutor: ExecutorStart;
  readonly #executors = new Map<SimulatedPc, SimulatedExecutor>();
  readonly #loginWindows = new Set<string>();
  #calmFrom = 0;
  readonly #endsAtLeast = this.time.now() + RUN_MILLISECONDS;
  #settlementsAskedAt = 0;
  #isAnyClockSet = false;
  /** Whether the seller makes the other PC the main one in this run, as when the main PC sleeps. */
  isMainPcChanged = false;

  constructor(random: SeededRandom, startExecutor: ExecutorStart, log?: (text: string) => void) {
    this.random = random;
    this.#startExecutor = startExecutor;
    this.log = log && ((text) => log(`${this.#clockText()} ${text}`));
    this.line = new SimulatedLine(this.time, random, this.log);
    this.marketplaces = new Map(
      FIRST_ACCOUNTS.map(({ platformCode }) => [
        platformCode,
        new SimulatedMarketplace(platformCode, this),
      ]),
    );
    this.pcs = ['PC 1', 'PC 2'].map(
      (deviceId) =>
        new SimulatedPc(deviceId, this.time, (pc, interruption) => {
          if (interruption === PcInterruption.CRASH) this.#takeCrash(pc);
          else this.#takeSleep(pc);
        }),
    );
    this.server = new SimulatedServer(
      {
        time: this.time,
        invariants: this.invariants,
        marketplaceOf: (platformAccountId) => this.marketplaceOf(platformAccountId),
        onSellerAnswer: () => this.reportServerWrite(),
        calmFrom: () => this.#calmFrom,
        isInReach: (platformAccountId) => this.isInReach(platformAccountId),
      },
      'PC 1',
    );
    for (const pc of this.pcs) {
      pc.clockOffsetMilliseconds = random.pick(CLOCK_OFFSETS);
      this.#startPc(pc);
    }
    this.#checkListingsEveryMinute();
  }

  get isCalm(): boolean {
    return this.time.now() >= this.#calmFrom;
  }

  get isOver(): boolean {
    return (
      this.time.now() >= Math.max(this.#endsAtLeast, this.#calmFrom + CALM_AT_END_MILLISECONDS)
    );
  }

  marketplaceOf(platformAccountId: string): SimulatedMarketplace {
    const marketplace = this.marketplaces.get(platformCodeOf(platformAccountId));
    if (!marketplace) throw new Error(`No account ${platformAccountId}`);
    return marketplace;
  }

  /** The account from which the seller wants to list, or to send the message. */
  readonly accountIdMeantBy = (request: SellingRequest): string | undefined =>
    'listingTaskId' in request
      ? this.server.accountIdOfListingTask(request.listingTaskId)
      : this.server.messageTasks.accountIdOf(request.text);

  /** Nothing gets done in an account while the main PC is logged in to another one. */
  isInReach(platformAccountId: string | null): boolean {
    const { operatingDeviceId } = this.server;
    return [...this.marketplaces.values()].some(
      (marketplace) => marketplace.loggedInAccountIdOn(operatingDeviceId) === platformAccountId,
    );
  }

  /** The main window tells the executor what the seller has changed on the server. */
  reportServerWrite(): void {
    for (const executor of this.#awakeExecutors()) {
      executor.takeExecutorRequest({ requestKind: ExecutorRequestKind.REQUEST_CONFIRMATION_NOW });
    }
  }

  /** Opens a marketplace's login window. False while there is one, or the PC isn't in use. */
  openLoginWindow(pc: SimulatedPc, platformCode: string): boolean {
    const loginWindow = `${pc.deviceId} ${platformCode}`;
    if (!pc.isInUse || this.#loginWindows.has(loginWindow)) return false;
    this.#loginWindows.add(loginWindow);
    this.log?.(`${pc.deviceId} opens the login window of ${platformCode}`);
    const requestKind = ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED;
    this.#executors.get(pc)?.takeExecutorRequest({ requestKind, platformCode });
    return true;
  }

  /** In the settings, before the seller logs in to another account. */
  logOut(pc: SimulatedPc, platformCode: string): void {
    if (!pc.isInUse) return;
    this.log?.(`${pc.deviceId} logs out of ${platformCode}`);
    const requestKind = ExecutorRequestKind.REPORT_LOGOUT_FROM_PLATFORM;
    this.#executors.get(pc)?.takeExecutorRequest({ requestKind, platformCode });
  }

  closeLoginWindow(pc: SimulatedPc, platformCode: string): void {
    this.#loginWindows.delete(`${pc.deviceId} ${platformCode}`);
    this.#reportLogin(pc, platformCode);
  }

  /** The seller has logged in again. */
  reportLogin(platformCode: string): void {
    for (const pc of this.#executors.keys()) {
      const isChanging = this.#loginWindows.has(`${pc.deviceId} ${platformCode}`);
      if (!isChanging) this.#reportLogin(pc, platformCode);
    }
  }

  /** The seller opens a product, and the screen asks what its page says. */
  lookAtAnyListing(): void {
    const pages = this.server.pages.all;
    if (pages.length === 0) return;
    const { externalItemId, platformAccountId } = this.random.pick(pages);
    for (const executor of this.#awakeExecutors()) {
      executor.takeExecutorRequest({
        requestKind: ExecutorRequestKind.READ_LISTING_VARIATIONS,
        platformAccountId: Number(platformAccountId),
        externalItemId,
      });
    }
  }

  /** On the import screen, in a large shop. */
  readImportListAnew(platformAccountId: string): void {
    for (const executor of this.#awakeExecutors()) {
      const requestKind = ExecutorRequestKind.REQUEST_SNAPSHOT_REFRESH;
      executor.takeExecutorRequest({
        requestKind,
        platformAccountIds: [Number(platformAccountId)],
      });
    }
  }

  /** On the accounting screen. */
  askForSettlements(trigger: SettlementImportTrigger): void {
    this.#settlementsAskedAt = this.time.now();
    for (const executor of this.#awakeExecutors()) {
      const requestKind = ExecutorRequestKind.REQUEST_SETTLEMENT_IMPORT;
      executor.takeExecutorRequest({ requestKind, trigger });
    }
  }

  makeMainPc(pc: SimulatedPc): void {
    if (!pc.isRunning || pc.isAsleep) return;
    this.log?.(`the seller makes ${pc.deviceId} the main PC`);
    this.server.operatingDeviceId = pc.deviceId;
    // The screen notes that another PC was the main one: the executor may not have heard of it.
    const takeover = new OperatingDeviceTakeover(pc.deviceStorage);
    void takeover.keepThatAnotherOperates().then(() => {
      const requestKind = ExecutorRequestKind.START_AS_OPERATING_DEVICE;
      this.#executors.get(pc)?.takeExecutorRequest({ requestKind });
    });
    this.expectTroubleFor(0);
  }

  /**
   * A hold that was told before may end early, and the seller may be asked about a greeting. While Selvio is
   * off, nobody could notice.
   */
  setClock(pc: SimulatedPc, clockOffsetMilliseconds: number): void {
    if (!pc.isRunning) return;
    this.log?.(`the clock of ${pc.deviceId} is ${clockOffsetMilliseconds / 60_000} minutes ahead`);
    pc.clockOffsetMilliseconds = clockOffsetMilliseconds;
    for (const marketplace of this.marketplaces.values()) {
      marketplace.forgetListingLimitOf(pc.deviceId);
    }
    this.#isAnyClockSet = true;
  }

  expectTroubleFor(milliseconds: number, aftermathMilliseconds = AFTERMATH_MILLISECONDS): void {
    const calmFrom = this.time.now() + milliseconds + aftermathMilliseconds;
    this.#calmFrom = Math.max(this.#calmFrom, calmFrom);
  }

  /** A buyer takes a piece on one of the marketplaces that offer it. False when none does. */
  sell(product: Product): boolean {
    const offers = [...this.marketplaces.values()].flatMap((marketplace) =>
      marketplace.listings
        .filter((one) => one.state === ListingState.OPEN && this.#isOf(product, one.listingTaskId))
        .flatMap(({ externalItemId, variants }) =>
          variants
            .filter(({ quantity }) => quantity > 0)
            .map(({ externalVariantId }) => ({ marketplace, externalItemId, externalVariantId })),
        ),
    );
    if (offers.length === 0) return false;
    const { externalItemId, externalVariantId, marketplace } = this.random.pick(offers);
    this.log?.(`a buyer takes ${externalVariantId}`);
    const saleId = marketplace.sell(externalItemId, externalVariantId);
    this.time.runAfter(WITHDRAWAL_LIMIT_MILLISECONDS + 1, () => this.#checkListings());
    if (this.random.happens(0.15)) {
      this.time.runAfter(this.random.between(0, 20 * MINUTE), () => {
        this.log?.(`${saleId} is cancelled`);
        marketplace.cancelSale(externalItemId, saleId);
      });
    }
    return true;
  }

  checkEnd(): void {
    const { platformAccounts } = this.server;
    const accountIds = platformAccounts
      .map(({ platformAccountId }) => platformAccountId)
      .filter((platformAccountId) => this.isInReach(platformAccountId));
    const hasSomethingGoneWrong = this.#calmFrom > 0;
    const isAnyClockSet = this.#isAnyClockSet;
    this.server.messageTasks.checkEnd({ hasSomethingGoneWrong, isAnyClockSet }, accountIds);
    this.server.bulkPriceChanges.checkEnd();
    this.server.settlementImports.checkEnd(this.#settlementsAskedAt, accountIds);
    for (const page of this.server.pages.all) {
      if (accountIds.includes(page.platformAccountId)) this.#checkPageAtEnd(page);
    }
    for (const { lease, listingTaskId, platformAccountId, state } of this.server.listingTasks) {
      if (!accountIds.includes(platformAccountId)) continue;
      this.invariants.hold(
        state !== ListingTaskState.WAITING,
        () => `listing task ${listingTaskId} still waits${lease ? ` with ${lease.claimId}` : ''}`,
      );
      this.invariants.hold(
        hasSomethingGoneWrong || state !== ListingTaskState.UNCERTAIN,
        () => `listing task ${listingTaskId} is uncertain, though nothing went wrong`,
      );
    }
  }

  #checkPageAtEnd(page: Page): void {
    const { externalItemId, platformAccountId, product, variations } = page;
    const listing = this.marketplaceOf(platformAccountId).listingOf(externalItemId);
    for (const sale of listing?.sales ?? []) {
      this.invariants.hold(
        sale.cancelledAt !== null || this.server.pages.hasTaken(sale),
        () => `nobody has counted ${sale.saleId}`,
      );
    }
    const isToSell =
      page.state === ListingState.OPEN &&
      hasPagesWithStock(platformCodeOf(platformAccountId)) &&
      !isSoldOut(variationsOn(page));
    if (!listing || (listing.state !== ListingState.OPEN && !isToSell)) return;
    this.invariants.hold(
      listing.price === product.price,
      () => `${externalItemId} costs ${listing.price} yen in place of ${product.price}`,
    );
    for (const { externalVariantId, variation } of variations) {
      const shown = listing.variants.find((one) => one.externalVariantId === externalVariantId);
      this.invariants.hold(
        (shown?.quantity ?? 0) > 0 || stockOf(variation) === 0,
        () => `${externalVariantId} can't be bought, though there is stock`,
      );
    }
  }

  #reportLogin(pc: SimulatedPc, platformCode: string): void {
    const requestKind = ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED;
    pc.runAfter(0, () =>
      this.#executors.get(pc)?.takeExecutorRequest({ requestKind, platformCode }),
    );
  }

  #startPc(pc: SimulatedPc): void {
    pc.isRunning = true;
    for (const marketplace of this.marketplaces.values()) marketplace.forgetRequestsOf(pc.deviceId);
    const executor = this.#startExecutor(portsOfPc(pc, this));
    this.#executors.set(pc, executor);
    executor.start();
  }

  #takeCrash(pc: SimulatedPc): void {
    this.#executors.delete(pc);
    const offMilliseconds = this.random.between(5000, 15 * MINUTE);
    this.log?.(`${pc.deviceId} dies for ${Math.round(offMilliseconds / 1000)} s`);
    this.expectTroubleFor(offMilliseconds);
    // Without these notes the executor can't find a listing under an older title. Titles stay where the main PC
    // changes.
    if (this.random.happens(0.1) && this.isMainPcChanged) {
      const notes = this.random.pick([
        FIRST_CREATION_REQUEST_TIMES_STORAGE_NAME,
        PERHAPS_DONE_TASKS_STORAGE_NAME,
      ]);
      this.log?.(`nobody can read ${notes} any more`);
      void pc.spoilStoredValue(notes);
    }
    this.time.runAfter(offMilliseconds, () => this.#startPc(pc));
  }

  #takeSleep(pc: SimulatedPc): void {
    const sleepMilliseconds = this.random.between(MINUTE, 30 * MINUTE);
    this.log?.(`${pc.deviceId} sleeps for ${Math.round(sleepMilliseconds / 1000)} s`);
    this.expectTroubleFor(sleepMilliseconds);
    this.time.runAfter(sleepMilliseconds, () => pc.wakeUp());
    const otherPc = this.pcs.find((one) => one !== pc);
    if (otherPc && this.isMainPcChanged && pc.deviceId === this.server.operatingDeviceId) {
      this.time.runAfter(this.random.between(0, 5 * MINUTE), () => this.makeMainPc(otherPc));
    }
  }

  #awakeExecutors(): SimulatedExecutor[] {
    return [...this.#executors].flatMap(([pc, executor]) => (pc.isAsleep ? [] : [executor]));
  }

  #checkListingsEveryMinute(): void {
    this.#checkListings();
    this.time.runAfter(MINUTE, () => this.#checkListingsEveryMinute());
  }

  #checkListings(): void {
    for (const marketplace of this.marketplaces.values()) {
      for (const listing of marketplace.listings) {
        const { platformAccountId, state } = listing;
        if (state === ListingState.OPEN && this.isInReach(platformAccountId)) {
          this.#checkOpenListing(listing);
        }
      }
    }
  }

  #checkOpenListing(listing: SimulatedMarketplace['listings'][number]): void {
    const { externalItemId, isListedFrom, listingTaskId } = listing;
    const now = this.time.now();
    const page = this.server.pages.pageOf(externalItemId);
    if (page && page.state !== ListingState.OPEN) {
      this.invariants.hold(
        now - Math.max(isListedFrom, page.endedAt, this.#calmFrom) <=
          BACK_ON_SALE_LIMIT_MILLISECONDS,
        () => `nobody knows that ${externalItemId} is back on sale`,
      );
      return;
    }
    if (!page) {
      this.invariants.hold(
        now - Math.max(isListedFrom, this.#calmFrom) <= UNKNOWN_LISTING_LIMIT_MILLISECONDS,
        () => `nobody knows ${externalItemId} of listing task ${listingTaskId}`,
      );
      return;
    }
    for (const { externalVariantId, quantity } of listing.variants) {
      const sold = page.variations.find((one) => one.externalVariantId === externalVariantId);
      if (!sold || quantity === 0) continue;
      const isTooMuchFrom = this.#isTooMuchFrom(sold.variation, quantity);
      const limit =
        page.knownSince >= isTooMuchFrom
          ? LATE_PAGE_WITHDRAWAL_LIMIT_MILLISECONDS
          : WITHDRAWAL_LIMIT_MILLISECONDS;
      this.invariants.hold(
        now - Math.max(isTooMuchFrom, page.knownSince, this.#calmFrom) <= limit,
        () => `${externalVariantId} is not withdrawn, though ${page.product.productId} is sold`,
      );
    }
  }

  /**
   * From when a page with this quantity offers too much: infinite while there is as much. Sales of a page count
   * from when the server knows it.
   */
  #isTooMuchFrom(variation: Variation, quantity: number): number {
    const soldMoments = this.server.pages.all.flatMap((page) => {
      const onPage = page.variations.find((one) => one.variation === variation);
      if (!onPage) return [];
      const listing = this.marketplaceOf(page.platformAccountId).listingOf(page.externalItemId);
      return (listing?.sales ?? [])
        .filter(
          (sale) =>
            sale.externalVariantId === onPage.externalVariantId &&
            (this.server.pages.hasTaken(sale) ||
              (sale.cancelledAt === null && this.isInReach(page.platformAccountId))),
        )
        .flatMap(({ quantity, soldAt }) =>
          Array.from({ length: quantity }, () => Math.max(soldAt, page.knownSince)),
        );
    });
    soldMoments.sort((one, other) => one - other);
    return soldMoments[variation.pieces - quantity] ?? Number.POSITIVE_INFINITY;
  }

  #isOf(product: Product, taskId: string): boolean {
    return this.server.listingTasks.some(
      (task) => task.listingTaskId === taskId && task.product === product,
    );
  }

  #clockText(): string {
    return new Date(this.time.now()).toISOString().slice(11, 23);
  }
}
