import { ChevronDownIcon, ChevronRightIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { SummaryPlacement } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';

export type FoldHeadingInputs = {
  readonly label: string;
  /** Sums up what the fold holds. */
  readonly contentText: ReactNode;
  readonly isOpen: boolean;
  readonly onPress: () => void;
  /** After the heading, outside the button, such as whether a change is saved. */
  readonly trailing?: ReactNode;
  readonly contentPlacement?:
    | SummaryPlacement.BESIDE_LABEL
    | SummaryPlacement.BELOW_LABEL_ON_NARROW;
};

/** The heading of a fold whose content the screen draws. */
export function FoldHeading({
  label,
  contentText,
  isOpen,
  onPress,
  trailing,
  contentPlacement = SummaryPlacement.BESIDE_LABEL,
}: FoldHeadingInputs) {
  const isBelowOnNarrow = contentPlacement === SummaryPlacement.BELOW_LABEL_ON_NARROW;
  const Chevron = isOpen ? ChevronDownIcon : ChevronRightIcon;
  const button = (
    <button
      type="button"
      aria-expanded={isOpen}
      onClick={onPress}
      className={cn(
        'flex min-h-12 w-full min-w-0 items-center gap-2 rounded-lg py-2 text-left text-sm font-medium hover:[&>svg]:text-ink',
        focusRingClass,
      )}
    >
      <Chevron
        aria-hidden="true"
        className={cn(
          'size-4 shrink-0 text-mark',
          // Beside the label, also while the content stands below it.
          isBelowOnNarrow &&
            'mt-0.5 self-start @placement/fold-heading:mt-0 @placement/fold-heading:self-center',
        )}
      />
      <span
        className={
          isBelowOnNarrow
            ? 'min-w-0 @placement/fold-heading:flex @placement/fold-heading:items-baseline @placement/fold-heading:gap-2'
            : 'flex min-w-0 items-baseline gap-2'
        }
      >
        <span
          className={isBelowOnNarrow ? '@placement/fold-heading:shrink-0' : 'max-w-full shrink-0'}
        >
          {label}
        </span>{' '}
        <span
          className={cn(
            'text-xs font-normal text-ink-faint',
            isBelowOnNarrow
              ? 'line-clamp-2 @placement/fold-heading:line-clamp-1 @placement/fold-heading:break-all'
              : 'min-w-0 truncate',
          )}
        >
          {contentText}
        </span>
      </span>
    </button>
  );
  if (!isBelowOnNarrow && !trailing) return button;
  return (
    <div className={cn('flex items-center gap-2', isBelowOnNarrow && '@container/fold-heading')}>
      {button}
      {trailing}
    </div>
  );
}
