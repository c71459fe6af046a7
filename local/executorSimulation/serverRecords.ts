import type { ListingState } from './executorPorts.ts';

export type Product = {
  readonly productId: string;
  title: string;
  price: number;
  isSold: boolean;
};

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
  readonly claimedTitles: Set<string>;
  claimedAt: number;
  state: ListingTaskState;
  lease: Lease | null;
};

export type Page = {
  readonly externalItemId: string;
  readonly platformAccountId: string;
  readonly product: Product;
  readonly knownSince: number;
  state: ListingState;
  price: number;
  lease: Lease | null;
};
