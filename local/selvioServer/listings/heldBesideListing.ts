import { isStillInSellingList } from '../executor/reconcileReads.ts';
import { seenInSellingList } from '../imports/listingSnapshots.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { isItemOfProduct } from './listingLookup.ts';

/** The same thing may be on sale there by hand, and the seller has not said yet whether it is. */
export function isHeldBesideListing(
  seller: SellerState,
  { platformAccountId }: Pick<ListingSetting, 'platformAccountId'>,
  { similarExternalItemIds, state }: ListingTask,
): boolean {
  return (
    state === 'WAITING' &&
    similarExternalItemIds.some((externalItemId) => {
      const seen = seenInSellingList(seller, { externalItemId, platformAccountId });
      return (
        seen !== undefined &&
        isStillInSellingList(seller, seen) &&
        !isItemOfProduct(seller, platformAccountId, externalItemId)
      );
    })
  );
}
