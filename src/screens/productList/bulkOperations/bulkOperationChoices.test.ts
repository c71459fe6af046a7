import { expect, test } from 'vitest';
import {
  BulkOperationChoice,
  bulkOperationChoicesOf,
} from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';

test('every operation is offered somewhere, and in the trash only what belongs there', () => {
  const offered = Object.values(ProductListTab).flatMap(bulkOperationChoicesOf);
  expect(new Set(offered)).toEqual(new Set(Object.values(BulkOperationChoice)));
  expect(bulkOperationChoicesOf(ProductListTab.TRASH)).toEqual([
    BulkOperationChoice.RESTORE_FROM_TRASH,
    BulkOperationChoice.DELETE_FROM_TRASH,
  ]);
});
