import { z } from 'zod';

/** What a price was before the bulk changes that have lowered it. The first one is the oldest. */
export const earlierPrices = z
  .array(
    z.object({
      price: z.int().nullable(),
      /** When the bulk change was ordered that has lowered it, or another price of the product. */
      loweredAt: z.iso.datetime(),
    }),
  )
  .default([]);

type EarlierPrices = z.infer<typeof earlierPrices>;

export type PriceWithPast = {
  readonly price: number | null;
  readonly earlierPrices: EarlierPrices;
};

type Past = Pick<PriceWithPast, 'earlierPrices'>;

export function basePriceOf(product: Past & { readonly basePrice: number }): PriceWithPast {
  return { price: product.basePrice, earlierPrices: product.earlierPrices };
}

export function platformPriceOf(
  one: Past & { readonly platformPrice: number | null },
): PriceWithPast {
  return { price: one.platformPrice, earlierPrices: one.earlierPrices };
}

/** What was paid before: the first of the prices that there was then, such as a marketplace's own. */
export function earlierPaidPricesOf(prices: readonly Past[]): EarlierPrices {
  const pricesByTime = Map.groupBy(
    prices.flatMap((one) => one.earlierPrices),
    ({ loweredAt }) => loweredAt,
  );
  const earlier = [...pricesByTime].map(([loweredAt, all]) => ({
    price: all.find(({ price }) => price !== null)?.price ?? null,
    loweredAt,
  }));
  return earlier.toSorted((one, other) => one.loweredAt.localeCompare(other.loweredAt));
}
