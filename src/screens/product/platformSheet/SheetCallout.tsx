import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

export enum SheetCalloutTone {
  DANGER = 'danger',
  ATTENTION = 'attention',
  PLAIN = 'plain',
}

/** What the seller must not overlook in the sheet of a marketplace. */
export function SheetCallout({
  tone,
  icon,
  title,
  children,
}: {
  readonly tone: SheetCalloutTone;
  readonly icon: ReactNode;
  readonly title: string;
  readonly children?: ReactNode;
}) {
  const classes = CLASSES_OF_TONE[tone];
  return (
    <div
      data-sheet-callout={tone}
      className={cn('flex items-start gap-2 rounded-lg border p-3 text-sm', classes.box)}
    >
      <span aria-hidden="true" className={cn('mt-0.5 shrink-0 [&>svg]:size-4', classes.icon)}>
        {icon}
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-1">
        <p className={cn('font-medium', classes.title)}>{title}</p>
        <div className="flex flex-col items-start gap-1 text-xs text-ink-soft empty:hidden">
          {children}
        </div>
      </div>
    </div>
  );
}

const CLASSES_OF_TONE: Readonly<
  Record<SheetCalloutTone, Readonly<Record<'box' | 'icon' | 'title', string>>>
> = {
  [SheetCalloutTone.DANGER]: {
    box: 'border-danger-line bg-danger-ground',
    icon: 'text-danger',
    title: 'text-danger',
  },
  [SheetCalloutTone.ATTENTION]: {
    box: 'border-warning-line bg-warning-ground',
    icon: 'text-warning',
    title: 'text-warning',
  },
  [SheetCalloutTone.PLAIN]: { box: 'border-line bg-hover', icon: 'text-mark', title: '' },
};
