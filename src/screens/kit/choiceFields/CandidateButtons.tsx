import { CircleAlertIcon, PlusIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { isOverMaxLength, textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import {
  keepTemplateFieldFocus,
  templateFieldChipClassOf,
} from '#screens/kit/templateField/templateFieldChip.ts';

type Candidate = {
  readonly candidateText: string;
  /** Drawn as a field of a template. */
  readonly isFieldChip: boolean;
  readonly isChosen: boolean;
};

type CandidateButtonsInputs = {
  readonly candidates: readonly Candidate[];
  readonly onChoose: (candidateIndex: number) => void;
  /** Makes a candidate of what the field holds. */
  readonly registerButton?: {
    readonly label: string;
    readonly isDisabled?: boolean;
    readonly onRegister: () => void;
  };
  readonly isDisabled?: boolean;
};

/** Texts to press instead of typing them. The focus stays in the field that they are for. */
export function CandidateButtons({
  candidates,
  onChoose,
  registerButton,
  isDisabled = false,
}: CandidateButtonsInputs) {
  if (candidates.length === 0 && !registerButton) return null;
  return (
    <div className="flex flex-wrap items-center gap-1.5 pt-0.5">
      <span className="text-xs text-ink-faint">候補</span>
      {candidates.map(({ candidateText, isFieldChip, isChosen }, index) => (
        <button
          // biome-ignore lint/suspicious/noArrayIndexKey: a name and a field may have the same text
          key={index}
          type="button"
          aria-pressed={isChosen}
          disabled={isDisabled}
          onMouseDown={keepTemplateFieldFocus}
          onClick={() => onChoose(index)}
          className={cn(
            candidateClass,
            'border-line-strong text-ink-soft aria-pressed:border-accent aria-pressed:bg-accent-ground aria-pressed:font-semibold aria-pressed:text-accent',
          )}
        >
          {isFieldChip ? (
            <span data-candidate-chip="" className={templateFieldChipClassOf(false)}>
              {candidateText}
            </span>
          ) : (
            candidateText
          )}
        </button>
      ))}
      {registerButton && (
        <button
          type="button"
          disabled={isDisabled || registerButton.isDisabled}
          onMouseDown={keepTemplateFieldFocus}
          onClick={registerButton.onRegister}
          className={cn(candidateClass, 'border-dashed border-accent text-accent')}
        >
          <PlusIcon aria-hidden="true" className="size-3.5 shrink-0" />
          {registerButton.label}
        </button>
      )}
    </div>
  );
}

const candidateClass = `inline-flex min-h-7 max-w-full items-center gap-1 rounded-lg border bg-white px-2 py-0.5 text-left text-xs transition duration-100 hover:bg-hover active:bg-fill disabled:pointer-events-none disabled:opacity-40 pointer-coarse:min-h-11 pointer-coarse:px-3 ${focusRingClass}`;

type CandidateTextFieldInputs = {
  readonly label: ReactNode;
  readonly accessibleName: string;
  readonly text: string;
  readonly onTextChange: (text: string) => void;
  /** In code points; null for no limit. A longer text can be typed, and is told. */
  readonly maxLength: number | null;
  readonly overLengthText: (textLength: number) => string;
  readonly refusalText?: string | null;
  readonly candidates: readonly string[];
  readonly isDisabled?: boolean;
};

export function CandidateTextField({
  label,
  accessibleName,
  text,
  onTextChange,
  maxLength,
  overLengthText,
  refusalText,
  candidates,
  isDisabled = false,
}: CandidateTextFieldInputs) {
  const inputId = useId();
  const overLengthId = useId();
  const refusalId = useId();
  const isTooLong = isOverMaxLength(text, maxLength);
  const describingIds = [isTooLong && overLengthId, refusalText && refusalId].filter(Boolean);
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={inputId} className="text-xs font-semibold">
        {label}
      </label>
      <Input
        id={inputId}
        aria-label={accessibleName}
        autoComplete="off"
        value={text}
        disabled={isDisabled}
        aria-invalid={describingIds.length > 0}
        aria-describedby={describingIds.join(' ') || undefined}
        onChange={(event) => onTextChange(event.target.value)}
        onKeyDown={(event) => keepEnterInsideField(event)}
      />
      {isTooLong && <Refusal id={overLengthId} text={overLengthText(textLengthOf(text))} />}
      {refusalText && <Refusal id={refusalId} role="alert" text={refusalText} />}
      <CandidateButtons
        candidates={candidates.map((candidateText) => ({
          candidateText,
          isFieldChip: false,
          isChosen: candidateText === text,
        }))}
        onChoose={(index) => onTextChange(candidates[index] ?? text)}
        isDisabled={isDisabled}
      />
    </div>
  );
}

function Refusal({
  text,
  ...attributes
}: {
  readonly id: string;
  readonly role?: 'alert';
  readonly text: string;
}) {
  return (
    <p className="flex items-start gap-1 text-xs text-danger" {...attributes}>
      <CircleAlertIcon aria-hidden="true" className="mt-0.5 size-3.5 shrink-0" />
      <span className="whitespace-pre-line">{text}</span>
    </p>
  );
}
