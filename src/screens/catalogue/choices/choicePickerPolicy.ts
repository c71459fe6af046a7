import { type SettingValueTextPart, SettingValueTextPartTone } from './settingValueText.ts';

/** What a closed picker shows as its value. */
export type ShownChoicePickerValue = {
  readonly parts: readonly SettingValueTextPart[];
  readonly isInChoices: boolean;
  readonly isUnset: boolean;
};

export function shownChoicePickerValueOf({
  chosenText,
  isChosenUnlisted,
  unsetText,
  defaultValueParts = [],
}: {
  /** Null when nothing is chosen. */
  readonly chosenText: string | null;
  readonly isChosenUnlisted: boolean;
  readonly unsetText: string;
  /** What applies while nothing is chosen. */
  readonly defaultValueParts?: readonly SettingValueTextPart[];
}): ShownChoicePickerValue {
  if (chosenText === null) {
    const isUnset = defaultValueParts.length === 0;
    const unsetPart = { text: unsetText, tone: SettingValueTextPartTone.PLAIN };
    return { parts: isUnset ? [unsetPart] : defaultValueParts, isInChoices: true, isUnset };
  }
  const tone = isChosenUnlisted ? SettingValueTextPartTone.PLAIN : SettingValueTextPartTone.CHOSEN;
  return { parts: [{ text: chosenText, tone }], isInChoices: !isChosenUnlisted, isUnset: false };
}
