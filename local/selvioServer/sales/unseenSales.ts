import { backSinceOf } from '../executor/platformLogins.ts';
import type { Product } from '../products/product.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { saleIntakesOf } from './saleIntakes.ts';
import { readProgressesOf } from './salesListProgresses.ts';

/** While the main PC works and is logged in, each list of sales is read more often. */
const MILLISECONDS_UNTIL_OUTDATED = 10 * 60 * 1000;

/**
 * The main PC may have been off for a week, or logged out: what is to go on sale may have sold on another
 * marketplace. Nobody waits for one that stays silent, as its other listings go on selling, too.
 */
export function areSalesAwaited(
  seller: SellerState,
  product: Product,
  { platformAccountId }: { readonly platformAccountId: number },
  now: Date,
  /** By the seller, who waits for it. */
  orderedAt: string | null = null,
): boolean {
  const outdatedAt = new Date(now.getTime() - MILLISECONDS_UNTIL_OUTDATED).toISOString();
  return settingsInUseOf(seller, product).some((setting) => {
    if (setting.platformAccountId === platformAccountId) return false;
    const backSince = backSinceOf(seller, setting, now);
    if (backSince <= outdatedAt || (orderedAt ?? '') >= backSince) return false;
    const isThere = (one: { readonly platformAccountId: number }) =>
      one.platformAccountId === setting.platformAccountId;
    const itemIds = setting.pages
      .filter(({ state }) => state !== 'ENDED')
      .map(({ externalItemId }) => externalItemId);
    return (
      itemIds.length > 0 &&
      (readProgressesOf(seller).progresses.some(
        (one) => isThere(one) && (one.finishedReadStartedAt ?? '') < outdatedAt,
      ) ||
        saleIntakesOf(seller).intakes.some(
          (one) => isThere(one) && itemIds.includes(one.externalItemId),
        ))
    );
  });
}
