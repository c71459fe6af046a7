import type { BundleHold } from '#executor/jobs/shared/pageSyncReport.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';

export enum ListingState {
  OPEN = 'OPEN',
  STOPPED = 'STOPPED',
  /** Put together with others for one buyer. */
  HELD = 'HELD',
  SOLD = 'SOLD',
  ENDED = 'ENDED',
}

/** Who or what has ended a listing without a buyer. */
export enum ListingEnding {
  SELVIO = 'SELVIO',
  SELLER = 'SELLER',
  EXPIRY = 'EXPIRY',
}

export enum OrderState {
  IN_PROGRESS = 'IN_PROGRESS',
  COMPLETED = 'COMPLETED',
  CANCELLED = 'CANCELLED',
}

export type Variant = {
  readonly externalVariantId: string;
  /** What the buyer gets. */
  variationId: number;
  price: number;
  quantity: number;
};

export type Listing = {
  readonly platformCode: PlatformCode;
  readonly externalItemId: string;
  readonly listedAt: Date;
  /** Selvio learns of it from the lists alone. */
  readonly isMadeByHand: boolean;
  /** An auction that the marketplace shows on its Flea Market as well. */
  readonly isCrossListed: boolean;
  /** What the marketplace has put together in it for one buyer. */
  readonly parts: readonly Listing[];
  title: string;
  variants: readonly Variant[];
  state: ListingState;
  endedAt: Date | null;
  ending: ListingEnding | null;
};

export type Order = {
  readonly externalSaleId: string;
  readonly listing: Listing;
  readonly variant: Variant;
  readonly quantity: number;
  readonly price: number;
  readonly orderedAt: Date;
  state: OrderState;
  changedAt: Date;
  /** Its piece went to somebody else. */
  isUnfilled: boolean;
};

type NewListing = Pick<Listing, 'title' | 'isMadeByHand'> & {
  readonly isCrossListed?: boolean;
  readonly parts?: readonly Listing[];
  readonly variants: readonly Omit<Variant, 'externalVariantId'>[];
};

/** What stands on one marketplace and was bought there. */
export class Marketplace {
  readonly platformCode: PlatformCode;
  readonly listings: Listing[] = [];
  readonly orders: Order[] = [];
  readonly #now: () => Date;
  #lastId = 0;

  constructor(platformCode: PlatformCode, now: () => Date) {
    this.platformCode = platformCode;
    this.#now = now;
  }

  get platform() {
    return PLATFORMS[this.platformCode];
  }

  /** What anybody can buy. */
  get offers(): readonly { readonly listing: Listing; readonly variant: Variant }[] {
    return this.listings.flatMap((listing) =>
      listing.state === ListingState.OPEN && listing.parts.length === 0
        ? listing.variants
            .filter(({ quantity }) => quantity > 0)
            .map((variant) => ({ listing, variant }))
        : [],
    );
  }

  listingOf(externalItemId: string): Listing {
    const listing = this.listings.find((one) => one.externalItemId === externalItemId);
    if (!listing) throw new Error(`${this.platformCode} has no listing ${externalItemId}.`);
    return listing;
  }

  /** By the listing that stands for it and others now. */
  holdOf(listing: Listing): BundleHold {
    const bundle = this.listings.findLast(({ parts }) => parts.includes(listing));
    if (!bundle) throw new Error(`Nothing holds ${listing.externalItemId}.`);
    return {
      bundleListingExternalItemId: bundle.externalItemId,
      isBundleListingSold: bundle.state === ListingState.SOLD,
    };
  }

  latestOrderOf(listing: Listing): Order | undefined {
    return this.orders.findLast((order) => order.listing === listing);
  }

  list({ variants, ...content }: NewListing): Listing {
    const listing: Listing = {
      isCrossListed: false,
      parts: [],
      ...content,
      platformCode: this.platformCode,
      externalItemId: this.#newId('item'),
      listedAt: this.#now(),
      variants: variants.map((variant) => this.newVariant(variant)),
      state: ListingState.OPEN,
      endedAt: null,
      ending: null,
    };
    this.listings.push(listing);
    return listing;
  }

  newVariant(variant: Omit<Variant, 'externalVariantId'>): Variant {
    return { ...variant, externalVariantId: this.#newId('variant') };
  }

  end(listing: Listing, ending: ListingEnding): void {
    listing.state = ListingState.ENDED;
    listing.endedAt = this.#now();
    listing.ending = ending;
    for (const part of listing.parts) part.state = ListingState.OPEN;
  }

  buy(listing: Listing, variant: Variant, quantity: number): Order {
    variant.quantity -= quantity;
    if (!this.platform.hasQuantity) {
      listing.state = ListingState.SOLD;
      listing.endedAt = this.#now();
    }
    const order: Order = {
      externalSaleId: this.#newId('sale'),
      listing,
      variant,
      quantity,
      price: variant.price,
      orderedAt: this.#now(),
      state: OrderState.IN_PROGRESS,
      changedAt: this.#now(),
      isUnfilled: false,
    };
    this.orders.push(order);
    return order;
  }

  settle(order: Order, state: OrderState.CANCELLED | OrderState.COMPLETED): void {
    order.state = state;
    order.changedAt = this.#now();
  }

  #newId(kind: string): string {
    this.#lastId += 1;
    return `${this.platformCode}-${kind}-${this.#lastId}`;
  }
}
