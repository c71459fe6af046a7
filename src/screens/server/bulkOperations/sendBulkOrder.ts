import type { TargetProducts } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import {
  isEndOpen,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { bulkOrderIds, type ProductsChange } from './bulkOrderIds.ts';

/** Starts it once, however often it is sent before the seller hears that it has started. */
export async function sendBulkOrder<DoneBody, RefusalDetails>(
  order: TargetProducts,
  send: (creatingRequestId: string) => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
  /** Nobody knows whether it runs. */
  onUncertain?: () => void,
  /** By which the same window has sent its last order. */
  lastRequestId?: string,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  const orderText = orderTextOf(order);
  const answer = await send(bulkOrderIds.idOf(orderText, productsChangeOf(order), lastRequestId));
  // One that had started before would be known, and not refused.
  const isSettled = [ServerAnswerKind.DONE, ServerAnswerKind.REFUSED].includes(answer.kind);
  if (isSettled) bulkOrderIds.markStarted(orderText);
  if (isEndOpen(answer)) onUncertain?.();
  return answer;
}

/**
 * Whether another order may have made the same change to some of the products. The server doesn't know this
 * one by its id, and would make it twice.
 */
export function mayHaveStartedInPart(order: TargetProducts, lastRequestId?: string): boolean {
  return bulkOrderIds.mayHaveStartedInPart(
    orderTextOf(order),
    productsChangeOf(order),
    lastRequestId,
  );
}

function productsChangeOf({
  productListQuery: _list,
  targetProducts,
  ...change
}: TargetProducts): ProductsChange {
  return {
    changeText: JSON.stringify(change, withSortedFields),
    productIds:
      targetProducts.kind === BulkTargetSelectionKind.SELECTED ? targetProducts.productIds : [],
  };
}

/** The same for the same change to the same products, in whichever order it was filled in and ticked. */
function orderTextOf({ productListQuery, targetProducts, ...change }: TargetProducts): string {
  const products =
    targetProducts.kind === BulkTargetSelectionKind.SELECTED
      ? targetProducts.productIds.toSorted((one, other) => one - other)
      : productListQuery.conditions;
  return JSON.stringify([change, products], withSortedFields);
}

function withSortedFields(_name: string, value: unknown): unknown {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
    : value;
}
