import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';

/** Tells how the figures combine. Stands before the heading of the one it belongs to. */
export enum FigureOperator {
  NONE = 'none',
  MINUS = 'minus',
  EQUALS = 'equals',
}

export type Figure = {
  /** Such as a currency. */
  readonly label: string | null;
  readonly text: string;
};

export type FigureItem = {
  /** Unique in the band. */
  readonly heading: string;
  readonly operator: FigureOperator;
  readonly figures: readonly Figure[];
  readonly notes?: readonly Figure[];
};

export type FigureBandInputs = {
  readonly items: readonly FigureItem[];
  /** Makes the figures open a detail. */
  readonly pressing?: {
    readonly pressedHeading: string | null;
    readonly onPress: (heading: string) => void;
    /** The id of the detail. */
    readonly controlledId: string;
  };
  readonly sideItems?: readonly Pick<FigureItem, 'heading' | 'figures'>[];
  /** Ends the row of the side items. */
  readonly sideHint?: ReactNode;
};

/** Figures that belong together, such as the totals of a period. */
export function FigureBand({ items, pressing, sideItems = [], sideHint }: FigureBandInputs) {
  return (
    <div data-figure-band="" className={cn(surfaceClass, '@container/figure-band overflow-clip')}>
      <div className="grid grid-cols-2 gap-px @min-[42rem]/figure-band:grid-cols-4">
        {items.map((item) => {
          const className = cn(
            // The shadow draws the lines between the cells.
            'flex min-w-0 flex-col gap-1 px-4 py-3 text-left shadow-[0_0_0_1px_var(--color-line)]',
            item.operator === FigureOperator.EQUALS ? 'bg-hover' : 'bg-white',
          );
          if (!pressing) {
            return (
              <div key={item.heading} className={className}>
                <CellContent {...item} />
              </div>
            );
          }
          return (
            <button
              key={item.heading}
              type="button"
              aria-expanded={item.heading === pressing.pressedHeading}
              aria-controls={pressing.controlledId}
              onClick={() => pressing.onPress(item.heading)}
              className={cn(
                className,
                'relative transition-colors duration-100 hover:bg-fill active:bg-pressed pointer-coarse:min-h-11',
                'aria-expanded:after:absolute aria-expanded:after:inset-x-0 aria-expanded:after:bottom-0 aria-expanded:after:h-[3px] aria-expanded:after:bg-accent',
                focusRingInsideClass,
              )}
            >
              <CellContent {...item} />
            </button>
          );
        })}
      </div>
      {sideItems.length > 0 && (
        <div
          data-figure-band-side=""
          className="flex flex-wrap items-center gap-x-6 gap-y-1 border-t border-line px-4 py-2 text-xs"
        >
          {sideItems.map(({ heading, figures }) => (
            <div key={heading} className="flex flex-wrap items-baseline gap-x-2">
              <span className="text-ink-faint">{heading}</span>
              <Figures figures={figures} className="font-medium" />
            </div>
          ))}
          {sideHint && <div className="ml-auto">{sideHint}</div>}
        </div>
      )}
    </div>
  );
}

function CellContent({ heading, operator, figures, notes = [] }: FigureItem) {
  const mark = MARK_OF_OPERATOR[operator];
  return (
    <>
      <span
        data-figure-band-heading=""
        className="flex items-center gap-1.5 text-xs font-medium text-ink-soft"
      >
        {mark && (
          <span
            aria-hidden="true"
            className={cn(
              'flex size-4 shrink-0 items-center justify-center rounded-full text-xs leading-none font-bold',
              mark.className,
            )}
          >
            {mark.sign}
          </span>
        )}
        {heading}
      </span>
      <Figures
        figures={figures}
        className="text-lg font-semibold @min-[42rem]/figure-band:text-xl"
      />
      <Figures figures={notes} className="text-xs text-ink-faint" />
    </>
  );
}

function Figures({
  figures,
  className,
}: {
  readonly figures: readonly Figure[];
  readonly className: string;
}) {
  return figures.map(({ label, text }) => (
    <span key={`${label} ${text}`} className="flex flex-wrap items-baseline gap-x-1">
      {label !== null && <span className="text-xs text-ink-faint">{label}</span>}
      <span className={cn('tabular-nums wrap-anywhere', className)}>{text}</span>
    </span>
  ));
}

const MARK_OF_OPERATOR: Readonly<
  Record<FigureOperator, { readonly sign: string; readonly className: string } | null>
> = {
  [FigureOperator.NONE]: null,
  [FigureOperator.MINUS]: { sign: '\u2212', className: 'bg-fill text-ink-soft' },
  [FigureOperator.EQUALS]: { sign: '=', className: 'bg-accent text-white' },
};
