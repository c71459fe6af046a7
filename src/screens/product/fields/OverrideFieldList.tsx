import { ChevronRightIcon } from 'lucide-react';
import { useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { OverrideField, type OverrideFieldInputs } from '#screens/kit/fields/OverrideField.tsx';

export type OverrideTarget = Omit<OverrideFieldInputs, 'onSave' | 'renderBelowField'> & {
  /** Unique in the list. */
  readonly targetId: string;
};

type OverrideFieldListInputs<Target extends OverrideTarget> = {
  readonly heading: string;
  readonly overrideTargets: readonly Target[];
  readonly onSave: (
    target: Target,
    ...save: Parameters<OverrideFieldInputs['onSave']>
  ) => ReturnType<OverrideFieldInputs['onSave']>;
  readonly renderBelowField?: (
    target: Target,
    ...shown: Parameters<NonNullable<OverrideFieldInputs['renderBelowField']>>
  ) => ReturnType<NonNullable<OverrideFieldInputs['renderBelowField']>>;
};

/** Open at first when the seller has overridden something. */
export function OverrideFieldList<Target extends OverrideTarget>({
  heading,
  overrideTargets,
  onSave,
  renderBelowField,
}: OverrideFieldListInputs<Target>) {
  const [isOpen, setIsOpen] = useState(() =>
    overrideTargets.some(({ savedOverrideText }) => savedOverrideText !== null),
  );
  if (overrideTargets.length === 0) return null;
  return (
    <details
      open={isOpen}
      onToggle={(event) => setIsOpen(event.currentTarget.open)}
      className="[&[open]>summary>svg]:rotate-90"
    >
      <summary
        className={cn(
          'flex min-h-9 items-center gap-2 rounded-lg text-sm font-medium pointer-coarse:min-h-11',
          focusRingClass,
        )}
      >
        <ChevronRightIcon
          aria-hidden="true"
          className="size-4 shrink-0 text-mark motion-safe:transition-transform"
        />
        {heading}
      </summary>
      <div className="flex flex-col gap-4 py-2">
        {overrideTargets.map((target) => (
          <OverrideField
            key={target.targetId}
            {...target}
            onSave={(save) => onSave(target, save)}
            {...(renderBelowField && {
              renderBelowField: (shownText, access) => renderBelowField(target, shownText, access),
            })}
          />
        ))}
      </div>
    </details>
  );
}
