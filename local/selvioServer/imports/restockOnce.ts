import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { type ImportRequest, importRequestsOf } from './importRequests.ts';

/**
 * Brings the pieces that the seller has entered for an empty stock. Said for one listing, it holds for all
 * that are linked to the product, and the first of them may have sold the pieces before the next one comes.
 */
export function restockOnce(
  seller: SellerState,
  product: Product,
  { restockQuantities }: ImportRequest,
): void {
  const entered = restockQuantities.filter(({ quantity }) => quantity > 0);
  for (const { quantity, variationId } of entered) {
    const variation = product.variations.find((one) => one.variationId === variationId);
    // Pieces that came meanwhile are counted already.
    if (variation?.stock === 0) changeStock(product, variationId, quantity);
  }
  const restockedIds = entered.map(({ variationId }) => variationId);
  for (const request of importRequestsOf(seller).requests) {
    request.restockQuantities = request.restockQuantities.filter(
      ({ quantity, variationId }) => quantity === 0 || !restockedIds.includes(variationId),
    );
  }
}
