import { unlinkedListingsOf } from '../imports/unlinkedListings.ts';
import { dueListingTasksOf } from '../listings/dueListingTasks.ts';
import type { ListingPage, ListingSetting, ListingTask } from '../listings/listing.ts';
import { findTask } from '../listings/listingLookup.ts';
import { isInPlaceOf, pageBeforeOf } from '../listings/listingTasks.ts';
import { tradesOfPage } from '../sales/tradeLookup.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { backSinceOf } from './platformLogins.ts';
import { MILLISECONDS_UNTIL_LISTS_HOLD } from './reconcileReads.ts';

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
 * Notes beside which listings each product would be listed that has never been on sale there: they belong to no
 * product, and only the seller knows whether one is the same thing.
 */
export function noteSimilarListings(kept: SellerState, platformAccountId: number, now: Date): void {
  const seller = settled(kept);
  const due = dueListingTasksOf(seller, now).filter(
    ({ pageBefore, task, ...one }) =>
      one.platformAccountId === platformAccountId && !pageBefore && task.absentSince === null,
  );
  if (due.length === 0) return;
  const dueIds = new Set(due.map(({ productId }) => productId));
  const products = seller.products.filter(({ productId }) => dueIds.has(productId));
  const unlinked = unlinkedListingsOf(seller, platformAccountId, products);
  for (const { productId, task } of due) {
    const similar = unlinked.filter((one) => one.products.some((it) => it.productId === productId));
    const found = similar.length > 0 && findTask(kept, task.listingTaskId);
    if (found) {
      found.task.similarExternalItemIds = similar.map(({ listing }) => listing.externalItemId);
    }
  }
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
