import type { TargetProducts } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { bulkOrderIds, KEPT_FOR_MS } from './bulkOrderIds.ts';

/** By product and change: the last request whose answer got lost. It may have made the change. */
const lostRequests = new Map<string, { readonly requestId: string; readonly lostAt: number }>();

/** Starts it once, however often it is sent before the seller hears that it has started. */
export async function sendBulkOrder<DoneBody, RefusalDetails>(
  order: TargetProducts,
  send: (creatingRequestId: string) => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
  /** The answer got lost, so it may run. */
  onUncertain?: () => void,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  const orderText = orderTextOf(order);
  const requestId = bulkOrderIds.idOf(orderText);
  const answer = await send(requestId);
  if (answer.kind === ServerAnswerKind.DONE) {
    bulkOrderIds.markStarted(orderText);
    for (const change of productChangesOf(order)) lostRequests.delete(change);
  }
  if (answer.kind === ServerAnswerKind.NOT_REACHED) {
    const lost = { requestId, lostAt: Date.now() };
    for (const change of productChangesOf(order)) lostRequests.set(change, lost);
    onUncertain?.();
  }
  return answer;
}

/**
 * Whether another order, whose answer got lost, may have made the same change to some of the products. The
 * server doesn't know this one by its id, and would make it twice. Told once: then the seller has looked.
 */
export function mayHaveStartedInPart(order: TargetProducts): boolean {
  const requestId = bulkOrderIds.idOf(orderTextOf(order));
  const uncertainChanges = productChangesOf(order).filter((change) => {
    const lost = lostRequests.get(change);
    return lost && lost.requestId !== requestId && Date.now() - lost.lostAt < KEPT_FOR_MS;
  });
  for (const change of uncertainChanges) lostRequests.delete(change);
  return uncertainChanges.length > 0;
}

function productChangesOf({
  productListQuery: _list,
  targetProducts,
  ...change
}: TargetProducts): readonly string[] {
  if (targetProducts.kind !== BulkTargetSelectionKind.SELECTED) return [];
  const changeText = JSON.stringify(change, withSortedFields);
  return targetProducts.productIds.map((productId) => `${productId} ${changeText}`);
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
