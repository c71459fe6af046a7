import { z } from 'zod';
import { newId, type SellerState, type ServerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

const saleIntakeRecord = z.object({
  saleIntakeId: z.int(),
  platformAccountId: z.int(),
  externalItemId: z.string(),
  urlId: z.string().nullable().default(null),
  detectedVia: z.enum(['SALES_LIST', 'RECONCILE', 'WITHDRAWAL', 'MIGRATED']),
  state: z.enum(['WAITING', 'UNCONFIRMED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
});

export type SaleIntake = z.infer<typeof saleIntakeRecord>;

export const saleIntakesOf = sellerPart(
  'saleIntakes',
  z.object({ intakes: z.array(saleIntakeRecord).default([]) }),
);

/** The accounts of those that the executor may have, one for each task. */
export function dueSaleIntakesOf(seller: SellerState, now: Date): readonly number[] {
  return saleIntakesOf(seller)
    .intakes.filter((one) => one.state === 'WAITING' && !isLeased(one, now))
    .map(({ platformAccountId }) => platformAccountId);
}

/** A listing seems to be sold. The executor looks it up before any stock changes. */
export function detectSale(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  sale: Pick<SaleIntake, 'platformAccountId' | 'externalItemId' | 'urlId' | 'detectedVia'>,
): void {
  const { intakes } = saleIntakesOf(seller);
  const isKnown = intakes.some(
    (one) =>
      one.platformAccountId === sale.platformAccountId &&
      one.externalItemId === sale.externalItemId,
  );
  if (!isKnown) intakes.push(saleIntakeRecord.parse({ ...sale, saleIntakeId: newId(state) }));
}
