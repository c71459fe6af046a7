import { z } from 'zod';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { isSilent } from '../listings/listingTasks.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notify } from '../notifications/notify.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';
import { taskClaimRecord } from '../taskClaim.ts';

export const bundleRequestRecord = z.object({
  bundleRequestId: z.int(),
  platformAccountId: z.int(),
  /** The marketplace's. */
  externalBundleRequestId: z.string().nullable().default(null),
  suggestedPrice: z.int().nullable().default(null),
  requestedAt: z.iso.datetime().nullable().default(null),
  validUntil: z.iso.datetime().nullable().default(null),
  requestedExternalItemIds: z.array(z.string()).default([]),
  /** Listings on the marketplace that may be the one made for the request. Null until it was looked up. */
  candidates: z
    .array(z.object({ externalItemId: z.string(), price: z.int().nullable() }))
    .default([]),
  /** WAITING for the executor, which accepts it on the marketplace. */
  state: z
    .enum(['AWAITING_REPLY', 'WAITING', 'FAILED', 'UNCERTAIN', 'BUNDLED', 'DECLINED'])
    .default('AWAITING_REPLY'),
  retriedFrom: z.iso.datetime().nullable().default(null),
  errorNumber: z.string().nullable().default(null),
  claim: taskClaimRecord.nullable().default(null),
});

export type BundleRequest = z.infer<typeof bundleRequestRecord>;

export const bundleRequestsOf = sellerPart(
  'bundleRequests',
  z.object({ requests: z.array(bundleRequestRecord).default([]) }),
);

export function findBundleRequest(seller: SellerState, id: number): BundleRequest | null {
  const { requests } = bundleRequestsOf(seller);
  return requests.find(({ bundleRequestId }) => bundleRequestId === id) ?? null;
}

export function isSettled({ state }: BundleRequest): boolean {
  return state === 'BUNDLED' || state === 'DECLINED';
}

/** The buyer waits no more, and nobody has said yes. */
export function isExpired({ state, validUntil }: BundleRequest, now: Date): boolean {
  return state === 'AWAITING_REPLY' && validUntil !== null && new Date(validUntil) <= now;
}

/** Whoever has or had the seller's yes has not told what became of it. The marketplace may have taken it. */
export function isPerhapsAccepted(request: BundleRequest): boolean {
  return request.state === 'WAITING' && isSilent(request);
}

/** The executor looks them up with the next reconcile round. */
export function bundleCandidateItemIdsOf(
  seller: SellerState,
  platformAccountId: number,
): readonly string[] {
  return bundleRequestsOf(seller)
    .requests.filter((one) => one.platformAccountId === platformAccountId && !isSettled(one))
    .flatMap(({ candidates }) => candidates.filter(({ price }) => price === null))
    .map(({ externalItemId }) => externalItemId);
}

/**
 * A listing that the marketplace has made of several others. The seller confirms that it belongs to the
 * buyer's request: it may have been accepted in the marketplace's own application.
 */
export function takeBundleCandidate(
  surroundings: ListingSurroundings,
  platformAccountId: number,
  {
    externalItemId,
    price,
    sourceItemIds,
  }: {
    readonly externalItemId: string;
    readonly price: number | null;
    readonly sourceItemIds: readonly string[];
  },
): void {
  const { seller } = surroundings;
  if (findPageOfItem(seller, platformAccountId, externalItemId)) return;
  const requests = bundleRequestsOf(seller).requests.filter(
    (one) => one.platformAccountId === platformAccountId && !isSettled(one),
  );
  for (const request of requests) {
    const known = request.candidates.find((one) => one.externalItemId === externalItemId);
    if (known) {
      known.price ??= price;
      continue;
    }
    if (!sourceItemIds.some((id) => request.requestedExternalItemIds.includes(id))) continue;
    request.candidates.push({ externalItemId, price });
    notify(surroundings, {
      kind: 'BUNDLE_MATCH_UNCONFIRMED',
      title: 'まとめ依頼の商品を確定してください',
      platformCode: platformAccountOf(seller, platformAccountId).platformCode,
      platformAccountId,
      answerSubject: { subjectKind: 'BUNDLE_REQUEST', subjectId: request.bundleRequestId },
    });
  }
}
