import { isStillInSellingList, lastSellingReadOf } from '../executor/reconcileReads.ts';
import { seenInSellingList } from '../imports/listingSnapshots.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { readProgressesOf } from '../sales/salesListProgresses.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { isItemOfProduct } from './listingLookup.ts';

type Listing = { readonly externalItemId: string; readonly platformAccountId: number };

/** The same thing may be on sale there by hand, and the seller has not said yet whether it is. */
export function isAskedBesideListing(
  seller: SellerState,
  setting: Pick<ListingSetting, 'platformAccountId'>,
  task: ListingTask,
): boolean {
  return unlinkedListingsOf(seller, setting, task).some((listing) => {
    const seen = seenInSellingList(seller, listing);
    return seen !== undefined && isStillInSellingList(seller, seen);
  });
}

/** Also where it may just have sold: then the question is what that sale was. */
export function isHeldBesideListing(
  seller: SellerState,
  setting: Pick<ListingSetting, 'platformAccountId'>,
  task: ListingTask,
): boolean {
  return (
    isAskedBesideListing(seller, setting, task) ||
    unlinkedListingsOf(seller, setting, task).some(
      (listing) =>
        areSalesBehind(seller, listing.platformAccountId) || isSaleUnanswered(seller, listing),
    )
  );
}

function unlinkedListingsOf(
  seller: SellerState,
  { platformAccountId }: Pick<ListingSetting, 'platformAccountId'>,
  { similarExternalItemIds, state }: ListingTask,
): readonly Listing[] {
  return state === 'WAITING'
    ? similarExternalItemIds
        .filter((id) => !isItemOfProduct(seller, platformAccountId, id))
        .map((externalItemId) => ({ externalItemId, platformAccountId }))
    : [];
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
  { externalItemId, platformAccountId }: Listing,
): boolean =>
  saleIntakesOf(seller).intakes.some(
    (one) =>
      one.platformAccountId === platformAccountId &&
      one.externalItemId === externalItemId &&
      one.state !== 'IGNORED',
  );
