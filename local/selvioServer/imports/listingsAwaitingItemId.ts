import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';

/** Listings that are known by the id in their address only, until the executor has found their item id. */
export const listingsAwaitingItemIdOf = sellerPart(
  'listingsAwaitingItemId',
  z.object({
    listings: z
      .array(z.object({ platformAccountId: z.int(), productId: z.int(), urlId: z.string() }))
      .default([]),
  }),
);

export function awaitedUrlIdsOf(seller: SellerState, platformAccountId: number): readonly string[] {
  return listingsAwaitingItemIdOf(seller)
    .listings.filter((one) => one.platformAccountId === platformAccountId)
    .map(({ urlId }) => urlId);
}
