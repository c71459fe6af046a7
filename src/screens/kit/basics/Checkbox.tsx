import { CheckIcon, MinusIcon } from 'lucide-react';
import { Checkbox as CheckboxPrimitive } from 'radix-ui';
import type { ComponentProps } from 'react';
import { cn } from './cn.ts';
import { focusRingClass } from './controlClasses.ts';

export function Checkbox({
  checked,
  className,
  ...attributes
}: ComponentProps<typeof CheckboxPrimitive.Root>) {
  const isPartlyChecked = checked === 'indeterminate';
  const Mark = isPartlyChecked ? MinusIcon : CheckIcon;
  return (
    <CheckboxPrimitive.Root
      data-slot="checkbox"
      data-touch-hit-area=""
      checked={checked}
      className={cn(
        'peer size-4 shrink-0 rounded-sm border-[1.5px] border-mark bg-white text-white transition-colors duration-100 hover:border-ink-faint',
        'data-[state=checked]:border-accent data-[state=checked]:bg-accent',
        'data-[state=indeterminate]:border-accent data-[state=indeterminate]:bg-accent',
        'disabled:cursor-not-allowed disabled:opacity-50',
        focusRingClass,
        className,
      )}
      {...attributes}
    >
      <CheckboxPrimitive.Indicator
        data-slot="checkbox-indicator"
        className="flex items-center justify-center"
      >
        <Mark
          data-checkbox-mark={isPartlyChecked ? 'minus' : 'check'}
          className="size-3 stroke-[3.5]"
        />
      </CheckboxPrimitive.Indicator>
    </CheckboxPrimitive.Root>
  );
}
