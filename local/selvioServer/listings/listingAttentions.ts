import type { Attention } from '../products/attention.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { listingTasksOf } from './listingStates.ts';

export function listingAttentionsOf(setting: ListingSetting): readonly Attention[] {
  return listingTasksOf(setting).flatMap((task) => attentionOf(setting, task) ?? []);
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
