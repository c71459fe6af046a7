import { pricesLeavingRange, pricesOutsideRangeOf } from '../listings/priceRange.ts';
import type { Product } from '../products/product.ts';
import {
  dropPricesThatFollow,
  movePricesOutOfUse,
  originPricesOf,
  type RemovedPlatformPrice,
} from '../products/unselectedPlatformPrices.ts';
import { enterInitialPrices } from '../seller/platformPrices.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import type { BulkOperation } from './startBulkOperation.ts';

const HIGHEST_PRICE = 2_147_483_647;

/**
 * Null leaves the base price as it is, and clears any other. By variation and by listing switch: a marketplace
 * that isn't named begins with what the settings say, once there is a price.
 */
export type ProductPricesBody = {
  readonly base_price: number | null;
  readonly variation_prices: Readonly<Record<string, number | null>>;
  readonly platform_prices: Readonly<Record<string, number | null>>;
};

/**
 * The main PC names each marketplace, also one of which the seller has said nothing. Without a price before and
 * after, it is left to begin with what the settings say.
 */
export function withoutUnnamedPlatforms(
  { parameters }: Pick<BulkOperation, 'parameters'>,
  { listingSettings }: Product,
  prices: ProductPricesBody,
): ProductPricesBody {
  const namedCodes = Object.keys(parameters.platform_price_changes ?? {});
  const namedOrPricedIds = listingSettings.flatMap(({ platformCode, switches }) =>
    switches
      .filter((one) => namedCodes.includes(platformCode) || one.platformPrice !== null)
      .map(({ listingSwitchId }) => String(listingSwitchId)),
  );
  const entered = Object.entries(prices.platform_prices).filter(
    ([id, price]) => price !== null || namedOrPricedIds.includes(id),
  );
  return { ...prices, platform_prices: Object.fromEntries(entered) };
}

/** Whether the product still has the prices from which the new ones were worked out. */
export function hasPrices(product: Product, read: ProductPricesBody): boolean {
  return (
    (read.base_price === null || read.base_price === product.basePrice) &&
    Object.entries(read.variation_prices).every(
      ([id, price]) => variationOf(product, id)?.price === price,
    ) &&
    Object.entries(read.platform_prices).every(
      ([id, price]) => switchOf(product, id)?.platformPrice === price,
    )
  );
}

/** Null where a price would come out that nobody can ask, or that a marketplace in use doesn't take. */
export function productWithPrices(
  product: Product,
  prices: ProductPricesBody,
  seller: SellerState,
  now: Date,
): Product | null {
  const before = settled(product);
  const newPrices = [
    // A draft may have no price yet.
    prices.base_price === before.basePrice ? null : prices.base_price,
    ...Object.values(prices.variation_prices),
    ...Object.values(prices.platform_prices),
  ];
  if (newPrices.some((price) => price !== null && (price < 1 || price > HIGHEST_PRICE))) {
    return null;
  }
  const after = structuredClone(before);
  changeProductPrices(seller, after, prices, now);
  const outsideBefore = pricesOutsideRangeOf(seller, before);
  const outside = pricesLeavingRange(outsideBefore, pricesOutsideRangeOf(seller, after));
  return outside.length === 0 ? after : null;
}

/** Gives the prices on marketplaces out of use that had to go. */
export function changeProductPrices(
  seller: SellerState,
  product: Product,
  prices: ProductPricesBody,
  now: Date,
): RemovedPlatformPrice[] {
  const originPrices = originPricesOf(product);
  product.basePrice = prices.base_price ?? product.basePrice;
  for (const [id, price] of Object.entries(prices.variation_prices)) {
    const variation = variationOf(product, id);
    if (variation) variation.price = price;
  }
  for (const { pages, switches } of product.listingSettings) {
    for (const one of switches) {
      const price = prices.platform_prices[one.listingSwitchId];
      if (price === undefined || price === one.platformPrice) continue;
      one.platformPrice = price;
      // The next piece costs this, and not what a linked listing did.
      for (const page of pages) {
        page.linkedPrices = page.linkedPrices.filter((it) => it.variationId !== one.variationId);
      }
    }
  }
  const enteredSwitchIds = Object.keys(prices.platform_prices).map(Number);
  for (const setting of product.listingSettings) {
    const withFirstPrice = setting.switches.filter(
      (one) =>
        originPrices.get(one.variationId) === 0 &&
        one.platformPrice === null &&
        !enteredSwitchIds.includes(one.listingSwitchId),
    );
    enterInitialPrices(seller, product, setting, withFirstPrice);
  }
  const removed = movePricesOutOfUse(seller, product, originPrices, enteredSwitchIds);
  dropPricesThatFollow(product);
  product.updatedAt = now.toISOString();
  return removed;
}

function variationOf({ variations }: Product, id: string) {
  return variations.find(({ variationId }) => String(variationId) === id);
}

function switchOf({ listingSettings }: Product, id: string) {
  return listingSettings
    .flatMap(({ switches }) => switches)
    .find(({ listingSwitchId }) => String(listingSwitchId) === id);
}
