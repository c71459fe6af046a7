import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import {
  isSearchFieldShown,
  type MatchingChoices,
  matchingChoiceCountTextOf,
  matchingChoicesOf,
  type SearchableChoice,
  type SearchableChoicesState,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { CHOICE_NOTE_CLASS, ChoiceOptionList } from './ChoiceOptionList.tsx';
import { ChoiceSearchField } from './ChoiceSearchField.tsx';
import { useActiveChoice } from './useActiveChoice.ts';

export const CHOICES_READING_TEXT = '選択肢を読んでいます…';

type ListInputs = {
  /** Names the list. */
  readonly accessibleName: string;
  /** Names the thing that is chosen. */
  readonly fieldLabel: string;
  readonly chosenValue: string | null;
  readonly isDisabled: boolean;
  readonly onChoose: (choiceValue: string) => void;
  readonly searchPlaceholder?: string;
};

/** The caller answers each search text with the choices to show. */
type UsersSearch = {
  readonly onSearchTextChange: (searchText: string) => void;
  readonly searchText: string;
  /** Always shown, before all others. */
  readonly leadingChoice?: SearchableChoice;
  /** How many match in all, when that is more than the caller gives. */
  readonly matchingCount?: number;
  /** Shown while there is nothing to search for. */
  readonly unsearchedGuideText?: string;
};

type NoUsersSearch = { readonly [Name in keyof UsersSearch]?: undefined };

type SearchableChoiceListInputs = ListInputs & {
  readonly choicesState: SearchableChoicesState;
} & (UsersSearch | NoUsersSearch);

/** Narrows its choices by itself, unless the caller searches. */
export function SearchableChoiceList(inputs: SearchableChoiceListInputs) {
  if (inputs.onSearchTextChange) return <ListWithUsersSearch {...inputs} />;
  const { choicesState } = inputs;
  return choicesState.kind === SearchableChoicesStateKind.CHOOSABLE ? (
    <ListWithOwnSearch {...inputs} choices={choicesState.choices} />
  ) : (
    <UnchoosableNote choicesState={choicesState} />
  );
}

function ListWithOwnSearch({
  choices,
  ...inputs
}: ListInputs & { readonly choices: readonly SearchableChoice[] }) {
  const [searchText, setSearchText] = useState('');
  const matchingChoices = useMemo(
    () => matchingChoicesOf(choices, searchText),
    [choices, searchText],
  );
  return (
    <SearchAndOptions
      {...inputs}
      shownChoices={matchingChoices.shownChoices}
      searchText={searchText}
      onSearchTextChange={isSearchFieldShown(choices.length) ? setSearchText : null}
      note={<CountNote matchingChoices={matchingChoices} fieldLabel={inputs.fieldLabel} />}
    />
  );
}

const NO_CHOICES: readonly SearchableChoice[] = [];

function ListWithUsersSearch({
  choicesState,
  leadingChoice,
  matchingCount,
  unsearchedGuideText,
  ...inputs
}: ListInputs & UsersSearch & { readonly choicesState: SearchableChoicesState }) {
  const choices =
    choicesState.kind === SearchableChoicesStateKind.CHOOSABLE ? choicesState.choices : NO_CHOICES;
  const shownChoices = useMemo(
    () => (leadingChoice ? [leadingChoice, ...choices] : choices),
    [leadingChoice, choices],
  );
  const noteOf = () => {
    if (inputs.searchText.trim() === '' && choices.length === 0) {
      return unsearchedGuideText && <p className={CHOICE_NOTE_CLASS}>{unsearchedGuideText}</p>;
    }
    if (choicesState.kind !== SearchableChoicesStateKind.CHOOSABLE) {
      return <UnchoosableNote choicesState={choicesState} />;
    }
    return (
      <CountNote
        matchingChoices={{ matchingCount: matchingCount ?? choices.length, shownChoices: choices }}
        fieldLabel={inputs.fieldLabel}
      />
    );
  };
  return <SearchAndOptions {...inputs} shownChoices={shownChoices} note={noteOf()} />;
}

function SearchAndOptions({
  accessibleName,
  fieldLabel,
  searchPlaceholder = `${fieldLabel}を探す`,
  searchText,
  onSearchTextChange,
  note,
  ...options
}: ListInputs & {
  readonly shownChoices: readonly SearchableChoice[];
  readonly searchText: string;
  /** Null where the choices are too few for a search. */
  readonly onSearchTextChange: ((searchText: string) => void) | null;
  readonly note: ReactNode;
}) {
  const activeChoice = useActiveChoice(
    options.shownChoices,
    options.isDisabled,
    options.onChoose,
    searchText === '' ? options.chosenValue : null,
  );
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The list may stand further down, at the chosen line.
    const firstLine = place.current?.querySelector('[role=presentation], [role=option]');
    if (searchText !== '') firstLine?.scrollIntoView({ block: 'nearest' });
  }, [searchText]);
  return (
    <div ref={place} data-searchable-choice-list="" className="flex flex-col gap-2">
      {onSearchTextChange && (
        <ChoiceSearchField
          searchLabel={searchPlaceholder}
          searchText={searchText}
          activeChoice={activeChoice}
          onSearchTextChange={onSearchTextChange}
        />
      )}
      {note}
      {options.shownChoices.length > 0 && (
        <ChoiceOptionList listLabel={accessibleName} activeChoice={activeChoice} {...options} />
      )}
    </div>
  );
}

function UnchoosableNote({
  choicesState,
}: {
  readonly choicesState: Exclude<
    SearchableChoicesState,
    { readonly kind: SearchableChoicesStateKind.CHOOSABLE }
  >;
}) {
  return choicesState.kind === SearchableChoicesStateKind.READING ? (
    <p className={CHOICE_NOTE_CLASS}>{CHOICES_READING_TEXT}</p>
  ) : (
    <ScreenNoticeLine notice={choicesState.notice} tone={choicesState.tone} />
  );
}

function CountNote({
  matchingChoices,
  fieldLabel,
}: {
  readonly matchingChoices: MatchingChoices;
  readonly fieldLabel: string;
}) {
  const text = matchingChoiceCountTextOf(matchingChoices, fieldLabel);
  return text && <p className={CHOICE_NOTE_CLASS}>{text}</p>;
}
