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
} from './serverRecords.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedPagesParts = {
  readonly time: SimulatedTime;
  readonly invariants: Invariants;
  readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly leases: Leases;
  readonly onSold: (page: Page) => void;
};

type SoldVariant = Pick<SaleShown, 'externalVariantId' | 'saleId'>;

const CLAIM_LIMIT = 10;
/** A list that was read before a change tells the price from before it. */
const OBSERVED_PRICE_HOLDS_AFTER_MILLISECONDS = 10 * 60_000;

/** The listings that the server knows. It believes what the executor says of them. */
export class SimulatedPages {
  readonly #parts: SimulatedPagesParts;
  readonly #pages = new Map<string, Page>();
  readonly #takenSaleIds = new Set<string>();
  readonly #cancelledSaleIds = new Set<string>();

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

  claim(deviceId: string, platformAccountId: string, side: PageSyncSide): Claim<PageSyncClaim> {
    const pages = this.claimable(platformAccountId, side).slice(0, CLAIM_LIMIT);
    return this.#parts.leases.claim(deviceId, pages, (page, claim) => {
      const { externalItemId, price, product, variations } = page;
      page.claimedPrice = product.price;
      page.saleCountAtClaim = page.saleCount;
      const hasStock = hasPagesWithStock(platformCodeOf(platformAccountId));
      return {
        ...claim,
        taskId: externalItemId,
        externalItemId,
        isToEnd: isSoldOut(variations.map(({ variation }) => variation)),
        price: product.price,
        knownPrice: price,
        variations: variations.map(({ externalVariantId, quantity, variation }) => ({
          variationId: variation.variationId,
          externalVariantId,
          quantity: hasStock ? stockOf(variation) : null,
          // What nobody knows may be too much.
          knownQuantity: quantity ?? Number.POSITIVE_INFINITY,
        })),
        takenSales: this.#salesOf(page).filter((sale) => this.hasTaken(sale)),
      };
    });
  }

  report({ claimId, taskId }: ClaimedTask, report: PageSyncReport): TakenReport {
    const page = this.#pages.get(taskId);
    if (page?.lease?.claimId !== claimId) return { isSkipped: true };
    page.lease = null;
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
    return { isSkipped: false };
  }

  observe({ externalItemId, observationKind, observedPrices }: ReconcilePageObservation): void {
    const page = this.#pages.get(externalItemId);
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
    if (sold) sold.variation.soldPieces += 1;
    if (!hasPagesWithStock(platformCodeOf(page.platformAccountId))) page.state = ListingState.SOLD;
    this.#parts.onSold(page);
  }

  /** The seller keeps the piece, but the page has one less. */
  takeCancelledSale(page: Page, sale: SoldVariant): void {
    if (this.#cancelledSaleIds.has(sale.saleId)) return;
    this.#cancelledSaleIds.add(sale.saleId);
    this.#noteSaleOnPage(page, sale);
  }

  #noteSaleOnPage(page: Page, { externalVariantId }: SoldVariant): PageVariation | undefined {
    const sold = page.variations.find((one) => one.externalVariantId === externalVariantId);
    page.saleCount += 1;
    if (sold) sold.quantity = null;
    return sold;
  }

  #sideOf({ platformAccountId, price, product, state, variations }: Page): PageSyncSide | null {
    if (state !== ListingState.OPEN) return null;
    if (isSoldOut(variations.map(({ variation }) => variation))) return PageSyncSide.PROTECT;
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
    // Nobody else changes one: an earlier claim has sent it, and its report got lost.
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
    if (observed === PageObservationKind.OPEN) return;
    const { externalItemId, platformAccountId } = page;
    const listing = this.#parts.marketplaceOf(platformAccountId).listingOf(externalItemId);
    this.#parts.invariants.hold(
      listing?.state !== ListingState.OPEN,
      () => `${externalItemId} is reported as ${observed}, but it is open`,
    );
    if (observed !== PageObservationKind.SOLD) {
      page.state = ListingState.ENDED;
      return;
    }
    const sale = this.#salesOf(page).at(-1);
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
