import type { ReactNode } from 'react';
import { ResponsiveContainer } from 'recharts';
import { cn } from '#screens/kit/basics/cn.ts';

export { Legend as ChartLegend, Tooltip as ChartTooltip } from 'recharts';

export type ChartContainerInputs = {
  /** Names the chart, which is read aloud as one picture. */
  readonly ariaLabel: string;
  /** Gives the height. */
  readonly className?: string;
  /** One chart; it follows the size of the box. */
  readonly children: ReactNode;
};

const chartPartsClass =
  '[&_.recharts-surface]:outline-hidden [&_.recharts-cartesian-axis-tick-value]:fill-ink-faint ' +
  '[&_.recharts-cartesian-grid_line]:stroke-line [&_.recharts-reference-line-line]:stroke-line-strong';

export function ChartContainer({ ariaLabel, className, children }: ChartContainerInputs) {
  return (
    <div
      role="img"
      aria-label={ariaLabel}
      className={cn('w-full text-2xs', chartPartsClass, className)}
    >
      <ResponsiveContainer width="100%" height="100%">
        {children}
      </ResponsiveContainer>
    </div>
  );
}

type LabelledColor = { readonly color: string; readonly label: string };

export type ChartTooltipContentInputs = {
  readonly isActive: boolean;
  readonly title: string;
  readonly lines: readonly (LabelledColor & { readonly valueText: string })[];
};

export function ChartTooltipContent({ isActive, title, lines }: ChartTooltipContentInputs) {
  if (!isActive || lines.length === 0) return null;
  return (
    <div className="flex min-w-32 flex-col gap-1 rounded-lg border border-line bg-white px-3 py-2 text-xs shadow-md">
      <p className="font-medium">{title}</p>
      {lines.map(({ color, label, valueText }) => (
        <p key={label} className="flex items-center gap-1.5">
          <ColorSquare color={color} />
          <span className="text-ink-soft">{label}</span>
          <span className="ml-auto pl-3 tabular-nums">{valueText}</span>
        </p>
      ))}
    </div>
  );
}

export function ChartLegendContent({ items }: { readonly items: readonly LabelledColor[] }) {
  return (
    <div className="flex flex-wrap justify-center gap-x-4 gap-y-1 pt-3 text-xs text-ink-soft">
      {items.map(({ color, label }) => (
        <span key={label} className="flex items-center gap-1.5">
          <ColorSquare color={color} />
          {label}
        </span>
      ))}
    </div>
  );
}

function ColorSquare({ color }: { readonly color: string }) {
  return <span className="size-2.5 shrink-0 rounded-xs" style={{ backgroundColor: color }} />;
}
