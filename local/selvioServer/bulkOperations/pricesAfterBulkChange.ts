import { readBulkPriceChangeParameters } from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { decideNewPricesOfBulkPriceChange } from '#shared/priceChange/priceChangeDecisions.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { type ProductPricesBody, withoutUnnamedPlatforms } from './changeProductPrices.ts';
import type { BulkOperation } from './startBulkOperation.ts';

/** What the main PC will ask for the product. Null where the parameters say no change. */
export function pricesAfterBulkChange(
  seller: SellerState,
  changed: Product,
  { parameters }: Pick<BulkOperation, 'parameters'>,
): ProductPricesBody | null {
  const { priceRoundingUnitYen, selectedPlatforms } = sellerSettingsOf(seller);
  const read = readBulkPriceChangeParameters({
    price_rounding_unit_yen: priceRoundingUnitYen,
    ...parameters,
  });
  if (!read.isRead) return null;
  const product = settled(changed);
  const { basePrice, platformPrices, variationPrices } = decideNewPricesOfBulkPriceChange(
    {
      basePrice: product.basePrice,
      variations: product.variations,
      listingSwitches: product.listingSettings.flatMap((setting) =>
        setting.switches.map((one) => ({
          ...one,
          platformCode: setting.platformCode,
          isPlatformSelected: selectedPlatforms.includes(setting.platformCode),
          isAccountReleased: isReleased(seller, setting),
          hasOnePriceForAll: PLATFORMS[setting.platformCode].hasVariants,
        })),
      ),
    },
    read.bulkPriceChange,
  );
  return withoutUnnamedPlatforms({ parameters }, product, {
    base_price: basePrice,
    variation_prices: Object.fromEntries(variationPrices),
    platform_prices: Object.fromEntries(platformPrices),
  });
}
