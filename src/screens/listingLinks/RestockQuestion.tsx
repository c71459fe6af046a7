import { Fragment, useId } from 'react';
import { Input } from '#screens/kit/basics/Input.tsx';
import {
  RESTOCK_CHOICE_LABELS,
  type RestockInput,
  ZeroStockLinkChoice,
} from '#screens/server/imports/zeroStockQuestions.ts';

const CHOICES = [
  ZeroStockLinkChoice.RESTOCK_AND_KEEP_LISTING,
  ZeroStockLinkChoice.KEEP_ZERO_AND_END_LISTING,
];

/** Asks what becomes of a listing whose variation is sold out. */
export function RestockQuestion({
  input,
  onChange,
  questionText,
  stockLabel,
}: {
  readonly questionText: string;
  readonly input: RestockInput;
  readonly onChange: (input: RestockInput) => void;
  /** Tells the field from others like it. */
  readonly stockLabel?: string;
}) {
  const groupName = useId();
  const stockFieldId = useId();
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-2 text-sm font-medium">{questionText}</legend>
      {CHOICES.map((choice) => (
        <Fragment key={choice}>
          <ChoiceRadio
            groupName={groupName}
            label={RESTOCK_CHOICE_LABELS[choice]}
            isChecked={input.choice === choice}
            onChoose={() => onChange({ ...input, choice })}
          />
          {choice === ZeroStockLinkChoice.RESTOCK_AND_KEEP_LISTING && input.choice === choice && (
            <div className="ml-6 flex items-center gap-2 text-sm">
              <label htmlFor={stockFieldId}>入れる在庫</label>
              <Input
                id={stockFieldId}
                aria-label={stockLabel}
                className="w-28"
                inputMode="numeric"
                value={input.enteredStock}
                onChange={({ target }) => onChange({ ...input, enteredStock: target.value })}
              />
            </div>
          )}
        </Fragment>
      ))}
    </fieldset>
  );
}

export function ChoiceRadio({
  groupName,
  isChecked,
  isDisabled = false,
  label,
  onChoose,
}: {
  readonly groupName: string;
  readonly label: string;
  readonly isChecked: boolean;
  readonly isDisabled?: boolean;
  readonly onChoose: () => void;
}) {
  return (
    <label className="flex items-start gap-2 py-0.5 text-sm has-disabled:opacity-50 pointer-coarse:min-h-11 pointer-coarse:items-center">
      <input
        type="radio"
        className="mt-0.5 size-4 shrink-0 accent-accent"
        name={groupName}
        checked={isChecked}
        disabled={isDisabled}
        onChange={onChoose}
      />
      {label}
    </label>
  );
}
