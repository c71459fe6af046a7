import { derivedOnce } from '../derivedOnce.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { type BulkOperation, bulkOperationsOf } from './startBulkOperation.ts';

/**
 * Whether a raise takes back what bulk changes have taken off the product: 17.65% more after 15% less, and also
 * after 15% and 5% less and 5.26% more. What the seller has priced herself since then has left the sale.
 */
export function undoesSale(
  seller: SellerState,
  { pricesChangedAt, productId }: Product,
  change: BulkOperation['parameters'],
): boolean {
  const raise = factorOf(change);
  const changes = changesByProductOf(settled(bulkOperationsOf(seller)), null).get(productId) ?? [];
  if (!raise || raise <= 1 || changes.at(-1)?.sentAt !== pricesChangedAt) return false;
  let factor: number | null = raise;
  for (const { parameters } of changes.toReversed()) {
    const earlier = factorOf(parameters);
    factor = earlier && factor * earlier;
    if (factor === null) return false;
    // The percentages have two decimals.
    if (Math.abs(factor - 1) < 0.0005) return true;
  }
  return false;
}

/** Null for what is no percentage. */
function factorOf({ base_price_change }: BulkOperation['parameters']): number | null {
  const { kind, adjustment } = base_price_change as {
    readonly kind: string;
    readonly adjustment: { readonly kind: string; readonly adjustment_value: string } | null;
  };
  if (kind === 'UNCHANGED') return 1;
  return adjustment?.kind === 'PERCENT' ? 1 + Number(adjustment.adjustment_value) / 100 : null;
}

const changesByProductOf = derivedOnce(({ operations }: ReturnType<typeof bulkOperationsOf>) =>
  Map.groupBy(
    operations
      .filter(({ kind }) => kind === 'SET_PRICE')
      .flatMap(({ items, parameters }) =>
        items.flatMap(({ productId, sentAt }) =>
          sentAt ? [{ productId, sentAt, parameters }] : [],
        ),
      )
      .sort((one, other) => Date.parse(one.sentAt) - Date.parse(other.sentAt)),
    ({ productId }) => productId,
  ),
);
