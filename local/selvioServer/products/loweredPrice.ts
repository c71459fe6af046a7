import { z } from 'zod';

/** What a price was before the bulk changes that have lowered it. */
export const loweredPrice = z
  .object({
    /** The first one is the oldest. */
    earlier: z.array(
      z.object({
        price: z.int().nullable(),
        /** When the bulk change was ordered that has lowered it, or another price of the product. */
        loweredAt: z.iso.datetime(),
      }),
    ),
  })
  .nullable()
  .default(null);

export type PriceWithPast = {
  readonly price: number | null;
  readonly lowered: z.infer<typeof loweredPrice>;
};

type Lowered = Pick<PriceWithPast, 'lowered'>;

export function basePriceOf({
  basePrice,
  lowered,
}: Lowered & { readonly basePrice: number }): PriceWithPast {
  return { price: basePrice, lowered };
}

export function platformPriceOf({
  lowered,
  platformPrice,
}: Lowered & { readonly platformPrice: number | null }): PriceWithPast {
  return { price: platformPrice, lowered };
}

/** What was paid before: the first of the prices that there was then, such as a marketplace's own. */
export function loweredPaidPriceOf(prices: readonly Lowered[]): Lowered['lowered'] {
  const pricesByTime = Map.groupBy(prices.flatMap(earlierPricesOf), ({ loweredAt }) => loweredAt);
  const earlier = [...pricesByTime].map(([loweredAt, all]) => ({
    price: all.find(({ price }) => price !== null)?.price ?? null,
    loweredAt,
  }));
  return { earlier: earlier.toSorted((a, b) => a.loweredAt.localeCompare(b.loweredAt)) };
}

export function earlierPricesOf({ lowered }: Lowered) {
  return lowered?.earlier ?? [];
}
