import type { LucideIcon } from 'lucide-react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';

export type IconOnlyButtonInputs = {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly disabled?: boolean;
  readonly onClick: () => void;
};

export function IconOnlyButton({
  label,
  icon: Icon,
  disabled = false,
  onClick,
}: IconOnlyButtonInputs) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      disabled={disabled}
      onClick={onClick}
      data-touch-hit-area=""
      className={cn(
        'inline-flex size-7 shrink-0 items-center justify-center rounded-lg text-ink-faint transition-colors duration-100 after:size-11 hover:bg-fill hover:text-ink disabled:pointer-events-none disabled:opacity-50',
        focusRingClass,
      )}
    >
      <Icon aria-hidden="true" className="size-4" />
    </button>
  );
}
