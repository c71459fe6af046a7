import { CheckIcon } from 'lucide-react';
import { useEffect, useRef } from 'react';
import {
  choiceGroupsOf,
  type SearchableChoice,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { ChoicePicture } from './ChoicePicture.tsx';
import { type ActiveChoice, isChoosable } from './useActiveChoice.ts';

export const CHOICE_LIST_CLASS = `divide-y divide-line overflow-clip rounded-lg border border-line bg-white ${focusRingClass}`;

export const CHOICE_LINE_CLASS =
  'flex min-h-10 w-full items-center gap-3 px-3 py-2 text-left text-sm max-md:text-base pointer-coarse:min-h-12';

export const CHOICE_LINE_GROUND_CLASS =
  'transition-colors duration-100 hover:bg-hover active:bg-fill';

export const CHOSEN_CHOICE_LINE_CLASS =
  'bg-accent-ground font-semibold text-accent hover:bg-accent-ground';

export const CHOICE_GROUP_TITLE_LOOK_CLASS = 'text-xs font-semibold text-ink-faint';
export const CHOICE_GROUP_TITLE_CLASS = `scroll-mt-14 border-b-0 px-3 pt-3 pb-1 ${CHOICE_GROUP_TITLE_LOOK_CLASS}`;

export const CHOICE_NOTE_CLASS = 'text-xs text-ink-faint';

type ChoiceOptionListInputs = {
  readonly listLabel: string;
  readonly shownChoices: readonly SearchableChoice[];
  readonly chosenValue: string | null;
  readonly activeChoice: ActiveChoice;
  readonly isDisabled: boolean;
  readonly onChoose: (choiceValue: string) => void;
};

export function ChoiceOptionList({
  listLabel,
  shownChoices,
  chosenValue,
  activeChoice,
  isDisabled,
  onChoose,
}: ChoiceOptionListInputs) {
  return (
    <div
      role="listbox"
      id={activeChoice.listboxId}
      tabIndex={0}
      aria-label={listLabel}
      aria-activedescendant={activeChoice.activeOptionId}
      onKeyDown={activeChoice.onListboxKeyDown}
      className={CHOICE_LIST_CLASS}
    >
      {choiceGroupsOf(shownChoices).map(({ groupLabel, choices }) => {
        const options = choices.map((choice) => {
          const index = shownChoices.indexOf(choice);
          const optionId = activeChoice.optionIdOf(index);
          return (
            <Option
              key={optionId}
              optionId={optionId}
              choice={choice}
              isChosen={choice.choiceValue === chosenValue}
              isActive={index === activeChoice.activeIndex}
              isChoosable={isChoosable(choice, isDisabled)}
              onChoose={onChoose}
            />
          );
        });
        if (groupLabel === null) return options;
        return (
          // biome-ignore lint/a11y/useSemanticElements: a list box holds no field set
          <div
            key={options[0]?.key}
            role="group"
            aria-label={groupLabel}
            className="divide-y divide-line"
          >
            <div role="presentation" className={CHOICE_GROUP_TITLE_CLASS}>
              {groupLabel}
            </div>
            {options}
          </div>
        );
      })}
    </div>
  );
}

function Option({
  optionId,
  choice: { choiceValue, label, supplementText, pictureUrl },
  isChosen,
  isActive,
  isChoosable,
  onChoose,
}: {
  readonly optionId: string;
  readonly choice: SearchableChoice;
  readonly isChosen: boolean;
  readonly isActive: boolean;
  readonly isChoosable: boolean;
  readonly onChoose: (choiceValue: string) => void;
}) {
  const option = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isActive) option.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list box has the keys
    <div
      ref={option}
      role="option"
      id={optionId}
      tabIndex={-1}
      aria-label={supplementText ? `${label}（${supplementText}）` : label}
      aria-selected={isChosen}
      aria-disabled={!isChoosable}
      data-choice-value={choiceValue}
      onClick={() => {
        if (isChoosable) onChoose(choiceValue);
      }}
      className={cn(
        CHOICE_LINE_CLASS,
        'outline-hidden',
        isChoosable ? cn(CHOICE_LINE_GROUND_CLASS, 'cursor-pointer') : 'opacity-40',
        isChosen && CHOSEN_CHOICE_LINE_CLASS,
        isActive && 'bg-fill hover:bg-fill',
      )}
    >
      {pictureUrl && <ChoicePicture pictureUrl={pictureUrl} className="size-10" />}
      <ChoiceLineText label={label} supplementText={supplementText} />
      <ChoiceMark isChosen={isChosen} />
    </div>
  );
}

export function ChoiceLineText({
  label,
  supplementText,
}: Pick<SearchableChoice, 'label' | 'supplementText'>) {
  return (
    <span className="flex min-w-0 flex-1 flex-col">
      {label}
      {supplementText && (
        <span className="text-xs font-normal text-ink-faint">{supplementText}</span>
      )}
    </span>
  );
}

export function ChoiceMark({ isChosen }: { readonly isChosen: boolean }) {
  return (
    <span
      aria-hidden="true"
      className={cn(
        'flex size-5 shrink-0 items-center justify-center rounded-full border-[1.5px]',
        isChosen ? 'border-accent bg-accent text-white' : 'border-line-strong',
      )}
    >
      {isChosen && <CheckIcon className="size-3 stroke-[3.5]" />}
    </span>
  );
}
