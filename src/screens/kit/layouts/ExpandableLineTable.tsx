import { ChevronDownIcon, ChevronUpIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';

export type ExpandableLineTableInputs = {
  readonly heading: string;
  readonly description?: string;
  /** Head the title and the cells after it. */
  readonly columnNames: readonly string[];
  /** The lines. */
  readonly children: ReactNode;
};

export type ExpandableLineCell = {
  /** Unique in the line. */
  readonly cellId: string;
  readonly columnName: string;
  readonly content: ReactNode;
  readonly isAlignedEnd?: boolean;
};

export type ExpandableLineInputs = {
  /** A link can point at the line with it. */
  readonly anchorId: string;
  readonly title: string;
  readonly leading?: ReactNode;
  readonly note?: ReactNode;
  /** Stands in for the cells where they have no room. */
  readonly narrowSummary?: ReactNode;
  /** The first three are drawn. */
  readonly cells: readonly ExpandableLineCell[];
  readonly isOpen: boolean;
  readonly onOpenChange: (isOpen: boolean) => void;
  /** The detail. */
  readonly children: ReactNode;
};

const lineGridClass =
  'grid grid-cols-[minmax(0,1fr)_1rem] items-center gap-x-3 px-4 @min-[40rem]/line-table:grid-cols-[11.5rem_minmax(0,1fr)_10.5rem_5rem_1.25rem]';

/** A table whose lines open in place. */
export function ExpandableLineTable({
  heading,
  description,
  columnNames,
  children,
}: ExpandableLineTableInputs) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className="@container/line-table">
      <div className={cn(surfaceClass, 'overflow-clip')}>
        <div className="flex flex-wrap items-baseline gap-x-2 px-4 pt-4 pb-3">
          <h2 id={headingId} className="text-sm font-semibold tracking-tight text-ink-soft">
            {heading}
          </h2>
          {description && <p className="text-xs text-ink-faint">{description}</p>}
        </div>
        <div
          aria-hidden="true"
          className={cn(
            lineGridClass,
            'hidden pb-2 text-xs text-ink-faint @min-[40rem]/line-table:grid',
          )}
        >
          {columnNames.map((name, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: several columns may go without a name
            <span key={position} className={cn(position === 3 && 'text-right')}>
              {name}
            </span>
          ))}
        </div>
        {children}
      </div>
    </section>
  );
}

export function ExpandableLine({
  anchorId,
  title,
  leading,
  note,
  narrowSummary,
  cells,
  isOpen,
  onOpenChange,
  children,
}: ExpandableLineInputs) {
  const Chevron = isOpen ? ChevronUpIcon : ChevronDownIcon;
  const underTitleClass = cn('col-start-1 text-xs text-ink-faint', leading && 'pl-[2.375rem]');
  return (
    <details
      id={anchorId}
      data-expandable-line={title}
      open={isOpen}
      onToggle={(event) => {
        // The event also tells of openings that came from `isOpen`.
        if (event.currentTarget.open !== isOpen) onOpenChange(event.currentTarget.open);
      }}
      className="scroll-mt-4 border-t border-line"
    >
      <summary
        className={cn(
          lineGridClass,
          'min-h-12 py-2 hover:bg-hover active:bg-pressed',
          focusRingInsideClass,
        )}
      >
        <span className="flex min-w-0 items-center gap-2.5">
          {leading}
          <h3 className="truncate text-sm font-medium">{title}</h3>
        </span>
        {note && (
          <div className={cn(underTitleClass, 'row-start-2 @min-[40rem]/line-table:col-span-4')}>
            {note}
          </div>
        )}
        {narrowSummary && (
          <div className={cn(underTitleClass, 'row-start-3 @min-[40rem]/line-table:hidden')}>
            {narrowSummary}
          </div>
        )}
        {cells.slice(0, 3).map((cell, position) => (
          <div
            key={cell.cellId}
            data-line-cell={cell.cellId}
            className={cn(
              'row-start-1 hidden truncate @min-[40rem]/line-table:block',
              ['col-start-2', 'col-start-3', 'col-start-4'][position],
              cell.isAlignedEnd && 'text-right tabular-nums',
            )}
          >
            <span className="sr-only">{cell.columnName} </span>
            {cell.content}
          </div>
        ))}
        <Chevron
          aria-hidden="true"
          className="col-start-2 row-start-1 size-4 justify-self-end text-mark @min-[40rem]/line-table:col-start-5"
        />
      </summary>
      <div className="px-4 pb-4">{children}</div>
    </details>
  );
}
