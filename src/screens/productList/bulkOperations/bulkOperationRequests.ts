import type {
  ProductsPlan,
  TargetProducts,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import {
  type BulkItemsPlan,
  type BulkItemsPlanItem,
  promisedProductIdsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import type { SetAsideResultGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import {
  type BulkSelection,
  BulkSelectionScope,
} from '#screens/productList/state/bulkSelection.ts';
import { noticeOfEntry } from '../state/errors.ts';

export function targetProductsOf(
  productListQuery: ProductListQuery,
  { checkedProductIds, scope }: BulkSelection,
): TargetProducts {
  return {
    productListQuery,
    targetProducts:
      scope === BulkSelectionScope.ALL_MATCHING
        ? { kind: BulkTargetSelectionKind.ALL_MATCHING }
        : { kind: BulkTargetSelectionKind.SELECTED, productIds: checkedProductIds },
  };
}

/** A start names what its preview has promised, without what the seller has unticked there. */
export function promisedTargetsOf<Targets extends TargetProducts>(
  targets: Targets,
  plan: ProductsPlan,
  uncheckedProductIds?: readonly number[],
): Targets {
  const productIds = promisedProductIdsOf(plan, uncheckedProductIds);
  return { ...targets, targetProducts: { kind: BulkTargetSelectionKind.SELECTED, productIds } };
}

export function setAsideUncheckedProductsOf(
  plan: BulkItemsPlan,
  uncheckedProductIds: readonly number[] = [],
): {
  readonly itemsPlanForCounting: BulkItemsPlan;
  readonly uncheckedGroup: SetAsideResultGroup | null;
} {
  const uncheckedIds = new Set(uncheckedProductIds);
  // What the server declines stays declined, ticked or not.
  const isUnchecked = ({ declinedReason, productId }: BulkItemsPlanItem) =>
    declinedReason === null && uncheckedIds.has(productId);
  const uncheckedItems = plan.items.filter(isUnchecked);
  if (uncheckedItems.length === 0) return { itemsPlanForCounting: plan, uncheckedGroup: null };
  return {
    itemsPlanForCounting: { ...plan, items: plan.items.filter((item) => !isUnchecked(item)) },
    uncheckedGroup: {
      notice: noticeOfEntry(BulkOperationScreenErrorNumber.ADOPTION_PRODUCT_UNCHECKED),
      count: uncheckedItems.length,
      names: uncheckedItems.map(({ targetName }) => targetName),
    },
  };
}
