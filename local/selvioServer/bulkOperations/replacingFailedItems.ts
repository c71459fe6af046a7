import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { standingOf, taskStandingsOf } from './bulkProgress.ts';
import { bulkOperationsOf } from './startBulkOperation.ts';

type Surroundings = { readonly now: Date; readonly seller: SellerState };

/** Whoever does failed work anew takes its tasks away. Without them, the old items would count as done. */
export function replacingFailedItems<Result>(
  surroundings: Surroundings,
  work: () => Result,
): Result {
  const failedBefore = failedItemPlacesOf(surroundings);
  const result = work();
  if (failedBefore.size === 0) return result;
  const failedNow = failedItemPlacesOf(surroundings);
  const { operations } = bulkOperationsOf(surroundings.seller);
  for (const [id, { itemPlace, operationPlace }] of failedBefore) {
    const item = operations[operationPlace]?.items[itemPlace];
    if (item && !failedNow.has(id)) item.outcome = 'SUPERSEDED';
  }
  return result;
}

/** By the item's id. */
function failedItemPlacesOf({ now, seller: kept }: Surroundings) {
  const seller = settled(kept);
  const { operations } = bulkOperationsOf(seller);
  const tasks = taskStandingsOf(seller, now);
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
