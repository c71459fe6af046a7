import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { platformCode } from './listing.ts';
import { finalPriceOf } from './pageContent.ts';

export const priceOutsideRangeFields = z.strictObject({
  listing_switch_id: z.int(),
  platform_code: platformCode,
  final_price: z.int(),
  shortage_yen: z.int(),
  excess_yen: z.int(),
});

type PriceOutsideRange = z.infer<typeof priceOutsideRangeFields>;

/** Prices that a marketplace would not take, where the product is to be sold. A given-up account sells nothing. */
export function pricesOutsideRangeOf(
  seller: SellerState,
  product: Product,
  settings = sellerSettingsOf(seller),
): PriceOutsideRange[] {
  return settingsInUseOf(seller, product).flatMap((setting) => {
    const { highestPrice, lowestPrice } = PLATFORMS[setting.platformCode];
    return setting.switches
      .filter(({ isOn }) => isOn)
      .map(({ listingSwitchId, variationId }) => {
        const price = finalPriceOf(product, setting, variationId, settings);
        return {
          listing_switch_id: listingSwitchId,
          platform_code: setting.platformCode,
          final_price: price,
          shortage_yen: Math.max(0, lowestPrice - price),
          excess_yen: Math.max(0, price - highestPrice),
        };
      })
      .filter(({ excess_yen, shortage_yen }) => excess_yen + shortage_yen > 0);
  });
}

/** A price that a marketplace didn't take before hinders no change that leaves it as it is. */
export function pricesLeavingRange(
  before: readonly PriceOutsideRange[],
  after: readonly PriceOutsideRange[],
): PriceOutsideRange[] {
  return after.filter(
    ({ final_price, listing_switch_id }) =>
      !before.some(
        (one) => one.listing_switch_id === listing_switch_id && one.final_price === final_price,
      ),
  );
}
