import { z } from 'zod';

/** A sale on a marketplace. */
export const tradeRecord = z.object({
  saleId: z.int(),
  /** The marketplace's. */
  externalSaleId: z.string().nullable().default(null),
  externalVariantId: z.string().nullable().default(null),
  listingPageId: z.int().nullable(),
  variationId: z.int(),
  quantity: z.int().min(1).default(1),
  soldPrice: z.int().nullable(),
  soldAt: z.iso.datetime(),
  tradeState: z.enum(['IN_PROGRESS', 'COMPLETED', 'CANCELLED', 'EXPIRED']).default('IN_PROGRESS'),
});

export type Trade = z.infer<typeof tradeRecord>;
