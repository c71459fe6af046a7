import { type InputHTMLAttributes, type ReactNode, useId } from 'react';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';

type TextFieldInputs = {
  readonly label: string;
  readonly value: string;
  readonly isDisabled?: boolean;
  readonly onChange: (value: string) => void;
  readonly hint?: ReactNode;
  readonly widthClass?: string;
  readonly inputMode?: InputHTMLAttributes<HTMLInputElement>['inputMode'];
  readonly shouldKeepEnterFromSubmitting?: boolean;
};

export function TextField({
  label,
  value,
  isDisabled = false,
  onChange,
  hint,
  widthClass = 'w-full',
  inputMode,
  shouldKeepEnterFromSubmitting = false,
}: TextFieldInputs) {
  const inputId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={inputId} className={fieldLabelClass}>
        {label}
      </label>
      <div className="flex items-center gap-1.5">
        <Input
          id={inputId}
          value={value}
          disabled={isDisabled}
          inputMode={inputMode}
          onChange={(event) => onChange(event.target.value)}
          onKeyDown={
            shouldKeepEnterFromSubmitting ? (event) => keepEnterInsideField(event) : undefined
          }
          className={widthClass}
        />
        {hint && <InfoHint label={label}>{hint}</InfoHint>}
      </div>
    </div>
  );
}
