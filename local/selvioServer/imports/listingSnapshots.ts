import { z } from 'zod';
import { isReleased } from '../seller/platformAccounts.ts';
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
  readAt: z.iso.datetime().optional(),
  /** The marketplace's list has it no more. */
  isGone: z.boolean().optional(),
});

export type ListingSnapshot = z.infer<typeof listingSnapshotRecord>;

/** The listings of the seller's accounts as they were last seen on the marketplaces, imported or not. */
export const listingSnapshotsOf: (seller: SellerState) => { snapshots: ListingSnapshot[] } =
  sellerPart(
    'listingSnapshots',
    z.object({ snapshots: z.array(listingSnapshotRecord).default([]) }),
  );

/** What is read of an auction itself tells no price, or 0 where there are only bids. */
export const priceInSellingListOf = (seller: SellerState, listing: SeenListing): number =>
  seenInSellingList(seller, listing)?.price ?? 0;

type SeenListing = Pick<ListingSnapshot, 'externalItemId' | 'platformAccountId'>;

export function seenInSellingList(
  seller: SellerState,
  { externalItemId, platformAccountId }: SeenListing,
): ListingSnapshot | undefined {
  return listingSnapshotsOf(seller).snapshots.find(
    (one) => one.platformAccountId === platformAccountId && one.externalItemId === externalItemId,
  );
}

/** Nobody imports from an account that was given up, or what Selvio has ended since it was read. */
export function snapshotsInUseOf(seller: SellerState): readonly ListingSnapshot[] {
  const endedAtByPlace = new Map(
    seller.products.flatMap(({ listingSettings }) =>
      listingSettings.flatMap(({ pages, platformAccountId }) =>
        pages.map((page) => [`${platformAccountId} ${page.externalItemId}`, page.endedAt] as const),
      ),
    ),
  );
  return listingSnapshotsOf(seller).snapshots.filter(
    ({ externalItemId, isGone, platformAccountId, readAt }) =>
      !isGone &&
      !isReleased(seller, { platformAccountId }) &&
      (endedAtByPlace.get(`${platformAccountId} ${externalItemId}`) ?? '') <= (readAt ?? ''),
  );
}
