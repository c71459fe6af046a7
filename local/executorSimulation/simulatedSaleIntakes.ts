import type { SalesListPageAcceptance } from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  type SaleIntakeConfirmationReport,
  SaleIntakeConfirmationReportKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import type { SaleIntakeClaim, TakenReport } from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import { hasPagesWithStock, platformCodeOf } from './platformAccounts.ts';
import type { Page } from './serverRecords.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedPages } from './simulatedPages.ts';
import { SimulatedSalesLists } from './simulatedSalesLists.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedSaleIntakesParts = {
  readonly time: SimulatedTime;
  readonly invariants: Invariants;
  readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly onSellerAnswer: () => void;
  readonly pages: SimulatedPages;
  readonly openPage: (externalItemId: string, listingTaskId: string) => void;
};

type SaleIntake = SaleIntakeClaim & {
  readonly page: Page;
  readonly saleId: string;
  claimedAt: number;
};

const SELLER_ANSWER_MILLISECONDS = 20 * 60_000;
const CLAIM_LIMIT = 10;

/** Sales that the server has heard of and that the executor still has to confirm. */
export class SimulatedSaleIntakes {
  readonly salesLists = new SimulatedSalesLists();
  readonly #parts: SimulatedSaleIntakesParts;
  readonly #intakes = new Map<string, SaleIntake>();
  readonly #itemIdsAskedAbout = new Set<string>();

  constructor(parts: SimulatedSaleIntakesParts) {
    this.#parts = parts;
  }

  countOf(platformAccountId: string): number {
    return this.#ofAccount(platformAccountId).length;
  }

  claim(platformAccountId: string): readonly SaleIntakeClaim[] {
    const claimed = this.#ofAccount(platformAccountId).slice(0, CLAIM_LIMIT);
    for (const intake of claimed) intake.claimedAt = this.#parts.time.now();
    return claimed;
  }

  acceptSalesListPage(
    platformAccountId: string,
    soldListings: readonly SoldListing[],
    readStartedAt: string | null,
  ): SalesListPageAcceptance | null {
    const acceptance = this.salesLists.takePage(platformAccountId, soldListings, readStartedAt);
    if (acceptance) this.#takeSalesSeen(platformAccountId);
    return acceptance;
  }

  confirm(saleIntakeId: string, report: SaleIntakeConfirmationReport): TakenReport {
    const intake = this.#intakes.get(saleIntakeId);
    if (!intake) return { isSkipped: true };
    const { invariants, marketplaceOf, pages } = this.#parts;
    const { claimedAt, externalItemId, page } = intake;
    const sales = marketplaceOf(page.platformAccountId).listingOf(externalItemId)?.sales ?? [];
    const sale = sales.findLast(
      ({ cancelledAt }) => cancelledAt === null || cancelledAt > claimedAt,
    );
    const isToldAsSold =
      report.kind === SaleIntakeConfirmationReportKind.SOLD && !report.isTradeCancelled;
    const isToldAsUnsold =
      report.kind === SaleIntakeConfirmationReportKind.NOT_SOLD ||
      (report.kind === SaleIntakeConfirmationReportKind.SOLD && report.isTradeCancelled);
    if (!isToldAsSold && !isToldAsUnsold) return { isSkipped: false };
    invariants.hold(
      isToldAsSold ? sale !== undefined : sales.some(({ cancelledAt }) => cancelledAt !== null),
      () => `the sale of ${externalItemId} is told as ${isToldAsSold ? '' : 'not '}standing`,
    );
    this.#intakes.delete(saleIntakeId);
    if (isToldAsSold && sale) pages.takeSale(page, sale);
    else if (report.kind === SaleIntakeConfirmationReportKind.SOLD) pages.end(page);
    return { isSkipped: false };
  }

  #takeSalesSeen(platformAccountId: string): void {
    const { pages } = this.#parts;
    for (const sold of this.salesLists.salesOf(platformAccountId)) {
      const { externalItemId, externalVariantId, idInSalesList, quantity, tradeState } = sold;
      if (externalItemId === null || externalVariantId === null || idInSalesList === null) continue;
      const sale = { saleId: idInSalesList, externalVariantId, quantity };
      const page = pages.pageOf(externalItemId);
      if (!page) this.#askSellerWhatWasSold(platformAccountId, externalItemId);
      if (!page || pages.hasTaken(sale)) continue;
      this.#parts.invariants.hold(
        page.platformAccountId === platformAccountId,
        () => `${sale.saleId} is told as one of another account`,
      );
      if (tradeState === TradeState.CANCELLED) {
        pages.takeCancelledSale(page, sale);
        continue;
      }
      if (hasPagesWithStock(platformCodeOf(platformAccountId))) {
        pages.takeSale(page, sale);
        continue;
      }
      const saleIntakeId = idInSalesList;
      const isKnown = this.#intakes.has(saleIntakeId);
      const intake = { saleIntakeId, externalItemId, page, saleId: idInSalesList, claimedAt: 0 };
      if (!isKnown) this.#intakes.set(saleIntakeId, intake);
    }
  }

  #ofAccount(platformAccountId: string): readonly SaleIntake[] {
    return [...this.#intakes.values()].filter(
      ({ page }) => page.platformAccountId === platformAccountId,
    );
  }

  #askSellerWhatWasSold(platformAccountId: string, externalItemId: string): void {
    const { marketplaceOf, onSellerAnswer, openPage, time } = this.#parts;
    const listing = marketplaceOf(platformAccountId).listingOf(externalItemId);
    if (!listing || this.#itemIdsAskedAbout.has(externalItemId)) return;
    this.#itemIdsAskedAbout.add(externalItemId);
    time.runAfter(SELLER_ANSWER_MILLISECONDS, () => {
      openPage(externalItemId, listing.listingTaskId);
      this.#takeSalesSeen(platformAccountId);
      onSellerAnswer();
    });
  }
}
