import type { Attention } from '../products/attention.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';

/** Bundle requests about the product that wait for the seller. */
export function bundleAttentionsOf(
  _seller: SellerState,
  _product: Product,
  _now: Date,
): readonly Attention[] {
  return [];
}
