import { PlusIcon } from 'lucide-react';
import { useId, useState } from 'react';
import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';
import { VARIATION_ADDITION_OPENING_CLASS } from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import { useVariationAdding, type VariationAdditionInputs } from './useVariationAdding.ts';
import {
  type AddedVariationSwitchChoice,
  addedVariationSwitchNoteOf,
  type VariationAdditionFormTexts,
} from './variationAddition.ts';

const LABEL = '種類を追加';

const FIELDS: readonly {
  readonly textName: keyof VariationAdditionFormTexts;
  readonly label: string;
  readonly placeholder?: string;
  readonly inputMode?: 'numeric';
}[] = [
  { textName: 'nameText', label: '種類名' },
  { textName: 'stockText', label: '在庫', inputMode: 'numeric' },
  { textName: 'skuText', label: 'SKU' },
  { textName: 'janText', label: 'JAN' },
  {
    textName: 'variationPriceText',
    label: '種類の価格',
    placeholder: '基準価格',
    inputMode: 'numeric',
  },
];

export function VariationAddition(inputs: VariationAdditionInputs) {
  const { isOpen, open } = inputs.additionDraft;
  const [isOpenedNow, setIsOpenedNow] = useState(false);
  if (isOpen) return <VariationAdditionForm {...inputs} isOpenedNow={isOpenedNow} />;
  return (
    <button
      type="button"
      onClick={() => {
        setIsOpenedNow(true);
        open();
      }}
      className={VARIATION_ADDITION_OPENING_CLASS}
    >
      <PlusIcon aria-hidden="true" />
      {LABEL}
    </button>
  );
}

export function VariationAdditionForm({
  isOpenedNow = false,
  ...inputs
}: VariationAdditionInputs & {
  /** Opened by a press, not by what was typed before: the first field takes the focus. */
  readonly isOpenedNow?: boolean;
}) {
  const { form, changeForm, toggleListingSetting } = inputs.additionDraft;
  const { choices, notice, priceProblemTexts, add, giveUp } = useVariationAdding(inputs);
  return (
    <section
      aria-label={LABEL}
      className="mt-2 flex flex-col gap-4 rounded-lg border border-line-strong p-4"
    >
      <div className="grid grid-cols-[repeat(auto-fit,minmax(8.5rem,1fr))] gap-3">
        {FIELDS.map(({ textName, ...field }, position) => (
          <AdditionField
            key={textName}
            {...field}
            autoFocus={isOpenedNow && position === 0}
            text={form[textName]}
            onChange={(text) => changeForm({ [textName]: text })}
          />
        ))}
      </div>
      {choices.length > 0 && (
        <div className="flex flex-col gap-2">
          {choices.map((choice) => (
            <SwitchChoice
              key={choice.listingSettingId}
              choice={choice}
              note={addedVariationSwitchNoteOf(choice, form)}
              onPress={() => toggleListingSetting(choice.listingSettingId)}
            />
          ))}
        </div>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
      {priceProblemTexts.map((text) => (
        <p key={text} className="text-xs text-danger">
          {text}
        </p>
      ))}
      <div className="flex justify-end gap-2">
        <button type="button" onClick={giveUp} className={buttonQuietClass}>
          やめる
        </button>
        <OperationButton onPress={add} className={cn(buttonSecondaryClass, buttonSizeClass.medium)}>
          {LABEL}
        </OperationButton>
      </div>
    </section>
  );
}

function AdditionField({
  label,
  text,
  onChange,
  ...attributes
}: {
  readonly label: string;
  readonly text: string;
  readonly onChange: (text: string) => void;
  readonly placeholder?: string;
  readonly inputMode?: 'numeric';
  readonly autoFocus: boolean;
}) {
  const inputId = useId();
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <label htmlFor={inputId} className={fieldLabelClass}>
        {label}
      </label>
      <Input
        id={inputId}
        autoComplete="off"
        value={text}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => keepEnterInsideField(event)}
        {...attributes}
      />
    </div>
  );
}

function SwitchChoice({
  choice,
  note,
  onPress,
}: {
  readonly choice: AddedVariationSwitchChoice;
  readonly note: string | null;
  readonly onPress: () => void;
}) {
  const checkboxId = useId();
  return (
    <div className="flex min-h-8 flex-wrap items-center gap-x-3 text-sm pointer-coarse:min-h-11">
      <label htmlFor={checkboxId} className="flex items-center gap-2">
        <Checkbox id={checkboxId} checked={choice.isOn} onCheckedChange={onPress} />
        {choice.platformName}に出品する
      </label>
      {note && <span className="text-xs text-ink-faint">{note}</span>}
    </div>
  );
}
