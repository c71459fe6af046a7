import { useId } from 'react';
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

const SOLD_PIECE_TEXT =
  'もう売れた品物なら、在庫 0 のまま出品を終えてください。在庫を入れると、もう一度売れます。';

/** Asks what becomes of a listing whose variation is sold out. */
export function RestockQuestion({
  input,
  onChange,
  questionText,
  stockLabel = '入れる在庫',
}: {
  readonly questionText: string;
  readonly input: RestockInput;
  readonly onChange: (input: RestockInput) => void;
  readonly stockLabel?: string;
}) {
  const groupName = useId();
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-1 text-sm font-medium">{questionText}</legend>
      <p className="text-xs text-ink-soft">{SOLD_PIECE_TEXT}</p>
      {CHOICES.map((choice) => (
        <ChoiceRadio
          key={choice}
          groupName={groupName}
          label={RESTOCK_CHOICE_LABELS[choice]}
          isChecked={input.choice === choice}
          onChoose={() => onChange({ ...input, choice })}
        />
      ))}
      {input.choice === ZeroStockLinkChoice.RESTOCK_AND_KEEP_LISTING && (
        <Input
          className="ml-6 w-28"
          inputMode="numeric"
          aria-label={stockLabel}
          value={input.enteredStock}
          onChange={({ target }) => onChange({ ...input, enteredStock: target.value })}
        />
      )}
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
