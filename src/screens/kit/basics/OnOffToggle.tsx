import { type ReactNode, useId } from 'react';
import { cn } from './cn.ts';
import { focusRingClass } from './controlClasses.ts';
import { isOnOffTogglePressable } from './pressRules.ts';

type OnOffToggleInputs = {
  readonly label: string;
  readonly description?: string;
  readonly isOn: boolean;
  readonly onToggle: (isOn: boolean) => void;
  /** Why the seller can't press it now. The toggle stays in the Tab order, so that it can be read. */
  readonly unavailableReason?: string;
  readonly isSending?: boolean;
  /** Stands after the button, outside it. */
  readonly trailing?: ReactNode;
};

export function OnOffToggle({
  label,
  description,
  isOn,
  onToggle,
  unavailableReason,
  isSending = false,
  trailing,
}: OnOffToggleInputs) {
  const descriptionId = useId();
  const isPressable = isOnOffTogglePressable(unavailableReason, isSending);
  return (
    <div data-on-off-toggle="" className="flex items-center gap-2">
      <button
        type="button"
        role="switch"
        aria-checked={isOn}
        aria-label={label}
        aria-disabled={!isPressable}
        aria-busy={isSending}
        aria-describedby={descriptionId}
        onClick={() => {
          if (isPressable) onToggle(!isOn);
        }}
        className={cn(
          'flex min-h-12 min-w-0 flex-1 items-center justify-between gap-4 rounded-lg py-2 text-left',
          focusRingClass,
        )}
      >
        <span className="flex min-w-0 flex-col gap-0.5">
          <span className="text-sm font-medium">{label}</span>
          <span
            id={descriptionId}
            className="flex flex-col gap-0.5 text-xs text-ink-faint empty:hidden"
          >
            {description && <span>{description}</span>}
            {unavailableReason && <span>{unavailableReason}</span>}
          </span>
        </span>
        <span
          aria-hidden="true"
          className={cn(
            'flex h-6 w-10 shrink-0 items-center rounded-full p-0.5 transition-colors duration-150',
            isOn ? 'bg-accent' : 'bg-mark',
            !isPressable && 'opacity-50',
          )}
        >
          <span
            className={cn(
              'size-5 rounded-full bg-white shadow-sm transition-transform duration-150 motion-reduce:transition-none',
              isOn && 'translate-x-4',
            )}
          />
        </span>
      </button>
      {trailing}
    </div>
  );
}
