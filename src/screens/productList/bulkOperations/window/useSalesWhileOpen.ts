import { useEffect, useRef } from 'react';
import {
  type BulkOperationTargets,
  StockChangeMethod,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import {
  BulkTargetSelectionKind,
  StartableBulkOperationKind,
} from '#screens/catalogue/productList/productListEnums.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SalesReadingPort } from '#screens/productList/reading/bulkOperationPorts.ts';
import { fillErrorText } from '#shared/errors/numberedError.ts';

/**
 * The server puts a stock that the seller has counted in place of any other: what was sold since would be
 * for sale once more. Tells of such sales once, then the seller has counted again.
 */
export function useSalesWhileOpen(
  { readSales }: SalesReadingPort,
  isStockWindow: boolean,
): (order: BulkOperationTargets) => Promise<CustomerNotice | null> {
  const toldSales = useRef<ReturnType<typeof readSales> | null>(null);
  useEffect(() => {
    if (isStockWindow) toldSales.current = readSales();
  }, [readSales, isStockWindow]);

  return async (order) => {
    const countedIds = countedProductIdsOf(order);
    if (countedIds.size === 0) return null;
    const told = await toldSales.current;
    // Sales that this version can't read must not hold up the seller's stock for good.
    if (told?.kind !== ServerAnswerKind.DONE) return null;
    const latest = await readSales();
    if (latest.kind === ServerAnswerKind.NOT_REACHED) return noticeOfFailedAnswer(latest);
    toldSales.current = Promise.resolve(latest);
    if (latest.kind !== ServerAnswerKind.DONE) return noticeOfFailedAnswer(latest);
    const toldIds = new Set(told.doneBody.sales.map(({ saleId }) => saleId));
    const soldNames = latest.doneBody.sales
      .filter(({ productId, saleId }) => countedIds.has(productId) && !toldIds.has(saleId))
      .map(({ productName }) => productName);
    if (soldNames.length === 0) return null;
    const { customerGuide, number } = BulkOperationScreenErrorNumber.BULK_STOCK_SOLD_MEANWHILE;
    const productNames = [...new Set(soldNames)].join('、');
    return { text: fillErrorText(customerGuide, { productNames }), errorNumber: number };
  };
}

function countedProductIdsOf({
  operationParameters,
  targetProducts,
}: BulkOperationTargets): ReadonlySet<number> {
  const isCounted =
    operationParameters.kind === StartableBulkOperationKind.SET_STOCK &&
    operationParameters.stockChange.method === StockChangeMethod.SET_TO;
  return new Set(
    isCounted && targetProducts.kind === BulkTargetSelectionKind.SELECTED
      ? targetProducts.productIds
      : [],
  );
}
