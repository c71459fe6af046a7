import { dropEmptyTasks } from '../listings/listingTasks.ts';
import type { Product } from '../products/product.ts';

/** The only way to another stock. Pages follow by themselves; a listing that has nothing to sell is off. */
export function changeStock(product: Product, variationId: number, stock: number): void {
  const variation = product.variations.find((one) => one.variationId === variationId);
  if (!variation) throw new Error(`"${product.name}" has no variation ${variationId}.`);
  variation.stock = Math.max(0, stock);
  dropEmptyTasks(product);
}
