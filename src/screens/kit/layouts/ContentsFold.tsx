import { ChevronDownIcon, ChevronRightIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';

export enum ContentsFoldLook {
  /** A line that names the contents. */
  LINE = 'LINE',
  /** A framed box that shows only its label. */
  BOXED = 'BOXED',
}

export type ContentsFoldInputs = {
  readonly label: string;
  /** Without any, the fold is left out. */
  readonly contentNames: readonly string[];
  readonly look?: ContentsFoldLook;
  readonly children: ReactNode;
};

/** A fold of its own, closed at first. */
export function ContentsFold({
  label,
  contentNames,
  look = ContentsFoldLook.LINE,
  children,
}: ContentsFoldInputs) {
  if (contentNames.length === 0) return null;
  const isBoxed = look === ContentsFoldLook.BOXED;
  const summaryClass = cn(
    'flex items-center gap-2 rounded-lg text-sm hover:[&>svg]:text-ink',
    focusRingClass,
  );
  const chevronClass = 'size-4 shrink-0 text-mark motion-safe:transition-transform';
  return (
    <details
      data-contents-fold={label}
      className={
        isBoxed
          ? 'rounded-lg border border-line bg-white [&[open]>summary>svg]:rotate-180'
          : '[&[open]>summary>svg]:rotate-90'
      }
    >
      {isBoxed ? (
        <summary className={cn(summaryClass, 'min-h-11 px-3 py-2 font-medium')}>
          <span className="min-w-0 flex-1">{label}</span>
          <ChevronDownIcon
            data-fold-mark="chevron-down"
            aria-hidden="true"
            className={chevronClass}
          />
        </summary>
      ) : (
        <summary className={cn(summaryClass, 'min-h-9 pointer-coarse:min-h-11')}>
          <ChevronRightIcon
            data-fold-mark="chevron-right"
            aria-hidden="true"
            className={chevronClass}
          />
          <span className="max-w-full shrink-0 font-medium">{label}</span>{' '}
          <span className="min-w-0 truncate text-xs text-ink-faint">{contentNames.join('・')}</span>
        </summary>
      )}
      {isBoxed ? <div className="px-3 pb-3">{children}</div> : children}
    </details>
  );
}
