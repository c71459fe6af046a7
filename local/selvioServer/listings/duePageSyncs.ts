import type { Product } from '../products/product.ts';
import { areSalesAwaited } from '../sales/unseenSales.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { isLeased } from '../taskClaim.ts';
import { waitingListingTasksOf } from './dueListingTasks.ts';
import type { ListingPage, ListingSetting, ListingTask } from './listing.ts';
import { type PageSync, pageSyncsOf } from './pageSync.ts';

/** On one account at a time. Should the PC be turned off now, these would be on sale nowhere until it is back. */
const MAX_OFF_SALE_FOR_RELISTING = 5;

/**
 * Those that the executor may have, the most urgent first, and what sells on until others have been listed anew.
 * What has sold already may be bought once more at any moment. Endings come next, before changes. Among these
 * goes first what the seller has changed last: a price that she corrects doesn't wait for a change to all products.
 */
export function duePageSyncsOfSeller(
  seller: SellerState,
  now: Date,
): { readonly due: readonly PageSync[]; readonly awaitingTurn: readonly PageSync[] } {
  const settings = sellerSettingsOf(seller);
  const syncs = seller.products
    .toSorted((one, other) => Date.parse(other.updatedAt) - Date.parse(one.updatedAt))
    .flatMap((product) => duePageSyncsOf(seller, product, settings, now))
    .sort((one, other) => urgencyOf(other) - urgencyOf(one));
  const offSaleCounts = offSaleCountsOf(seller, settings, now);
  const { due = [], awaitingTurn = [] } = Object.groupBy(syncs, (sync) => {
    if (!isOnlyListedAnew(sync)) return 'due';
    const offSaleCount = (offSaleCounts.get(sync.platformAccountId) ?? 0) + 1;
    offSaleCounts.set(sync.platformAccountId, offSaleCount);
    return offSaleCount > MAX_OFF_SALE_FOR_RELISTING ? 'awaitingTurn' : 'due';
  });
  return { due, awaitingTurn };
}

/** By account: what has ended, or is just being ended, only to be listed anew. */
function offSaleCountsOf(
  seller: SellerState,
  settings: SellerSettings,
  now: Date,
): Map<number, number> {
  const counts = new Map<number, number>();
  const add = (accountId: number, count: number) =>
    counts.set(accountId, (counts.get(accountId) ?? 0) + count);
  for (const product of seller.products) {
    for (const { pageBefore, platformAccountId } of waitingListingTasksOf(product, settings)) {
      add(platformAccountId, Number(pageBefore?.stopCause === 'RELIST'));
    }
    for (const { pages, platformAccountId } of product.listingSettings) {
      const isBeingEnded = (page: ListingPage) =>
        page.state !== 'ENDED' && page.claimedEnding?.cause === 'RELIST' && isLeased(page, now);
      add(platformAccountId, pages.filter(isBeingEnded).length);
    }
  }
  return counts;
}

function urgencyOf({ action, variations }: PageSync): number {
  if (variations.some(({ isSellingWithoutStock }) => isSellingWithoutStock)) return 2;
  return Number(action === 'END');
}

/** Nothing else speaks against the page: it still has something to sell. */
function isOnlyListedAnew({ ending, variations }: PageSync): boolean {
  return (
    ending?.cause === 'RELIST' &&
    variations.some(({ isKept, quantity }) => isKept && quantity !== 0)
  );
}

export function duePageSyncsOf(
  seller: SellerState,
  product: Product,
  settings: SellerSettings,
  now: Date,
): readonly PageSync[] {
  return pageSyncsOf(withDueRelistings(product, now), settings)
    .filter(
      ({ page, side }) =>
        !isLeased(page, now) &&
        (page.retry === null || page.retry.side !== side || new Date(page.retry.from) <= now),
    )
    .flatMap((sync) => {
      if (!isPerhapsRaising(sync) || !areSalesAwaited(seller, product, sync, now)) return sync;
      // What the page offers beyond the stock leaves it all the same.
      return sync.side === 'PROTECT' ? { ...sync, isHeld: true, content: null } : [];
    });
}

function isPerhapsRaising({ page, side, variations }: PageSync): boolean {
  return (
    side === 'PROTECT' ||
    page.state === 'PAUSED' ||
    variations.some(({ change, isListed }) => change === 'RAISE' || !isListed)
  );
}

/** Once the time has come that was planned for a new listing, nothing keeps the page before it. */
function withDueRelistings(product: Product, now: Date): Product {
  const isDue = ({ isPlanned, scheduledAt }: ListingTask) =>
    isPlanned && new Date(scheduledAt) <= now;
  const isPageDue = ({ pages, tasks }: ListingSetting) =>
    tasks.some(isDue) &&
    pages.some(({ endingCause, state }) => endingCause === 'RELIST' && state !== 'ENDED');
  if (!product.listingSettings.some(isPageDue)) return product;
  return {
    ...product,
    listingSettings: product.listingSettings.map((setting) => ({
      ...setting,
      tasks: setting.tasks.map((task) => (isDue(task) ? { ...task, isPlanned: false } : task)),
    })),
  };
}
