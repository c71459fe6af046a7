import type { Product } from '../products/product.ts';
import { areSalesAwaited } from '../sales/unseenSales.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { isLeased } from '../taskClaim.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { type PageSync, pageSyncsOf } from './pageSync.ts';

/** Those that the executor may have. */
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
