import { priceForAllOf } from '#shared/priceChange/priceChangeDecisions.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { type Product, variationsInUse } from './product.ts';

export type RemovedPlatformPrice = {
  readonly listing_switch_id: number;
  readonly platform_code: PlatformCode;
  readonly difference_from_origin_price_yen: number;
};

/** By variation: what a marketplace asks for it unless it has a price of its own. */
export function originPricesOf({ basePrice, variations }: Product): ReadonlyMap<number, number> {
  return new Map(variations.map(({ price, variationId }) => [variationId, price ?? basePrice]));
}

/** A marketplace's price that equals the one it comes from is none of its own: it follows that one. */
export function dropPricesThatFollow(product: Product): void {
  const originPrices = originPricesOf(product);
  const prices = new Map(variationsInUse(product).map((one) => [one.variationId, one.price]));
  const priceForAll = priceForAllOf(prices, product.basePrice);
  for (const { platformCode, switches } of product.listingSettings) {
    for (const one of switches) {
      const originPrice = originPrices.get(one.variationId);
      // Where all variations on a page have one price, none may begin to follow a price that only it has.
      const canFollow = !PLATFORMS[platformCode].hasVariants || originPrice === priceForAll;
      if (canFollow && one.platformPrice === originPrice) one.platformPrice = null;
    }
  }
}

/**
 * The seller is asked about the prices of the marketplaces and accounts in use only. Elsewhere a price keeps its
 * distance from the one that it comes from; gives those that had to go because nothing would be left of them.
 */
export function movePricesOutOfUse(
  seller: SellerState,
  product: Product,
  earlierOriginPrices: ReadonlyMap<number, number>,
  enteredSwitchIds: readonly number[],
): RemovedPlatformPrice[] {
  const { isPlatformPriceEnabled, selectedPlatforms } = sellerSettingsOf(seller);
  if (!isPlatformPriceEnabled) return [];
  const originPrices = originPricesOf(product);
  const removed: RemovedPlatformPrice[] = [];
  for (const { platformAccountId, platformCode, switches } of product.listingSettings) {
    const isInUse = accountInUseOf(seller, platformCode)?.platformAccountId === platformAccountId;
    if (isInUse && selectedPlatforms.includes(platformCode)) continue;
    for (const one of switches) {
      const earlier = earlierOriginPrices.get(one.variationId);
      const origin = originPrices.get(one.variationId);
      // A draft may have had no price from which this one could differ.
      if (one.platformPrice === null || !earlier || origin === undefined) continue;
      if (earlier === origin || enteredSwitchIds.includes(one.listingSwitchId)) continue;
      const difference = one.platformPrice - earlier;
      one.platformPrice = origin + difference > 0 ? origin + difference : null;
      if (one.platformPrice !== null) continue;
      removed.push({
        listing_switch_id: one.listingSwitchId,
        platform_code: platformCode,
        difference_from_origin_price_yen: difference,
      });
    }
  }
  return removed;
}
