import { isStillInSellingList } from '../executor/reconcileReads.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notifyOfUnlinkedListings } from '../notifications/unlinkedListings.ts';
import { type Product, totalStockOf } from '../products/product.ts';
import { settled } from '../settled.ts';
import { type ListingSnapshot, listingSnapshotsOf, snapshotsInUseOf } from './listingSnapshots.ts';
import { isOnSaleBeside, newSimilarListings } from './similarListings.ts';
import { importsInProgressOf } from './snapshotListRoutes.ts';

/**
 * What the seller has listed without Selvio may be a product that she sells elsewhere. Once either is sold, it is too
 * late to link them.
 */
export function tellOfUnknownTwins(
  surroundings: ListingSurroundings,
  platformAccountId: number,
): void {
  const seller = settled(surroundings.seller);
  const { previousProductOf, productsLike } = newSimilarListings(seller);
  const isInProgress = importsInProgressOf(seller);
  // Its report may still be on its way, or the seller is asked already.
  const isPerhapsBySelvio = ({ listingSettings }: Product) =>
    listingSettings.some(
      (one) =>
        one.platformAccountId === platformAccountId &&
        one.tasks.some(({ claim, state }) => claim || state === 'UNCERTAIN'),
    );
  const untold = snapshotsInUseOf(seller).filter(
    (one) =>
      one.platformAccountId === platformAccountId &&
      !one.isToldOf &&
      isStillInSellingList(seller, one),
  );
  const alike = untold.flatMap((listing) => {
    // One that Selvio has just ended stands in the lists for a while.
    if (isInProgress(listing) || previousProductOf(listing)) return [];
    const products = productsLike(listing).filter(
      (product) => !isOnSaleBeside(product, listing) && !isSoldBefore(product, listing),
    );
    const [product] = products;
    if (!product || products.some(isPerhapsBySelvio)) return [];
    return { externalItemId: listing.externalItemId, productId: product.productId };
  });
  if (alike.length === 0) return;
  for (const one of listingSnapshotsOf(surroundings.seller).snapshots) {
    const isTold =
      one.platformAccountId === platformAccountId &&
      alike.some(({ externalItemId }) => externalItemId === one.externalItemId);
    if (isTold) one.isToldOf = true;
  }
  notifyOfUnlinkedListings(surroundings, platformAccountId, alike);
}

/** What is listed after the last piece was sold is the next one of that name. */
function isSoldBefore(product: Product, { platformListedAt }: ListingSnapshot): boolean {
  return (
    totalStockOf(product) === 0 &&
    product.trades.length > 0 &&
    product.trades.every(({ soldAt }) => soldAt < (platformListedAt ?? ''))
  );
}
