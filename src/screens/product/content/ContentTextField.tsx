import { type KeyboardEvent, useEffect, useId } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { isFieldLeftBySeller } from '#screens/kit/basics/pressRules.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { AiGeneratingCover } from '#screens/kit/operations/AiGeneratingCover.tsx';
import { TextLengthCount, TextLengthGuideLine } from '../fields/TextLengthGuideLine.tsx';
import type { TextLengthGuide } from '../fields/textLengthGuide.ts';
import type { ContentTextEditing, ProductContentEditing } from './ProductContentEditingScope.tsx';

/** The name or the description, with its length in the corner. */
export function ContentTextField({
  label,
  textEditing,
  editing: { isEditable, isContentEditingLocked },
  guide,
  textOfTyped = (typedText) => typedText,
  onKeyDown,
  className,
}: {
  readonly label: string;
  readonly textEditing: ContentTextEditing;
  readonly editing: Pick<ProductContentEditing, 'isEditable' | 'isContentEditingLocked'>;
  readonly guide: TextLengthGuide | null;
  readonly textOfTyped?: (typedText: string) => string;
  readonly onKeyDown?: (event: KeyboardEvent) => void;
  readonly className: string;
}) {
  const inputId = useId();
  const guideId = useId();
  const { text, problemNotice, enterText, leave, close } = textEditing;
  // The field may close with the seller still in it, and its text belongs to the page. A phone that is put
  // away drops the whole page sooner or later, and half a text does a draft less harm than none.
  const latestClose = useLatestValue(close);
  useEffect(() => {
    const closeWhenHidden = () => {
      if (document.visibilityState === 'hidden') latestClose.current();
    };
    document.addEventListener('visibilitychange', closeWhenHidden);
    return () => {
      document.removeEventListener('visibilitychange', closeWhenHidden);
      latestClose.current();
    };
  }, [latestClose]);
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={inputId} className={fieldLabelClass}>
        {label}
      </label>
      <AiGeneratingCover isGenerating={isContentEditingLocked}>
        <Textarea
          id={inputId}
          rows={1}
          value={text}
          disabled={!isEditable || isContentEditingLocked}
          aria-invalid={problemNotice !== null}
          data-required-missing={text === '' ? '' : undefined}
          aria-describedby={guide ? guideId : undefined}
          // From now on no reading replaces the text.
          onFocus={() => enterText(text)}
          onChange={(event) => enterText(textOfTyped(event.target.value))}
          onKeyDown={onKeyDown}
          onBlur={(event) => {
            if (isFieldLeftBySeller(event)) leave();
          }}
          className={cn('block resize-none pb-6', className)}
        />
        <TextLengthCount
          guide={guide}
          className="pointer-events-none absolute right-3 bottom-1.5 rounded-xs bg-white/90 pl-1"
        />
      </AiGeneratingCover>
      {problemNotice && <ScreenNoticeLine notice={problemNotice} />}
      <TextLengthGuideLine guide={guide} id={guideId} />
    </div>
  );
}
