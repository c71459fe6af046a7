import { useEffect, useMemo, useState } from 'react';
import {
  type CandidateSearch,
  CandidateSearchKind,
  candidateSearchOfAnswer,
  isCandidateSearchSent,
  noneChoiceTextOf,
  SEARCH_SENDING_DELAY_MILLISECONDS,
  type SearchedCandidate,
  searchedChoicesStateOf,
  sendableSearchTextOf,
  unsearchedGuideTextOf,
} from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import { SearchableChoiceList } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { SearchCandidates } from './useChosenCandidateReading.ts';

export type SearchedChoiceInputs = {
  readonly accessibleName: string;
  /** Names the thing that is chosen. */
  readonly fieldLabel: string;
  readonly chosenValue: string | null;
  /** The seller has said that there is none. */
  readonly isNoneChosen: boolean;
  readonly isRequiredMissing?: boolean;
  readonly isDisabled?: boolean;
  readonly searchCandidates: SearchCandidates;
  readonly onChoose: (listingFieldValue: string) => void;
  readonly onChooseNone: () => void;
};

type SearchedChoiceListInputs = {
  readonly fieldProps: SearchedChoiceInputs;
  readonly onPick: (candidate: SearchedCandidate) => void;
  readonly onPickNone: () => void;
};

/** Stands for none among the choice values. */
const NONE_VALUE = '';

/** Searches on the server for a part of a name. */
export function SearchedChoiceList({ fieldProps, onPick, onPickNone }: SearchedChoiceListInputs) {
  const { accessibleName, fieldLabel, chosenValue, isNoneChosen, isDisabled } = fieldProps;
  const [searchText, setSearchText] = useState('');
  const search = useCandidateSearch(searchText, fieldProps.searchCandidates);
  // A list made anew would lose the choice that the arrow keys have reached.
  const choicesState = useMemo(() => searchedChoicesStateOf(search), [search]);
  const noneChoice = useMemo(
    () => ({
      choiceValue: NONE_VALUE,
      label: noneChoiceTextOf(fieldLabel),
      supplementText: null,
      groupLabel: null,
    }),
    [fieldLabel],
  );
  const found = search.kind === CandidateSearchKind.ANSWERED ? search.searchedCandidates : null;
  return (
    <SearchableChoiceList
      accessibleName={accessibleName}
      fieldLabel={fieldLabel}
      choicesState={choicesState}
      chosenValue={isNoneChosen ? NONE_VALUE : chosenValue || null}
      isDisabled={isDisabled ?? false}
      onChoose={(choiceValue) => {
        if (choiceValue === NONE_VALUE) {
          onPickNone();
          return;
        }
        const candidate = found?.candidates.find((one) => one.listingFieldValue === choiceValue);
        if (candidate) onPick(candidate);
      }}
      searchText={searchText}
      onSearchTextChange={(typedText) => setSearchText(sendableSearchTextOf(typedText))}
      leadingChoice={noneChoice}
      matchingCount={found?.matchingCount}
      unsearchedGuideText={unsearchedGuideTextOf(fieldLabel)}
    />
  );
}

const UNSEARCHED: CandidateSearch = { kind: CandidateSearchKind.UNSEARCHED };
const SEARCHING: CandidateSearch = { kind: CandidateSearchKind.SEARCHING };

/** Searches when the seller pauses. Only the answer for the text that stands there now counts. */
function useCandidateSearch(
  searchText: string,
  searchCandidates: SearchCandidates,
): CandidateSearch {
  const [answered, setAnswered] = useState({ searchText: '', search: UNSEARCHED });
  const latestSearch = useLatestValue(searchCandidates);

  useEffect(() => {
    if (!isCandidateSearchSent(searchText)) return;
    let isWanted = true;
    const waiting = setTimeout(async () => {
      const answer = await latestSearch.current(searchText.trim(), null);
      if (isWanted) setAnswered({ searchText, search: candidateSearchOfAnswer(answer) });
    }, SEARCH_SENDING_DELAY_MILLISECONDS);
    return () => {
      isWanted = false;
      clearTimeout(waiting);
    };
  }, [searchText, latestSearch]);

  if (!isCandidateSearchSent(searchText)) return UNSEARCHED;
  return answered.searchText === searchText ? answered.search : SEARCHING;
}
