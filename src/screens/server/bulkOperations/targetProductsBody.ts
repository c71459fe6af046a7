import type { RelistingTargets } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { productListQueryBodyOf } from '../productList/productListQueryForm.ts';

/** Which products an operation on many of them is about. */
export function targetProductsBodyOf({
  productListQuery,
  targetProducts,
}: Pick<RelistingTargets, 'productListQuery' | 'targetProducts'>) {
  return {
    product_list_query: productListQueryBodyOf(productListQuery),
    selected_product_ids:
      targetProducts.kind === BulkTargetSelectionKind.SELECTED ? targetProducts.productIds : null,
  };
}
