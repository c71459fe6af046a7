import { type ReactNode, useId } from 'react';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import type { SelectFieldOption } from '#screens/kit/fields/SelectField.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { ProductListContext } from '#screens/productList/reading/productListExtension.ts';

/** What the fields of every bulk operation are given. */
export type BulkFieldsInputs<Form> = {
  readonly form: Form;
  onChange(form: Form): void;
  readonly isDisabled: boolean;
  readonly context: ProductListContext;
};

/** Fields that belong together, side by side where there is room. */
export const fieldRowClass = 'grid gap-3 sm:grid-cols-2';

export function optionsOfTexts(
  texts: Readonly<Record<string, string>>,
): readonly SelectFieldOption[] {
  return Object.entries(texts).map(([value, label]) => ({ value, label }));
}

/** The choice with this value, which came from a select and so is a text. */
export function choiceOf<Choice extends string>(
  choices: Readonly<Record<string, Choice>>,
  value: string,
): Choice | null {
  return Object.values(choices).find((choice) => choice === value) ?? null;
}

/**
 * While a part of the time is missing, the browser gives the field as empty. Yet the seller has begun to
 * choose a time, so it must not count as none.
 */
const INCOMPLETE_TIME_TEXT = '----';

export function TimeField({
  label,
  timeText,
  hint,
  isDisabled,
  onChange,
}: {
  readonly label: string;
  readonly timeText: string;
  readonly hint?: ReactNode;
  readonly isDisabled: boolean;
  readonly onChange: (timeText: string) => void;
}) {
  const fieldId = useId();
  const takeTime = ({ validity, value }: HTMLInputElement) => {
    const newText = validity.badInput ? INCOMPLETE_TIME_TEXT : value;
    if (newText !== timeText) onChange(newText);
  };
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={fieldId} className={fieldLabelClass}>
        {label}
      </label>
      <div className="flex items-center gap-1.5">
        <Input
          id={fieldId}
          type="datetime-local"
          value={timeText === INCOMPLETE_TIME_TEXT ? '' : timeText}
          disabled={isDisabled}
          onChange={(event) => takeTime(event.target)}
          // The first parts of a time change nothing that the browser tells of.
          onBlur={(event) => takeTime(event.target)}
          onKeyDown={(event) => keepEnterInsideField(event)}
        />
        {hint && <InfoHint label={label}>{hint}</InfoHint>}
      </div>
    </div>
  );
}
