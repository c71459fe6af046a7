import type { ReactNode } from 'react';
import { shownChoicePickerValueOf } from '#screens/catalogue/choices/choicePickerPolicy.ts';
import {
  chosenChoiceLabelOf,
  type SearchableChoicesState,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import {
  CHOICES_READING_TEXT,
  SearchableChoiceList,
} from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { ChoicePickerField, UnchoosablePickerField } from './ChoicePickerField.tsx';
import { CHOICE_LINE_UNSET_TEXT, ChoicePickerLineContent } from './ChoicePickerLine.tsx';

type SharedInputs = {
  readonly accessibleName: string;
  /** Names the thing that is chosen. */
  readonly fieldLabel: string;
  /** Null or empty when nothing is chosen. */
  readonly chosenValue: string | null;
  readonly isRequiredMissing?: boolean;
  readonly isUndecided?: boolean;
  readonly isDisabled?: boolean;
  readonly onChoose: (choiceValue: string) => void;
};

type SearchableChoiceFieldInputs = SharedInputs & {
  readonly label: ReactNode;
  readonly choicesState: SearchableChoicesState;
};

export function SearchableChoiceField({
  label,
  choicesState,
  isDisabled = false,
  ...inputs
}: SearchableChoiceFieldInputs) {
  if (choicesState.kind === SearchableChoicesStateKind.NOT_CHOOSABLE) {
    return (
      <UnchoosablePickerField label={label} notice={choicesState.notice} tone={choicesState.tone} />
    );
  }
  const chosenLabel = chosenLabelOf(choicesState, inputs);
  const isReading = choicesState.kind === SearchableChoicesStateKind.READING;
  return (
    <ChoicePickerField
      label={label}
      accessibleName={inputs.accessibleName}
      chosenText={chosenLabel?.text ?? null}
      unsetText={isReading ? CHOICES_READING_TEXT : undefined}
      isChosenUnlisted={chosenLabel?.isInChoices === false}
      isRequiredMissing={inputs.isRequiredMissing}
      isUndecided={inputs.isUndecided}
      isDisabled={isDisabled || isReading}
    >
      {choiceListOf({ ...inputs, isDisabled, choicesState })}
    </ChoicePickerField>
  );
}

type SearchableChoiceLineContentInputs = SharedInputs & {
  readonly label: string;
  readonly labelMark?: ReactNode;
  readonly choicesState: ReadingOrChoosable;
  /** What applies while nothing is chosen. */
  readonly defaultValueParts?: readonly SettingValueTextPart[];
  readonly note?: ReactNode;
};

/** Where there is nothing to choose, the caller shows the notice in an `UnpressableLineContent`. */
export function SearchableChoiceLineContent({
  label,
  labelMark,
  choicesState,
  defaultValueParts,
  note,
  isDisabled = false,
  ...inputs
}: SearchableChoiceLineContentInputs) {
  const chosenLabel = chosenLabelOf(choicesState, inputs);
  const isReading = choicesState.kind === SearchableChoicesStateKind.READING;
  return (
    <ChoicePickerLineContent
      label={label}
      labelMark={labelMark}
      accessibleName={inputs.accessibleName}
      shownValue={shownChoicePickerValueOf({
        chosenText: chosenLabel?.text ?? null,
        isChosenUnlisted: chosenLabel?.isInChoices === false,
        unsetText: isReading ? CHOICES_READING_TEXT : CHOICE_LINE_UNSET_TEXT,
        defaultValueParts: isReading ? undefined : defaultValueParts,
      })}
      isUndecided={inputs.isUndecided}
      isRequiredMissing={inputs.isRequiredMissing}
      isDisabled={isDisabled || isReading}
      note={note}
    >
      {choiceListOf({ ...inputs, isDisabled, choicesState })}
    </ChoicePickerLineContent>
  );
}

type ReadingOrChoosable = Exclude<
  SearchableChoicesState,
  { readonly kind: SearchableChoicesStateKind.NOT_CHOOSABLE }
>;

function chosenLabelOf(
  choicesState: ReadingOrChoosable,
  { chosenValue, fieldLabel }: SharedInputs,
) {
  return choicesState.kind === SearchableChoicesStateKind.CHOOSABLE
    ? chosenChoiceLabelOf(choicesState.choices, chosenValue, fieldLabel)
    : null;
}

function choiceListOf({
  accessibleName,
  fieldLabel,
  choicesState,
  chosenValue,
  isDisabled,
  onChoose,
}: SharedInputs & { readonly choicesState: ReadingOrChoosable; readonly isDisabled: boolean }) {
  return (closePicker: () => void, openingNumber: number) => (
    <SearchableChoiceList
      key={openingNumber}
      accessibleName={accessibleName}
      fieldLabel={fieldLabel}
      choicesState={choicesState}
      chosenValue={chosenValue}
      isDisabled={isDisabled}
      onChoose={(choiceValue) => {
        onChoose(choiceValue);
        closePicker();
      }}
    />
  );
}
