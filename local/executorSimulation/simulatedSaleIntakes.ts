import {
  ListingState,
  type ListingSuccess,
  type SaleIntakeClaim,
  type TakenReport,
} from './executorPorts.ts';
import type { Page } from './serverRecords.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedSaleIntakesParts = {
  readonly time: SimulatedTime;
  readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly onSellerAnswer: () => void;
  readonly pages: ReadonlyMap<string, Page>;
  readonly takeListing: (listing: Omit<ListingSuccess, 'claimId'>) => void;
  readonly onSold: (page: Page) => void;
};

type SaleIntake = SaleIntakeClaim & { readonly platformAccountId: string };

const SELLER_ANSWER_MILLISECONDS = 20 * 60_000;

/** Sales that the server has heard of and that the executor still has to confirm. */
export class SimulatedSaleIntakes {
  readonly #parts: SimulatedSaleIntakesParts;
  readonly #intakes = new Map<string, SaleIntake>();
  readonly #itemIdsAskedAbout = new Set<string>();

  constructor(parts: SimulatedSaleIntakesParts) {
    this.#parts = parts;
  }

  ofAccount(platformAccountId: string): readonly SaleIntakeClaim[] {
    return [...this.#intakes.values()].filter(
      (intake) => intake.platformAccountId === platformAccountId,
    );
  }

  acceptSalesListPage(platformAccountId: string, soldItemIds: readonly string[]): TakenReport {
    for (const externalItemId of soldItemIds) {
      const page = this.#parts.pages.get(externalItemId);
      if (!page) this.#askSellerWhatWasSold(platformAccountId, externalItemId);
      if (!page || page.state === ListingState.SOLD) continue;
      const saleIntakeId = `sale of ${externalItemId}`;
      this.#intakes.set(saleIntakeId, { saleIntakeId, externalItemId, platformAccountId });
    }
    return { isSkipped: false };
  }

  confirm(saleIntakeId: string): TakenReport {
    const page = this.#parts.pages.get(this.#intakes.get(saleIntakeId)?.externalItemId ?? '');
    if (!page) return { isSkipped: true };
    this.#intakes.delete(saleIntakeId);
    this.#parts.onSold(page);
    return { isSkipped: false };
  }

  #askSellerWhatWasSold(platformAccountId: string, externalItemId: string): void {
    const { marketplaceOf, onSellerAnswer, takeListing, time } = this.#parts;
    const listing = marketplaceOf(platformAccountId).listingOf(externalItemId);
    if (!listing || this.#itemIdsAskedAbout.has(externalItemId)) return;
    this.#itemIdsAskedAbout.add(externalItemId);
    time.runAfter(SELLER_ANSWER_MILLISECONDS, () => {
      takeListing({ externalItemId, listingTaskId: listing.listingTaskId });
      onSellerAnswer();
    });
  }
}
