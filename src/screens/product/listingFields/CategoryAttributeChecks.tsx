import { useState } from 'react';
import {
  isSearchFieldShown,
  matchingChoiceCountTextOf,
  matchingChoicesOf,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { SearchField } from '#screens/kit/basics/SearchField.tsx';
import {
  CHOICE_LINE_CLASS,
  CHOICE_LINE_GROUND_CLASS,
  CHOICE_LIST_CLASS,
  CHOICE_NOTE_CLASS,
} from '#screens/kit/choiceLists/ChoiceOptionList.tsx';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  checkingOfLine,
  choosingOfDecidedChecks,
  choosingOfToggledChoice,
} from './categoryAttributeChoosing.ts';
import { type CategoryAttributeLine, CHECKS_DECIDING_TEXT } from './categoryAttributeSection.ts';
import type { CategoryAttributeChoosing } from './categoryAttributeValues.ts';

/** For a detail that takes several choices: they are saved together. */
export function CategoryAttributeChecks({
  line,
  accessibleName,
  onDecide,
}: {
  readonly line: CategoryAttributeLine;
  readonly accessibleName: string;
  /** With null when nothing has changed. */
  readonly onDecide: (choosing: CategoryAttributeChoosing | null) => void;
}) {
  const [searchText, setSearchText] = useState('');
  const [checking, setChecking] = useState(() => checkingOfLine(line));
  const isPhoneWidth = useIsPhoneWidth();
  const { attributeName, choices } = line;
  const matchingChoices = matchingChoicesOf(choices, searchText);
  const countText = matchingChoiceCountTextOf(matchingChoices, attributeName);
  const decideButton = (
    <button
      type="button"
      onClick={() => onDecide(choosingOfDecidedChecks(line, checking))}
      className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
    >
      {CHECKS_DECIDING_TEXT}
    </button>
  );
  return (
    <div className="flex flex-col gap-2">
      {isSearchFieldShown(choices.length) && (
        <div data-choice-search="">
          <SearchField
            label={`${attributeName}を探す`}
            text={searchText}
            onTextChange={setSearchText}
            onKeyDown={(event) => keepEnterInsideField(event)}
          />
        </div>
      )}
      {countText && <p className={CHOICE_NOTE_CLASS}>{countText}</p>}
      {matchingChoices.shownChoices.length > 0 && (
        <ul aria-label={accessibleName} className={CHOICE_LIST_CLASS}>
          {matchingChoices.shownChoices.map(({ choiceValue, label }) => (
            <li key={choiceValue}>
              {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box is a button, which a label names */}
              <label className={cn(CHOICE_LINE_CLASS, CHOICE_LINE_GROUND_CLASS, 'cursor-pointer')}>
                <Checkbox
                  checked={checking.chosenChoiceIds.includes(choiceValue)}
                  onCheckedChange={() =>
                    setChecking(choosingOfToggledChoice(line, choiceValue, checking))
                  }
                />
                <span className="min-w-0 flex-1">{label}</span>
              </label>
            </li>
          ))}
        </ul>
      )}
      {isPhoneWidth ? (
        <WindowActionRow>{decideButton}</WindowActionRow>
      ) : (
        // Covers what scrolls past in the room below.
        <div className="sticky -bottom-3 -mb-3 flex justify-end bg-white py-3">{decideButton}</div>
      )}
    </div>
  );
}
