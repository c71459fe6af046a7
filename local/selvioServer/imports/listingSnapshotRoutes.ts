import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { newId } from '../sellerState.ts';
import { type ListingSnapshot, listingSnapshotsOf } from './listingSnapshots.ts';

/** The screens keep the seller's answers about listings that are gone for as long. */
const GONE_KEPT_MILLISECONDS = 7 * 86_400_000;

export const listingSnapshotRoutes: readonly Route[] = [
  route(
    'POST api/listing-snapshots/replace/',
    {
      body: {
        platform_account_id: z.int(),
        snapshot_refresh_id: z.string(),
        listing_snapshots: z.array(
          z.strictObject({
            external_item_id: z.string(),
            title: z.string(),
            price: z.int(),
            first_image_url: z.string().nullable(),
            platform_listed_at: z.iso.datetime().nullable(),
            listing_state: z.enum(['OPEN', 'PAUSED']),
          }),
        ),
      },
    },
    ({ body, ...surroundings }) => {
      const { now, seller, state } = surroundings;
      const { platformAccountId } = platformAccountOf(seller, body.platform_account_id);
      const kept = listingSnapshotsOf(seller);
      const isOfAccount = (one: { readonly platformAccountId: number }) =>
        one.platformAccountId === platformAccountId;
      // A listing keeps its id: the seller may be choosing among them.
      const knownIds = new Map(
        kept.snapshots
          .filter(isOfAccount)
          .map((one) => [one.externalItemId, one.listingSnapshotId] as const),
      );
      const seenIds = new Set(body.listing_snapshots.map((one) => one.external_item_id));
      const isKept = ({ externalItemId, readAt = '' }: ListingSnapshot) =>
        !seenIds.has(externalItemId) &&
        new Date(readAt).getTime() > now.getTime() - GONE_KEPT_MILLISECONDS;
      kept.snapshots = [
        ...kept.snapshots.filter((one) => !isOfAccount(one)),
        ...kept.snapshots
          .filter((one) => isOfAccount(one) && isKept(one))
          .map((one) => ({ ...one, isGone: true })),
        ...body.listing_snapshots.map((listing) => ({
          listingSnapshotId: knownIds.get(listing.external_item_id) ?? newId(state),
          platformAccountId,
          externalItemId: listing.external_item_id,
          title: listing.title,
          price: listing.price,
          firstImageUrl: listing.first_image_url,
          platformListedAt: listing.platform_listed_at,
          listingState: listing.listing_state,
          readAt: now.toISOString(),
        })),
      ];
      return {};
    },
  ),
];
