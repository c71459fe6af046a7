import type { Route } from '../route.ts';
import { importRequestRoutes } from './importRequestRoutes.ts';
import { listingSnapshotRoutes } from './listingSnapshotRoutes.ts';
import { listingsAwaitingItemIdRoutes } from './listingsAwaitingItemIdRoutes.ts';

export const importRoutes: readonly Route[] = [
  ...importRequestRoutes,
  ...listingSnapshotRoutes,
  ...listingsAwaitingItemIdRoutes,
];
