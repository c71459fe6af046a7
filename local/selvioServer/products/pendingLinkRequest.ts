import { importRequestsOf, isOpenImportRequest } from '../imports/importRequests.ts';
import type { SellerState } from '../sellerState.ts';
import type { Product } from './product.ts';

/** Whether a listing on a marketplace is just about to become one of the product's. */
export function hasPendingLinkRequest(seller: SellerState, { productId }: Product): boolean {
  return importRequestsOf(seller).requests.some(
    (request) => request.linkTargetProductId === productId && isOpenImportRequest(request),
  );
}
