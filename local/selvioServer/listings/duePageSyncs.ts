import type { Product } from '../products/product.ts';
import { areSalesAwaited } from '../sales/unseenSales.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { isLeased } from '../taskClaim.ts';
import { waitingListingTasksOf } from './dueListingTasks.ts';
import type { ListingPage, ListingSetting, ListingTask } from './listing.ts';
import { isInPlaceOf } from './listingTasks.ts';
import { type PageSync, pageSyncsOf } from './pageSync.ts';

/** On one account at a time. Should the PC be turned off now, these would be on sale nowhere until it is back. */
const MAX_OFF_SALE_FOR_RELISTING = 5;
/** One listing takes less, unless its marketplace is logged out or refuses. */
const MILLISECONDS_UNTIL_RELISTING_STANDS_STILL = 2 * 60_000;

/**
 * Those that the executor may have, the most urgent first. What has sold already may be bought once more at any
 * moment. Endings come next, before changes. Among these goes first what the seller has changed last: a price that
 * she corrects doesn't wait for a change to all products.
 */
export function duePageSyncsOfSeller(
  seller: SellerState,
  now: Date,
): { readonly due: readonly PageSync[]; readonly isNextRelistingNear: boolean } {
  const settings = sellerSettingsOf(seller);
  const products = seller.products.toSorted(
    (one, other) => Date.parse(other.updatedAt) - Date.parse(one.updatedAt),
  );
  const dueWhile = (waitingPageIds: ReadonlySet<number>) =>
    products
      .flatMap((product) => {
        const dueProduct = withDueRelistings(product, now);
        const sellingOn = withWaitingRelistings(dueProduct, waitingPageIds);
        return claimablePageSyncsOf(seller, sellingOn, settings, now);
      })
      .sort((one, other) => urgencyOf(other) - urgencyOf(one));
  const due = dueWhile(new Set());
  if (!due.some(isOnlyListedAnew)) return { due, isNextRelistingNear: false };
  const waitingPageIds = pageIdsAwaitingTurn(due, offSaleCountsOf(seller, settings, now));
  if (waitingPageIds.size === 0) return { due, isNextRelistingNear: false };
  return { due: dueWhile(waitingPageIds), isNextRelistingNear: isRelistingGoingOn(seller, now) };
}

function isRelistingGoingOn({ products }: SellerState, now: Date): boolean {
  const stillSince = now.getTime() - MILLISECONDS_UNTIL_RELISTING_STANDS_STILL;
  return products
    .flatMap(({ listingSettings }) => listingSettings.flatMap(({ pages }) => pages))
    .some(
      ({ endedAt, stopCause }) => stopCause === 'RELIST' && Date.parse(endedAt ?? '') > stillSince,
    );
}

/** What sells on until others have been listed anew. */
function pageIdsAwaitingTurn(
  due: readonly PageSync[],
  offSaleCounts: Map<number, number>,
): ReadonlySet<number> {
  const waiting = due.filter(isOnlyListedAnew).filter(({ platformAccountId }) => {
    const offSaleCount = (offSaleCounts.get(platformAccountId) ?? 0) + 1;
    offSaleCounts.set(platformAccountId, offSaleCount);
    return offSaleCount > MAX_OFF_SALE_FOR_RELISTING;
  });
  return new Set(waiting.map(({ page }) => page.listingPageId));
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

function claimablePageSyncsOf(
  seller: SellerState,
  product: Product,
  settings: SellerSettings,
  now: Date,
): readonly PageSync[] {
  return pageSyncsOf(product, settings)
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

/** As if it were planned for later: the page is told of every change meanwhile. */
function withWaitingRelistings(product: Product, waitingPageIds: ReadonlySet<number>): Product {
  const isWaiting = ({ listingPageId }: ListingPage) => waitingPageIds.has(listingPageId);
  if (!product.listingSettings.some(({ pages }) => pages.some(isWaiting))) return product;
  return {
    ...product,
    listingSettings: product.listingSettings.map((setting) => ({
      ...setting,
      tasks: setting.tasks.map((task) =>
        setting.pages.some((page) => isWaiting(page) && isInPlaceOf(setting, page, task))
          ? { ...task, isPlanned: true }
          : task,
      ),
    })),
  };
}
