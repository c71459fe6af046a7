import type { Route } from '../route.ts';
import { importConfirmationRoutes } from './importConfirmationRoutes.ts';
import { importRequestRoutes } from './importRequestRoutes.ts';
import { importStartRoutes } from './importStartRoutes.ts';
import { linkCandidateRoutes } from './linkCandidateRoutes.ts';
import { listingSnapshotRoutes } from './listingSnapshotRoutes.ts';
import { listingsAwaitingItemIdRoutes } from './listingsAwaitingItemIdRoutes.ts';
import { snapshotListRoutes } from './snapshotListRoutes.ts';

export const importRoutes: readonly Route[] = [
  ...importConfirmationRoutes,
  ...importRequestRoutes,
  ...importStartRoutes,
  ...linkCandidateRoutes,
  ...listingSnapshotRoutes,
  ...listingsAwaitingItemIdRoutes,
  ...snapshotListRoutes,
];
