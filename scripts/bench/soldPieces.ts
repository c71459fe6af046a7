import { buyListing } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import type { ShopAtWork } from '../../tests/support/shopAtWork.ts';

type Sale = {
  readonly soldAt: number;
  /** Of the product's listings on all marketplaces. */
  readonly itemIds: readonly string[];
  goneAt: number | null;
};

const PLATFORM_CODES = platformCode.options;

/** What buyers take, and when the last marketplace has stopped selling it. */
export class SoldPieces {
  readonly #shop: ShopAtWork;
  readonly #sales: Sale[] = [];

  constructor(shop: ShopAtWork) {
    this.#shop = shop;
  }

  get count(): number {
    return this.#sales.length;
  }

  get areAllGone(): boolean {
    return this.#sales.every(({ goneAt }) => goneAt !== null);
  }

  /** Each time on the next marketplace. */
  sellNext(): void {
    const { marketplaces, server, time } = this.#shop;
    // The first product was listed by the executor itself, and stays.
    const product = sellerOf(server.state).products[this.count + 1];
    const listings = (product?.listingSettings ?? []).flatMap(({ pages, platformCode: code }) =>
      pages.map(({ externalItemId }) => ({ code, externalItemId })),
    );
    const bought = listings[this.count % PLATFORM_CODES.length];
    if (!bought) throw new Error('There is nothing to buy.');
    const now = time.now();
    buyListing({ account: marketplaces.state.accountOf(bought.code), now }, bought.externalItemId);
    const itemIds = listings.map(({ externalItemId }) => externalItemId);
    this.#sales.push({ soldAt: now.getTime(), itemIds, goneAt: null });
  }

  /** To be called again and again. */
  watch(): void {
    const { marketplaces, time } = this.#shop;
    const isOpen = (itemId: string) =>
      PLATFORM_CODES.some(
        (code) => marketplaces.state.accountOf(code).listingOf(itemId)?.state === ListingState.OPEN,
      );
    for (const sale of this.#sales) {
      if (sale.goneAt === null && !sale.itemIds.some(isOpen)) sale.goneAt = time.now().getTime();
    }
  }

  /** From each sale to its last withdrawal, in minutes. */
  withdrawalMinutes(): readonly number[] {
    return this.#sales.flatMap(({ goneAt, soldAt }) =>
      goneAt === null ? [] : [(goneAt - soldAt) / 60_000],
    );
  }
}
