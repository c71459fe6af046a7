import type {
  SearchedCandidate,
  SearchedCandidates,
} from '#screens/catalogue/listingFieldChoices/candidateSearch.ts';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import {
  ListingFieldChoiceState,
  type ListingFieldChoices,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type { ListingFieldChoicesPort } from '../product/listingFieldServerPorts.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

/** What can be chosen for the fields of a marketplace. */
export class SelvioListingFieldChoicesServer
  extends ScreenServerPort
  implements ListingFieldChoicesPort
{
  readonly readListingFieldChoices: ListingFieldChoicesPort['readListingFieldChoices'] = (
    platformCode,
    enteredValues,
  ) =>
    this.ask({
      operationId: 'read_listing_field_choices',
      get: `api/listing-field-choices/${encodeURIComponent(platformCode)}/`,
      query: Object.fromEntries(
        Object.entries(enteredValues).sort(([one], [other]) => one.localeCompare(other)),
      ),
      readDoneBody: (body, reading) =>
        objectsOf(reading, body, 'listing_field_choices').map((choices) =>
          choicesOfFieldOf(choices, reading),
        ),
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
      readDoneBody: searchedCandidatesOf,
    });
}

const choicesOfFieldOf: BodyReader<ListingFieldChoices> = (field, reading) => ({
  fieldName: reading.textOf(field, 'field_name'),
  dependsOnFieldName: reading.nullableTextOf(field, 'depends_on_field_name'),
  choiceState: reading.choiceOf(field, 'choice_state', ListingFieldChoiceState),
  choices: objectsOf(reading, field, 'choices').map((choice) => ({
    listingFieldValue: reading.textOf(choice, 'listing_field_value'),
    name: reading.textOf(choice, 'name'),
    groupName: reading.nullableTextOf(choice, 'group_name'),
    shippingPayers:
      choice.shipping_payers === null ? null : reading.textListOf(choice, 'shipping_payers'),
  })),
  platformAppOnlyChoices: objectsOf(reading, field, 'platform_app_only_choices').map((choice) => ({
    listingFieldValue: reading.textOf(choice, 'listing_field_value'),
    name: reading.textOf(choice, 'name'),
    packageSizeFieldName: reading.nullableTextOf(choice, 'package_size_field_name'),
  })),
});

const searchedCandidatesOf: BodyReader<EveryFieldOf<SearchedCandidates>> = (body, reading) => {
  const chosen = reading.nullableObjectOf(body, 'chosen_candidate');
  return {
    matchingCount: reading.integerOf(body, 'matching_count'),
    candidates: objectsOf(reading, body, 'candidates').map((one) => candidateOf(one, reading)),
    chosenCandidate: chosen && candidateOf(chosen, reading),
    isNarrowedByCategory: reading.ifPresent(body, 'is_narrowed_by_category', reading.booleanOf),
  };
};

const candidateOf: BodyReader<EveryFieldOf<SearchedCandidate>> = (candidate, reading) => ({
  listingFieldValue: reading.textOf(candidate, 'listing_field_value'),
  name: reading.textOf(candidate, 'name'),
  supplementText: reading.nullableTextOf(candidate, 'supplement_text'),
  pictureUrl: reading.ifPresent(candidate, 'thumbnail_url', reading.nullableTextOf),
});
