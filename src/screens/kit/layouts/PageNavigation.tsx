import { useLayoutEffect, useRef } from 'react';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';

export type PageStep = {
  readonly label: string;
  /** Null when there is nowhere to go. */
  readonly onStep: (() => void) | null;
};

export type PageNavigationInputs = {
  readonly navigationLabel: string;
  /** Where in the list the seller is. */
  readonly positionText: string;
  readonly previous: PageStep;
  readonly next: PageStep;
  /** Without room above and below. */
  readonly isCompact?: boolean;
};

export function PageNavigation({
  navigationLabel,
  positionText,
  previous,
  next,
  isCompact = false,
}: PageNavigationInputs) {
  const navigation = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    // At either end the focus goes on to the step that is left.
    if (navigation.current?.querySelector(':focus:disabled')) {
      navigation.current.querySelector<HTMLElement>('button:enabled')?.focus();
    }
  });
  return (
    <nav
      ref={navigation}
      aria-label={navigationLabel}
      className={cn('flex flex-wrap items-center justify-end gap-2', !isCompact && 'py-3')}
    >
      <span className="mr-1 text-xs text-ink-faint tabular-nums">{positionText}</span>
      {[previous, next].map(({ label, onStep }) => (
        <button
          key={label}
          type="button"
          disabled={onStep === null}
          onClick={() => onStep?.()}
          className={cn(buttonSecondaryClass, buttonSizeClass.small)}
        >
          {label}
        </button>
      ))}
    </nav>
  );
}
