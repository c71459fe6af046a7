import { ChevronDownIcon, SearchIcon } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { SettingValueTextPartTone } from '#screens/catalogue/choices/settingValueText.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  controlClass,
  controlSizeClass,
  fieldLabelClass,
} from '#screens/kit/basics/controlClasses.ts';
import { TruncatingSettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { PickerButton } from './PickerButton.tsx';
import { type PickerContent, PickerSurface, usePickerOpening } from './PickerSurface.tsx';

export const CHOICE_UNSET_TEXT = '選んでください';
export const UNLISTED_CHOICE_HINT = '選択肢にありません。選び直してください。';

type ChoicePickerFieldInputs = {
  readonly label: ReactNode;
  readonly accessibleName: string;
  /** Null when nothing is chosen. */
  readonly chosenText: string | null;
  readonly unsetText?: string;
  readonly isChosenUnlisted?: boolean;
  readonly isRequiredMissing?: boolean;
  /** The seller has yet to settle the value. */
  readonly isUndecided?: boolean;
  readonly isDisabled?: boolean;
  readonly showsSearchMarkWhenUnset?: boolean;
  /** For a text that tells most at its end, such as a category path. */
  readonly keepsTextEndVisible?: boolean;
  readonly children: PickerContent;
};

/** A labelled field that shows the chosen value and opens the choices. */
export function ChoicePickerField({
  label,
  accessibleName,
  chosenText,
  unsetText = CHOICE_UNSET_TEXT,
  isChosenUnlisted = false,
  isRequiredMissing = false,
  isUndecided = false,
  isDisabled = false,
  showsSearchMarkWhenUnset = false,
  keepsTextEndVisible = false,
  children,
}: ChoicePickerFieldInputs) {
  const [opening, setIsOpen] = usePickerOpening();
  const button = useRef<HTMLButtonElement>(null);
  const isUnset = chosenText === null;
  const shownText = chosenText ?? unsetText;
  const showsSearchMark = isUnset && showsSearchMarkWhenUnset;
  const MarkIcon = showsSearchMark ? SearchIcon : ChevronDownIcon;
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <span className={fieldLabelClass}>{label}</span>
      <PickerButton
        ref={button}
        opening={opening}
        onOpenChange={setIsOpen}
        isUndecided={isUndecided}
        data-required-missing={isRequiredMissing ? '' : undefined}
        aria-label={`${accessibleName}：${shownText}`}
        disabled={isDisabled}
        className={cn(
          controlClass,
          controlSizeClass.medium,
          'flex w-full items-center gap-2 text-left disabled:pointer-events-none disabled:opacity-50',
          isUnset && 'text-ink-faint',
          isChosenUnlisted && 'text-warning',
          isUndecided && 'font-semibold text-warning',
          (isRequiredMissing || isUndecided) && 'border-warning hover:border-warning',
        )}
      >
        <span className="min-w-0 flex-1">
          <TruncatingSettingValueText
            parts={[{ text: shownText, tone: SettingValueTextPartTone.PLAIN }]}
            keepsTextEnd={keepsTextEndVisible}
          />
        </span>
        <MarkIcon
          aria-hidden="true"
          data-choice-picker-mark={showsSearchMark ? 'search' : 'open'}
          className="size-4 shrink-0 text-mark"
        />
      </PickerButton>
      {isChosenUnlisted && <p className="text-xs text-warning">{UNLISTED_CHOICE_HINT}</p>}
      <PickerSurface
        accessibleName={accessibleName}
        opening={opening}
        onOpenChange={setIsOpen}
        opener={button}
      >
        {children}
      </PickerSurface>
    </div>
  );
}

/** Stands in for a picker that has nothing to choose from. */
export function UnchoosablePickerField({
  label,
  notice,
  tone,
}: {
  readonly label: ReactNode;
  readonly notice: CustomerNotice;
  readonly tone: 'warning' | 'danger';
}) {
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <span className={fieldLabelClass}>{label}</span>
      <ScreenNoticeLine notice={notice} tone={tone} />
    </div>
  );
}
