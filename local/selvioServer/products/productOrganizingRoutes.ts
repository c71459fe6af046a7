import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { productToChange } from './productLookup.ts';

/** What the seller keeps order with. No marketplace hears of it. */
export const productOrganizingRoutes: readonly Route[] = [
  route(
    'POST api/products/{product_id}/organize/',
    {
      body: {
        memo: z.string().optional(),
        is_pinned: z.boolean().optional(),
        tag_names: z.array(z.string().trim().min(1)).optional(),
        variation_order: z.array(z.int()).optional(),
      },
    },
    ({ body, seller, slots }) => {
      const product = productToChange(seller, slots.product_id);
      const { is_pinned, memo, tag_names, variation_order } = body;
      product.memo = memo ?? product.memo;
      product.isPinned = is_pinned ?? product.isPinned;
      product.tagNames = [...new Set(tag_names ?? product.tagNames)];
      if (variation_order) {
        const placeOf = ({ variationId }: { readonly variationId: number }) => {
          const place = variation_order.indexOf(variationId);
          // A variation that the seller has not seen yet stays behind those seen.
          return place < 0 ? variation_order.length : place;
        };
        product.variations.sort((one, other) => placeOf(one) - placeOf(other));
      }
      return {};
    },
  ),
];
