import { isDeepStrictEqual } from 'node:util';
import { derivedOnce } from '../derivedOnce.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { type BulkOperation, bulkOperationsOf } from './startBulkOperation.ts';

/**
 * The product has its price from the very same order. Who has stopped that one too late, or takes it for lost,
 * would change the price twice.
 */
export function isPriceChangeRepeated(
  seller: SellerState,
  { pricesChangedAt, productId }: Product,
  change: BulkOperation['parameters'],
): boolean {
  const { base_price_change, platform_price_changes } = change;
  const order = { base_price_change, platform_price_changes };
  const sentAt = sentTimesOf(settled(bulkOperationsOf(seller)), order).get(productId);
  return !!sentAt && sentAt === pricesChangedAt;
}

const sentTimesOf = derivedOnce(
  ({ operations }: ReturnType<typeof bulkOperationsOf>, order: object) =>
    new Map(
      operations
        .filter(
          ({ kind, parameters }) =>
            kind === 'SET_PRICE' && isDeepStrictEqual({ ...parameters, ...order }, parameters),
        )
        .flatMap(({ items }) => items.map(({ productId, sentAt }) => [productId, sentAt])),
    ),
);
