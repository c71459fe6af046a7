import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { FAILURE_RETRY_ACTION_LABEL } from './failureRetries.ts';

export function AttentionFailureRetryAction({
  isSending,
  isAnySending,
  onRetry,
}: {
  readonly isSending: boolean;
  /** Also while other failures are retried. */
  readonly isAnySending: boolean;
  readonly onRetry: () => void;
}) {
  return (
    <button
      type="button"
      disabled={isAnySending}
      aria-busy={isSending}
      onClick={onRetry}
      className={cn(buttonSecondaryClass, buttonSizeClass.small)}
    >
      {isSending ? '送っています…' : FAILURE_RETRY_ACTION_LABEL}
    </button>
  );
}
