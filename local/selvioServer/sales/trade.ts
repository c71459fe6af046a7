import { z } from 'zod';

/** Cancelled, run out, or sent back by the buyer. */
const saleCancellationRecord = z.object({
  saleCancellationId: z.int(),
  cause: z.enum(['CANCELLED', 'EXPIRED', 'RETURNED']),
  /** PENDING until the seller has said whether the pieces are in stock again. */
  stockReturnState: z.enum(['PENDING', 'RESTORED', 'KEPT']),
  returnedQuantity: z.int().default(0),
  /** What the stock lacks for good where the seller keeps the pieces out of it. */
  missingQuantity: z.int().default(0),
  /** The stock came back by itself, and the seller has yet to say whether it is listed again. */
  isRelistAsked: z.boolean().default(false),
});

const missingPieces = z.array(z.object({ variationId: z.int(), quantity: z.int().min(1) }));

/** A sale on a marketplace. */
export const tradeRecord = z.object({
  saleId: z.int(),
  /** The marketplace's. */
  externalSaleId: z.string().nullable().default(null),
  externalVariantId: z.string().nullable().default(null),
  listingPageId: z.int().nullable(),
  variationId: z.int(),
  /** Of its page, as it was sold. Null where nobody knows what stood there. */
  title: z.string().nullable().default(null),
  quantity: z.int().min(1).default(1),
  /** Of all pieces together. */
  soldPrice: z.int().nullable(),
  soldAt: z.iso.datetime(),
  /** In the marketplace's words. The seller may know earlier that it was cancelled. */
  tradeState: z.enum(['IN_PROGRESS', 'COMPLETED', 'CANCELLED', 'EXPIRED']).default('IN_PROGRESS'),
  /** Of the variation, before this sale. */
  stockBefore: z.int().nullable().default(null),
  /** Pieces that were sold though there were none left, until the seller has settled it. */
  shortages: missingPieces.default([]),
  /** Pieces that the seller had all the same, though the stock never counted them. */
  uncountedPieces: missingPieces.default([]),
  cancellation: saleCancellationRecord.nullable().default(null),
});

export type Trade = z.infer<typeof tradeRecord>;
export type SaleCancellation = z.infer<typeof saleCancellationRecord>;
