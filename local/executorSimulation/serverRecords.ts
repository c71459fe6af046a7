import type { ListingState } from './executorPorts.ts';

/** A kind of a product, such as a size. On a page it goes by its id. */
export type Variation = {
  readonly variationId: string;
  /** That the seller has had so far. */
  pieces: number;
  /** That the server knows of. */
  soldPieces: number;
};

export type Product = {
  readonly productId: string;
  title: string;
  price: number;
  readonly variations: readonly Variation[];
};

/** Two buyers may have taken the same piece. */
export const stockOf = ({ pieces, soldPieces }: Variation): number =>
  Math.max(0, pieces - soldPieces);

export const isSoldOut = (variations: readonly Variation[]): boolean =>
  variations.every((variation) => stockOf(variation) === 0);

export enum ListingTaskState {
  WAITING = 'WAITING',
  LISTED = 'LISTED',
  FAILED = 'FAILED',
  /** Reconcile rounds look for the listing, and the seller is asked. */
  UNCERTAIN = 'UNCERTAIN',
  CANCELLED = 'CANCELLED',
}

export type Lease = { readonly claimId: string; endsAt: number };

export type ListingTask = {
  readonly listingTaskId: string;
  readonly platformAccountId: string;
  readonly product: Product;
  /** That the page is to sell. */
  readonly variations: readonly Variation[];
  readonly claimedTitles: Set<string>;
  /** The most that a claim has given out, by variation: any of them may have made the page. */
  readonly givenQuantities: Map<string, number>;
  claimedAt: number;
  state: ListingTaskState;
  lease: Lease | null;
};

export type PageVariation = {
  readonly variation: Variation;
  readonly externalVariantId: string;
  /** As the server last heard. Null when something was sold there since. */
  quantity: number | null;
};

export type Page = {
  readonly externalItemId: string;
  readonly platformAccountId: string;
  readonly product: Product;
  readonly variations: readonly PageVariation[];
  /** Since when the server knows that the page is on sale. */
  knownSince: number;
  state: ListingState;
  /** When the server took it for ended or sold. */
  endedAt: number;
  /** The account sells the variation on another page, or is to list it anew. */
  isReplaced: boolean;
  isEndingClaimed: boolean;
  /** As the server last heard. */
  price: number;
  claimedPrice: number;
  syncedAt: number;
  /** Of all kinds, also cancelled ones. */
  saleCount: number;
  saleCountAtClaim: number;
  lease: Lease | null;
};
