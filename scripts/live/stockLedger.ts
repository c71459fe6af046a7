import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import type { PlatformCode } from '#local/selvioServer/listings/listing.ts';
import { PLATFORMS } from '#local/selvioServer/masters/platforms.ts';
import type { LivingShop } from './livingShop.ts';

export type Offer = {
  readonly code: PlatformCode;
  readonly itemId: string;
  readonly externalVariantId: string;
};

type Withdrawal = {
  readonly variationId: number;
  /** When it was sold out, or when the last trouble since was over. */
  calmFrom: number;
  goneAt: number | null;
};

/** What there is of each variation, counted beside Selvio. */
export class StockLedger {
  readonly #shop: LivingShop;
  readonly #putIn = new Map<number, number>();
  readonly #left = new Map<number, number>();
  #withdrawals: Withdrawal[] = [];

  constructor(shop: LivingShop) {
    this.#shop = shop;
    for (const { variations } of shop.seller.products) {
      for (const { stock, variationId } of variations) this.putInNew(variationId, stock);
    }
  }

  putInNew(variationId: number, pieces: number): void {
    this.#putIn.set(variationId, 0);
    this.putIn(variationId, pieces);
  }

  /** Imported variations count in `#left` alone: only the server knows with how many pieces they began. */
  putIn(variationId: number, pieces: number): void {
    const before = this.#putIn.get(variationId);
    if (before !== undefined) this.#putIn.set(variationId, before + pieces);
    this.#setLeft(variationId, (this.#left.get(variationId) ?? 0) + pieces);
  }

  takeOne(variationId: number): void {
    const left = (this.#left.get(variationId) ?? 0) - 1;
    this.#left.set(variationId, left);
    const isKnown = this.#withdrawals.some(
      (one) => one.variationId === variationId && one.goneAt === null,
    );
    if (left > 0 || isKnown) return;
    const calmFrom = this.#shop.time.now().getTime();
    this.#withdrawals.push({ variationId, calmFrom, goneAt: null });
  }

  /** A cancelled sale may have brought something back. */
  countAnew(): void {
    for (const { variations } of this.#shop.seller.products) {
      for (const { stock, variationId } of variations) this.#setLeft(variationId, stock);
    }
  }

  /** Null where nobody has counted. */
  putInOf(variationId: number): number | null {
    return this.#putIn.get(variationId) ?? null;
  }

  /** Where a variation can be bought right now. */
  offersOf(variationId: number): readonly Offer[] {
    const product = this.#shop.seller.products.find(({ variations }) =>
      variations.some((one) => one.variationId === variationId),
    );
    return (product?.listingSettings ?? []).flatMap(({ pages, platformCode: code }) =>
      pages.flatMap(({ externalItemId: itemId, listedVariations }) => {
        const listed = listedVariations.find((one) => one.variationId === variationId);
        const listing = listed && this.#shop.marketplaces.state.accountOf(code).listingOf(itemId);
        if (listing?.state !== ListingState.OPEN) return [];
        const variant = PLATFORMS[code].hasVariants
          ? listing.variants.find((one) => one.externalVariantId === listed?.externalVariantId)
          : listing.variants[0];
        if (!variant || variant.quantity === 0) return [];
        return [{ code, itemId, externalVariantId: variant.externalVariantId }];
      }),
    );
  }

  get soldOutCount(): number {
    return this.#withdrawals.length;
  }

  /** To be called again and again. Gives the withdrawals that have ended since the last call. */
  watchWithdrawals(isCalm: boolean): readonly Withdrawal[] {
    const now = this.#shop.time.now().getTime();
    return this.#withdrawals.filter((one) => {
      if (one.goneAt !== null) return false;
      if (!isCalm) one.calmFrom = now;
      if (this.offersOf(one.variationId).length === 0) one.goneAt = now;
      return one.goneAt !== null;
    });
  }

  /** How long the ended withdrawals took, from the last sale or trouble on. */
  withdrawalMilliseconds(): readonly number[] {
    return this.#withdrawals.flatMap(({ calmFrom, goneAt }) =>
      goneAt === null ? [] : [goneAt - calmFrom],
    );
  }

  #setLeft(variationId: number, left: number): void {
    this.#left.set(variationId, left);
    if (left <= 0) return;
    this.#withdrawals = this.#withdrawals.filter(
      (one) => one.goneAt !== null || one.variationId !== variationId,
    );
  }
}
