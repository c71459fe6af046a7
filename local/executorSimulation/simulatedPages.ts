import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { DesiredPageAction } from '#executor/jobs/shared/pageSyncRecords.ts';
import { type PageSyncReport, PageSyncReportKind } from '#executor/jobs/shared/pageSyncReport.ts';
import type { ReconcilePageObservation } from '#executor/jobs/shared/reconcileRecords.ts';
import {
  type Claim,
  ListingState,
  type PageSyncClaim,
  PageSyncSide,
  type SaleShown,
  type TakenReport,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import type { Leases } from './leases.ts';
import { hasPagesWithStock, platformCodeOf } from './platformAccounts.ts';
import {
  isSoldOut,
  type ListingTask,
  type Page,
  type PageVariation,
  stockOf,
  type Variation,
} from './serverRecords.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedPagesParts = {
  readonly time: SimulatedTime;
  readonly invariants: Invariants;
  readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly leases: Leases;
  readonly onSold: (page: Page) => void;
  readonly onOpenAgain: (page: Page) => void;
  /** The last trouble and its aftermath are over. */
  readonly calmFrom: () => number;
};

type SoldVariant = Pick<SaleShown, 'externalVariantId' | 'quantity' | 'saleId'>;

const CLAIM_LIMIT = 10;
/** A login check or ten other withdrawals, at the marketplace's pace. */
const WITHDRAWAL_CLAIM_LIMIT_MILLISECONDS = 30_000;
/** A list that was read before a change tells the price from before it. */
const OBSERVED_PRICE_HOLDS_AFTER_MILLISECONDS = 10 * 60_000;
/** A list may still show a page as open that has ended since it was read. */
const OBSERVED_OPENING_HOLDS_AFTER_MILLISECONDS = 10 * 60_000;

/** The listings that the server knows. It believes what the executor says of them. */
export class SimulatedPages {
  readonly #parts: SimulatedPagesParts;
  readonly #pages = new Map<string, Page>();
  readonly #takenSaleIds = new Set<string>();
  readonly #cancelledSaleIds = new Set<string>();
  readonly #toldWithdrawals = new Map<Page, number>();

  constructor(parts: SimulatedPagesParts) {
    this.#parts = parts;
  }

  get all(): readonly Page[] {
    return [...this.#pages.values()];
  }

  pageOf(externalItemId: string): Page | undefined {
    return this.#pages.get(externalItemId);
  }

  hasTaken({ saleId }: Pick<SaleShown, 'saleId'>): boolean {
    return this.#takenSaleIds.has(saleId);
  }

  open(externalItemId: string, { givenQuantities, platformAccountId, product }: ListingTask): void {
    const listing = this.#parts.marketplaceOf(platformAccountId).listingOf(externalItemId);
    if (!listing || this.#pages.has(externalItemId)) return;
    this.#pages.set(externalItemId, {
      externalItemId,
      platformAccountId,
      product,
      variations: listing.variants.flatMap(({ externalVariantId, name, quantity }) => {
        const variation = product.variations.find(({ variationId }) => variationId === name);
        if (!variation) return [];
        return { variation, externalVariantId, quantity: givenQuantities.get(name) ?? quantity };
      }),
      knownSince: this.#parts.time.now(),
      state: ListingState.OPEN,
      endedAt: 0,
      isReplaced: false,
      isEndingClaimed: false,
      price: listing.price,
      claimedPrice: listing.price,
      syncedAt: 0,
      saleCount: 0,
      saleCountAtClaim: 0,
      lease: null,
    });
  }

  claimable(platformAccountId: string, side: PageSyncSide): Page[] {
    return this.all.filter(
      (page) =>
        page.platformAccountId === platformAccountId &&
        this.#parts.leases.isFree(page.lease) &&
        this.#sideOf(page) === side,
    );
  }

