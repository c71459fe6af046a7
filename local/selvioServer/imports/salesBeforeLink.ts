import { addListingSetting } from '../listings/addListingSetting.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { openPage } from '../listings/openPage.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { detectSale, saleIntakesOf, settleSale, soldVariationIdOf } from '../sales/saleIntakes.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { changeStock } from '../stock/changeStock.ts';
import type { ImportRequest } from './importRequests.ts';
import { linkedVariationsOf } from './linkListing.ts';
import type { ReadListing } from './readListing.ts';

/**
 * Sales that waited because nobody knew their listing count now that it has a product. One from before the
 * reading is missing in the quantity that was read, and so in the stock too, unless the seller has kept
 * another one. A listing for one piece that is on sale was not sold, whatever a list said.
 */
export function settleEarlierSales(
  surroundings: ListingSurroundings,
  { externalItemId, platformAccountId }: ImportRequest,
  { claimedAt }: ReadListing,
  keptStockVariationIds: readonly number[],
): void {
  const { now, seller } = surroundings;
  const place = findPageOfItem(seller, platformAccountId, externalItemId);
  if (!place || !PLATFORMS[place.setting.platformCode].hasQuantity) return;
  const sales = saleIntakesOf(seller).intakes.filter(
    (one) =>
      one.state === 'UNLINKED' &&
      one.platformAccountId === platformAccountId &&
      one.externalItemId === externalItemId,
  );
  for (const sale of sales) {
    const soldVariationId = soldVariationIdOf(place, sale.externalVariantId);
    const sold = place.product.variations.find((one) => one.variationId === soldVariationId);
    // Sold while the listing was read, it may be missing or not: better one too few than one sold twice.
    const isMissing =
      new Date(sale.soldAt ?? 0) < new Date(claimedAt ?? now) ||
      (sold && sold.stock < sale.quantity);
    if (sold && isMissing && !keptStockVariationIds.includes(sold.variationId)) {
      changeStock(place.product, sold.variationId, sold.stock + sale.quantity);
    }
    settleSale(surroundings, sale);
  }
}

/**
 * A buyer has taken the listing since its import began, and with it what the product's other listings
 * offer. Where a listing is for several pieces, its orders tell.
 */
export function sellBeforeLink(
  surroundings: ListingSurroundings,
  product: Product,
  request: ImportRequest,
): void {
  const { seller, state } = surroundings;
  const { externalItemId, platformAccountId, urlId } = request;
  const { platformCode } = platformAccountOf(seller, platformAccountId);
  if (PLATFORMS[platformCode].hasQuantity) return;
  if (findPageOfItem(seller, platformAccountId, externalItemId)) return;
  const setting = addListingSetting({ seller, state }, product, platformCode);
  const listedVariations = linkedVariationsOf(product, setting, request);
  if (listedVariations.length === 0) return;
  openPage(state, product, setting, { externalItemId, urlId, listedVariations });
  const sale = { platformAccountId, externalItemId, urlId, detectedVia: 'RECONCILE' } as const;
  detectSale(surroundings, sale);
}
