import { isStillInSellingList, lastSellingReadOf } from '../executor/reconcileReads.ts';
import { seenInSellingList } from '../imports/listingSnapshots.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { readProgressesOf } from '../sales/salesListProgresses.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { isItemOfProduct } from './listingLookup.ts';

/**
 * The same thing may be on sale there by hand, or has just sold, and the seller has not said yet whether it is the same.
 */
export function isHeldBesideListing(
  seller: SellerState,
  { platformAccountId }: Pick<ListingSetting, 'platformAccountId'>,
  { similarExternalItemIds, state }: ListingTask,
): boolean {
  return (
    state === 'WAITING' &&
    similarExternalItemIds.some((externalItemId) => {
      const listing = { externalItemId, platformAccountId };
      const seen = seenInSellingList(seller, listing);
      return (
        ((seen !== undefined && isStillInSellingList(seller, seen)) ||
          areSalesBehind(seller, platformAccountId) ||
          isSaleUnanswered(seller, listing)) &&
        !isItemOfProduct(seller, platformAccountId, externalItemId)
      );
    })
  );
}

/** What is gone from the selling list may have sold, which the list of sales tells with its next reading. */
function areSalesBehind(seller: SellerState, platformAccountId: number): boolean {
  const goneSince = lastSellingReadOf(seller, platformAccountId)?.readStartedAt ?? '';
  return readProgressesOf(seller).progresses.some(
    (one) =>
      one.platformAccountId === platformAccountId &&
      one.listKind === 'ACTIVE' &&
      (one.finishedReadStartedAt ?? '') < goneSince,
  );
}

/** Nobody knows yet whether the product's own piece is gone. */
const isSaleUnanswered = (
  seller: SellerState,
  { externalItemId, platformAccountId }: { externalItemId: string; platformAccountId: number },
): boolean =>
  saleIntakesOf(seller).intakes.some(
    (one) =>
      one.platformAccountId === platformAccountId &&
      one.externalItemId === externalItemId &&
      one.state !== 'IGNORED',
  );
