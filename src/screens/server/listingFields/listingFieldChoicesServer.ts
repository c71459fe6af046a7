import { searchedCandidates } from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import {
  type EnteredTexts,
  listingFieldChoices,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, fieldAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** What can be chosen for the fields of a marketplace. */
export class SelvioListingFieldChoicesServer extends ScreenServerPort {
  readonly readListingFieldChoices = (platformCode: string, enteredValues: EnteredTexts) =>
    this.ask({
      operationId: 'read_listing_field_choices',
      get: `api/listing-field-choices/${encodeURIComponent(platformCode)}/`,
      query: Object.fromEntries(
        Object.entries(enteredValues).sort(([one], [other]) => one.localeCompare(other)),
      ),
      readDoneBody: fieldAs('listing_field_choices', listOf(listingFieldChoices)),
    });
}

/** For fields with far too many values to show, such as the brand. */
export class SelvioListingFieldCandidatesServer extends ScreenServerPort implements CandidatesPort {
  readonly searchListingFieldCandidates: CandidatesPort['searchListingFieldCandidates'] = ({
    categoryId,
    chosenValue,
    fieldName,
    platformCode,
    searchText,
  }) =>
    this.ask({
      operationId: 'read_listing_field_candidates',
      get: `api/listing-field-choices/${encodeURIComponent(platformCode)}/${encodeURIComponent(fieldName)}/candidates/`,
      query: {
        search_text: searchText,
        chosen_value: chosenValue ?? undefined,
        category_id: categoryId ?? undefined,
      },
      readDoneBody: bodyAs(searchedCandidates),
    });
}

export type ListingFieldChoicesPort = PortOf<SelvioListingFieldChoicesServer>;
