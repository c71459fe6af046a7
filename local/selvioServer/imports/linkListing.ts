import { addListingSetting } from '../listings/addListingSetting.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { hasUnendedPage } from '../listings/listSwitches.ts';
import { openPage } from '../listings/openPage.ts';
import { variationsInUse } from '../products/product.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState, ServerState } from '../sellerState.ts';
import type { ImportRequest } from './importRequests.ts';

/**
 * Makes a listing that exists a page of the product, which gets the product's content next. False where the
 * product is gone, or all its variations are on sale there already.
 */
export function linkListing(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  { externalItemId, linkTargetProductId, platformAccountId }: ImportRequest,
  listing: { readonly urlId: string | null; readonly state: 'OPEN' | 'PAUSED' },
): boolean {
  if (findPageOfItem(seller, platformAccountId, externalItemId)) return true;
  const product = seller.products.find(({ productId }) => productId === linkTargetProductId);
  if (!product || product.isTrashed) return false;
  const { platformCode } = platformAccountOf(seller, platformAccountId);
  const setting =
    product.listingSettings.find((one) => one.platformAccountId === platformAccountId) ??
    addListingSetting({ seller, state }, product, platformCode);
  const inUse = variationsInUse(product).map(({ variationId }) => variationId);
  const free = setting.switches.find(
    (one) => inUse.includes(one.variationId) && !hasUnendedPage(setting, one),
  );
  if (!free) return false;
  free.isOn = true;
  openPage(state, product, setting, {
    externalItemId,
    urlId: listing.urlId,
    state: listing.state,
    stopCause: listing.state === 'PAUSED' ? 'EXTERNAL' : 'NONE',
    listedVariations: [{ variationId: free.variationId }],
    lastSent: null,
  });
  setting.tasks = setting.tasks.filter(
    ({ listingSwitchIds }) => !listingSwitchIds.includes(free.listingSwitchId),
  );
  return true;
}
