import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

const saleIntakeRecord = z.object({
  saleIntakeId: z.int(),
  platformAccountId: z.int(),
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
