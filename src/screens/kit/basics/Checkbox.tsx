import { CheckIcon, MinusIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn } from './cn.ts';
import { focusRingClass } from './controlClasses.ts';

type CheckboxInputs = ComponentProps<'button'> & {
  readonly checked?: boolean | 'indeterminate';
  /** A partly checked one becomes checked. */
  readonly onCheckedChange?: (isChecked: boolean) => void;
};

/** A plain button, since a table draws one in each of its rows. */
export function Checkbox({
  checked = false,
  onCheckedChange,
  onClick,
  className,
  ...attributes
}: CheckboxInputs) {
  const isPartlyChecked = checked === 'indeterminate';
  const Mark = isPartlyChecked ? MinusIcon : CheckIcon;
  return (
    // biome-ignore lint/a11y/useSemanticElements: the system's own box has no room for the marks
    <button
      type="button"
      role="checkbox"
      aria-checked={isPartlyChecked ? 'mixed' : checked}
      data-slot="checkbox"
      data-touch-hit-area=""
      // As with the system's own boxes, only the space bar changes it.
      onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      onClick={(event) => {
        onClick?.(event);
        onCheckedChange?.(checked !== true);
      }}
      className={cn(
        'peer size-4 shrink-0 rounded-sm border-[1.5px] bg-white text-white transition-colors duration-100',
        checked ? 'border-accent bg-accent' : 'border-mark hover:border-ink-faint',
        'disabled:cursor-not-allowed disabled:opacity-50',
        focusRingClass,
        className,
      )}
      {...attributes}
    >
      {checked && (
        <span className="flex items-center justify-center">
          <Mark
            aria-hidden="true"
            data-checkbox-mark={isPartlyChecked ? 'minus' : 'check'}
            className="size-3 stroke-[3.5]"
          />
        </span>
      )}
    </button>
  );
}
