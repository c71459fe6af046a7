import type {
  BulkOperationTargets,
  TargetProducts,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type {
  BulkItemsPlan,
  BulkItemsPlanItem,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import type { SetAsideResultGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { noticeOfEntry } from '../state/errors.ts';
import type { BulkOperationOrder } from './bulkOperationOrder.ts';
import { type BulkSelection, BulkSelectionScope } from './bulkSelection.ts';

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

/** Of the preview. */
export function bulkOperationTargetsOf(
  { operationParameters }: BulkOperationOrder,
  productListQuery: ProductListQuery,
  selection: BulkSelection,
): BulkOperationTargets {
  return { operationParameters, ...targetProductsOf(productListQuery, selection) };
}

/** Of the start. What the seller has left out of the preview must not come back in with the rest. */
export function bulkOperationStartingTargetsOf(
  order: BulkOperationOrder,
  previewTargets: BulkOperationTargets,
  plan: BulkItemsPlan,
): BulkOperationTargets {
  if (!order.uncheckedProductIds?.length) return previewTargets;
  const productIds = checkedItemsOf(order, plan).map(({ productId }) => productId);
  return {
    ...previewTargets,
    targetProducts: { kind: BulkTargetSelectionKind.SELECTED, productIds },
  };
}

/** What the operation would change, the products aside that the seller has left out. */
export function checkedItemsOf(
  order: BulkOperationOrder | null,
  { items }: BulkItemsPlan,
): readonly BulkItemsPlanItem[] {
  const isUnchecked = uncheckedItemTestOf(order);
  return items.filter((item) => item.declinedReason === null && !isUnchecked(item));
}

export function setAsideUncheckedProductsOf(
  order: BulkOperationOrder | null,
  plan: BulkItemsPlan,
): {
  readonly itemsPlanForCounting: BulkItemsPlan;
  readonly uncheckedGroup: SetAsideResultGroup | null;
} {
  const isUnchecked = uncheckedItemTestOf(order);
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

/** What the server declines stays declined, ticked or not. */
function uncheckedItemTestOf(
  order: BulkOperationOrder | null,
): (item: BulkItemsPlanItem) => boolean {
  const uncheckedIds = new Set(order?.uncheckedProductIds);
  return ({ declinedReason, productId }) => declinedReason === null && uncheckedIds.has(productId);
}
