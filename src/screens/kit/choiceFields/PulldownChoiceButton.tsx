import { ChevronDownIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { UnseenSelect } from './UnseenSelect.tsx';

type PulldownChoiceButtonInputs<Value extends string = string> = {
  readonly accessibleName: string;
  readonly value: Value;
  /** The value that filters nothing. */
  readonly unsetValue: Value;
  readonly choices: readonly { readonly value: Value; readonly label: string }[];
  readonly onValueChange: (value: Value) => void;
  /** Stands before the value. */
  readonly name?: string;
  readonly leading?: ReactNode;
  readonly className?: string;
};

/** A small filter: the look is drawn here, the list is the system's own. */
export function PulldownChoiceButton<Value extends string>({
  accessibleName,
  value,
  unsetValue,
  choices,
  onValueChange,
  name,
  leading,
  className,
}: PulldownChoiceButtonInputs<Value>) {
  const isSet = value !== unsetValue;
  const chosen = choices.find((choice) => choice.value === value);
  return (
    <div
      data-pulldown-choice={accessibleName}
      data-is-set={isSet}
      data-touch-hit-area=""
      className={cn(
        'isolate inline-flex h-8 max-w-full items-center gap-1.5 rounded-lg border border-line-strong bg-white px-2.5 text-sm text-ink-soft transition-colors duration-100 hover:bg-hover has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-offset-1',
        className,
      )}
    >
      {leading}
      {name && (
        <span aria-hidden="true" className="shrink-0">
          {name}:
        </span>
      )}
      <span
        aria-hidden="true"
        data-pulldown-choice-value=""
        className={cn('min-w-0 truncate', isSet && 'font-semibold text-ink')}
      >
        {chosen?.label}
      </span>
      <ChevronDownIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
      <UnseenSelect
        accessibleName={accessibleName}
        value={value}
        choices={choices}
        onChoose={onValueChange}
        // Above the larger touch area of the control, which would take the press.
        className="inset-x-0 top-1/2 z-1 h-full w-full -translate-y-1/2 pointer-coarse:h-11"
      />
    </div>
  );
}
