import { listingAttentionsOf } from '../listings/listingAttentions.ts';
import type { Attention } from './attention.ts';
import type { Product } from './product.ts';

/** Each folder tells what of its own waits for the seller. */
export function attentionsOf({ listingSettings }: Product): readonly Attention[] {
  return listingSettings.flatMap(listingAttentionsOf);
}
