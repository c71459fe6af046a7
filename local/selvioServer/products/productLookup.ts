import { notAccepted } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import type { Product } from './product.ts';

export function productOf({ products }: SellerState, id: number): Product {
  const product = products.find(({ productId }) => productId === id);
  if (!product) throw notAccepted(404, 'E-PRODUCT-501');
  return product;
}
