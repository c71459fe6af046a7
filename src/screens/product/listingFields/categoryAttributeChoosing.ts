import type { CategoryAttributeLine } from './categoryAttributeSection.ts';
import type { CategoryAttributeChoosing } from './categoryAttributeValues.ts';

/** The empty value stands for "未設定". */
export function choosingOfChosenChoice(
  { attributeId }: Pick<CategoryAttributeLine, 'attributeId'>,
  choiceValue: string,
): CategoryAttributeChoosing {
  return { attributeId, chosenChoiceIds: choiceValue === '' ? [] : [choiceValue] };
}

/** What is checked while the seller has yet to decide. */
export function checkingOfLine({
  attributeId,
  chosenChoiceIds,
}: Pick<CategoryAttributeLine, 'attributeId' | 'chosenChoiceIds'>): CategoryAttributeChoosing {
  return { attributeId, chosenChoiceIds };
}

/** In the order of the choices. An id that is no longer among them is dropped. */
export function choosingOfToggledChoice(
  line: Pick<CategoryAttributeLine, 'attributeId' | 'chosenChoiceIds' | 'choices'>,
  choiceValue: string,
  checking = checkingOfLine(line),
): CategoryAttributeChoosing {
  const isChecked = (id: string) => checking.chosenChoiceIds.includes(id) !== (id === choiceValue);
  return {
    ...checking,
    chosenChoiceIds: line.choices.map((choice) => choice.choiceValue).filter(isChecked),
  };
}

/** Null when nothing has changed. */
export function choosingOfDecidedChecks(
  line: Pick<CategoryAttributeLine, 'chosenChoiceIds'>,
  checking: CategoryAttributeChoosing,
): CategoryAttributeChoosing | null {
  const { chosenChoiceIds } = line;
  const isUnchanged =
    chosenChoiceIds.every((id) => checking.chosenChoiceIds.includes(id)) &&
    checking.chosenChoiceIds.every((id) => chosenChoiceIds.includes(id));
  return isUnchanged ? null : checking;
}
