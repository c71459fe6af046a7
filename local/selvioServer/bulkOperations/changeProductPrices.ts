import type { Product } from '../products/product.ts';

/** Null leaves the base price as it is, and clears any other. By variation and by listing switch. */
export type ProductPricesBody = {
  readonly base_price: number | null;
  readonly variation_prices: Readonly<Record<string, number | null>>;
  readonly platform_prices: Readonly<Record<string, number | null>>;
};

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

export function changeProductPrices(product: Product, prices: ProductPricesBody, now: Date): void {
  product.basePrice = prices.base_price ?? product.basePrice;
  for (const [id, price] of Object.entries(prices.variation_prices)) {
    const variation = variationOf(product, id);
    if (variation) variation.price = price;
  }
  for (const [id, price] of Object.entries(prices.platform_prices)) {
    const listingSwitch = switchOf(product, id);
    if (listingSwitch) listingSwitch.platformPrice = price;
  }
  product.updatedAt = now.toISOString();
}

function variationOf({ variations }: Product, id: string) {
  return variations.find(({ variationId }) => String(variationId) === id);
}

function switchOf({ listingSettings }: Product, id: string) {
  return listingSettings
    .flatMap(({ switches }) => switches)
    .find(({ listingSwitchId }) => String(listingSwitchId) === id);
}
