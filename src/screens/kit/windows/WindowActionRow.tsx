import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { WindowForm } from './windowLooks.ts';
import { useWindowForm } from './windowSurroundings.tsx';

export type WindowActionRowInputs = {
  /** The buttons, the confirming one last. */
  readonly children: ReactNode;
  readonly aside?: string;
  /** So that a button can name the aside as its description. */
  readonly asideId?: string;
};

/** The buttons at the end of a window's body. They stay in view while the body scrolls. */
export function WindowActionRow({ children, aside, asideId }: WindowActionRowInputs) {
  const isSheet = useWindowForm() === WindowForm.BOTTOM_SHEET;
  return (
    <div
      data-window-action-row=""
      className={cn(
        'sticky bottom-0 z-band mt-5 flex border-t border-line bg-white py-3 [&_button]:-scroll-mb-24',
        isSheet ? '-mx-4 flex-col gap-2 px-4' : '-mx-6 items-center justify-end gap-4 px-6',
      )}
    >
      {aside && (
        <p id={asideId} className={cn('text-xs text-ink-faint', !isSheet && 'min-w-28 flex-1')}>
          {wholeCounts(aside)}
        </p>
      )}
      <div
        className={cn(
          'flex flex-wrap gap-2',
          isSheet
            ? '[&>button]:min-h-11 [&>button]:grow [&>button]:text-center [&>button]:whitespace-normal [&>button:last-child]:grow-[999]'
            : cn('justify-end', !aside && 'grow'),
        )}
      >
        {children}
      </div>
    </div>
  );
}
