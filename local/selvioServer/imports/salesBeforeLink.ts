import { chooseDestination } from '../listings/addListingSetting.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { openPage } from '../listings/openPage.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import {
  detectSale,
  forgetSaleIntake,
  type SaleIntake,
  saleIntakesOf,
  settleSale,
  soldVariationIdOf,
} from '../sales/saleIntakes.ts';
import { returnMissingPieces } from '../sales/soldPieces.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import type { ImportRequest } from './importRequests.ts';
import { linkedVariationsOf, quantityOf } from './linkListing.ts';
import type { ReadListing } from './readListing.ts';
import { restockOnce } from './restockOnce.ts';

type ListingToLink = Pick<ImportRequest, 'externalItemId' | 'platformAccountId'>;

/** Those that wait because nobody knows their listing. */
export function waitingSalesOf(seller: SellerState, listing: ListingToLink): readonly SaleIntake[] {
  return toldSalesOf(seller, listing).filter(({ state }) => state === 'UNLINKED');
}

/** Also those that the seller has put aside. */
function toldSalesOf(
  seller: SellerState,
  { externalItemId, platformAccountId }: ListingToLink,
): readonly SaleIntake[] {
  return saleIntakesOf(seller).intakes.filter(
    (one) =>
      (one.state === 'UNLINKED' || one.state === 'IGNORED') &&
      one.platformAccountId === platformAccountId &&
      one.externalItemId === externalItemId,
  );
}

/**
 * Whether the quantity that was read lacks what was sold. Sold while the listing was read, it may be missing
 * or not: better one too few than one sold twice.
 */
export function isMissingIn(
  quantityRead: number,
  { quantity, soldAt }: SaleIntake,
  { claimedAt }: ReadListing,
): boolean {
  const isEarlier = claimedAt === null || new Date(soldAt ?? 0) < new Date(claimedAt);
  return isEarlier || quantityRead < quantity;
}

/**
 * Sales that waited because nobody knew their listing count now that it has a product. One from before the
 * reading is missing in the quantity that was read, and so in the stock too, unless the seller has kept
 * another one. A listing for one piece that was on sale was not sold before, whatever a list said.
 */
export function settleEarlierSales(
  surroundings: ListingSurroundings,
  request: ImportRequest,
  listing: ReadListing,
): void {
  const { seller } = surroundings;
  const place = findPageOfItem(seller, request.platformAccountId, request.externalItemId);
  if (!place) return;
  if (!PLATFORMS[place.setting.platformCode].hasQuantity) {
    for (const sale of toldSalesOf(seller, request)) {
      const isBefore = (sale.firstSeenAt ?? '') < (listing.claimedAt ?? '');
      if (isBefore) forgetSaleIntake(seller, sale);
      else settleSale(surroundings, sale);
    }
    return;
  }
  const { page } = place;
  for (const sale of waitingSalesOf(seller, request)) {
    const { externalVariantId, quantity } = sale;
    const variationId = soldVariationIdOf(place, externalVariantId);
    const read = variationId && quantityOf(listing, page.listedVariations, variationId);
    if (variationId && isMissingIn(read ?? quantity, sale, listing)) {
      returnMissingPieces(seller, page, { variationId, quantity });
    }
    settleSale(surroundings, sale);
  }
}

/**
 * A buyer has taken the listing since its import began, and with it what the product's other listings
 * offer. Where a listing is for several pieces, its orders tell. Gives whether the sale is recorded: one on
 * an account that was given up stays the seller's.
 */
export function sellBeforeLink(
  surroundings: ListingSurroundings,
  product: Product,
  request: ImportRequest,
): boolean {
  const { seller, state } = surroundings;
  const { externalItemId, platformAccountId, urlId } = request;
  const { platformCode, releaseCause } = platformAccountOf(seller, platformAccountId);
  if (PLATFORMS[platformCode].hasQuantity || releaseCause !== null) return false;
  if (findPageOfItem(seller, platformAccountId, externalItemId)) return true;
  const setting = chooseDestination({ seller, state }, product, platformCode);
  const listedVariations = linkedVariationsOf(product, setting, request);
  if (listedVariations.length === 0) return false;
  openPage(state, product, setting, { externalItemId, urlId, listedVariations });
  restockOnce(seller, product, request);
  const sale = { platformAccountId, externalItemId, urlId, detectedVia: 'RECONCILE' } as const;
  detectSale(surroundings, sale);
  return true;
}
