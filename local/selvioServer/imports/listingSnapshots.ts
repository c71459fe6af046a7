import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';

const listingSnapshotRecord = z.object({
  listingSnapshotId: z.int(),
  platformAccountId: z.int(),
  externalItemId: z.string(),
  title: z.string(),
  price: z.int(),
  firstImageUrl: z.string().nullable(),
  platformListedAt: z.iso.datetime().nullable(),
  listingState: z.enum(['OPEN', 'PAUSED']),
});

export type ListingSnapshot = z.infer<typeof listingSnapshotRecord>;

/** The listings of the seller's accounts as they were last seen on the marketplaces, imported or not. */
export const listingSnapshotsOf: (seller: SellerState) => { snapshots: ListingSnapshot[] } =
  sellerPart(
    'listingSnapshots',
    z.object({ snapshots: z.array(listingSnapshotRecord).default([]) }),
  );
