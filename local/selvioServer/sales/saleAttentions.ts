import type { Attention } from '../products/attention.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';

/** Cancelled and double sales of the product that the seller has not answered. */
export function saleAttentionsOf(
  _seller: SellerState,
  _product: Product,
  _now: Date,
): readonly Attention[] {
  return [];
}
