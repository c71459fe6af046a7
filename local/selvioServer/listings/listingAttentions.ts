import type { Attention } from '../products/attention.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { isInFlight } from './listingTasks.ts';

/** Listings that failed, are held or uncertain. */
export function listingAttentionsOf(
  _seller: SellerState,
  { listingSettings }: Product,
  now: Date,
): readonly Attention[] {
  return listingSettings.flatMap((setting) =>
    setting.tasks.flatMap((task) =>
      isInFlight(task, now) ? [] : (attentionOf(setting, task) ?? []),
    ),
  );
}

const KIND_BY_TASK_STATE = {
  WAITING: null,
  FAILED: 'LISTING_FAILED',
  UNCERTAIN: 'LISTING_RESULT_UNCERTAIN',
  WARNING_HELD: 'WARNING_REPLY_AWAITED',
} as const;

function attentionOf(
  { platformAccountId }: ListingSetting,
  { listingTaskId, state }: ListingTask,
): Attention | null {
  const kind = KIND_BY_TASK_STATE[state];
  return (
    kind && {
      kind,
      subject_id: listingTaskId,
      subject_kind: 'LISTING_TASK',
      platform_account_id: platformAccountId,
      warning_content_hash: null,
      is_failure_retryable: state === 'FAILED',
    }
  );
}
