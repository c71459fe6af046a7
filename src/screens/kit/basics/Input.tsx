import { Label as LabelPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './cn.ts';
import { controlClass } from './controlClasses.ts';
import { FigureInput } from './FigureInput.tsx';

const invalidClass = 'aria-invalid:border-danger aria-invalid:focus:ring-danger/15';

export function Input({
  className,
  ...attributes
}: Omit<ComponentProps<'input'>, 'onClick' | 'onMouseDown'>) {
  const isFigure = attributes.inputMode === 'numeric' || attributes.inputMode === 'decimal';
  const InputElement = isFigure ? FigureInput : 'input';
  return (
    <InputElement
      data-slot="input"
      className={cn(
        controlClass,
        'h-8 w-full min-w-0 px-3 text-sm disabled:pointer-events-none disabled:cursor-not-allowed disabled:opacity-50',
        invalidClass,
        className,
      )}
      {...attributes}
    />
  );
}

export function Textarea({ className, ...attributes }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      className={cn(
        controlClass,
        'field-sizing-content min-h-16 w-full px-3 py-2 text-sm leading-6 disabled:cursor-not-allowed disabled:bg-fill disabled:opacity-50 pointer-coarse:min-h-16',
        invalidClass,
        className,
      )}
      {...attributes}
    />
  );
}

export function Label({ className, ...attributes }: ComponentProps<typeof LabelPrimitive.Root>) {
  return (
    <LabelPrimitive.Root
      data-slot="label"
      className={cn(
        'flex items-center gap-2 text-sm font-medium select-none',
        'group-data-[disabled=true]:pointer-events-none group-data-[disabled=true]:opacity-50',
        'peer-disabled:cursor-not-allowed peer-disabled:opacity-50',
        className,
      )}
      {...attributes}
    />
  );
}
