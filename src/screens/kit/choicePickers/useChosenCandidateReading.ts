import { useEffect, useState } from 'react';
import type {
  SearchedCandidate,
  SearchedCandidates,
} from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import {
  type ChosenCandidateReading,
  ChosenCandidateReadingKind,
  chosenCandidateReadingOfAnswer,
  knownChosenCandidateReadingOf,
} from '#screens/catalogue/listingFieldChoices/chosenCandidate.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';

/** Looks candidates up by a part of their name, and the candidate of a value that is chosen already. */
export type SearchCandidates = (
  searchText: string,
  chosenValue: string | null,
) => Promise<ServerAnswer<SearchedCandidates>>;

/** Reads the name of the chosen value, unless the seller has just picked it. */
export function useChosenCandidateReading(
  chosenValue: string | null,
  searchCandidates: SearchCandidates,
): {
  readonly chosenReading: ChosenCandidateReading;
  readonly rememberPickedCandidate: (candidate: SearchedCandidate) => void;
} {
  const [lastReading, setLastReading] = useState<ChosenCandidateReading>({
    kind: ChosenCandidateReadingKind.READING,
  });
  const [pickedCandidate, rememberPickedCandidate] = useState<SearchedCandidate | null>(null);
  const latestSearch = useLatestValue(searchCandidates);
  const chosenReading = knownChosenCandidateReadingOf(lastReading, pickedCandidate, chosenValue);
  const isNameUnknown = chosenReading.kind === ChosenCandidateReadingKind.READING;

  useEffect(() => {
    if (!chosenValue || !isNameUnknown) return;
    let isWanted = true;
    void latestSearch.current('', chosenValue).then((answer) => {
      if (isWanted) setLastReading(chosenCandidateReadingOfAnswer(chosenValue, answer));
    });
    return () => {
      isWanted = false;
    };
  }, [chosenValue, isNameUnknown, latestSearch]);

  return { chosenReading, rememberPickedCandidate };
}
