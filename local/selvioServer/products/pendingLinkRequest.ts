import { importRequestsOf, isOpenImportRequest } from '../imports/importRequests.ts';
import type { SellerState } from '../sellerState.ts';
import type { Product } from './product.ts';

/** Whether a listing on a marketplace is just about to become one of the product's. */
export function hasPendingLinkRequest(seller: SellerState, { productId }: Product): boolean {
  return importRequestsOf(seller).requests.some(
    (request) => request.linkTargetProductId === productId && isOpenImportRequest(request),
  );
}

/** What is on sale on an account already, and only has to be linked, is not listed there once more. */
export function pendingLinksOf(
  seller: SellerState,
): (productId: number, platformAccountId: number) => boolean {
  const places = new Set(
    importRequestsOf(seller)
      .requests.filter(isOpenImportRequest)
      .map((one) => `${one.linkTargetProductId} ${one.platformAccountId}`),
  );
  return (productId, platformAccountId) => places.has(`${productId} ${platformAccountId}`);
}
