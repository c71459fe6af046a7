import type { ListingTask } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { saleIntakesOf } from './saleIntakes.ts';
import { readProgressesOf } from './salesListProgresses.ts';

/** While the main PC works and is logged in, each list of sales is read more often. */
const MILLISECONDS_UNTIL_OUTDATED = 10 * 60 * 1000;

/**
 * The main PC may have been off for a week, or logged out: what has run out meanwhile may have sold on another
 * marketplace. Nobody waits for one that stays silent, as its other listings go on selling, too.
 */
export function isRelistingTooEarly(
  seller: SellerState,
  product: Product,
  { platformAccountId, task }: { readonly platformAccountId: number; readonly task: ListingTask },
  now: Date,
): boolean {
  const outdatedAt = new Date(now.getTime() - MILLISECONDS_UNTIL_OUTDATED).toISOString();
  if (task.origin !== 'AUTO_RELIST' || task.scheduledAt <= outdatedAt) return false;
  const { progresses } = readProgressesOf(seller);
  const { intakes } = saleIntakesOf(seller);
  return settingsInUseOf(seller, product).some((setting) => {
    const isThere = (one: { readonly platformAccountId: number }) =>
      one.platformAccountId === setting.platformAccountId;
    const itemIds = setting.pages
      .filter(({ state }) => state !== 'ENDED')
      .map(({ externalItemId }) => externalItemId);
    return (
      itemIds.length > 0 &&
      setting.platformAccountId !== platformAccountId &&
      (progresses.some((one) => isThere(one) && (one.finishedReadStartedAt ?? '') < outdatedAt) ||
        intakes.some((one) => isThere(one) && itemIds.includes(one.externalItemId)))
    );
  });
}
