import { ChevronDownIcon, ChevronRightIcon } from 'lucide-react';
import { type ReactNode, type RefObject, useId, useRef } from 'react';
import type { ShownChoicePickerValue } from '#screens/catalogue/choices/choicePickerPolicy.ts';
import {
  type SettingValueTextPart,
  summaryTonePartsOf,
} from '#screens/catalogue/choices/settingValueText.ts';
import { SummaryLineShape } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  isOriginNote,
  SettingValueText,
  TruncatingSettingValueText,
} from '#screens/kit/choiceFields/SettingValueText.tsx';
import { ChoicePicture } from '#screens/kit/choiceLists/ChoicePicture.tsx';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';
import { UNLISTED_CHOICE_HINT } from './ChoicePickerField.tsx';
import { PickerButton } from './PickerButton.tsx';
import { type PickerContent, PickerSurface, usePickerOpening } from './PickerSurface.tsx';
import { ChoiceLineLabel, ChoiceLineNote, isValueAfterLabel } from './UnpressableLineContent.tsx';

export const CHOICE_LINE_UNSET_TEXT = '未設定';

type ChoicePickerLineInputs = {
  readonly label: string;
  /** After the label, such as the mark of a required setting. */
  readonly labelMark?: ReactNode;
  readonly accessibleName: string;
  readonly shownValue: ShownChoicePickerValue;
  readonly valuePictureUrl?: string | null;
  /** For a value that tells most at its end, such as a category path. */
  readonly keepsValueEndVisible?: boolean;
  /** The seller has yet to settle the value. */
  readonly isUndecided?: boolean;
  readonly isRequiredMissing?: boolean;
  readonly isDisabled?: boolean;
  /** Under the line. */
  readonly note?: ReactNode;
  readonly children: PickerContent;
};

/** A line of a summary list that shows a value and opens its choices. */
export function ChoicePickerLine(inputs: ChoicePickerLineInputs) {
  return (
    <li data-choice-picker-line="" className={useSummaryLineFrameLook().lineItemClass}>
      <ChoicePickerLineContent {...inputs} />
    </li>
  );
}

export function ChoicePickerLineContent({
  label,
  labelMark,
  accessibleName,
  shownValue,
  valuePictureUrl,
  keepsValueEndVisible = false,
  isUndecided = false,
  isRequiredMissing = false,
  isDisabled = false,
  note,
  children,
}: ChoicePickerLineInputs) {
  const { lineShape, linePressableClass, unpressableLineClass } = useSummaryLineFrameLook();
  const isPhoneWidth = useIsPhoneWidth();
  const [opening, setIsOpen] = usePickerOpening();
  const button = useRef<HTMLButtonElement>(null);
  const valueBox = useRef<HTMLSpanElement>(null);
  const noteId = useId();
  const hasNote = !shownValue.isInChoices || Boolean(note);
  const value = {
    parts:
      lineShape === SummaryLineShape.FLUSH_PHONE
        ? summaryTonePartsOf(shownValue.parts)
        : shownValue.parts,
    pictureUrl: valuePictureUrl,
    className: valueColorClassOf(shownValue, lineShape),
  };
  return (
    <>
      <PickerButton
        ref={button}
        opening={opening}
        onOpenChange={setIsOpen}
        isUndecided={isUndecided}
        data-required-missing={isRequiredMissing ? '' : undefined}
        aria-label={`${accessibleName}：${shownValue.parts.map((part) => part.text).join('')}`}
        aria-describedby={hasNote ? noteId : undefined}
        disabled={isDisabled}
        className={isDisabled ? cn(unpressableLineClass, 'opacity-60') : linePressableClass}
      >
        <ChoiceLineLabel label={label} labelMark={labelMark} />
        {isPhoneWidth ? (
          <ValueAtEnd {...value} />
        ) : (
          <ValueBox
            {...value}
            box={valueBox}
            keepsValueEndVisible={keepsValueEndVisible}
            boxClass={cn(
              isValueAfterLabel(lineShape)
                ? 'max-w-[36rem] flex-1'
                : 'ml-auto w-80 max-w-[60%] shrink',
              (isUndecided || isRequiredMissing || !shownValue.isInChoices) && 'border-warning',
            )}
          />
        )}
      </PickerButton>
      {hasNote && (
        <ChoiceLineNote id={noteId} isUnderValue>
          {!shownValue.isInChoices && <p className="text-warning">{UNLISTED_CHOICE_HINT}</p>}
          {note}
        </ChoiceLineNote>
      )}
      <PickerSurface
        accessibleName={accessibleName}
        opening={opening}
        onOpenChange={setIsOpen}
        opener={button}
        anchor={valueBox}
        align={isValueAfterLabel(lineShape) ? 'start' : 'end'}
      >
        {children}
      </PickerSurface>
    </>
  );
}

