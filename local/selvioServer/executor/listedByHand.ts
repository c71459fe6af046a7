import { snapshotsInUseOf } from '../imports/listingSnapshots.ts';
import type { ListingPage, ListingSetting, ListingTask } from '../listings/listing.ts';
import { findPageOfItem, type TaskPlace } from '../listings/listingLookup.ts';
import { isInPlaceOf, pageBeforeOf, variationIdsToList } from '../listings/listingTasks.ts';
import { pageContentOf } from '../listings/pageContent.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import { tradesOfPage } from '../sales/tradeLookup.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { backSinceOf } from './platformLogins.ts';
import { isStillInSellingList, MILLISECONDS_UNTIL_LISTS_HOLD } from './reconcileReads.ts';

// What Selvio is to list, the seller may have listed on the marketplace by hand meanwhile.

/** Null right after the first try, where nobody could list it by hand before. */
export function mayBeListedSinceOf(
  absentSince: string,
  missedSince: string | null,
  now: Date,
): string | null {
  const passed = now.getTime() - Date.parse(absentSince);
  return absentSince !== missedSince && passed <= MILLISECONDS_UNTIL_LISTS_HOLD
    ? null
    : absentSince;
}

/**
 * A listing of its title that no product has stands there, and the product never did. Only the seller knows whether
 * these are two things.
 */
export function isPerhapsOnSaleByHand(
  seller: SellerState,
  { product, setting, task }: TaskPlace,
): boolean {
  if (task.absentSince !== null || product.isToldApart || pageBeforeOf(setting, task)) return false;
  const variationIds = variationIdsToList(product, setting, task);
  const { title } = pageContentOf(product, setting, variationIds, sellerSettingsOf(seller));
  return snapshotsInUseOf(seller).some(
    (one) =>
      one.platformAccountId === setting.platformAccountId &&
      comparableTitleOf(one.title) === comparableTitleOf(title) &&
      isStillInSellingList(seller, one) &&
      !findPageOfItem(seller, one.platformAccountId, one.externalItemId),
  );
}

/**
 * Since the page before it was last on sale, or the listing was ordered. Null where the seller has no reason to list it
 * by hand since: each search reads the marketplace's lists.
 */
export function missedSinceOf(
  seller: SellerState,
  setting: ListingSetting,
  task: ListingTask,
  now: Date,
): string | null {
  const page = pageBeforeOf(setting, task);
  const lastOnSaleAt = page?.lastOnSaleAt ?? page?.openedAt;
  if (page && lastOnSaleAt && isLeftToSeller(seller, page)) return lastOnSaleAt;
  const isNextBySelvio = page?.stopCause === 'RELIST' || task.origin === 'RELIST_AFTER_SALE';
  const awaitedSince = (isNextBySelvio && lastOnSaleAt) || task.scheduledAt;
  // Nobody misses it before the PC was closed.
  return backSinceOf(seller, setting, now) > awaitedSince ? awaitedSince : null;
}

const CAUSES_LEFT_TO_SELLER: readonly ListingPage['stopCause'][] = [
  'EXPIRED',
  'EXTERNAL',
  'WITHDRAWN',
  'CROSS_LISTED',
];

/** It is still there to be sold, and only the seller knows when that goes on. */
function isLeftToSeller(seller: SellerState, page: ListingPage): boolean {
  return page.stopCause === 'SOLD'
    ? !!tradesOfPage(seller, page).at(-1)?.trade.cancellation
    : CAUSES_LEFT_TO_SELLER.includes(page.stopCause);
}

/** The marketplace copies what the old page said, however the seller has changed the product since. */
export function earlierTitlesOf(
  seller: SellerState,
  setting: ListingSetting,
  task: ListingTask,
): string[] {
  const onPages = setting.pages
    .filter((page) => isInPlaceOf(setting, page, task))
    // After a sale, the product may be another thing.
    .filter((page) => page.stopCause === 'RELIST' || isLeftToSeller(seller, page))
    .flatMap(({ lastSent }) => lastSent?.title ?? []);
  return [...new Set([...task.claimedTitles, ...onPages])];
}
