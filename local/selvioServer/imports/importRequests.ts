import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

const importRequestRecord = z.object({
  importRequestId: z.int(),
  platformAccountId: z.int(),
  state: z.enum(['WAITING', 'AWAITING_ANSWER', 'FAILED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
});

export type ImportRequest = z.infer<typeof importRequestRecord>;

export const importRequestsOf = sellerPart(
  'importRequests',
  z.object({ requests: z.array(importRequestRecord).default([]) }),
);

/** The accounts of those that the executor may have, one for each task. */
export function dueImportRequestsOf(seller: SellerState, now: Date): readonly number[] {
  return importRequestsOf(seller)
    .requests.filter((one) => one.state === 'WAITING' && !isLeased(one, now))
    .map(({ platformAccountId }) => platformAccountId);
}
