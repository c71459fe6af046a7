import { type ReactNode, useId } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';

export function OtherOperationLine({
  label,
  description,
  isPressing,
  onPress,
  children,
}: {
  readonly label: string;
  readonly description: string;
  readonly isPressing: boolean;
  /** Null when the seller can't do it on this PC. */
  readonly onPress: (() => unknown) | null;
  /** Under the button, such as what came of it. */
  readonly children?: ReactNode;
}) {
  const { lineItemClass, linePressableClass, unpressableLineClass } = useSummaryLineFrameLook();
  const descriptionId = useId();
  return (
    <li className={lineItemClass}>
      <button
        type="button"
        aria-label={label}
        aria-describedby={descriptionId}
        aria-disabled={onPress === null}
        disabled={isPressing}
        onClick={() => void onPress?.()}
        className={onPress ? linePressableClass : unpressableLineClass}
      >
        <span className="flex min-w-0 flex-col gap-0.5">
          <span className={cn('font-medium', (isPressing || !onPress) && 'text-ink-faint')}>
            {label}
          </span>
          <span id={descriptionId} className="text-xs text-ink-faint">
            {description}
          </span>
        </span>
      </button>
      <div className="flex flex-col items-start gap-1 px-3 pb-3 empty:hidden">{children}</div>
    </li>
  );
}