  /** From now on the executor knows that something is to be withdrawn there. */
  tellWithdrawals(platformAccountId: string, isInReach: boolean): void {
    const claimable = isInReach ? this.claimable(platformAccountId, PageSyncSide.PROTECT) : [];
    const now = this.#parts.time.now();
    for (const page of this.all.filter((one) => one.platformAccountId === platformAccountId)) {
      if (!claimable.includes(page)) this.#toldWithdrawals.delete(page);
      else if (!this.#toldWithdrawals.has(page)) this.#toldWithdrawals.set(page, now);
    }
  }

  claim(deviceId: string, platformAccountId: string, side: PageSyncSide): Claim<PageSyncClaim> {
    const pages = this.claimable(platformAccountId, side).slice(0, CLAIM_LIMIT);
    for (const page of pages) {
      const toldAt = this.#toldWithdrawals.get(page) ?? Number.POSITIVE_INFINITY;
      const waited = this.#parts.time.now() - Math.max(toldAt, this.#parts.calmFrom());
      this.#parts.invariants.hold(
        waited <= WITHDRAWAL_CLAIM_LIMIT_MILLISECONDS,
        () => `the withdrawal of ${page.externalItemId} waited ${waited / 1000} s for other work`,
      );
      this.#toldWithdrawals.delete(page);
    }
    return this.#parts.leases.claim(deviceId, pages, (page, claim) => {
      const { externalItemId, price, product, variations } = page;
      page.claimedPrice = product.price;
      page.isEndingClaimed = isToEnd(page);
      page.saleCountAtClaim = page.saleCount;
      const hasStock = hasPagesWithStock(platformCodeOf(platformAccountId));
      const variationsToSync = variations.map(({ externalVariantId, quantity, variation }) => ({
        variationId: variation.variationId,
        externalVariantId,
        quantity: hasStock ? stockOf(variation) : null,
        // What nobody knows may be too much.
        knownQuantity: quantity ?? Number.POSITIVE_INFINITY,
      }));
      // Without a report, the page may have ended or not.
      if (page.isEndingClaimed) for (const one of variations) one.quantity = null;
      return {
        ...claim,
        taskId: externalItemId,
        externalItemId,
        isToEnd: page.isEndingClaimed,
        price: product.price,
        knownPrice: price,
        variations: variationsToSync,
        takenSales: this.#salesOf(page).filter((sale) => this.hasTaken(sale)),
      };
    });
  }

  report({ claimId, taskId }: ClaimedTask, report: PageSyncReport): TakenReport {
    const page = this.#pages.get(taskId);
    if (page?.lease?.claimId !== claimId) return { isSkipped: true };
    page.lease = null;
    page.isEndingClaimed = false;
    page.syncedAt = this.#parts.time.now();
    if (report.kind === PageSyncReportKind.PAGE_OBSERVED) {
      this.#takeState(page, report.observationKind);
    } else if (report.kind === PageSyncReportKind.FINISHED) {
      this.#takeFinished(page, report);
    }
    return { isSkipped: false };
  }

  giveBack({ claimId, taskId }: ClaimedTask): TakenReport {
    const page = this.#pages.get(taskId);
    if (page?.lease?.claimId !== claimId) return { isSkipped: true };
    page.lease = null;
    page.isEndingClaimed = false;
    return { isSkipped: false };
  }

  observe({ externalItemId, observationKind, observedPrices }: ReconcilePageObservation): void {
    const page = this.#pages.get(externalItemId);
    if (page && observationKind === PageObservationKind.OPEN) this.#reopen(page);
    if (page?.state !== ListingState.OPEN) return;
    this.#takeState(page, observationKind);
    const isSettled =
      this.#parts.time.now() - page.syncedAt >= OBSERVED_PRICE_HOLDS_AFTER_MILLISECONDS;
    if (isSettled && page.lease === null) page.price = observedPrices[0]?.price ?? page.price;
  }

  takeSale(page: Page, sale: SoldVariant): void {
    if (this.hasTaken(sale)) return;
    this.#takenSaleIds.add(sale.saleId);
    const sold = this.#noteSaleOnPage(page, sale);
    if (sold) sold.variation.soldPieces += sale.quantity;
    if (!hasPagesWithStock(platformCodeOf(page.platformAccountId))) {
      this.end(page, ListingState.SOLD);
    }
    this.#parts.onSold(page);
  }

  /** The seller keeps the piece, but the page has one less. */
  takeCancelledSale(page: Page, sale: SoldVariant): void {
    if (this.#cancelledSaleIds.has(sale.saleId)) return;
    this.#cancelledSaleIds.add(sale.saleId);
    this.#noteSaleOnPage(page, sale);
  }

  end(page: Page, state = ListingState.ENDED): void {
    page.state = state;
    page.endedAt = this.#parts.time.now();
  }

  /** The pages on which an account sells any of the variations. */
  openPagesOf(platformAccountId: string, variations: readonly Variation[]): readonly Page[] {
    return this.all.filter(
      (page) =>
        page.platformAccountId === platformAccountId &&
        page.state === ListingState.OPEN &&
        page.variations.some(({ variation }) => variations.includes(variation)),
    );
  }

  areOnSale(platformAccountId: string, variations: readonly Variation[]): boolean {
    return this.openPagesOf(platformAccountId, variations).some(({ isReplaced }) => !isReplaced);
  }

  /** Pages with stock that were sold out go on by themselves. */
  takeNewPieces(variation: Variation): void {
    for (const page of this.all) {
      const onPage = page.variations.find((one) => one.variation === variation);
      const hasStock = hasPagesWithStock(platformCodeOf(page.platformAccountId));
      if (!onPage || !hasStock || page.state === ListingState.OPEN) continue;
      page.state = ListingState.OPEN;
      page.knownSince = this.#parts.time.now();
      for (const one of page.variations) one.quantity = 0;
    }
  }

  /** The marketplace has put back on sale what a buyer had taken. */
  #reopen(page: Page): void {
    const now = this.#parts.time.now();
    const isEnded = page.state !== ListingState.OPEN;
    if (!isEnded || now - page.endedAt <= OBSERVED_OPENING_HOLDS_AFTER_MILLISECONDS) return;
    page.isReplaced = this.areOnSale(page.platformAccountId, variationsOn(page));
    page.state = ListingState.OPEN;
    page.knownSince = now;
    this.#parts.onOpenAgain(page);
  }

  #noteSaleOnPage(page: Page, { externalVariantId }: SoldVariant): PageVariation | undefined {
    const sold = page.variations.find((one) => one.externalVariantId === externalVariantId);
    page.saleCount += 1;
    if (sold) sold.quantity = null;
    return sold;
  }

  #sideOf(page: Page): PageSyncSide | null {
    const { platformAccountId, price, product, state, variations } = page;
    if (state !== ListingState.OPEN) return null;
    if (isToEnd(page)) return PageSyncSide.PROTECT;
    const hasStock = hasPagesWithStock(platformCodeOf(platformAccountId));
    const isLowered = ({ quantity, variation }: PageVariation) =>
      quantity === null || stockOf(variation) < quantity;
    if (hasStock && variations.some(isLowered)) return PageSyncSide.PROTECT;
    const isRaised = hasStock && variations.some((one) => stockOf(one.variation) !== one.quantity);
    return isRaised || price !== product.price ? PageSyncSide.SELL : null;
  }

  #takeFinished(
    page: Page,
    report: Extract<PageSyncReport, { readonly kind: PageSyncReportKind.FINISHED }>,
  ): void {
    const { isContentSent, pricesReadBeforeSending, sentQuantities, shouldSendAgain } = report;
    const [priceRead] = pricesReadBeforeSending ?? [];
    if (isContentSent) page.price = page.claimedPrice;
    // Only Selvio changes prices here: an earlier claim has sent this one, and its report got lost.
    else if (priceRead) page.price = priceRead.price;
    if (shouldSendAgain) return;
    if (report.sentPageOperation === DesiredPageAction.END) {
      this.#takeState(page, PageObservationKind.ABSENT);
    }
    // Somebody has bought something there meanwhile.
    if (page.saleCount !== page.saleCountAtClaim) return;
    for (const { quantity, variationId } of sentQuantities) {
      const sent = page.variations.find((one) => one.variation.variationId === variationId);
      if (sent) sent.quantity = quantity;
    }
  }

  #takeState(page: Page, observed: PageObservationKind): void {
    // A stopped page with stock only waits for pieces.
    const isStopped = observed === PageObservationKind.STOPPED && !isToEnd(page);
    if (observed === PageObservationKind.OPEN || isStopped) return;
    const { externalItemId, platformAccountId } = page;
    const listing = this.#parts.marketplaceOf(platformAccountId).listingOf(externalItemId);
    const sale = this.#salesOf(page).at(-1);
    // The page may have been put back on sale since somebody looked.
    const wasSold = observed === PageObservationKind.SOLD && typeof sale?.cancelledAt === 'number';
    this.#parts.invariants.hold(
      listing?.state !== ListingState.OPEN || wasSold,
      () => `${externalItemId} is reported as ${observed}, but it is open`,
    );
    if (observed !== PageObservationKind.SOLD) {
      this.end(page);
      return;
    }
    this.#parts.invariants.hold(
      sale !== undefined,
      () => `${externalItemId} is reported as sold, but nobody has bought it`,
    );
    if (sale) this.takeSale(page, sale);
  }

  #salesOf({ externalItemId, platformAccountId }: Page): readonly SaleShown[] {
    return this.#parts.marketplaceOf(platformAccountId).listingOf(externalItemId)?.sales ?? [];
  }
}

export const variationsOn = ({ variations }: Page): readonly Variation[] =>
  variations.map(({ variation }) => variation);

const isToEnd = (page: Page): boolean => page.isReplaced || isSoldOut(variationsOn(page));
