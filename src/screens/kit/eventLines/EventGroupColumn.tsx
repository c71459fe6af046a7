import { CircleCheckIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

/** The side room of everything that lines up with the event lines. */
export const eventColumnInsetClass = 'px-4 @pane/screen:px-1';

/** Centres event groups and what belongs to them. Runs from edge to edge in a narrow screen. */
export function EventGroupColumn({ children }: { readonly children: ReactNode }) {
  return (
    <div className="mx-auto flex w-full max-w-[1040px] flex-col gap-5 @pane/screen:px-4 @pane/screen:py-5">
      {children}
    </div>
  );
}

export function EventColumnInset({
  className = '',
  children,
}: {
  readonly className?: string;
  readonly children: ReactNode;
}) {
  return <div className={cn(eventColumnInsetClass, className)}>{children}</div>;
}

/** Stands where a group would be empty because nothing needs attention. */
export function EventGroupCalmLine({ text }: { readonly text: string }) {
  return (
    <p className={cn(eventColumnInsetClass, 'flex items-start gap-2 py-2 text-sm leading-6')}>
      <CircleCheckIcon aria-hidden="true" className="my-1 size-4 shrink-0 text-success" />
      {text}
    </p>
  );
}

export function EventGroupFootnote({ children }: { readonly children: ReactNode }) {
  return <p className={cn(eventColumnInsetClass, 'py-1.5 text-xs text-ink-faint')}>{children}</p>;
}
