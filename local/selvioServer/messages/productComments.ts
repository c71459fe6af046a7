import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { type CommentTask, commentTasksOf } from './commentTasks.ts';

/** Comments on the product's listings that have not been sent yet. */
export function waitingCommentsOf(seller: SellerState, product: Product): readonly CommentTask[] {
  return commentTasksOf(seller).tasks.filter(
    ({ externalItemId, platformAccountId, state }) =>
      state === 'WAITING' &&
      product.listingSettings.some(
        (setting) =>
          setting.platformAccountId === platformAccountId &&
          setting.pages.some((page) => page.externalItemId === externalItemId),
      ),
  );
}

export function dropWaitingComments(seller: SellerState, product: Product): void {
  const droppedIds = waitingCommentsOf(seller, product).map(({ commentTaskId }) => commentTaskId);
  if (droppedIds.length === 0) return;
  const kept = commentTasksOf(seller);
  kept.tasks = kept.tasks.filter(({ commentTaskId }) => !droppedIds.includes(commentTaskId));
}
