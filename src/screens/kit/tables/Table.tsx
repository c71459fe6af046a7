import type { ComponentProps, Ref } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';

type TableInputs = ComponentProps<'table'> & {
  readonly containerRef?: Ref<HTMLDivElement>;
};

/** A table that scrolls sideways in its place when it is too wide. */
export function Table({ containerRef, className, ...attributes }: TableInputs) {
  return (
    <div
      ref={containerRef}
      data-slot="table-container"
      data-horizontal-scroll=""
      className="relative w-full overflow-x-auto"
    >
      <table
        data-slot="table"
        className={cn('w-full caption-bottom text-sm', className)}
        {...attributes}
      />
    </div>
  );
}

export function TableHeader({ className, ...attributes }: ComponentProps<'thead'>) {
  return (
    <thead data-slot="table-header" className={cn('[&_tr]:border-b', className)} {...attributes} />
  );
}

export function TableBody({ className, ...attributes }: ComponentProps<'tbody'>) {
  return (
    <tbody
      data-slot="table-body"
      className={cn('[&_tr:last-child]:border-0', className)}
      {...attributes}
    />
  );
}

export function TableFooter({ className, ...attributes }: ComponentProps<'tfoot'>) {
  return (
    <tfoot
      data-slot="table-footer"
      className={cn('border-t bg-fill font-medium [&>tr:last-child]:border-b-0', className)}
      {...attributes}
    />
  );
}

export function TableRow({ className, ...attributes }: ComponentProps<'tr'>) {
  return (
    <tr
      data-slot="table-row"
      className={cn(
        'border-b transition-colors duration-100 hover:bg-hover data-[state=selected]:bg-accent-ground',
        className,
      )}
      {...attributes}
    />
  );
}

export function TableHead({ className, ...attributes }: ComponentProps<'th'>) {
  return (
    <th
      data-slot="table-head"
      className={cn(
        'h-10 px-3 text-left align-middle text-xs font-medium whitespace-nowrap text-ink-soft has-[[role=checkbox]]:pr-0',
        className,
      )}
      {...attributes}
    />
  );
}

export function TableCell({ className, ...attributes }: ComponentProps<'td'>) {
  return (
    <td
      data-slot="table-cell"
      className={cn(
        'px-3 py-2 align-middle whitespace-nowrap has-[[role=checkbox]]:pr-0',
        className,
      )}
      {...attributes}
    />
  );
}

export function TableCaption({ className, ...attributes }: ComponentProps<'caption'>) {
  return (
    <caption
      data-slot="table-caption"
      className={cn('py-3 text-xs text-ink-faint', className)}
      {...attributes}
    />
  );
}
