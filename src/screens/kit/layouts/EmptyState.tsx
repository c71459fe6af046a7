import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';

export type EmptyStateInputs = {
  readonly icon: ReactNode;
  readonly title: string;
  readonly description?: string;
  /** Buttons or links. */
  readonly action?: ReactNode;
  readonly className?: string;
  /** `danger` when the list is empty because something failed. */
  readonly tone?: 'neutral' | 'danger';
};

/** What a list shows when it has nothing. */
export function EmptyState({
  icon,
  title,
  description,
  action,
  className,
  tone = 'neutral',
}: EmptyStateInputs) {
  return (
    <div
      className={cn('flex flex-col items-center px-4 py-12 text-center wrap-anywhere', className)}
    >
      <span
        aria-hidden="true"
        className={cn(
          'mb-3 flex size-12 items-center justify-center rounded-full [&>svg]:size-5',
          tone === 'danger' ? 'bg-danger-ground text-danger' : 'bg-fill text-ink-faint',
        )}
      >
        {icon}
      </span>
      <p className="text-sm leading-6 font-semibold">{title}</p>
      {description && (
        <p className="mt-1 max-w-96 text-xs text-balance whitespace-pre-line text-ink-faint">
          {wholeCounts(description)}
        </p>
      )}
      {action && (
        <div className="mt-5 flex flex-wrap justify-center gap-2 *:min-w-50!">{action}</div>
      )}
    </div>
  );
}
