import type {
  ProductsPlan,
  TargetProducts,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import type { SetAsideResultGroup } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { noticeOfEntry } from '../state/errors.ts';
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

/** A start names the products of the preview, those that it declines too: their history tells why. */
export function previewedTargetsOf<Targets extends TargetProducts>(
  targets: Targets,
  { items }: ProductsPlan,
  uncheckedProductIds: readonly number[] = [],
): Targets {
  const isUnchecked = uncheckedItemTestOf(uncheckedProductIds);
  return {
    ...targets,
    targetProducts: {
      kind: BulkTargetSelectionKind.SELECTED,
      productIds: items.filter((item) => !isUnchecked(item)).map(({ productId }) => productId),
    },
  };
}

/** The server doesn't know yet what the seller leaves out. */
export function applicableCountOf(
  { applicableItemCount, items }: ProductsPlan,
  uncheckedProductIds: readonly number[] = [],
): number {
  return applicableItemCount - items.filter(uncheckedItemTestOf(uncheckedProductIds)).length;
}

export function setAsideUncheckedProductsOf(
  plan: BulkItemsPlan,
  uncheckedProductIds: readonly number[] = [],
): {
  readonly itemsPlanForCounting: BulkItemsPlan;
  readonly uncheckedGroup: SetAsideResultGroup | null;
} {
  const isUnchecked = uncheckedItemTestOf(uncheckedProductIds);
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
  uncheckedProductIds: readonly number[],
): (item: ProductsPlan['items'][number]) => boolean {
  const uncheckedIds = new Set(uncheckedProductIds);
  return ({ declinedReason, productId }) => declinedReason === null && uncheckedIds.has(productId);
}
