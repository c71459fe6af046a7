import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { standingOf, taskStandingsOf } from './bulkProgress.ts';
import { bulkOperationsOf } from './startBulkOperation.ts';

/** Whoever does failed work anew takes its tasks away. Without them, the old items would count as done. */
export function replacingFailedItems<Result>(seller: SellerState, work: () => Result): Result {
  const failedBefore = failedItemPlacesOf(seller);
  const result = work();
  if (failedBefore.size === 0) return result;
  const failedNow = failedItemPlacesOf(seller);
  const { operations } = bulkOperationsOf(seller);
  for (const [id, { itemPlace, operationPlace }] of failedBefore) {
    const item = operations[operationPlace]?.items[itemPlace];
    if (item && !failedNow.has(id)) item.outcome = 'SUPERSEDED';
  }
  return result;
}

/** By the item's id. */
function failedItemPlacesOf(kept: SellerState) {
  const seller = settled(kept);
  const { operations } = bulkOperationsOf(seller);
  const tasks = taskStandingsOf(seller);
  return new Map(
    operations.flatMap((operation, operationPlace) =>
      operation.items.flatMap((item, itemPlace) =>
        item.outcome === 'DONE' && standingOf(operation, item, tasks).state === 'FAILED'
          ? [[item.bulkOperationItemId, { itemPlace, operationPlace }] as const]
          : [],
      ),
    ),
  );
}
