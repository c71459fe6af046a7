import type { TargetProducts } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import type {
  BulkItemsPlan,
  BulkItemsPlanItem,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { createScriptedScreenPort } from '#screens/kit/samples/scriptedScreenPort.ts';
import type {
  BulkOperationPorts,
  BulkOperationServerPort,
  SalesReadingPort,
} from './reading/bulkOperationPorts.ts';
import { done } from './sampleProductList.ts';

export const SAMPLE_START = { bulkOperationId: 1, isAlreadyStarted: false };

/** A server that would carry out everything, unless the answers say otherwise. */
export function sampleBulkPorts(
  answers: Partial<BulkOperationServerPort> = {},
  readSales: SalesReadingPort['readSales'] = () => done({ sales: [] }),
): BulkOperationPorts {
  return {
    serverPort: createScriptedScreenPort<BulkOperationServerPort>({
      previewBulkOperation: (targets) => done(samplePlanOf(targets)),
      readMatchingProductIds: () => done([]),
      startBulkOperation: (targets) => done({ ...SAMPLE_START, itemsPlan: samplePlanOf(targets) }),
      ...answers,
    }),
    listingFieldOptionsPort: createScriptedScreenPort({}),
    apparentStockPorts: createScriptedScreenPort({}),
    salesPort: { readSales },
  };
}

export function samplePlanOf(
  { targetProducts }: TargetProducts,
  itemOf: (productId: number) => Partial<BulkItemsPlanItem> = () => ({}),
): BulkItemsPlan {
  const productIds =
    targetProducts.kind === BulkTargetSelectionKind.SELECTED ? targetProducts.productIds : [];
  const items = productIds.map((productId) => ({
    productId,
    targetName: `商品 ${productId}`,
    declinedReason: null,
    errorNumber: null,
    ...itemOf(productId),
  }));
  return {
    items,
    productsWaitingInOtherBulkOperation: [],
    leftOutListingSwitches: [],
    applicableItemCount: items.filter(({ declinedReason }) => declinedReason === null).length,
  };
}
