import { cn } from '#screens/kit/basics/cn.ts';
import { type TextLengthGuide, TextLengthGuideTone } from './textLengthGuide.ts';

const TONE_CLASSES: Readonly<Record<TextLengthGuideTone, string>> = {
  [TextLengthGuideTone.QUIET]: 'text-ink-faint',
  [TextLengthGuideTone.WARNING]: 'text-warning',
  [TextLengthGuideTone.REFUSAL]: 'text-danger',
};

const COUNT_CLASS = 'shrink-0 text-xs tabular-nums';

/** Stands in a field. The guide line under it says the same aloud. */
export function TextLengthCount({
  guide,
  className,
}: {
  readonly guide: TextLengthGuide | null;
  readonly className?: string;
}) {
  return (
    guide && (
      <span aria-hidden="true" className={cn(COUNT_CLASS, TONE_CLASSES[guide.tone], className)}>
        {guide.lengthText}
      </span>
    )
  );
}

/** What the field names as its description by the id. */
export function TextLengthGuideLine({
  guide,
  id,
  isCountShown = false,
}: {
  readonly guide: TextLengthGuide | null;
  readonly id: string;
  /** For a field without a count of its own. */
  readonly isCountShown?: boolean;
}) {
  if (!guide) return null;
  const { lengthText, guideText, tone } = guide;
  if (guideText === null && !isCountShown) {
    return (
      <span id={id} className="sr-only">
        {lengthText}
      </span>
    );
  }
  return (
    <p
      id={id}
      data-text-length-tone={tone}
      className={cn('flex gap-2 text-xs', TONE_CLASSES[tone])}
    >
      {!isCountShown && <span className="sr-only">{lengthText}。</span>}
      {guideText !== null && <span className="min-w-0">{guideText}</span>}
      {isCountShown && <span className={cn(COUNT_CLASS, 'ml-auto')}>{lengthText}</span>}
    </p>
  );
}