function valueColorClassOf(value: ShownChoicePickerValue, shape: SummaryLineShape): string {
  if (!value.isInChoices) return 'text-warning';
  if (value.isUnset) return 'text-ink-faint';
  return shape === SummaryLineShape.FLUSH_PHONE ? 'text-ink-soft' : 'text-ink';
}

type ValueInputs = {
  readonly parts: readonly SettingValueTextPart[];
  readonly pictureUrl: string | null | undefined;
  readonly className: string;
};

/** At phone width. The note that tells where the value comes from has a line of its own. */
function ValueAtEnd({ parts, pictureUrl, className }: ValueInputs) {
  const originNoteParts = parts.filter(isOriginNote);
  return (
    <>
      <span
        data-choice-line-value=""
        className={cn('flex min-w-0 flex-1 items-center justify-end gap-2 text-right', className)}
      >
        {pictureUrl && <ValuePicture pictureUrl={pictureUrl} />}
        <span className="flex min-w-0 flex-col">
          <span data-choice-line-value-text="">
            <SettingValueText parts={parts.filter((part) => !isOriginNote(part))} />
          </span>
          {originNoteParts.length > 0 && (
            <span data-choice-line-origin-note="" className="text-xs">
              <SettingValueText parts={originNoteParts} />
            </span>
          )}
        </span>
      </span>
      <ChevronRightIcon
        aria-hidden="true"
        data-choice-line-mark="inside"
        className="size-4 shrink-0 text-mark"
      />
    </>
  );
}

function ValueBox({
  parts,
  pictureUrl,
  className,
  box,
  keepsValueEndVisible,
  boxClass,
}: ValueInputs & {
  readonly box: RefObject<HTMLSpanElement | null>;
  readonly keepsValueEndVisible: boolean;
  readonly boxClass: string;
}) {
  return (
    <span
      ref={box}
      data-choice-line-value-box=""
      className={cn(
        'flex min-h-8 min-w-0 items-center gap-2 rounded-lg border border-mark bg-white px-3 py-1 pointer-coarse:min-h-11',
        // Shows the focus also after a press elsewhere that led here, as a text field does.
        'in-[button:focus]:border-accent in-[button:focus]:ring-3 in-[button:focus]:ring-accent/20',
        boxClass,
      )}
    >
      {pictureUrl && <ValuePicture pictureUrl={pictureUrl} />}
      <span data-choice-line-value="" className={cn('min-w-0 flex-1', className)}>
        <TruncatingSettingValueText parts={parts} keepsTextEnd={keepsValueEndVisible} />
      </span>
      <ChevronDownIcon
        aria-hidden="true"
        data-choice-line-mark="expands"
        className="size-4 shrink-0 text-mark"
      />
    </span>
  );
}

function ValuePicture({ pictureUrl }: { readonly pictureUrl: string }) {
  return (
    <span data-choice-line-picture="" className="flex">
      <ChoicePicture pictureUrl={pictureUrl} className="size-8" />
    </span>
  );
}
