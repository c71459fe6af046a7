import { derivedOnce } from '../derivedOnce.ts';
import type { PlatformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { type BulkOperation, bulkOperationsOf } from './startBulkOperation.ts';

/**
 * How many times a raise has to be made until it has taken back what bulk changes have taken off the product: once
 * 17.65% more after 15% less, and also after 15% and 5% less and 5.26% more, but twice after 15% less twice. 0 is
 * never. What the seller has priced herself since then has left the sale. Where she has done so on one marketplace
 * alone, the raise brings all back if it clears that price.
 */
export function raisesUndoingSale(
  seller: SellerState,
  { listingSettings, pricesTypedAt, productId }: Product,
  change: BulkOperation['parameters'],
): number {
  const raise = factorOf(change);
  if (!raise || raise <= 1) return 0;
  const typedTimes = [
    pricesTypedAt,
    ...listingSettings
      .filter(
        ({ platformCode, switches }) =>
          !isClearing(change, platformCode) && switches.some((one) => one.platformPrice !== null),
      )
      .map((setting) => setting.pricesTypedAt),
  ];
  const changes = changesByProductOf(settled(bulkOperationsOf(seller)), null).get(productId) ?? [];
  let raises = 0;
  let factor = raise;
  for (const { parameters, sentAt } of changes.toReversed()) {
    const earlier = factorOf(parameters);
    if (earlier === null || typedTimes.some((at) => at && sentAt <= at)) break;
    factor *= earlier;
    // The percentages have two decimals.
    if (Math.abs(factor - 1) < 0.0005) {
      raises += 1;
      factor = raise;
    }
  }
  return raises;
}

function isClearing(
  { platform_price_changes }: BulkOperation['parameters'],
  code: PlatformCode,
): boolean {
  const changes = platform_price_changes as Partial<
    Record<PlatformCode, { readonly kind: string }>
  >;
  return changes[code]?.kind === 'CLEAR';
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
        items.flatMap(({ outcome, productId, sentAt }) =>
          // What couldn't have the new price has kept its own.
          sentAt && outcome !== 'DECLINED' ? [{ productId, sentAt, parameters }] : [],
        ),
      )
      .sort((one, other) => Date.parse(one.sentAt) - Date.parse(other.sentAt)),
    ({ productId }) => productId,
  ),
);
