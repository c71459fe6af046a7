import type { z } from 'zod';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { tabsOf } from '../products/productListQuery.ts';
import { settled } from '../settled.ts';
import type { itemsPlan } from './bulkPlan.ts';
import { type BulkTargets, namedProductsOf, waitingIdsOf } from './bulkTargets.ts';
import { isLoweredSince } from './pricesBeforeSale.ts';
import { bulkOperationsOf } from './startBulkOperation.ts';

/**
 * Who ends a sale group by group may forget one. What has sold, or waits to be listed, stands in other lists, and
 * would come back at the price of the sale.
 */
export function productsLeftInSale(
  { now, seller }: ListingSurroundings,
  { targets, waiting }: BulkTargets,
  endedSale: string,
): Pick<z.infer<typeof itemsPlan>, 'products_left_in_sale' | 'products_on_sale_left_in_sale'> {
  const { operations } = bulkOperationsOf(settled(seller));
  const changingIds = new Set([
    ...[...targets, ...waiting].map(({ productId }) => productId),
    ...waitingIdsOf(operations.filter(({ kind }) => kind === 'SET_PRICE')),
  ]);
  const left = settled(seller).products.filter(
    (product) =>
      !changingIds.has(product.productId) &&
      isLoweredSince(product, endedSale) &&
      tabsOf(product, now).includes('ALL'),
  );
  const [onSale, others] = [true, false].map((isOnSale) =>
    namedProductsOf(left.filter((one) => tabsOf(one, now).includes('ON_SALE') === isOnSale)),
  );
  return {
    ...(onSale?.length && { products_on_sale_left_in_sale: onSale }),
    ...(others?.length && { products_left_in_sale: others }),
  };
}
