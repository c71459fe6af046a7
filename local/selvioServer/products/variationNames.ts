import { refused } from '../routeAnswer.ts';
import { type Product, variationsInUse } from './product.ts';

/** Buyers tell the variations of a product by their names. `ownId`: that of the one to be named. */
export function requireOwnVariationName(
  product: Product,
  name: string | null,
  ownId: number | null,
): void {
  const others = variationsInUse(product).filter(({ variationId }) => variationId !== ownId);
  if (others.length === 0) return;
  const wanted = comparableNameOf(name);
  if (wanted === '') throw refused('REQUIRED_VARIATION_NAME_REMOVED', 'E-CONTENTEDIT-102');
  if (others.some((one) => comparableNameOf(one.name) === wanted)) {
    throw refused('VARIATION_NAME_DUPLICATED', 'E-CONTENTEDIT-103');
  }
}

function comparableNameOf(name: string | null): string {
  return (name ?? '').normalize('NFKC').trim().toLowerCase();
}
