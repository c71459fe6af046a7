import { expect, test } from 'vitest';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { EVERY_PRODUCT_COUNT_QUERY } from '#screens/product/photos/mobileQr.ts';
import { NOT_REACHED } from '#screens/productList/sampleProductList.ts';
import { sendBulkOrder } from '#screens/server/bulkOperations/sendBulkOrder.ts';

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
