import { type KeyboardEvent, useId, useState } from 'react';
import {
  isActiveChoiceMovingKeystroke,
  movedActiveIndexOf,
  NO_ACTIVE_CHOICE_INDEX,
  type SearchableChoice,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';

/** The choice that Enter would choose, and the keys that move it. */
export type ActiveChoice = {
  readonly listboxId: string;
  /** Undefined while there is no list to control. */
  readonly controlledListboxId: string | undefined;
  readonly activeIndex: number;
  readonly activeOptionId: string | undefined;
  readonly optionIdOf: (index: number) => string;
  readonly onSearchFieldKeyDown: (event: KeyboardEvent) => void;
  readonly onListboxKeyDown: (event: KeyboardEvent) => void;
};

/**
 * An index counts only in the very list in which the seller aimed it: after typing, Enter must not
 * choose what happens to stand there now.
 */
export function useActiveChoice(
  shownChoices: readonly SearchableChoice[],
  isDisabled: boolean,
  onChoose: (choiceValue: string) => void,
  /** Where the keys begin; without it at the first one. */
  presentValue: string | null = null,
): ActiveChoice {
  const listboxId = useId();
  const [aim, setAim] = useState({ index: NO_ACTIVE_CHOICE_INDEX, shownChoices });
  const activeIndex = aim.shownChoices === shownChoices ? aim.index : NO_ACTIVE_CHOICE_INDEX;
  const optionIdOf = (index: number) => `${listboxId}-${index}`;

  const moveWith = (event: KeyboardEvent) => {
    event.preventDefault();
    const startIndex =
      activeIndex === NO_ACTIVE_CHOICE_INDEX
        ? shownChoices.findIndex(({ choiceValue }) => choiceValue === presentValue)
        : activeIndex;
    setAim({
      index: movedActiveIndexOf(startIndex, event.key, shownChoices.length),
      shownChoices,
    });
  };
  const chooseActive = () => {
    const choice = shownChoices[activeIndex];
    if (choice && isChoosable(choice, isDisabled)) onChoose(choice.choiceValue);
  };

  return {
    listboxId,
    controlledListboxId: shownChoices.length > 0 ? listboxId : undefined,
    activeIndex,
    activeOptionId: activeIndex === NO_ACTIVE_CHOICE_INDEX ? undefined : optionIdOf(activeIndex),
    optionIdOf,
    onSearchFieldKeyDown: (event) => {
      // While an input method composes, the arrows walk its own candidates.
      const isArrow = event.key === 'ArrowDown' || event.key === 'ArrowUp';
      if (isArrow && !event.nativeEvent.isComposing) moveWith(event);
      keepEnterInsideField(event, chooseActive);
    },
    onListboxKeyDown: (event) => {
      if (isActiveChoiceMovingKeystroke(event.key)) moveWith(event);
      if (event.key === ' ') {
        event.preventDefault();
        chooseActive();
      }
      keepEnterInsideField(event, chooseActive);
    },
  };
}

export function isChoosable(choice: SearchableChoice, isListDisabled: boolean): boolean {
  return !isListDisabled && !choice.isUnchoosable;
}
