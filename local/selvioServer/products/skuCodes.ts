import { refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { variationsInUse } from './product.ts';

/** A code names one product. What lies in the trash leaves its codes to others. */
export function requireFreeSkuCode(
  { products }: SellerState,
  code: string | null,
  ownProductId: number | null,
): void {
  if (!code) return;
  const isTaken = products.some(
    (product) =>
      product.productId !== ownProductId &&
      !product.isTrashed &&
      variationsInUse(product).some(({ skuCode }) => skuCode === code),
  );
  if (isTaken) throw refused('SKU_CODE_IN_USE', 'E-PRODUCT-115');
}
