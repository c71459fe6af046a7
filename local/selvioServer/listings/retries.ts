import type { ListingPage, ListingSetting, ListingTask } from './listing.ts';

/** The seller wants a failed listing tried again, at once. */
export function retryListing(task: ListingTask): void {
  if (task.state !== 'FAILED') return;
  task.state = 'WAITING';
  task.retriedFrom = null;
  task.failure = null;
}

/** The seller wants a page tried again whose content was refused, or that could not be ended. */
export function retryPageSync(page: ListingPage): void {
  page.retry = null;
  if (page.contentIssue?.state === 'REJECTED_BY_PLATFORM') page.contentIssue = null;
}

/** After a change in bulk, also to the same content: whoever sends a failed one again wants just that. */
export function retryPageSyncsOf({ pages }: ListingSetting): void {
  for (const page of pages) retryPageSync(page);
}

/** A page that a cancelled sale has stopped sells again as soon as there is stock. */
export function resumePage(page: ListingPage): void {
  page.state = 'PAUSED';
  page.stopCause = 'AWAITING_STOCK';
  page.endedAt = null;
}
