import { expect, test } from 'vitest';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { EVERY_PRODUCT_COUNT_QUERY } from '#screens/product/photos/mobileQr.ts';
import { done, NOT_REACHED } from '#screens/productList/sampleProductList.ts';
import {
  mayHaveStartedInPart,
  sendBulkOrder,
} from '#screens/server/bulkOperations/sendBulkOrder.ts';

test('an order whose answer got lost is known again, whichever marketplace was filled in first', async () => {
  const idOf = async (platformPriceChanges: Readonly<Record<string, string>>) => {
    let id = '';
    const order = {
      productListQuery: EVERY_PRODUCT_COUNT_QUERY,
      targetProducts: { kind: BulkTargetSelectionKind.ALL_MATCHING } as const,
      operationParameters: { platformPriceChanges },
    };
    await sendBulkOrder(order, (requestId) => {
      id = requestId;
      return NOT_REACHED;
    });
    return id;
  };
  const first = await idOf({ MERCARI: '+10 %', RAKUMA: '+5 %' });
  expect(await idOf({ RAKUMA: '+5 %', MERCARI: '+10 %' })).toBe(first);
  expect(await idOf({ RAKUMA: '+10 %', MERCARI: '+5 %' })).not.toBe(first);
});

test('an order that shares products with one whose answer got lost is held back once', async () => {
  const orderOf = (change: string, ...productIds: number[]) => ({
    productListQuery: EVERY_PRODUCT_COUNT_QUERY,
    targetProducts: { kind: BulkTargetSelectionKind.SELECTED, productIds } as const,
    change,
  });
  await sendBulkOrder(orderOf('+5', 1, 2), () => NOT_REACHED);
  expect(mayHaveStartedInPart(orderOf('+5', 2, 1))).toBe(false);
  expect(mayHaveStartedInPart(orderOf('+6', 2, 3))).toBe(false);
  expect(mayHaveStartedInPart(orderOf('+5', 2, 3))).toBe(true);
  expect(mayHaveStartedInPart(orderOf('+5', 2, 3))).toBe(false);
  await sendBulkOrder(orderOf('+5', 2, 1), () => done(null));
  expect(mayHaveStartedInPart(orderOf('+5', 1, 3))).toBe(false);
});
