import { useCallback, useRef } from 'react';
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
import { useReadingUntilRead } from '#screens/navigation/rereads/useRepeatedReread.ts';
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
  /** Null as long as the sales can't be read: that must not hold up the seller's stock for good. */
  const toldSaleIds = useRef<Promise<Set<number> | null> | null>(null);
  const readToldSales = useCallback(async () => {
    if (!isStockWindow) return undefined;
    const reading = readSales();
    toldSaleIds.current = reading.then((answer) =>
      answer.kind === ServerAnswerKind.DONE
        ? new Set(answer.doneBody.sales.map(({ saleId }) => saleId))
        : null,
    );
    return reading;
  }, [readSales, isStockWindow]);
  useReadingUntilRead(readToldSales);

  return async (order) => {
    const countedIds = countedProductIdsOf(order);
    if (countedIds.size === 0) return null;
    const toldIds = await toldSaleIds.current;
    if (!toldIds) return null;
    const latest = await readSales();
    if (latest.kind !== ServerAnswerKind.DONE) {
      if (latest.kind !== ServerAnswerKind.NOT_REACHED) toldSaleIds.current = null;
      return noticeOfFailedAnswer(latest);
    }
    const soldMeanwhile = latest.doneBody.sales.filter(
      ({ productId, saleId }) => countedIds.has(productId) && !toldIds.has(saleId),
    );
    if (soldMeanwhile.length === 0) return null;
    for (const { saleId } of soldMeanwhile) toldIds.add(saleId);
    const { customerGuide, number } = BulkOperationScreenErrorNumber.BULK_STOCK_SOLD_MEANWHILE;
    const soldNames = new Set(soldMeanwhile.map(({ productName }) => productName));
    const productNames = [...soldNames].join('、');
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
