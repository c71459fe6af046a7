import { isStillInSellingList } from '../executor/reconcileReads.ts';
import { isHeldBesideListing } from '../listings/heldBesideListing.ts';
import { isPerhapsListed } from '../listings/listingTasks.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import {
  notifyOfUnlinkedListings,
  settleUnlinkedListings,
  unlinkedItemIdsToldOf,
} from '../notifications/unlinkedListings.ts';
import { type Product, totalStockOf } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { type ListingSnapshot, snapshotsInUseOf } from './listingSnapshots.ts';
import { isOnSaleBeside, newSimilarListings } from './similarListings.ts';
import { importsInProgressOf } from './snapshotListRoutes.ts';

// What the seller has listed without Selvio may be a product that she sells elsewhere, too.

type UnlinkedListing = {
  readonly listing: ListingSnapshot;
  /** Those that it may be. */
  readonly products: readonly Product[];
};

/** On sale there now, as far as they may be one of the products. */
export function unlinkedListingsOf(
  seller: SellerState,
  platformAccountId: number,
  products: readonly Product[] = seller.products,
): readonly UnlinkedListing[] {
  const listings = listingsOnSaleOf(seller, platformAccountId);
  if (listings.length === 0) return [];
  const { previousProductOf, productsLike } = newSimilarListings(seller, products);
  return listings
    .filter((listing) => !previousProductOf(listing)) // what Selvio has just ended stands in the lists for a while
    .map((listing) => ({ listing, products: productsLike(listing) }))
    .filter((one) => one.products.length > 0);
}

/** Once either is sold, it is too late to link them. */
export function tellOfUnlinkedListings(
  surroundings: ListingSurroundings,
  platformAccountId: number,
): void {
  const seller = settled(surroundings.seller);
  const stillThere = listingsOnSaleOf(seller, platformAccountId);
  const itemIds = new Set(stillThere.map(({ externalItemId }) => externalItemId));
  settleUnlinkedListings(surroundings.seller, platformAccountId, (id) => !itemIds.has(id));
  const toldItemIds = unlinkedItemIdsToldOf(surroundings.seller, platformAccountId);
  const isInProgress = importsInProgressOf(seller);
  // It may be Selvio's own listing, or the seller is asked already.
  const isBeingListed = ({ listingSettings }: Product) =>
    listingSettings.some(
      (one) =>
        one.platformAccountId === platformAccountId &&
        one.tasks.some((task) => isPerhapsListed(task) || isHeldBesideListing(seller, one, task)),
    );
  const alike = unlinkedListingsOf(seller, platformAccountId).flatMap(({ listing, products }) => {
    if (toldItemIds.has(listing.externalItemId) || isInProgress(listing)) return [];
    const elsewhere = products.filter(
      (product) => !isOnSaleBeside(product, listing) && !isSoldBefore(product, listing),
    );
    const [product] = elsewhere;
    if (!product || elsewhere.some(isBeingListed)) return [];
    return { externalItemId: listing.externalItemId, productId: product.productId };
  });
  if (alike.length > 0) notifyOfUnlinkedListings(surroundings, platformAccountId, alike);
}

const listingsOnSaleOf = (seller: SellerState, platformAccountId: number) =>
  snapshotsInUseOf(seller).filter(
    (one) => one.platformAccountId === platformAccountId && isStillInSellingList(seller, one),
  );

/** What is listed after the last piece was sold is the next one of that name. */
function isSoldBefore(product: Product, { platformListedAt }: ListingSnapshot): boolean {
  return (
    totalStockOf(product) === 0 &&
    product.trades.length > 0 &&
    product.trades.every(({ soldAt }) => soldAt < (platformListedAt ?? ''))
  );
}
