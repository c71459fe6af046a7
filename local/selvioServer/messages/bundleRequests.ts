import { z } from 'zod';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

export const bundleRequestRecord = z.object({
  bundleRequestId: z.int(),
  platformAccountId: z.int(),
  /** The marketplace's. */
  externalBundleRequestId: z.string().nullable().default(null),
  suggestedPrice: z.int().nullable().default(null),
  requestedAt: z.iso.datetime().nullable().default(null),
  validUntil: z.iso.datetime().nullable().default(null),
  requestedExternalItemIds: z.array(z.string()).default([]),
  /** Listings on the marketplace that may be the one made for the request. */
  candidateItemIds: z.array(z.string()).default([]),
  state: z.enum(['AWAITING_REPLY', 'WAITING', 'FAILED', 'UNCERTAIN']).default('AWAITING_REPLY'),
  claim: taskClaimRecord.nullable().default(null),
});

export type BundleRequest = z.infer<typeof bundleRequestRecord>;

export const bundleRequestsOf = sellerPart(
  'bundleRequests',
  z.object({ requests: z.array(bundleRequestRecord).default([]) }),
);

/** The accounts of those that the executor may have, one for each task. */
export function dueBundleAcceptTasksOf(seller: SellerState, now: Date): readonly number[] {
  return bundleRequestsOf(seller)
    .requests.filter((one) => one.state === 'WAITING' && !isLeased(one, now))
    .map(({ platformAccountId }) => platformAccountId);
}

/** The executor looks them up with the next reconcile round. */
export function bundleCandidateItemIdsOf(
  seller: SellerState,
  platformAccountId: number,
): readonly string[] {
  return bundleRequestsOf(seller)
    .requests.filter((one) => one.platformAccountId === platformAccountId)
    .flatMap(({ candidateItemIds }) => candidateItemIds);
}
