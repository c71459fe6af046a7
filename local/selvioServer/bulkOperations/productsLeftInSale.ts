import type { ListingSurroundings } from '../listings/listSwitches.ts';
import type { Product } from '../products/product.ts';
import { tabsOf } from '../products/productListQuery.ts';
import { settled } from '../settled.ts';
import type { BulkTargets } from './bulkTargets.ts';
import { isLoweredSince } from './pricesBeforeSale.ts';

/**
 * Who ends a sale raises what is on sale. What has sold, or waits to be listed, stands in other lists, and would
 * come back at the price of the sale.
 */
export function productsLeftInSale(
  { now, seller }: ListingSurroundings,
  { targets, waiting }: BulkTargets,
  endedSale: string,
): readonly Product[] {
  const orderedIds = new Set([...targets, ...waiting].map(({ productId }) => productId));
  return settled(seller).products.filter((product) => {
    if (orderedIds.has(product.productId)) return false;
    const tabs = tabsOf(product, now);
    return tabs.includes('ALL') && !tabs.includes('ON_SALE') && isLoweredSince(product, endedSale);
  });
}
