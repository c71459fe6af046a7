import { listingAttentionsOf } from '../listings/listingAttentions.ts';
import { bundleAttentionsOf } from '../messages/bundleAttentions.ts';
import { saleAttentionsOf } from '../sales/saleAttentions.ts';
import type { SellerState } from '../sellerState.ts';
import type { Attention } from './attention.ts';
import type { Product } from './product.ts';

/** Each folder tells what of its own waits for the seller. */
export function attentionsOf(
  seller: SellerState,
  product: Product,
  now: Date,
): readonly Attention[] {
  return [listingAttentionsOf, saleAttentionsOf, bundleAttentionsOf].flatMap((attentionsOfFolder) =>
    attentionsOfFolder(seller, product, now),
  );
}
