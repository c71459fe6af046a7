import { expect, test } from 'vitest';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import {
  BulkTargetSelectionKind,
  StartableBulkOperationKind,
} from '#screens/catalogue/productList/productListEnums.ts';
import { productListQueryOf } from '#screens/catalogue/productList/productListQuery.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import {
  bulkOperationStartingTargetsOf,
  bulkOperationTargetsOf,
  setAsideUncheckedProductsOf,
} from './bulkOperationRequests.ts';
import { emptyBulkSelectionFor, selectAllMatchingProducts } from './bulkSelection.ts';

test('a product that the seller leaves out of a preview of all is not started with the rest', () => {
  const query = productListQueryOf(INITIAL_PRODUCT_LIST_SCREEN_STATE, {
    selectedPlatformCodes: [],
    tags: null,
  });
  const orderWithout = (...uncheckedProductIds: number[]) => ({
    operationParameters: {
      kind: StartableBulkOperationKind.ADOPT_SUGGESTED_CATEGORY,
      platformCode: 'MERCARI',
    } as const,
    uncheckedProductIds,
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
  const previewed = bulkOperationTargetsOf(orderWithout(), query, all);
  const started = (order: ReturnType<typeof orderWithout>) =>
    bulkOperationStartingTargetsOf(order, previewed, plan).targetProducts;
  expect(started(orderWithout())).toEqual({ kind: BulkTargetSelectionKind.ALL_MATCHING });
  expect(started(orderWithout(1, 3))).toEqual({
    kind: BulkTargetSelectionKind.SELECTED,
    productIds: [2],
  });
  expect(setAsideUncheckedProductsOf(orderWithout(1, 3), plan).uncheckedGroup).toMatchObject({
    notice: { errorNumber: 'E-SCREEN-358' },
    names: ['商品 1'],
  });
});
