import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { SAME_ITEM_WORDS } from './sameItemWords.ts';

/** At phone width the window around the step has its title already. */
export function ReviewStepHead({
  title,
  progressText,
  onSkipAll,
}: {
  readonly title: string;
  readonly progressText: string;
  /** Null where only one listing is asked about. */
  readonly onSkipAll: (() => unknown) | null;
}) {
  const isPhoneWidth = useIsPhoneWidth();
  return (
    <div
      className={cn(
        'flex flex-wrap items-center gap-x-3 gap-y-1',
        // Leaves the corner to the panel's close button.
        !isPhoneWidth && 'min-h-7 pr-10',
      )}
    >
      {!isPhoneWidth && <h2 className="text-base font-semibold">{title}</h2>}
      <span className="text-xs text-ink-faint tabular-nums">{wholeCounts(progressText)}</span>
      {onSkipAll && (
        <OperationButton onPress={onSkipAll} className={cn(buttonQuietClass, 'ml-auto')}>
          {SAME_ITEM_WORDS.skipAll}
        </OperationButton>
      )}
    </div>
  );
}
