import type { Product } from '../products/product.ts';
import { isLeased } from '../taskClaim.ts';
import type { ListingSetting, ListingSwitch, ListingTask } from './listing.ts';

/** The task that is to list a variation. */
export function taskOfSwitch(
  { tasks }: ListingSetting,
  { listingSwitchId }: ListingSwitch,
): ListingTask | null {
  return tasks.find(({ listingSwitchIds }) => listingSwitchIds.includes(listingSwitchId)) ?? null;
}

/** Whether the executor has it in hand, and perhaps lists it right now. */
export function isInFlight(task: ListingTask, now: Date): boolean {
  return isLeased(task, now);
}

/** Whether there is still something to list: a piece in stock whose switch is on. */
export function hasReason(product: Product, setting: ListingSetting, task: ListingTask): boolean {
  if (product.isTrashed) return false;
  return setting.switches
    .filter(({ isOn, listingSwitchId }) => isOn && task.listingSwitchIds.includes(listingSwitchId))
    .some(({ variationId }) =>
      product.variations.some(
        (one) => one.variationId === variationId && !one.isDeleted && one.stock > 0,
      ),
    );
}

/**
 * After any change that may take the reason away: stock, switches, variations, trash. A task whose claim
 * was never reported becomes uncertain: nobody lists it any more, but perhaps somebody has.
 */
export function dropTasksWithoutReason(product: Product): void {
  for (const setting of product.listingSettings) {
    const isToDrop = (task: ListingTask) =>
      task.state !== 'UNCERTAIN' && !hasReason(product, setting, task);
    if (!setting.tasks.some(isToDrop)) continue;
    setting.tasks = setting.tasks.flatMap((task) => {
      if (!isToDrop(task)) return [task];
      const isSilent = task.claim !== null && !task.claim.isReported;
      return isSilent ? [{ ...task, state: 'UNCERTAIN' as const }] : [];
    });
  }
}
