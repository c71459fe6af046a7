import { cn } from '#screens/kit/basics/cn.ts';
import {
  countMarkTextOf,
  countOfKind,
  type FrameCountKind,
  type FrameCounts,
  isNewsMarked,
  NEWS_MARK_TEXT,
  spokenCountTextOf,
} from '#screens/navigation/frameCounts.ts';

type FrameCountMarkInputs = {
  readonly countMarkKind?: FrameCountKind;
  readonly frameCounts: FrameCounts;
  readonly className?: string;
};

/** The red count of what waits for the seller, beside the name of a screen, or the dot of what is only new. */
export function FrameCountMark({ countMarkKind, frameCounts, className }: FrameCountMarkInputs) {
  if (countMarkKind === undefined) return null;
  if (isNewsMarked(countMarkKind, frameCounts)) {
    return (
      <span className={cn('flex size-4 shrink-0 items-center justify-center', className)}>
        <span aria-hidden="true" data-news-mark="" className="size-2 rounded-full bg-mark" />
        <span className="sr-only">{NEWS_MARK_TEXT}</span>
      </span>
    );
  }
  const count = countOfKind(countMarkKind, frameCounts);
  const markText = countMarkTextOf(count);
  if (count === null || markText === null) return null;
  return (
    <>
      <span
        aria-hidden="true"
        className={cn(
          'flex h-4 min-w-4 shrink-0 items-center justify-center rounded-full bg-danger px-1 text-2xs font-semibold text-white tabular-nums',
          className,
        )}
      >
        {markText}
      </span>
      <span className="sr-only">{spokenCountTextOf(countMarkKind, count)}</span>
    </>
  );
}
