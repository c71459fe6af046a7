import { pendingLinksOf } from '../products/pendingLinkRequest.ts';
import { type Product, totalStockOf, variationsInUse } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { isLeased } from '../taskClaim.ts';
import { variationIdsOn } from './listing.ts';
import { isInFlight, isPerhapsListed } from './listingTasks.ts';

export type MergeBlocker =
  | 'BUNDLE_PRODUCT'
  | 'VARIATION_CHOICE_REQUIRED'
  | 'LISTING_IN_PROGRESS'
  | 'BOTH_ON_SALE_ON_SAME_ACCOUNT'
  | 'SEVERAL_LISTING_PAGES_TO_MOVE'
  | 'ACCOUNT_CANNOT_SELL'
  | 'LISTING_PAGE_HAS_SALES'
  | 'PAGE_SYNC_IN_PROGRESS'
  | 'STOCKS_DIFFER'
  | 'CONDITIONS_DIFFER'
  | 'PRICES_DIFFER_WITHOUT_PLATFORM_PRICE';

/** Why a product can't be absorbed by another one that seems to be the same item. */
export function mergeBlockersOf(
  seller: SellerState,
  absorbed: Product,
  kept: Product,
  now: Date,
): readonly MergeBlocker[] {
  const both = [absorbed, kept];
  const placesOf = ({ listingSettings }: Product) =>
    listingSettings.flatMap((setting) =>
      setting.pages.filter(({ state }) => state !== 'ENDED').map((page) => ({ page, setting })),
    );
  const toMove = placesOf(absorbed);
  const isBeingLinked = pendingLinksOf(seller);
  const isOnSaleOn = (product: Product, accountId: number) =>
    isBeingLinked(product.productId, accountId) ||
    placesOf(product).some(({ setting }) => setting.platformAccountId === accountId);
  const isBlocked: Readonly<Record<MergeBlocker, boolean>> = {
    BUNDLE_PRODUCT: both.some(({ bundleComponents }) => bundleComponents !== null),
    VARIATION_CHOICE_REQUIRED:
      both.some((one) => variationsInUse(one).length > 1) ||
      toMove.some(({ page }) => variationIdsOn(page).length > 1),
    LISTING_IN_PROGRESS:
      both.some(({ listingSettings }) =>
        listingSettings.some(({ tasks }) => tasks.some((task) => isInFlight(task, now))),
      ) ||
      // What it has perhaps listed would sell its own pieces, and leave those of the other one on sale.
      absorbed.listingSettings.some(({ tasks }) => tasks.some(isPerhapsListed)),
    BOTH_ON_SALE_ON_SAME_ACCOUNT: both
      .flatMap(({ listingSettings }) => listingSettings)
      .some(({ platformAccountId }) => both.every((one) => isOnSaleOn(one, platformAccountId))),
    SEVERAL_LISTING_PAGES_TO_MOVE: toMove.length > 1,
    ACCOUNT_CANNOT_SELL: toMove.some(({ setting }) => isReleased(seller, setting)),
    LISTING_PAGE_HAS_SALES: toMove.some(({ page }) =>
      absorbed.trades.some(
        ({ listingPageId, tradeState }) =>
          listingPageId === page.listingPageId && tradeState !== 'CANCELLED',
      ),
    ),
    PAGE_SYNC_IN_PROGRESS: toMove.some(({ page }) => isLeased(page, now)),
    STOCKS_DIFFER: totalStockOf(absorbed) !== totalStockOf(kept),
    CONDITIONS_DIFFER: toMove.length > 0 && absorbed.condition !== kept.condition,
    PRICES_DIFFER_WITHOUT_PLATFORM_PRICE:
      toMove.length > 0 &&
      !sellerSettingsOf(seller).isPlatformPriceEnabled &&
      absorbed.basePrice !== kept.basePrice,
  };
  const blockers = Object.keys(isBlocked) as MergeBlocker[]; // the record names each once
  return blockers.filter((blocker) => isBlocked[blocker]);
}
