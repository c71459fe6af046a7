import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';

/** Why a list shows no product. */
export enum ProductListEmptiness {
  NO_PRODUCTS = 'NO_PRODUCTS',
  NO_PRODUCTS_IN_TAB = 'NO_PRODUCTS_IN_TAB',
  NO_MATCHING_PRODUCTS = 'NO_MATCHING_PRODUCTS',
}

type Conditions = ProductListQuery['conditions'];

export function productListEmptinessOf(conditions: Conditions): ProductListEmptiness {
  if (isFiltered(conditions)) return ProductListEmptiness.NO_MATCHING_PRODUCTS;
  return conditions.tab === ProductListTab.ALL
    ? ProductListEmptiness.NO_PRODUCTS
    : ProductListEmptiness.NO_PRODUCTS_IN_TAB;
}

/** Whether the list is empty, and would be so without its filters. */
export function isListWithoutProductsToSelect(totalCount: number, conditions: Conditions): boolean {
  return totalCount === 0 && !isFiltered(conditions);
}

/** Search words stay when the conditions are cleared. */
export function hasConditionsToClear(conditions: Conditions): boolean {
  return (
    conditions.priceFilter !== null ||
    conditions.tagId !== null ||
    conditions.stockCondition !== null ||
    conditions.needsAttention === true ||
    typeof conditions.minimumLikeCount === 'number' ||
    Object.keys(conditions.platformConditions).length > 0
  );
}

function isFiltered(conditions: Conditions): boolean {
  return conditions.search !== null || hasConditionsToClear(conditions);
}
