import type { ShownChoicePickerValue } from './choicePickerPolicy.ts';
import {
  type SearchableChoice,
  type SearchableChoicesState,
  SearchableChoicesStateKind,
  unlistedChoiceTextOf,
} from './searchableChoices.ts';
import { type SettingValueTextPart, SettingValueTextPartTone } from './settingValueText.ts';

/** Values are compared by their text form: the number 10 and the text "10" are the same choice. */
export type SettingChoiceField<Value extends string | number = string | number> = {
  readonly selectedValue: Value;
  readonly choices: readonly SettingChoice<Value>[];
};

export type SettingChoice<Value extends string | number = string | number> = {
  readonly settingValue: Value;
  readonly label: string;
  readonly supplementText?: string | null;
  /** For a label that carries an origin note. */
  readonly labelParts?: readonly SettingValueTextPart[];
};

export function searchableChoiceOfSettingChoice(choice: SettingChoice): SearchableChoice {
  return {
    choiceValue: String(choice.settingValue),
    label: choice.label,
    supplementText: choice.supplementText ?? null,
    groupLabel: null,
  };
}

export function searchableChoicesStateOfSettingChoiceField(
  field: SettingChoiceField,
): SearchableChoicesState {
  return {
    kind: SearchableChoicesStateKind.CHOOSABLE,
    choices: field.choices.map(searchableChoiceOfSettingChoice),
  };
}

export function chosenChoiceValueOfSettingChoiceField(field: SettingChoiceField): string {
  return String(field.selectedValue);
}

export function shownChoiceValueOfSettingChoiceField(
  field: SettingChoiceField,
  settingName: string,
): ShownChoicePickerValue {
  const selectedValue = chosenChoiceValueOfSettingChoiceField(field);
  const choice = choiceOfValue(field, selectedValue);
  if (!choice) {
    const text = unlistedChoiceTextOf(settingName, selectedValue);
    return {
      parts: [{ text, tone: SettingValueTextPartTone.PLAIN }],
      isInChoices: false,
      isUnset: false,
    };
  }
  return {
    parts: choice.labelParts ?? [{ text: choice.label, tone: SettingValueTextPartTone.CHOSEN }],
    isInChoices: true,
    isUnset: false,
  };
}

/** The value to save; null when the choice changes nothing. */
export function settingValueToChooseOf<Value extends string | number>(
  field: SettingChoiceField<Value>,
  chosenChoiceValue: string,
): Value | null {
  if (chosenChoiceValue === chosenChoiceValueOfSettingChoiceField(field)) return null;
  return choiceOfValue(field, chosenChoiceValue)?.settingValue ?? null;
}

export function searchableChoiceOfShippingMethod(method: {
  readonly shippingMethod: string;
  readonly label: string;
}): SearchableChoice {
  return {
    choiceValue: method.shippingMethod,
    label: method.label,
    supplementText: null,
    groupLabel: null,
  };
}

function choiceOfValue<Value extends string | number>(
  field: SettingChoiceField<Value>,
  choiceValue: string,
): SettingChoice<Value> | undefined {
  return field.choices.find((choice) => String(choice.settingValue) === choiceValue);
}
