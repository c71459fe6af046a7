import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SearchedCandidates } from './candidateSearch.ts';
import {
  type CandidatesPort,
  chosenCandidatesAfterNameReading,
  unreadNameCandidatesOf,
} from './categoryFit.ts';
import type { ListingFieldInput } from './listingFieldInputs.ts';

/** How a field finds its candidates by name, and the name of the value that is chosen already. */
export function listingFieldCandidateSearchingOf(
  port: CandidatesPort,
  {
    platformCode,
    fieldInput: { fieldName, identifiedValueShape },
    categoryText,
  }: {
    readonly platformCode: string;
    readonly fieldInput: Pick<ListingFieldInput, 'fieldName' | 'identifiedValueShape'>;
    readonly categoryText: string;
  },
): (searchText: string, chosenValue: string | null) => Promise<ServerAnswer<SearchedCandidates>> {
  const categoryId = (identifiedValueShape?.isNarrowedByCategory && categoryText.trim()) || null;
  return async (searchText, chosenValue) => {
    const request = { platformCode, fieldName, searchText, chosenValue, categoryId };
    if (!identifiedValueShape || searchText !== '' || !chosenValue) {
      return port.searchListingFieldCandidates(request);
    }
    if (!identifiedValueShape.isNameReadableByIdentifier) {
      return unreadNameCandidatesOf(chosenValue);
    }
    // A value keeps its name outside the category too.
    return chosenCandidatesAfterNameReading(
      chosenValue,
      await port.searchListingFieldCandidates({ ...request, categoryId: null }),
    );
  };
}
