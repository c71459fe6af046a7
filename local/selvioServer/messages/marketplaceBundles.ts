import { onlyVariationIdOn } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { type BundleListing, putBundleProduct } from './bundleProduct.ts';
import { endIncompleteBundles } from './endIncompleteBundles.ts';

/**
 * A marketplace that tells which listings it has put together for a buyer leaves nothing to ask. Its sale takes the
 * pieces from their products, and so off the other marketplaces.
 */
export function takeMarketplaceBundle(
  surroundings: ListingSurroundings,
  listing: Omit<BundleListing, 'state'>,
  {
    isSold,
    sourceItemIds,
  }: { readonly isSold: boolean; readonly sourceItemIds: readonly string[] },
): void {
  const { externalItemId, platformAccountId, urlId = null } = listing;
  const variationIds = sourceItemIds.flatMap((id) => {
    const source = findPageOfItem(surroundings.seller, platformAccountId, id);
    return (source && onlyVariationIdOn(source.page)) ?? [];
  });
  // A bundle of listings that Selvio doesn't know takes nothing from any product.
  if (variationIds.length === 0) return;
  putBundleProduct(surroundings, variationIds, { ...listing, state: 'OPEN' });
  if (isSold) {
    const sale = { platformAccountId, externalItemId, urlId, detectedVia: 'RECONCILE' } as const;
    detectSale(surroundings, sale);
  } else endIncompleteBundles(surroundings, variationIds);
}
