import type { Product } from '../products/product.ts';
import { isLeased } from '../taskClaim.ts';
import type { ListingTask } from './listing.ts';
import { hasReason } from './listingTasks.ts';

type DueListingTask = { readonly platformAccountId: number; readonly task: ListingTask };

/** Those that the executor may have, the one that has waited longest first. */
export function dueListingTasksOf(product: Product, now: Date): readonly DueListingTask[] {
  return product.listingSettings
    .flatMap((setting) =>
      setting.tasks
        .filter((task) => isDue(task, now) && hasReason(product, setting, task))
        .map((task) => ({ platformAccountId: setting.platformAccountId, task })),
    )
    .sort((one, other) => one.task.scheduledAt.localeCompare(other.task.scheduledAt));
}

function isDue(task: ListingTask, now: Date): boolean {
  return (
    task.state === 'WAITING' &&
    new Date(task.retriedFrom ?? task.scheduledAt) <= now &&
    !isLeased(task, now)
  );
}
