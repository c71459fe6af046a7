import type { TargetProducts } from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { bulkOrderIds } from './bulkOrderIds.ts';

/** Starts it once, however often it is sent before the seller hears that it has started. */
export async function sendBulkOrder<DoneBody, RefusalDetails>(
  order: TargetProducts,
  send: (creatingRequestId: string) => Promise<ServerAnswer<DoneBody, RefusalDetails>>,
  /** The answer got lost, so it may run. */
  onUncertain?: () => void,
): Promise<ServerAnswer<DoneBody, RefusalDetails>> {
  const orderText = orderTextOf(order);
  const answer = await send(bulkOrderIds.idOf(orderText));
  if (answer.kind === ServerAnswerKind.DONE) bulkOrderIds.markStarted(orderText);
  if (answer.kind === ServerAnswerKind.NOT_REACHED) onUncertain?.();
  return answer;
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
