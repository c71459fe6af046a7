import { notAccepted, refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import type { Product, Variation } from './product.ts';

export function productOf({ products }: SellerState, id: number): Product {
  const product = products.find(({ isDeleted, productId }) => productId === id && !isDeleted);
  if (!product) throw notAccepted(404, 'E-PRODUCT-501');
  return product;
}

/** Nothing is changed in the trash, except by taking a product out of it. */
export function productToChange(seller: SellerState, id: number): Product {
  const product = productOf(seller, id);
  if (product.isTrashed) throw refused('PRODUCT_NOT_ACTIVE', 'E-PRODUCT-502');
  return product;
}

export function variationToChange(
  { products }: SellerState,
  id: number,
): { readonly product: Product; readonly variation: Variation } {
  const isIt = ({ isDeleted, variationId }: Variation) => variationId === id && !isDeleted;
  const product = products.find(({ variations }) => variations.some(isIt));
  const variation = product?.variations.find(isIt);
  if (!product || !variation) throw refused('VARIATION_ABSENT', 'E-PRODUCT-503');
  if (product.isTrashed) throw refused('PRODUCT_NOT_ACTIVE', 'E-PRODUCT-502');
  return { product, variation };
}
