import { expect, test } from 'vitest';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { productListQueryOf } from '#screens/catalogue/productList/productListQuery.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import {
  emptyBulkSelectionFor,
  selectAllMatchingProducts,
} from '#screens/productList/state/bulkSelection.ts';
import {
  promisedTargetsOf,
  setAsideUncheckedProductsOf,
  targetProductsOf,
} from './bulkOperationRequests.ts';

test('a start names what its preview has promised, without what the seller has unticked', () => {
  const query = productListQueryOf(INITIAL_PRODUCT_LIST_SCREEN_STATE, {
    selectedPlatformCodes: [],
    tags: null,
  });
  const plan = {
    items: [1, 2, 3].map((productId) => ({
      productId,
      targetName: `商品 ${productId}`,
      declinedReason: productId === 3 ? BulkTargetDeclineReason.CATEGORY_ALREADY_SET : null,
      errorNumber: null,
    })),
    productsWaitingInOtherBulkOperation: [],
    leftOutListingSwitches: [],
    applicableItemCount: 2,
  };
  const all = selectAllMatchingProducts(emptyBulkSelectionFor(query));
  const targets = targetProductsOf(query, all);
  const startedIds = (...uncheckedProductIds: number[]) =>
    promisedTargetsOf(targets, plan, uncheckedProductIds).targetProducts;
  expect(startedIds()).toEqual({ kind: BulkTargetSelectionKind.SELECTED, productIds: [1, 2] });
  expect(startedIds(1, 3)).toMatchObject({ productIds: [2] });
  expect(setAsideUncheckedProductsOf(plan, [1, 3]).uncheckedGroup).toMatchObject({
    notice: { errorNumber: 'E-SCREEN-358' },
    names: ['商品 1'],
  });
});
