import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

export const importRequestRecord = z.object({
  importRequestId: z.int(),
  platformAccountId: z.int(),
  externalItemId: z.string(),
  /** Where the public address has another id. */
  urlId: z.string().nullable().default(null),
  linkTargetProductId: z.int(),
  retriedFrom: z.iso.datetime().nullable().default(null),
  state: z.enum(['WAITING', 'AWAITING_ANSWER', 'FAILED']).default('WAITING'),
  claim: taskClaimRecord.nullable().default(null),
});

export type ImportRequest = z.infer<typeof importRequestRecord>;

export const importRequestsOf = sellerPart(
  'importRequests',
  z.object({ requests: z.array(importRequestRecord).default([]) }),
);

export function isDueImportRequest(request: ImportRequest, now: Date): boolean {
  const isTime = request.retriedFrom === null || new Date(request.retriedFrom) <= now;
  return request.state === 'WAITING' && isTime && !isLeased(request, now);
}

/** The accounts of those that the executor may have, one for each task. */
export function dueImportRequestsOf(seller: SellerState, now: Date): readonly number[] {
  return importRequestsOf(seller)
    .requests.filter((one) => isDueImportRequest(one, now))
    .map(({ platformAccountId }) => platformAccountId);
}
