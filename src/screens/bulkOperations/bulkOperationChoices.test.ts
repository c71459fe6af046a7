import { expect, test } from 'vitest';
import { ProductListTab } from '#screens/productList/state/productListConditions.ts';
import { BulkOperationChoice, bulkOperationChoicesOf } from './bulkOperationChoices.ts';

test('every operation is offered somewhere, and in the trash only what belongs there', () => {
  const offered = Object.values(ProductListTab).flatMap(bulkOperationChoicesOf);
  expect(new Set(offered)).toEqual(new Set(Object.values(BulkOperationChoice)));
  expect(bulkOperationChoicesOf(ProductListTab.TRASH)).toEqual([
    BulkOperationChoice.RESTORE_FROM_TRASH,
    BulkOperationChoice.DELETE_FROM_TRASH,
  ]);
});
