import { type ReactNode, useMemo } from 'react';
import type { SearchableChoicesState } from '#screens/catalogue/choices/searchableChoices.ts';
import {
  chosenChoiceValueOfSettingChoiceField,
  type SettingChoiceField,
  searchableChoicesStateOfSettingChoiceField,
  settingValueToChooseOf,
  shownChoiceValueOfSettingChoiceField,
} from '#screens/catalogue/choices/settingChoiceField.ts';
import { SearchableChoiceList } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { ChoicePickerLine } from './ChoicePickerLine.tsx';

type ChoiceSelectFieldInputs<Value extends string | number> = {
  readonly label: string;
  readonly accessibleName?: string;
  readonly field: SettingChoiceField<Value>;
  readonly isUndecided?: boolean;
  readonly isRequiredMissing?: boolean;
  readonly isDisabled?: boolean;
  readonly note?: ReactNode;
  /** Called when the value changes, with the value in its own type. */
  readonly onChoose: (settingValue: Value) => void;
};

/** A line of a summary list that sets one setting. */
export function ChoiceSelectField<Value extends string | number>({
  label,
  accessibleName = label,
  field,
  isUndecided,
  isRequiredMissing,
  isDisabled = false,
  note,
  onChoose,
}: ChoiceSelectFieldInputs<Value>) {
  const choicesState = useContentStableChoicesState(
    searchableChoicesStateOfSettingChoiceField(field),
  );
  return (
    <ChoicePickerLine
      label={label}
      accessibleName={accessibleName}
      shownValue={shownChoiceValueOfSettingChoiceField(field, label)}
      isUndecided={isUndecided}
      isRequiredMissing={isRequiredMissing}
      isDisabled={isDisabled}
      note={note}
    >
      {(closePicker, openingNumber) => (
        <SearchableChoiceList
          key={openingNumber}
          accessibleName={accessibleName}
          fieldLabel={label}
          choicesState={choicesState}
          chosenValue={chosenChoiceValueOfSettingChoiceField(field)}
          isDisabled={isDisabled}
          onChoose={(choiceValue) => {
            const settingValue = settingValueToChooseOf(field, choiceValue);
            if (settingValue !== null) onChoose(settingValue);
            closePicker();
          }}
        />
      )}
    </ChoicePickerLine>
  );
}

/**
 * The same record for as long as its content is the same. A list whose record changes forgets which
 * choice the seller had reached with the keyboard.
 */
export function useContentStableChoicesState<State extends SearchableChoicesState>(
  choicesState: State,
): State {
  const content = JSON.stringify(choicesState);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the content stands for the record
  return useMemo(() => choicesState, [content]);
}
