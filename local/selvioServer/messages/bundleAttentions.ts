import type { Attention } from '../products/attention.ts';
import type { Product } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { type BundleRequest, bundleRequestsOf, isExpired, isSettled } from './bundleRequests.ts';

/** Bundle requests about the product that wait for the seller. */
export function bundleAttentionsOf(
  seller: SellerState,
  { listingSettings }: Product,
  now: Date,
): readonly Attention[] {
  const { requests } = bundleRequestsOf(seller);
  if (requests.length === 0) return [];
  return requests.flatMap((request) => {
    const kind = questionOf(seller, request, now);
    const isRequested = listingSettings.some(
      (setting) =>
        setting.platformAccountId === request.platformAccountId &&
        setting.pages.some((page) =>
          request.requestedExternalItemIds.includes(page.externalItemId),
        ),
    );
    if (!kind || !isRequested) return [];
    return {
      kind,
      subject_id: request.bundleRequestId,
      subject_kind: 'BUNDLE_REQUEST' as const,
      platform_account_id: request.platformAccountId,
      warning_content_hash: null,
      is_failure_retryable: kind === 'BUNDLE_ACCEPT_FAILED',
    };
  });
}

/** What the seller is asked about a request. Null where nothing is. */
export function questionOf(
  seller: SellerState,
  request: BundleRequest,
  now: Date,
):
  | 'BUNDLE_REQUEST_REPLY_AWAITED'
  | 'BUNDLE_PAGE_CONFIRMATION_AWAITED'
  | 'BUNDLE_ACCEPT_FAILED'
  | null {
  if (isSettled(request) || isReleased(seller, request)) return null;
  // Where nobody knows whether the marketplace took the yes, the seller has to look.
  if (request.candidates.length > 0 || request.state === 'UNCERTAIN') {
    return 'BUNDLE_PAGE_CONFIRMATION_AWAITED';
  }
  if (isExpired(request, now)) return null;
  switch (request.state) {
    case 'AWAITING_REPLY':
      return 'BUNDLE_REQUEST_REPLY_AWAITED';
    case 'FAILED':
      return 'BUNDLE_ACCEPT_FAILED';
    default:
      return null;
  }
}
